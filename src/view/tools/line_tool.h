#pragma once

#include "score/housestyle/style_id.h"
#include "view/tools/placing_tool.h"

class LineStyle;

// Draws a line in one line style: along a selected passage, else under or over one note, from where
// a drag can take its end further.
class LineTool : public PlacingTool {
public:
    // Invalid when the score has no such style.
    LineTool(const PartSelection& part, ToolOwner& owner, const Score& score, const StyleId& style);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<LineTool>(*this); }

    void OnScoreClick(const ToolClick& click, ToolResult& result) override;
    std::optional<FoundPlace> FindPlace(const ToolClick& click) const override;

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;
    Snap GetSnap() const override;

private:
    LineStyle* FindStyle() const; // null when it was deleted meanwhile

    StyleId style_;
};
