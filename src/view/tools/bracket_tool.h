#pragma once

#include "view/tools/placing_tool.h"

enum class BracketType : uint8_t;

// Holds staves together at the left of the score: the one that is clicked, from which a drag takes
// the bracket on, or those of a selected passage.
class BracketTool : public PlacingTool {
public:
    // A brace, a sub-bracket or a bracket.
    BracketTool(const PartSelection& part, ToolOwner& owner, int command);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<BracketTool>(*this); }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    BracketType type_;
};
