#pragma once

#include "view/tools/placing_tool.h"

// Puts empty bars before the one that is clicked, or after what is selected.
class CreateBarsTool : public PlacingTool {
public:
    static constexpr int kSingleBarCommand = 198;

    // Length 0: as the time signature in force has them.
    CreateBarsTool(const PartSelection& part, ToolOwner& owner, int count = 1, int length = 0);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<CreateBarsTool>(*this); }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    int count_;
    int length_;
};
