/*
 * Reports steps to the parent while an arrow is held, and keeps no value of its own. Press
 * captures the mouse, takes the first step at once and starts a timer; each tick takes another as
 * long as the pointer is on the held arrow. Release ends this, whether the button came up or the
 * capture was lost. held_ doubles as the direction and as the sign that a press is going on.
 */
#include "platform/controls/up_down.h"

#include <initializer_list>

#include "platform/common_controls.h"
#include "platform/controls/look.h"
#include "platform/rectangles.h"
#include "platform/time.h"
#include "platform/window.h"

namespace platform {

namespace {

constexpr UINT_PTR kRepeatTimer = 0x57E9;
constexpr UINT kFirstWait = 400; // milliseconds
constexpr UINT kNextWait = 60;

// How far one step goes after so many: held arrows get faster.
struct Growth {
    int steps;
    int size;
};
// Searched from the top, so the largest count must come first; the entry with 0 catches the rest.
// The first 30 steps go by 1, the next 30 by 5 and later ones by 20.
constexpr Growth kGrowth[] = {{60, 20}, {30, 5}, {0, 1}};

} // namespace

bool UpDown::IsHorizontal() const {
    return Has(UDS_HORZ);
}

// The upper arrow gives -1: callers subtract. Sideways that is the right one.
RECT UpDown::ArrowPlace(int delta) const {
    const RECT client = Client();
    if (IsHorizontal()) {
        const int middle = client.right / 2;
        return delta < 0 ? RECT{middle, 0, client.right, client.bottom}
                         : RECT{0, 0, middle, client.bottom};
    }
    const int middle = client.bottom / 2;
    return delta < 0 ? RECT{0, 0, client.right, middle}
                     : RECT{0, middle, client.right, client.bottom};
}

int UpDown::ArrowAt(POINT point) const {
    for (const int delta : {-1, 1})
        if (Contains(ArrowPlace(delta), point)) return delta;
    return kNone;
}

void UpDown::Press(POINT point) {
    held_ = ArrowAt(point);
    if (held_ == kNone) return;
    isInside_ = true;
    steps_ = 0;
    SetCapture(Window());
    SetTimer(Window(), kRepeatTimer, kFirstWait, nullptr);
    Redraw();
    // Comes after the rest is set up, because it uses held_ and steps_ and calls out to the
    // parent.
    Step();
}

void UpDown::Step() {
    int size = 1;
    for (const Growth& growth : kGrowth)
        if (steps_ >= growth.steps) {
            size = growth.size;
            break;
        }
    ++steps_;
    NMUPDOWN record{};
    // After 30 steps the upper arrow gives -1 * 5 = -5.
    record.iDelta = held_ * size;
    Notify(UDN_DELTAPOS, record);
}

void UpDown::Release() {
    if (held_ == kNone) return;
    // Cleared first: ReleaseCapture leads back here through WM_CAPTURECHANGED, and that second
    // call must return at once.
    held_ = kNone;
    KillTimer(Window(), kRepeatTimer);
    // When another window already has the capture, it must not be taken from it.
    if (GetCapture() == Window()) ReleaseCapture();
    Redraw();
}

LRESULT UpDown::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        Press(point);
        return 0;
    case WM_MOUSEMOVE:
        // True only when the pointer crosses the edge of the held arrow, so other moves cause no
        // redraw.
        if (held_ != kNone && isInside_ != (ArrowAt(point) == held_)) {
            isInside_ = !isInside_;
            Redraw();
        }
        return 0;
    case WM_LBUTTONUP:
    case WM_CAPTURECHANGED:
        Release();
        return 0;
    case WM_TIMER:
        if (wParam != kRepeatTimer || held_ == kNone) return 0;
        // The same id replaces the long first wait with the short one. The timer runs on while the
        // pointer is outside, so stepping resumes when it returns.
        SetTimer(Window(), kRepeatTimer, kNextWait, nullptr);
        if (isInside_) Step();
        return 0;
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

// One frame around both arrows; the pressed one is darker.
void UpDown::Paint(HDC dc, const RECT& client) {
    PrepareCorners(WM_CTLCOLORBTN, dc, client);
    DrawButtonFace(dc, client, {.isEnabled = IsEnabled()});
    for (const int delta : {-1, 1}) {
        RECT place = ArrowPlace(delta);
        if (held_ == delta && isInside_)
            FillArea(dc, {place.left + 1, place.top + 1, place.right - 1, place.bottom - 1},
                     GetSysColor(COLOR_BTNFACE));
        const Arrow arrow = IsHorizontal() ? (delta < 0 ? Arrow::Right : Arrow::Left)
                                           : (delta < 0 ? Arrow::Up : Arrow::Down);
        constexpr double kArrowWidth = 5;
        DrawArrow(dc, place, arrow, TextColour(IsEnabled()), kArrowWidth);
    }
}

} // namespace platform
