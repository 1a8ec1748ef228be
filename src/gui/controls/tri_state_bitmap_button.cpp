/*
 * Shows one of three pictures for state_ with a centred label over it, and reports mouse events to
 * listener_. Releases and double clicks lead to Click(), which tells the listener first and then
 * moves state_ on as clicks_ says. On Windows a double click arrives as press, release, double
 * click, release, so it counts as two clicks.
 */
#include "gui/controls/tri_state_bitmap_button.h"

#include "graphics/gui_bitmap.h"
#include "gui/default_font.h"
#include "gui/surfaces/window_paint_surface.h"

#include <algorithm>

namespace {

constexpr int kStates = 3;

} // namespace

TriStateBitmapButton::TriStateBitmapButton(EventWindow* parent,
                                           TriStateBitmapButtonCallback& listener, int id,
                                           const String& label, int x, int y,
                                           const std::array<int, 3>& pictures, Clicks clicks)
    : CustomControl(parent, label, id, x, y, 0, 0), listener_(listener), label_(label),
      pictures_(pictures), clicks_(clicks), font_(GetDefaultGuiFont()) {
    int width = 0, height = 0;
    GetCachedBitmap(ResId(pictures_[0])).GetSize(width, height);
    SetSize(width, height);
}

void TriStateBitmapButton::SetState(int state) {
    // Out-of-range states are pulled in, so state_ can index pictures_: 7 becomes 2, -1 becomes 0.
    state_ = std::clamp(state, 0, kStates - 1);
    Invalidate(true);
}

void TriStateBitmapButton::Click() {
    // The handle is kept in a local because the listener may destroy this button, and no member
    // may be read until the lookup below has found it again.
    const HWND window = GetHandle();
    listener_.ButtonClicked(this);
    if (FindWindowObject(window) != this) return; // the listener took it away
    if (clicks_ == Clicks::StepThroughAll) state_ = (state_ + 1) % kStates;
    // From 0 it goes to 2; 1 and 2 both go back to 0.
    if (clicks_ == Clicks::Toggle) state_ = state_ == 0 ? 2 : 0;
    Invalidate();
}

void TriStateBitmapButton::OnMouseDown(int, KeyCode, int, int) {
    Invalidate(true);
    listener_.ButtonPressed(this);
}

void TriStateBitmapButton::OnMouseDoubleClick(int, KeyCode, int, int) {
    isDoubleClick_ = true;
    Invalidate(true);
    listener_.ButtonDoubleClicked(this);
    Click();
}

// The release that ends a double click is not a further click.
void TriStateBitmapButton::OnMouseUp(int, KeyCode, int, int) {
    // Reads and clears the mark in one step, so the next plain release counts again.
    const bool isDone = std::exchange(isDoubleClick_, false);
    listener_.ButtonReleased(this);
    if (!isDone) Click();
}

void TriStateBitmapButton::OnPaint(WindowPaintSurface& surface) {
    const GuiBitmap& picture = GetCachedBitmap(ResId(pictures_[static_cast<size_t>(state_)]));
    int width = 0, height = 0;
    picture.GetSize(width, height);
    surface.DrawBitmap(picture, 0, 0, 0, 0, width, height);
    if (label_.IsEmpty()) return;
    const int x = (GetWidth() - font_.MeasureStringWidth(surface, label_)) / 2;
    // With a height of 30 and ink of 10 the baseline is at 20, leaving 10 above and below.
    const int y = (GetHeight() + font_.GetInkHeight(label_)) / 2; // of the baseline
    surface.DrawString(x, y, label_, font_, GuiColors::Black);
}
