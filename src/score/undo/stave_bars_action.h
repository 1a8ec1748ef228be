#pragma once

#include "score/undo/action.h"

#include <memory>
#include <vector>

class Bar;
class StaveBase;

// The undo record of a run of bars that one stave gained or lost.
class StaveBarsAction : public Action {
public:
    StaveBarsAction(StaveBase& stave, int first, int addedCount)
        : Action(Kind::Added), stave_(stave), first_(first), count_(addedCount) {}
    StaveBarsAction(StaveBase& stave, int first, std::vector<std::shared_ptr<Bar>> removed)
        : Action(Kind::Removed), stave_(stave), first_(first), count_(0),
          removed_(std::move(removed)) {}

    void Undo(const EditContext& context) override;

private:
    StaveBase& stave_;
    int first_;
    int count_;
    std::vector<std::shared_ptr<Bar>> removed_;
};
