#pragma once

#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <optional>

class Tool;
struct ToolClick;
struct ToolResult;

// A new tool places its object at the selection at once, or becomes the current tool, so that the
// next click places it.
void UseTool(ScoreView& view, std::unique_ptr<Tool> tool);
// The values are for its constructor, behind the part and the owner of the view.
template <typename NewTool, typename... Values>
void UseTool(ScoreView& view, const Values&... values) {
    UseTool(view, std::make_unique<NewTool>(view.GetPart(), view.GetOwner(), values...));
}

// The arrow again, after a tool that was chosen by mistake. Note input goes on.
void PutToolAway(ScoreView& view);

// The number of the bar at whose start a sign would be placed now. None where a click places it.
std::optional<int> GetBarNumberForNewSign(const ScoreView& view);

// Hands a click on a page to the current tool, which may be another one afterwards.
void PassClickToTool(ScoreView& view, ScoreViewOwner& owner, const ToolClick& click,
                     ToolResult& result);
