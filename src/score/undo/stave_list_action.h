#pragma once

#include "score/undo/action.h"

#include <memory>

class Music;
class Stave;

// The undo record of a stave that came into the score or left it.
class StaveListAction : public Action {
public:
    StaveListAction(Kind kind, Music& music, std::shared_ptr<Stave> stave, int index)
        : Action(kind), music_(music), stave_(std::move(stave)), index_(index) {}

    void Undo(const EditContext& context) override;

private:
    Music& music_;
    std::shared_ptr<Stave> stave_;
    int index_;
};
