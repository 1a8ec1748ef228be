#pragma once

#include "score/housestyle/style_id.h"
#include "view/tools/placing_tool.h"

// Gives a stave another type from a place on.
class StaveTypeTool : public PlacingTool {
public:
    // Invalid when the score has no such type.
    StaveTypeTool(const PartSelection& part, ToolOwner& owner, const Score& score,
                  const StyleId& type);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<StaveTypeTool>(*this); }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    StyleId type_;
};
