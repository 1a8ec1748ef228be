#pragma once

#include "view/tools/placing_tool.h"

// Gives a bar a number, from which the bars after it count on.
class BarNumberTool : public PlacingTool {
public:
    BarNumberTool(const PartSelection& part, ToolOwner& owner, int number);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<BarNumberTool>(*this); }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    int number_;
};
