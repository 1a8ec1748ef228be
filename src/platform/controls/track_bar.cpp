/*
 * Turns mouse, wheel and keys into a position between low_ and high_, reports each step to the
 * parent and draws the bar. Pixels and positions are converted by ThumbStart and PositionAt, which
 * both rest on Length, so drawing and hit testing agree. User input goes through MoveByUser, which
 * sets the position and then sends a scroll message; TBM_SETPOS uses SetPosition alone and stays
 * silent. The code needs low_ <= high_, which TBM_SETRANGE keeps.
 */
#include "platform/controls/track_bar.h"

#include <algorithm>

#include "platform/base.h"
#include "platform/common_controls.h"
#include "platform/controls/look.h"
#include "platform/window.h"

namespace platform {

namespace {

constexpr int kThumbLength = 11;  // along the bar
constexpr int kThumbBreadth = 19; // across it
constexpr int kTrackBreadth = 4;
constexpr int kTickLength = 3;
constexpr int kFewestPixelsBetweenTicks = 3;

int Along(POINT point, bool isVertical) {
    return isVertical ? point.y : point.x;
}

// A rectangle given by its sides along and across the bar.
RECT Placed(int from, int to, int near, int far, bool isVertical) {
    return isVertical ? RECT{near, from, far, to} : RECT{from, near, to, far};
}

} // namespace

bool TrackBar::IsVertical() const {
    return Has(TBS_VERT);
}

int TrackBar::Length() const {
    const RECT client = Client();
    // A client 111 long leaves 100 pixels of travel. The result is never below 1, because
    // PositionAt divides by it.
    return std::max<int>((IsVertical() ? client.bottom : client.right) - kThumbLength, 1);
}

int TrackBar::ThumbStart() const {
    // An empty range puts the thumb at the start instead of dividing by zero. With a range of 0 to
    // 50 and 100 pixels of travel, position 25 stands at pixel 50.
    return high_ > low_ ? MulDiv(position_ - low_, Length(), high_ - low_) : 0;
}

int TrackBar::PositionAt(int thumbStart) const {
    // Clamping lets a drag run past either end. MulDiv rounds to the nearest: with 0 to 50 over
    // 100 pixels, pixel 33 gives 16.5 and so 17.
    return low_ + MulDiv(std::clamp(thumbStart, 0, Length()), high_ - low_, Length());
}

RECT TrackBar::ThumbPlace(const RECT& client) const {
    const int breadth = IsVertical() ? client.right : client.bottom;
    // Centres the thumb across the bar: a breadth of 30 puts it from 5 to 24. In a bar narrower
    // than the thumb it starts at 0 and is cut to the breadth.
    const int near = std::max((breadth - kThumbBreadth) / 2, 0);
    const int start = ThumbStart();
    return Placed(start, start + kThumbLength, near, std::min(near + kThumbBreadth, breadth),
                  IsVertical());
}

void TrackBar::SetPosition(int position) {
    position = std::clamp(position, low_, high_);
    if (position == position_) return;
    position_ = position;
    Redraw();
}

void TrackBar::MoveByUser(int position, int code) {
    // Set first, so that the parent finds the clamped position when the message arrives. The
    // message goes out even if nothing moved.
    SetPosition(position);
    // Only the two thumb codes carry the position, cut to 16 bits; for the others the parent has
    // to ask with TBM_GETPOS.
    const bool hasPlace = code == TB_THUMBTRACK || code == TB_THUMBPOSITION;
    SendMessage(Parent(), IsVertical() ? WM_VSCROLL : WM_HSCROLL,
                MAKELONG(static_cast<WORD>(code), hasPlace ? static_cast<WORD>(position_) : 0),
                reinterpret_cast<LPARAM>(Window()));
}

void TrackBar::Press(POINT point) {
    SetFocus(Window());
    const int at = Along(point, IsVertical());
    const int start = ThumbStart();
    if (at >= start && at < start + kThumbLength) {
        isDragging_ = true;
        // Remembers which pixel of the thumb was caught, so that it does not jump to the pointer
        // on the first move.
        grip_ = at - start;
        SetCapture(Window());
        return Redraw();
    }
    // A fifth of a small range can be 0, as with 0 to 3, so a page is at least 1.
    const int page = page_ > 0 ? page_ : std::max((high_ - low_) / 5, 1);
    const bool isUp = at < start;
    MoveByUser(position_ + (isUp ? -page : page), isUp ? TB_PAGEUP : TB_PAGEDOWN);
    MoveByUser(position_, TB_ENDTRACK);
}

// The keys send only the step itself; TB_ENDTRACK follows when the key comes up.
void TrackBar::HandleKey(int key) {
    const int page = page_ > 0 ? page_ : std::max((high_ - low_) / 5, 1);
    switch (key) {
    case VK_LEFT:
    case VK_UP:
        return MoveByUser(position_ - 1, TB_LINEUP);
    case VK_RIGHT:
    case VK_DOWN:
        return MoveByUser(position_ + 1, TB_LINEDOWN);
    case VK_PRIOR:
        return MoveByUser(position_ - page, TB_PAGEUP);
    case VK_NEXT:
        return MoveByUser(position_ + page, TB_PAGEDOWN);
    case VK_HOME:
        return MoveByUser(low_, TB_TOP);
    case VK_END:
        return MoveByUser(high_, TB_BOTTOM);
    }
}

LRESULT TrackBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_GETDLGCODE:
        // Without this answer a dialog would use the arrow keys to move the focus.
        return DLGC_WANTARROWS;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        Press(point);
        return 0;
    case WM_MOUSEMOVE:
        // Caught 4 pixels from its start, a thumb with the pointer at 54 starts at 50.
        if (isDragging_) MoveByUser(PositionAt(Along(point, IsVertical()) - grip_), TB_THUMBTRACK);
        return 0;
    case WM_LBUTTONUP:
        if (!isDragging_) return 0;
        // Cleared before the capture goes, since ReleaseCapture sends WM_CAPTURECHANGED back into
        // this method.
        isDragging_ = false;
        ReleaseCapture();
        MoveByUser(position_, TB_THUMBPOSITION);
        MoveByUser(position_, TB_ENDTRACK);
        Redraw();
        return 0;
    case WM_CAPTURECHANGED:
        // If another window takes the capture, the drag ends where it is and the parent gets no
        // closing message.
        isDragging_ = false;
        return 0;
    case WM_KEYDOWN:
        HandleKey(static_cast<int>(wParam));
        return 0;
    case WM_KEYUP:
        MoveByUser(position_, TB_ENDTRACK);
        return 0;
    case WM_MOUSEWHEEL:
        // Turning the wheel towards the user raises the position. Each message moves it by one,
        // however large the turn.
        MoveByUser(position_ + (GET_Y_LPARAM(static_cast<LPARAM>(wParam)) < 0 ? 1 : -1),
                   TB_THUMBTRACK);
        return 0;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        Redraw();
        return 0;
    default:
        return HandleRequest(message, wParam, lParam);
    }
}

