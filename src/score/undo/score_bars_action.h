#pragma once

#include "score/undo/action.h"

#include <memory>
#include <vector>

class BarSpacing;
class Music;

// The undo record of a run of bars that the score gained or lost; every stave records its own.
class ScoreBarsAction : public Action {
public:
    ScoreBarsAction(Music& music, int first, int addedCount)
        : Action(Kind::Added), music_(music), first_(first), count_(addedCount) {}
    ScoreBarsAction(Music& music, int first, std::vector<std::shared_ptr<BarSpacing>> removed)
        : Action(Kind::Removed), music_(music), first_(first), count_(0),
          removed_(std::move(removed)) {}

    void Undo(const EditContext& context) override;

private:
    Music& music_;
    int first_;
    int count_;
    std::vector<std::shared_ptr<BarSpacing>> removed_;
};
