/*
 * A placing tool that holds one chord diagram and puts a copy of it into the score at each use. It
 * overrides the search for the place as well as the placing.
 */
#pragma once

#include "view/tools/placing_tool.h"

class GuitarFrame;

// Puts a chord diagram over a stave.
class GuitarFrameTool : public PlacingTool {
public:
    GuitarFrameTool(const PartSelection& part, ToolOwner& owner, const Score& score,
                    std::shared_ptr<const GuitarFrame> frame);
    std::unique_ptr<Tool> Clone() const override {
        return std::make_unique<GuitarFrameTool>(*this);
    }

    std::optional<FoundPlace> FindPlace(const ToolClick& click) const override;
    bool BelongsToNote() const override { return true; }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    // Copies of the tool share it, so it is never changed.
    std::shared_ptr<const GuitarFrame> frame_;
};
