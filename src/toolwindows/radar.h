/*
 * Wraps a RadarControl in a tool window and takes its callbacks privately, to hand back the focus
 * after a drag and to follow its size.
 */
#pragma once

#include "toolwindows/radar_control.h"
#include "toolwindows/vellomar_tool_window.h"

// The navigator: a window for moving about in the score.
class Radar : public VellomarToolWindow, private RadarControlCallback {
public:
    explicit Radar(ToolWindowHost& host);

    void Show() override;
    void ActiveViewChanged(ScoreView* view) override;
    // Null for the edit makes a change of part count as a move.
    void ViewPartChanged(ScoreView& view) override { ViewChanged(view, nullptr); }
    void ViewChanged(ScoreView& view, const EditContext* edit) override;
    void OnPaint(WindowPaintSurface& surface) override;

private:
    void DragEnded() override { ReturnFocus(); }
    void SizeChanged(int width, int height) override;

    RadarControl control_;
};