// What the owner of the control asks and wants of it.
LRESULT TrackBar::HandleRequest(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case TBM_GETPOS:
        return position_;
    case TBM_SETPOS:
        SetPosition(static_cast<int>(lParam));
        return 0;
    case TBM_GETRANGEMIN:
        return low_;
    case TBM_GETRANGEMAX:
        return high_;
    case TBM_SETRANGE:
        low_ = GET_X_LPARAM(lParam);
        // An upper end below the lower one is raised to it, because std::clamp needs its bounds in
        // order.
        high_ = std::max(GET_Y_LPARAM(lParam), low_);
        SetPosition(position_);
        // The thumb's place depends on the range, so the bar is redrawn even if the position
        // stayed the same.
        Redraw();
        return 0;
    case TBM_SETPAGESIZE:
        page_ = static_cast<int>(lParam);
        return 0;
    case TBM_SETTICFREQ:
        // A distance of 0 would keep the tick loop from ever ending.
        tickDistance_ = std::max(static_cast<int>(wParam), 1);
        Redraw();
        return 0;
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

void TrackBar::Paint(HDC dc, const RECT& client) {
    PrepareCorners(WM_CTLCOLORSTATIC, dc, client);
    const bool isVertical = IsVertical();
    const RECT thumb = ThumbPlace(client);
    const int middle = isVertical ? (thumb.left + thumb.right) / 2 : (thumb.top + thumb.bottom) / 2;
    const int end = isVertical ? client.bottom : client.right;
    DrawTrack(dc,
              Placed(0, end, middle - kTrackBreadth / 2, middle + kTrackBreadth / 2, isVertical),
              Blend(GetSysColor(COLOR_BTNFACE), GetSysColor(COLOR_BTNSHADOW), 40));
    if (!Has(TBS_NOTICKS)) PaintTicks(dc, client);
    // Drawn last, because the thumb lies over the track.
    DrawButtonFace(dc, thumb,
                   {.isEnabled = IsEnabled(), .isPressed = isDragging_, .isDefault = HasFocus()});
}

void TrackBar::PaintTicks(HDC dc, const RECT& client) const {
    const RECT thumb = ThumbPlace(client);
    const int near = IsVertical() ? thumb.right + 1 : thumb.bottom + 1;
    const int range = std::max(high_ - low_, 1);
    int distance = tickDistance_;
    // Doubles the distance until ticks are far enough apart. With 100 steps on 100 pixels, 1
    // becomes 2 and then 4.
    while (MulDiv(distance, Length(), range) < kFewestPixelsBetweenTicks && distance < range)
        distance *= 2;
    for (int tick = 0; tick <= range; tick += distance) {
        // Half a thumb is added so that a tick lines up with the middle of the thumb at that
        // value.
        const int at = MulDiv(tick, Length(), range) + kThumbLength / 2;
        FillArea(dc, Placed(at, at + 1, near, near + kTickLength, IsVertical()),
                 GetSysColor(COLOR_3DDKSHADOW));
    }
}

} // namespace platform
