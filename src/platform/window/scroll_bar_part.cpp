/*
 * Computes, draws and operates a scroll bar, with one set of formulas for both directions.
 * ThumbRect is the centre: hit testing, drawing and the way back from pixels to a position all
 * build on it. Track runs its own message loop and shows the drag through trackPosition_. Only Set
 * changes position_, so the receiver of the scroll messages has to store the new position, or the
 * thumb falls back when the drag ends.
 */
#include "platform/window/scroll_bar_part.h"

#include "platform/gdi.h"
#include "platform/rectangles.h"
#include "platform/time.h"
#include "platform/window.h"
#include "platform/window/plain_drawing.h"

#include <algorithm>

namespace platform {
namespace {

// Also the length of the thumb when no page size is set.
constexpr int kArrowLength = 17;
constexpr int kSmallestThumb = 12;
constexpr COLORREF kThumb = RGB(0xB4, 0xB4, 0xB4);
constexpr COLORREF kPressedThumb = RGB(0x86, 0x86, 0x86);
constexpr COLORREF kArrow = RGB(0x60, 0x60, 0x60);
constexpr COLORREF kFaintArrow = RGB(0xB4, 0xB4, 0xB4);
constexpr COLORREF kPressedArrowBack = RGB(0xC8, 0xC8, 0xC8);

int Length(const RECT& bar, bool vertical) {
    return vertical ? Height(bar) : Width(bar);
}

// On a short bar the two arrows share the length and never overlap: a bar of 20 gets two of 10.
int ArrowLength(const RECT& bar, bool vertical) {
    return std::min(kArrowLength, Length(bar, vertical) / 2);
}

RECT Slice(const RECT& bar, bool vertical, int from, int to) {
    return vertical ? RECT{bar.left, bar.top + from, bar.right, bar.top + to}
                    : RECT{bar.left + from, bar.top, bar.left + to, bar.bottom};
}

// A triangle of rows that grow by two pixels, pointing away from the bar's middle.
void DrawArrow(HDC dc, const RECT& button, bool vertical, bool atEnd, COLORREF colour) {
    constexpr int kRows = 4;
    int x = (button.left + button.right) / 2;
    int y = (button.top + button.bottom) / 2;
    for (int i = 0; i < kRows; i++) {
        // The rows are 1, 3, 5 and 7 pixels wide. At the start of the bar they run from -2 to 1,
        // tip first; at the end from 1 down to -2, which turns the tip round.
        int along = atEnd ? kRows / 2 - 1 - i : i - kRows / 2;
        RECT row = vertical ? RECT{x - i, y + along, x + i + 1, y + along + 1}
                            : RECT{x + along, y - i, x + along + 1, y + i + 1};
        FillArea(dc, row, colour);
    }
}

// The left and right codes of horizontal bars have the same values, so one mapping serves both
// directions.
UINT ScrollCode(ScrollBarPart::Part part) {
    switch (part) {
    case ScrollBarPart::Part::LineUp:
        return SB_LINEUP;
    case ScrollBarPart::Part::PageUp:
        return SB_PAGEUP;
    case ScrollBarPart::Part::PageDown:
        return SB_PAGEDOWN;
    default:
        return SB_LINEDOWN;
    }
}

} // namespace

// The highest position at which the last page is still full: 0 to 100 with a page of 10 ends at
// 91. A page of 0 or 1 allows the maximum itself.
int ScrollBarPart::LastPosition() const {
    return std::max(minimum_, maximum_ - std::max(page_ - 1, 0));
}

bool ScrollBarPart::CanScroll() const {
    return LastPosition() > minimum_;
}

// Page and position are fitted only after all new values are in, so one call may change range and
// position together. A shrunken range also pulls in an old position that the mask does not name.
bool ScrollBarPart::Set(const SCROLLINFO& info) {
    ScrollBarPart old(*this);
    if (info.fMask & SIF_RANGE) minimum_ = info.nMin, maximum_ = std::max(info.nMin, info.nMax);
    if (info.fMask & SIF_PAGE) page_ = static_cast<int>(std::min<UINT>(info.nPage, INT32_MAX));
    if (info.fMask & SIF_POS) position_ = info.nPos;
    // A page covers at most the whole range, 101 for 0 to 100. The sum is done in 64 bits because
    // the span of two ints can exceed an int.
    page_ = static_cast<int>(std::min<int64_t>(page_, int64_t{maximum_} - minimum_ + 1));
    position_ = std::clamp(position_, minimum_, LastPosition());
    return old.minimum_ != minimum_ || old.maximum_ != maximum_ || old.page_ != page_ ||
           old.position_ != position_;
}

// Fields the mask does not name are left as they were; a mask that names none of them gives false.
bool ScrollBarPart::Get(SCROLLINFO& info) const {
    if (info.fMask & SIF_RANGE) info.nMin = minimum_, info.nMax = maximum_;
    if (info.fMask & SIF_PAGE) info.nPage = page_;
    if (info.fMask & SIF_POS) info.nPos = position_;
    if (info.fMask & SIF_TRACKPOS) info.nTrackPos = isTracking_ ? trackPosition_ : position_;
    return info.fMask & SIF_ALL;
}

RECT ScrollBarPart::ThumbRect(const RECT& bar, bool vertical) const {
    int arrow = ArrowLength(bar, vertical);
    int track = Length(bar, vertical) - 2 * arrow;
    // IsEnabled includes CanScroll, so `steps` below is never zero, and the check of the track
    // keeps the bounds of the clamp in order.
    if (!IsEnabled() || track <= kSmallestThumb) return {};
    int64_t range = int64_t{maximum_} - minimum_ + 1;
    // With a bar of 134, a range of 0 to 99, a page of 25 and position 30, the track is 100, the
    // thumb 25 and the start 17 + 75 * 30 / 75 = 47, so the thumb lies from 47 to 72.
    int thumb = page_ ? static_cast<int>(track * int64_t{page_} / range) : kArrowLength;
    thumb = std::clamp(thumb, kSmallestThumb, track);
    int shown = isTracking_ ? trackPosition_ : position_;
    int64_t steps = int64_t{LastPosition()} - minimum_;
    int start = arrow + static_cast<int>((track - thumb) * (int64_t{shown} - minimum_) / steps);
    return Slice(bar, vertical, start, start + thumb);
}

// For the bar worked out in ThumbRect, 0 to 16 is LineUp, 17 to 46 PageUp, 47 to 71 the thumb, 72
// to 116 PageDown and the rest LineDown. The arrows are found even on a disabled bar; the track
// without a thumb gives None.
ScrollBarPart::Part ScrollBarPart::HitTest(const RECT& bar, bool vertical, POINT point) const {
    if (!Contains(bar, point)) return Part::None;
    int at = vertical ? point.y - bar.top : point.x - bar.left;
    int arrow = ArrowLength(bar, vertical);
    if (at < arrow) return Part::LineUp;
    if (at >= Length(bar, vertical) - arrow) return Part::LineDown;
    RECT thumb = ThumbRect(bar, vertical);
    if (IsEmpty(thumb)) return Part::None;
    int start = vertical ? thumb.top - bar.top : thumb.left - bar.left;
    int end = vertical ? thumb.bottom - bar.top : thumb.right - bar.left;
    return at < start ? Part::PageUp : at < end ? Part::Thumb : Part::PageDown;
}

void ScrollBarPart::Draw(HDC dc, const RECT& bar, bool vertical) const {
    FillArea(dc, bar, GetSysColor(COLOR_SCROLLBAR));
    int arrow = ArrowLength(bar, vertical);
    int length = Length(bar, vertical);
    RECT first = Slice(bar, vertical, 0, arrow);
    RECT last = Slice(bar, vertical, length - arrow, length);
    if (pressed_ == Part::LineUp) FillArea(dc, first, kPressedArrowBack);
    if (pressed_ == Part::LineDown) FillArea(dc, last, kPressedArrowBack);
    COLORREF ink = IsEnabled() ? kArrow : kFaintArrow;
    DrawArrow(dc, first, vertical, false, ink);
    DrawArrow(dc, last, vertical, true, ink);
    RECT thumb = ThumbRect(bar, vertical);
    if (IsEmpty(thumb)) return;
    // The thumb is drawn narrower than the bar, but HitTest takes the full width.
    thumb = vertical ? RECT{thumb.left + 3, thumb.top, thumb.right - 3, thumb.bottom}
                     : RECT{thumb.left, thumb.top + 3, thumb.right, thumb.bottom - 3};
    FillArea(dc, thumb, pressed_ == Part::Thumb ? kPressedThumb : kThumb);
}

// The reverse of ThumbRect, rounded to the nearest position: with 75 pixels of room and 200 steps,
// 30 pixels past the arrow give (6000 + 37) / 75 = 80. Starts beyond the track are clamped to its
// ends.
int ScrollBarPart::PositionAt(const RECT& bar, bool vertical, int thumbStart) const {
    int arrow = ArrowLength(bar, vertical);
    int room = Length(bar, vertical) - 2 * arrow - Length(ThumbRect(bar, vertical), vertical);
    if (room <= 0) return position_;
    int64_t steps = int64_t{LastPosition()} - minimum_;
    int64_t at = std::clamp(thumbStart - arrow, 0, room);
    return minimum_ + static_cast<int>((at * steps + room / 2) / room);
}

void ScrollBarPart::Track(HWND owner, HWND target, HWND sender, const RECT& bar, bool vertical,
                          POINT press, Look& look) {
    Part part = HitTest(bar, vertical, press);
    if (part == Part::None || !IsEnabled()) return;
    constexpr UINT kFirstDelay = 400, kRepeatDelay = 50;
    constexpr UINT_PTR kTimer = 0xFFF2;
    UINT message = vertical ? WM_VSCROLL : WM_HSCROLL;
    // The message carries just 16 bits of the position, so 70000 arrives as 4464. During a drag,
    // Get with SIF_TRACKPOS tells the full value.
    auto send = [&](UINT code, int position) {
        SendMessage(target, message, MAKELONG(static_cast<WORD>(code), static_cast<WORD>(position)),
                    reinterpret_cast<LPARAM>(sender));
    };
    RECT thumb = ThumbRect(bar, vertical);
    // Where in the thumb the press was; subtracting it later keeps the thumb from jumping to the
    // pointer.
    int grip = vertical ? press.y - thumb.top : press.x - thumb.left;
    pressed_ = part;
    trackPosition_ = position_;
    isTracking_ = part == Part::Thumb;
    SetCapture(owner);
    look.Redraw();
    if (part != Part::Thumb) {
        // The first step comes at once, the second after the long delay, and the others follow at
        // the short one.
        send(ScrollCode(part), 0);
        SetTimer(owner, kTimer, kFirstDelay, nullptr);
    }

    // The owner, and with it this object, may be destroyed by what it does with the messages.
    MSG event;
    // The window and its capture are checked before waiting, since the last message may have taken
    // away either. Losing the capture ends the tracking like a release does.
    while (IsWindow(owner) && GetCapture() == owner && GetMessage(&event, nullptr, 0, 0)) {
        if (event.hwnd == owner && event.message == WM_LBUTTONUP) break;
        if (event.hwnd == owner && event.message == WM_TIMER && event.wParam == kTimer) {
            SetTimer(owner, kTimer, kRepeatDelay, nullptr);
            POINT pointer;
            GetCursorPos(&pointer);
            // Repeating pauses while the pointer is off the pressed part, which includes the thumb
            // having arrived beneath it, and resumes when it is back.
            if (HitTest(bar, vertical, pointer) == part) send(ScrollCode(part), 0);
        } else if (event.hwnd == owner && event.message == WM_MOUSEMOVE) {
            if (part != Part::Thumb) continue;
            int at = vertical ? event.pt.y - bar.top : event.pt.x - bar.left;
            int position = PositionAt(bar, vertical, at - grip);
            // Small moves often give the same position; the target hears only of changes.
            if (position == trackPosition_) continue;
            trackPosition_ = position;
            look.Redraw();
            send(SB_THUMBTRACK, position);
        } else {
            TranslateMessage(&event);
            DispatchMessage(&event);
        }
    }
    // Nothing of this object may be touched once the owner is gone, so this is asked again after
    // each later message.
    if (!IsWindow(owner)) return;
    KillTimer(owner, kTimer);
    if (GetCapture() == owner) ReleaseCapture();
    // Reset before the final messages, so that whatever they redraw shows position_ and no pressed
    // part. trackPosition_ still holds the place of the release.
    pressed_ = Part::None;
    isTracking_ = false;
    if (part == Part::Thumb) send(SB_THUMBPOSITION, trackPosition_);
    if (!IsWindow(owner)) return;
    send(SB_ENDSCROLL, 0);
    if (IsWindow(owner)) look.Redraw();
}

} // namespace platform
