#pragma once

#include "view/tools/placing_tool.h"

enum class BarlineType : int32_t;

// Makes a barline a double one, a repeat, the last one ...
class SpecialBarlineTool : public PlacingTool {
public:
    // Every type has a command.
    SpecialBarlineTool(const PartSelection& part, ToolOwner& owner, int command);
    std::unique_ptr<Tool> Clone() const override {
        return std::make_unique<SpecialBarlineTool>(*this);
    }
    std::shared_ptr<Item> CreateItem() override;

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;
    Snap GetSnap() const override;

private:
    BarPlace GetPlaceAtSelection(const ToolTarget& target) const;

    BarlineType type_;
};
