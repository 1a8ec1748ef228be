/*
 * Shows a small text window once the pointer has rested on a registered tool, and hides it when
 * the pointer leaves or a button is pressed. One thread-wide mouse hook feeds FollowMouse of each
 * tip, which looks up the tool and lets Arm start a timer; when that fires, the text is fetched,
 * measured and shown. Hide records the time, so that a tip that follows soon comes faster. Tracked
 * tools skip the pointer and the timers: their owner places and shows them by message. The current
 * tool is kept as a place in the tool list, so that list and place must change together.
 */
#include "platform/controls/tool_tip.h"

#include <algorithm>

#include "platform/controls/label_text.h"
#include "platform/controls/look.h"
#include "platform/gdi.h"
#include "platform/rectangles.h"
#include "platform/time.h"
#include "platform/window.h"

namespace platform {

namespace {

constexpr UINT_PTR kShowTimer = 1;
constexpr UINT_PTR kHideTimer = 2;
constexpr DWORD kReshowTime = 300; // how soon after a tip the next one is quick
constexpr int kBelowPointer = 20;
constexpr SIZE kPadding{5, 3};
constexpr int kNoLimit = 10000;

// All tips hear of the mouse through one hook, which stays as long as there is one.
std::vector<ToolTip*>& Tips() {
    // The vector is never destroyed, so a tip that dies during static destruction can still take
    // itself off the list.
    static auto& tips = *new std::vector<ToolTip*>;
    return tips;
}
HHOOK g_hook = nullptr;

} // namespace

ToolTip::ToolTip() {
    Tips().push_back(this);
    // The hook covers just the thread that creates the first tip; later tips share it.
    if (!g_hook) g_hook = SetWindowsHookEx(WH_MOUSE, WatchMouse, nullptr, GetCurrentThreadId());
}

ToolTip::~ToolTip() {
    std::erase(Tips(), this);
    if (!Tips().empty()) return;
    UnhookWindowsHookEx(g_hook);
    // Cleared so that the next tip to be created sets the hook again.
    g_hook = nullptr;
}

LRESULT ToolTip::WatchMouse(int code, WPARAM message, LPARAM record) {
    const auto& mouse = *reinterpret_cast<const MOUSEHOOKSTRUCT*>(record);
    // The loop runs over a copy, because a change to the list during a call would invalidate its
    // iterators.
    if (code == HC_ACTION)
        for (ToolTip* tip : std::vector(Tips()))
            tip->FollowMouse(mouse.hwnd, static_cast<UINT>(message), mouse.pt);
    return CallNextHookEx(g_hook, code, message, record);
}

// ---- Tools

ToolTip::Tool* ToolTip::Find(const TOOLINFO& info) {
    // The pointer that comes out of this leads into tools_ and holds only until a tool is added or
    // removed.
    const auto found = std::ranges::find_if(tools_, [&](const Tool& tool) {
        // A window tool may be asked for with or without its owner.
        const bool isOwner = tool.owner == info.hwnd || (tool.flags & TTF_IDISHWND);
        return tool.id == info.uId && isOwner;
    });
    return found != tools_.end() ? &*found : nullptr;
}

void ToolTip::Set(Tool& tool, const TOOLINFO& info) {
    // LPSTR_TEXTCALLBACK is a marker and not the address of a text, so it must be recognised
    // before anything is read through the pointer.
    tool.asksForText = info.lpszText == LPSTR_TEXTCALLBACK;
    tool.text = info.lpszText && !tool.asksForText ? info.lpszText : u"";
}

void ToolTip::Add(const TOOLINFO& info) {
    // Taking out an equal tool first makes a second Add replace it instead of leaving two with the
    // same id.
    Remove(info);
    Set(tools_.emplace_back(Tool{info.uFlags, info.hwnd, info.uId, info.rect, {}, false}), info);
}

void ToolTip::Remove(const TOOLINFO& info) {
    Tool* tool = Find(info);
    if (!tool) return;
    Hide();
    // Erasing moves the later tools down: with the second of three gone, the third has place 2. A
    // place kept from before could name the wrong tool, and a show timer still running finds 0 and
    // does nothing.
    current_ = 0;
    tools_.erase(tools_.begin() + (tool - tools_.data()));
}

// Null also where another window covers it since the pointer came there.
ToolTip::Tool* ToolTip::ToolAt(HWND window, POINT onScreen) {
    if (WindowFromPoint(onScreen) != window) return nullptr;
    for (Tool& tool : tools_) {
        // Tools without this flag do not answer to the pointer, not even through TTM_RELAYEVENT,
        // which also ends up here.
        if (!(tool.flags & TTF_SUBCLASS)) continue;
        if (tool.flags & TTF_IDISHWND) {
            if (reinterpret_cast<HWND>(tool.id) == window) return &tool;
            continue;
        }
        if (tool.owner != window) continue;
        POINT point = onScreen;
        ScreenToClient(window, &point);
        if (Contains(tool.area, point)) return &tool;
    }
    return nullptr;
}

void ToolTip::SetDelay(WPARAM which, int milliseconds) {
    switch (which) {
    case TTDT_AUTOMATIC: // the first, and the others in proportion
        // A negative time brings back the defaults: 500 for the first tip and 500 / 5 = 100 for
        // the next.
        if (milliseconds < 0) milliseconds = 500;
        firstDelay_ = milliseconds;
        nextDelay_ = milliseconds / 5;
        return;
    case TTDT_INITIAL:
        firstDelay_ = milliseconds;
        return;
    case TTDT_RESHOW:
        nextDelay_ = milliseconds;
        return;
    case TTDT_AUTOPOP:
        // The time arrives as a signed 16-bit value, so 40000 comes in as -25536; the cast turns
        // it back into 40000.
        stay_ = static_cast<uint16_t>(milliseconds);
        return;
    }
}

// ---- Showing

void ToolTip::FollowMouse(HWND window, UINT message, POINT onScreen) {
    if (tools_.empty() || window == Window()) return;
    Tool* tool = ToolAt(window, onScreen);
    // Places count from 1, so that 0 can stand for no tool.
    const UINT_PTR place = tool ? static_cast<UINT_PTR>(tool - tools_.data()) + 1 : 0;
    const bool isMove = message == WM_MOUSEMOVE || message == WM_NCMOUSEMOVE;
    if (!isMove) { // a press or the wheel: no tip until the pointer comes to another tool
        Hide();
        KillTimer(Window(), kShowTimer);
        current_ = place;
        return;
    }
    // Moves within one tool neither hide its tip nor restart the wait, which therefore runs from
    // the pointer's arrival.
    if (place == current_) return;
    Hide();
    current_ = place;
    Arm(tool);
}

void ToolTip::Arm(Tool* tool) {
    // This comes before the early return, so that leaving a tool also cancels the tip it was
    // waiting for.
    KillTimer(Window(), kShowTimer);
    if (!tool || !isActive_) return;
    // A hiddenAt_ of 0 means that no tip has been hidden yet. The unsigned difference stays right
    // when the tick count wraps. A tip hidden at 1000 makes one armed at 1200 quick, since 200 is
    // below 300.
    const bool isQuick = hiddenAt_ != 0 && GetTickCount() - hiddenAt_ < kReshowTime;
    const int delay = isQuick ? nextDelay_ : firstDelay_;
    // At least 1, because a negative delay would become a huge one in the cast.
    SetTimer(Window(), kShowTimer, static_cast<UINT>(std::max(delay, 1)), nullptr);
}

void ToolTip::HandleTimer(UINT_PTR id) {
    // Timers repeat until they are killed; each of these is meant to fire once.
    KillTimer(Window(), id);
    if (id == kHideTimer) return Hide();
    if (current_ == 0 || current_ > tools_.size()) return;
    POINT pointer;
    GetCursorPos(&pointer);
    Show(tools_[current_ - 1], {pointer.x, pointer.y + kBelowPointer});
}

std::u16string ToolTip::TextOf(const Tool& tool) const {
    if (!tool.asksForText) return tool.text;
    NMTTDISPINFO request{};
    request.hdr = {Window(), tool.id, static_cast<UINT>(TTN_GETDISPINFO)};
    // The owner may fill szText or point lpszText at a text of its own; reading through lpszText
    // afterwards covers both.
    request.lpszText = request.szText;
    SendMessage(tool.owner, WM_NOTIFY, tool.id, reinterpret_cast<LPARAM>(&request));
    return request.lpszText ? request.lpszText : u"";
}

// Paint must use the same padding and mark setting, or the text would break differently from what
// was measured here. A text of 100 by 13 gives a window of 110 by 19.
SIZE ToolTip::SizeFor(std::u16string_view text) const {
    LabelText::Shape shape;
    shape.hasMark = !Has(TTS_NOPREFIX);
    const SIZE size = LabelText(text, Font(), maxWidth_ > 0 ? maxWidth_ : kNoLimit, shape).Size();
    return {size.cx + 2 * kPadding.cx, size.cy + 2 * kPadding.cy};
}

// On a screen 1030 high, with the pointer at 1000, a tip 19 high would start at 1020 and end at
// 1039. It moves up by 19 + 20 + 4 to 977 and ends at 996, 4 pixels above the pointer.
void ToolTip::Show(const Tool& tool, POINT onScreen) {
    text_ = TextOf(tool);
    if (text_.empty() || !isActive_) return Hide();
    const SIZE size = SizeFor(text_);
    const int right = GetSystemMetrics(SM_CXSCREEN) - size.cx;
    // A tip that does not fit below the pointer stands above it.
    if (onScreen.y + size.cy > GetSystemMetrics(SM_CYSCREEN))
        onScreen.y -= size.cy + kBelowPointer + 4;
    // A tip wider than the screen makes right negative; raising it to 0 keeps the clamp's bounds
    // in order and shows the start of the text.
    SetWindowPos(Window(), HWND_TOPMOST, std::clamp<int>(onScreen.x, 0, std::max(right, 0)),
                 std::max<int>(onScreen.y, 0), size.cx, size.cy, SWP_NOACTIVATE | SWP_SHOWWINDOW);
    Redraw();
    // A tracked tip stays until its owner ends it, so it gets no hide timer.
    if (!(tool.flags & TTF_TRACK))
        SetTimer(Window(), kHideTimer, static_cast<UINT>(stay_), nullptr);
}

void ToolTip::Hide() {
    // Without this check, hiding a tip that is not shown would renew hiddenAt_ and make the next
    // one quick for no reason.
    if (!IsWindowVisible(Window())) return;
    KillTimer(Window(), kHideTimer);
    ShowWindow(Window(), SW_HIDE);
    hiddenAt_ = GetTickCount();
}

LRESULT ToolTip::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    // Only the tool messages carry a TOOLINFO here, so the pointer must not be read before the
    // message is known.
    const auto* info = reinterpret_cast<const TOOLINFO*>(lParam);
    switch (message) {
    case WM_NCHITTEST:
        // Lets the mouse through to the window of the same thread that lies below the tip.
        return HTTRANSPARENT;
    case WM_MOUSEACTIVATE:
        return MA_NOACTIVATE;
    case WM_TIMER:
        HandleTimer(wParam);
        return 0;
    case TTM_ACTIVATE:
        isActive_ = wParam != 0;
        if (!isActive_) Hide();
        return 0;
    case TTM_SETDELAYTIME:
        SetDelay(wParam, GET_X_LPARAM(lParam));
        return 0;
    case TTM_SETMAXTIPWIDTH:
        maxWidth_ = static_cast<int>(lParam);
        return 0;
    case TTM_ADDTOOL:
        Add(*info);
        return TRUE;
    case TTM_DELTOOL:
        Remove(*info);
        return 0;
    case TTM_NEWTOOLRECT:
        if (Tool* tool = Find(*info)) tool->area = info->rect;
        return 0;
    case TTM_UPDATETIPTEXT:
        if (Tool* tool = Find(*info)) Set(*tool, *info);
        return 0;
    case TTM_TRACKPOSITION:
        // Kept while the tip is hidden too, since TTM_TRACKACTIVATE shows it at the last place
        // given.
        trackedPlace_ = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        if (IsWindowVisible(Window()))
            SetWindowPos(Window(), nullptr, trackedPlace_.x, trackedPlace_.y, 0, 0,
                         SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        return 0;
    case TTM_TRACKACTIVATE:
        if (const Tool* tool = wParam ? Find(*info) : nullptr)
            Show(*tool, trackedPlace_);
        else
            Hide();
        return 0;
    case TTM_RELAYEVENT: {
        const auto* relayed = reinterpret_cast<const MSG*>(lParam);
        FollowMouse(relayed->hwnd, relayed->message, relayed->pt);
        return 0;
    }
    case TTM_POP:
        Hide();
        return 0;
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

void ToolTip::Paint(HDC dc, const RECT& client) {
    FillArea(dc, client, GetSysColor(COLOR_3DDKSHADOW));
    // Filling one pixel further in leaves the darker colour as a frame.
    FillArea(dc, {1, 1, client.right - 1, client.bottom - 1}, GetSysColor(COLOR_INFOBK));
    SetTextColor(dc, GetSysColor(COLOR_INFOTEXT));
    LabelText::Shape shape;
    shape.hasMark = !Has(TTS_NOPREFIX);
    LabelText(text_, Font(), client.right - 2 * kPadding.cx, shape)
        .Draw(dc, kPadding.cx, kPadding.cy);
}

} // namespace platform
