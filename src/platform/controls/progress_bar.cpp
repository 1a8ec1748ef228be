/*
 * Keeps a position within a range and paints it as a filled part of a track. Messages arrive in
 * Handle and end in SetRange or SetPosition, which answer the previous value and redraw.
 */
#include "platform/controls/progress_bar.h"

#include <algorithm>

#include "platform/base.h"
#include "platform/common_controls.h"
#include "platform/controls/look.h"
#include "platform/window.h"

namespace platform {

LRESULT ProgressBar::SetRange(int low, int high) {
    const auto previous = MAKELONG(static_cast<WORD>(low_), static_cast<WORD>(high_));
    low_ = low;
    // Keeps the upper end from falling below the lower one, as the clamp in SetPosition requires.
    high_ = std::max(low, high);
    // Brings the old position into the new range. The redraw after it is still needed, as the
    // filled part changes even when the position doesn't.
    SetPosition(position_);
    Redraw();
    return static_cast<LRESULT>(previous);
}

LRESULT ProgressBar::SetPosition(int position) {
    const int previous = position_;
    position_ = std::clamp(position, low_, high_);
    if (position_ != previous) Redraw();
    return previous;
}

LRESULT ProgressBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case PBM_SETRANGE:
        return SetRange(LOWORD(static_cast<uintptr_t>(lParam)),
                        HIWORD(static_cast<uintptr_t>(lParam)));
    case PBM_SETRANGE32:
        return SetRange(static_cast<int>(wParam), static_cast<int>(lParam));
    case PBM_SETPOS:
        return SetPosition(static_cast<int>(wParam));
    case PBM_DELTAPOS:
        return SetPosition(position_ + static_cast<int>(wParam));
    case PBM_GETPOS:
        return position_;
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

void ProgressBar::Paint(HDC dc, const RECT& client) {
    PrepareCorners(WM_CTLCOLORSTATIC, dc, client);
    DrawTrack(dc, client, Blend(GetSysColor(COLOR_BTNFACE), GetSysColor(COLOR_WINDOW), 60));
    // A client 102 wide at 25 of 0 to 100 fills 100 * 25 / 100 = 25 pixels. An empty range would
    // divide by zero without the minimum of 1.
    const int width = MulDiv(client.right - 2, position_ - low_, std::max(high_ - low_, 1));
    if (width <= 0) return;
    FillArea(dc, {1, 1, 1 + width, client.bottom - 1}, GetSysColor(COLOR_HIGHLIGHT));
}

} // namespace platform
