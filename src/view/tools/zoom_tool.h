/*
 * A tool that stays active and keeps the direction of the last click, which also tells whether it
 * draws a rectangle.
 */
#pragma once

#include "view/tools/tool.h"

class ScoreView;
class ScoreViewOwner;

// Zooms in on what the user clicks or draws a rectangle around; with the right button, out.
class ZoomTool : public Tool {
public:
    ZoomTool(const PartSelection& part, ScoreViewOwner& owner);
    ~ZoomTool() override;
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<ZoomTool>(*this); }

    Cursor* GetCursor() override;
    String GetPrompt(const Score* score) const override;
    bool WorksDuringPlayback() const override { return true; }
    bool TakesAllButtons() const override { return true; }
    bool StaysActive() const override { return true; }
    bool StaysWithModifier() const override { return true; }
    // False after a click with the right button, true again after one with another button.
    bool IsRectangleTool() const override { return zoomsIn_; }
    void OnScoreClick(const ToolClick& click, ToolResult& result) override;
    void OnRectangle(const ScoreRect& area) override;

private:
    // Must outlive the tool, whose destructor may still reset the toolbar button through it.
    ScoreViewOwner& viewOwner_;
    bool zoomsIn_ = true;
};
