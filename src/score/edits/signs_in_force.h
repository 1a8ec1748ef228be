#pragma once

#include "score/parts/part_selection.h"

#include <memory>
#include <vector>

class EditContext;
class Item;
class Music;
struct BarPlace;

// What is in force before a place: clefs, keys, transpositions, types of staves and the time. An
// edit of the music before it takes this down first; afterwards the place gets the signs that it
// needs for the music behind it to look as it did.
class SignsInForce {
public:
    // A part can have keys of its own.
    SignsInForce(const Music& music, const BarPlace& place,
                 const PartSelection& part = PartSelection());

    // The place may have another number by now.
    void KeepAt(Music& music, const BarPlace& place, const EditContext& edit) const;
    bool IsTimeAt(const Music& music, int bar) const; // there, too
    // The bars behind keep their lengths.
    void KeepTimeAt(Music& music, int bar, const EditContext& edit) const;

private:
    PartSelection part_;
    std::vector<std::vector<std::shared_ptr<Item>>> staves_;
    std::shared_ptr<Item> time_;
};

// Whether the full score would look the same behind either; both are of one kind.
bool MeansTheSame(const Item& sign, const Item& other);
