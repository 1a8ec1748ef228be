/*
 * Declares the control that edits a chord diagram with the mouse. It keeps references to the music
 * and the frame, which must both outlive it, and owns only its painter.
 */
#pragma once

#include "gui/controls/owner_draw_control.h"

#include <memory>
#include <optional>

class DynamicGuitarFrame;
class Music;
class MusicPainter;

// A large chord diagram to draw a shape in.
class GuitarFrameControl : public OwnerDrawControl {
public:
    GuitarFrameControl(EventWindow* dialog, int id, Music& music, DynamicGuitarFrame& frame);
    ~GuitarFrameControl() override;

    void OnPaint(WindowPaintSurface& surface) override;
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseUp(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseMove(int button, KeyCode modifiers, int x, int y) override;

private:
    struct Place {
        float scale = 1;    // 1/32 spaces a pixel
        int gridBottom = 0; // in 1/32 spaces from the lower edge
    };
    Place GetPlace() const;
    void EditAt(int x, int y);

    Music& music_;
    DynamicGuitarFrame& frame_;
    std::unique_ptr<MusicPainter> painter_;
    // Set by a left press and cleared by the release of any button, or by a move that finds the
    // capture gone. Moves edit only while it is set.
    bool isButtonDown_ = false;
};
