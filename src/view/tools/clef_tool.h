#pragma once

#include "score/housestyle/style_id.h"
#include "view/tools/placing_tool.h"

// Changes the clef of a stave.
class ClefTool : public PlacingTool {
public:
    // isRepeated: later systems begin with the clef too.
    ClefTool(const PartSelection& part, ToolOwner& owner, const StyleId& style,
             bool isRepeated = true);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<ClefTool>(*this); }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    StyleId style_;
    bool isRepeated_;
};
