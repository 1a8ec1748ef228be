#pragma once

#include "dialogs/controls/preview_painter.h"
#include "gui/controls/owner_draw_control.h"

class NoteStyle;

class NoteStyleControlOwner {
public:
    virtual void OnKindChanged(int kind) = 0; // NoteStyle::Slot

protected:
    ~NoteStyleControlOwner() = default;
};

// The four heads of a notehead style side by side, of which one is chosen.
class NoteStyleControl : public OwnerDrawControl {
public:
    NoteStyleControl(EventWindow* dialog, int id, Music& music, const NoteStyle& style,
                     NoteStyleControlOwner& owner);

    void OnPaint(WindowPaintSurface& surface) override;
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;

private:
    const NoteStyle& style_;
    NoteStyleControlOwner& owner_;
    PreviewPainter painter_;
    int kind_ = 0;
};
