#pragma once

#include "score/signatures/transposition.h"
#include "view/tools/placing_tool.h"

// The player of a stave takes another instrument, which is written in another key.
class TranspositionTool : public PlacingTool {
public:
    // As the music is shown transposed, and at concert pitch.
    TranspositionTool(const PartSelection& part, ToolOwner& owner, TransposingInterval transposed,
                      TransposingInterval concert);
    std::unique_ptr<Tool> Clone() const override {
        return std::make_unique<TranspositionTool>(*this);
    }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    TransposingInterval transposed_;
    TransposingInterval concert_;
};
