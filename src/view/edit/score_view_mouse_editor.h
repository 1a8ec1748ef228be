#pragma once

#include "gui/key_code.h"

class MusicPainter;
class ScoreView;
class ScoreViewOwner;

// Turns what the mouse does in a view into gestures: a click that selects, a drag that moves the
// selected objects, a rubber band, a drag of the paper, a rectangle for a tool.
class ScoreViewMouseEditor {
public:
    enum State { Idle, PressedPaper, Pressed, Dragging, RubberBand, ToolRectangle, Velocities };

    ScoreViewMouseEditor(ScoreView& view, ScoreViewOwner& owner) : view_(view), owner_(owner) {}

    State GetState() const { return state_; }

    // In window pixels. Buttons are MouseButton values.
    void OnButtonDown(int /*button*/, KeyCode /*keys*/, int /*x*/, int /*y*/) {}
    void OnButtonUp(int /*button*/, KeyCode /*keys*/, int /*x*/, int /*y*/) {}
    void OnDoubleClick(int /*button*/, KeyCode /*keys*/, int /*x*/, int /*y*/) {}
    void OnMouseMove(KeyCode /*keys*/, int /*x*/, int /*y*/) {}
    // Ends a gesture that the user can no longer end: the window closes or loses the mouse.
    void EndGesture() {}
    // The hand while the paper is pressed. False: the tool's cursor is right.
    bool SetCursor() { return false; }

    // Draws what follows the mouse, over a page whose left edge is at pageX in the row of pages.
    void DrawFeedback(MusicPainter& /*painter*/, int /*pageX*/) {}

private:
    ScoreView& view_;
    ScoreViewOwner& owner_;
    State state_ = Idle;
};
