#include "gui/tips/tracked_tips.h"

#include "gui/tips/tool_tip_callback.h"
#include "platform/base.h"
#include "platform/window.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int kBesidePointer = 15; // pixels

struct TrackedWindow {
    HWND window;
    WNDPROC previous;
    HWND tip; // null once that is gone
    ToolTipCallback* callback;
    bool isShown = false;
    bool hearsLeaving = false;
};

std::vector<TrackedWindow>& TrackedWindows() {
    static auto* const windows = new std::vector<TrackedWindow>;
    return *windows;
}

TrackedWindow* FindTracked(HWND window) {
    for (TrackedWindow& each : TrackedWindows())
        if (each.window == window) return &each;
    return nullptr;
}

void AskForLeaving(TrackedWindow& tracked) {
    TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, tracked.window, 1000};
    tracked.hearsLeaving = TrackMouseEvent(&request);
}

void ShowTip(TrackedWindow& tracked, bool isShown) {
    if (!isShown && !tracked.isShown) return;
    TOOLINFO tool = TrackedTool(tracked.window);
    SendMessage(tracked.tip, TTM_TRACKACTIVATE, isShown, reinterpret_cast<LPARAM>(&tool));
    tracked.isShown = isShown;
}

void FollowPointer(TrackedWindow& tracked, POINT client) {
    const String text = tracked.callback->GetToolTipText(client);
    POINT pointer{};
    GetCursorPos(&pointer);
    SendMessage(tracked.tip, TTM_TRACKPOSITION, 0,
                MAKELPARAM(pointer.x + kBesidePointer, pointer.y + kBesidePointer));
    if (text.IsNotEmpty()) {
        TOOLINFO tool = TrackedTool(tracked.window);
        tool.lpszText = const_cast<WChar*>(text.Chars());
        SendMessage(tracked.tip, TTM_UPDATETIPTEXT, 0, reinterpret_cast<LPARAM>(&tool));
    }
    ShowTip(tracked, text.IsNotEmpty());
    if (!tracked.hearsLeaving) AskForLeaving(tracked);
}

LRESULT TrackingProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    TrackedWindow* const tracked = FindTracked(window);
    if (!tracked) return DefWindowProc(window, message, wParam, lParam);
    const WNDPROC previous = tracked->previous;
    if (tracked->tip && message == WM_MOUSEMOVE) {
        FollowPointer(*tracked, {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
    } else if (tracked->tip && message == WM_MOUSELEAVE) {
        ShowTip(*tracked, false);
        tracked->hearsLeaving = false;
    }
    const LRESULT answer = CallWindowProc(previous, window, message, wParam, lParam);
    if (message == WM_NCDESTROY) // the last one: the window itself needs it too
        std::erase_if(TrackedWindows(), [=](auto& each) { return each.window == window; });
    return answer;
}

} // namespace

TOOLINFO TrackedTool(HWND window) {
    static WChar noText[] = u"";
    TOOLINFO tool{};
    tool.cbSize = sizeof tool;
    tool.uFlags = TTF_IDISHWND | TTF_TRACK | TTF_ABSOLUTE;
    tool.hwnd = window;
    tool.uId = reinterpret_cast<UINT_PTR>(window);
    tool.hinst = GetModuleHandle(nullptr);
    tool.lpszText = noText;
    return tool;
}

void TrackTips(ToolTipCallback& callback, HWND window, HWND tip) {
    TrackedWindow* tracked = FindTracked(window);
    if (!tracked) {
        const auto previous = reinterpret_cast<WNDPROC>(
            SetWindowLong(window, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(TrackingProcedure)));
        if (!previous) return;
        TrackedWindows().push_back({window, previous, nullptr, nullptr});
        tracked = &TrackedWindows().back();
    }
    tracked->tip = tip;
    tracked->callback = &callback;
    AskForLeaving(*tracked);
}

void ForgetTrackedTips(HWND tip) {
    for (TrackedWindow& each : TrackedWindows())
        if (each.tip == tip) each.tip = nullptr;
}
