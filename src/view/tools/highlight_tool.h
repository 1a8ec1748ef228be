#pragma once

#include "view/tools/placing_tool.h"

// Marks music with a coloured band: a selected passage, else a note.
class HighlightTool : public PlacingTool {
public:
    HighlightTool(const PartSelection& part, ToolOwner& owner, const Score& score);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<HighlightTool>(*this); }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;
};
