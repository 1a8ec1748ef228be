#pragma once

#include "view/tools/placing_tool.h"

#include <optional>

// Puts a rehearsal mark over a bar: the next one of the score's marks, or one of its own.
class RehearsalMarkTool : public PlacingTool {
public:
    RehearsalMarkTool(const PartSelection& part, ToolOwner& owner,
                      std::optional<int32_t> mark = std::nullopt); // 0: "A" or "1"
    std::unique_ptr<Tool> Clone() const override {
        return std::make_unique<RehearsalMarkTool>(*this);
    }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    std::optional<int32_t> mark_;
};
