#pragma once

#include <set>

class EditContext;
class Music;
class Stave;

// Instruments that join a score get parts, as those before them have. Who had none goes on without,
// and so does a score of several instruments that has no parts at all.
class NewcomerParts {
public:
    explicit NewcomerParts(const Music& music); // before they join

    void Create(const EditContext& edit) const; // when they are there

private:
    const Music& music_;
    std::set<const Stave*> withoutPart_;
    bool hasParts_ = false;
};
