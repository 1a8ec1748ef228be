/*
 * A tool that stays chosen after use and takes every mouse button, also during playback. It
 * answers questions about its behaviour and leaves the work on the rectangle to its caller.
 */
#pragma once

#include "view/tools/tool.h"

class ScoreViewOwner;

// Draws a rectangle on a page, which is then copied or exported as a picture.
class GraphicSelectionTool : public Tool {
public:
    GraphicSelectionTool(const PartSelection& part, ScoreViewOwner& owner);
    ~GraphicSelectionTool() override;
    std::unique_ptr<Tool> Clone() const override;

    Cursor* GetCursor() override;
    String GetPrompt(const Score* score) const override;
    bool WorksDuringPlayback() const override { return true; }
    bool TakesAllButtons() const override { return true; }
    bool StaysActive() const override { return true; }
    bool StaysWithModifier() const override { return true; }
    bool IsRectangleTool() const override { return true; }
    bool ShowsGraphicRectangle() const override { return true; }
    GuiColor GetFeedbackColour() const override { return 0x7070E0; }

private:
    // Must outlive the tool, whose destructor can still call it.
    ScoreViewOwner& viewOwner_;
};
