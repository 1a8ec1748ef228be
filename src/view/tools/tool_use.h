#pragma once

#include <memory>

class ScoreView;
class ScoreViewOwner;
class Tool;
struct ToolClick;
struct ToolResult;

// A new tool places its object at the selection at once, or becomes the current tool, so that the
// next click places it.
void UseTool(ScoreView& view, std::unique_ptr<Tool> tool);

// The arrow again, after a tool that was chosen by mistake. Note input goes on.
void PutToolAway(ScoreView& view);

// The bar at whose start a sign would be placed now, for the user to read; 0 where it is clicked.
int GetBarForNewSign(const ScoreView& view);

// Hands a click on a page to the current tool, which may be another one afterwards.
void PassClickToTool(ScoreView& view, ScoreViewOwner& owner, const ToolClick& click,
                     ToolResult& result);
