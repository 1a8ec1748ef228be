#include "gui/frame/full_screen_mode.h"

#include "gui/frame/mdi_frame_window.h"
#include "platform/menus.h"
#include "platform/time.h"

namespace {

constexpr int kUpperEdge = 2; // pixels in which the pointer calls the menu

FullScreenMode* current = nullptr;

} // namespace

FullScreenStrip::FullScreenStrip(MDIFrameWindow& frame)
    : GuiPopupWindow(&frame, String(), 0, 0, 0, 0, kThinBorder | kCaption), frame_(frame) {
    SetForwardCommands(true);
}

FullScreenStrip::~FullScreenStrip() {
    HideMenu(); // which is the frame's, and would go with this window
}

// Only the menu bar reaches into the screen; the caption lies above it.
void FullScreenStrip::ShowMenu() {
    if (isShown_) return;
    ::SetMenu(handle_, ::GetMenu(frame_.GetHandle()));
    RECT place{0, 0, frame_.GetWidth(), 0};
    AdjustWindowRectEx(&place, static_cast<DWORD>(GetWindowLong(handle_, GWL_STYLE)), TRUE, 0);
    const int aboveScreen = -place.top - GetSystemMetrics(SM_CYMENU);
    SetWindowPos(handle_, HWND_TOP, place.left, -aboveScreen, place.right - place.left,
                 place.bottom - place.top, SWP_NOACTIVATE | SWP_SHOWWINDOW);
    isShown_ = true;
}

void FullScreenStrip::HideMenu() {
    if (!isShown_) return;
    isShown_ = false;
    Hide();
    ::SetMenu(handle_, nullptr);
}

// Windows that hold the mouse are told of moves over this one, too.
bool FullScreenStrip::IsAt(POINT onScreen) const {
    return WindowFromPoint(onScreen) == handle_;
}

LRESULT FullScreenStrip::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                       bool& callDefault) {
    if (message == WM_INITMENUPOPUP) { // the frame knows what its menus hold
        callDefault = false;
        return SendMessage(frame_.GetHandle(), message, wParam, lParam);
    }
    if (message == WM_SYSCOMMAND) return 0; // opening its menu is among these
    const LRESULT answer =
        GuiPopupWindow::HandleMessage(window, message, wParam, lParam, callDefault);
    if (message == WM_COMMAND && !lParam) frame_.OnStripCommand();
    return answer;
}

FullScreenMode::FullScreenMode(MDIFrameWindow& frame) : frame_(frame), strip_(frame) {
    placement_.length = sizeof placement_;
    GetWindowPlacement(frame.GetHandle(), &placement_);
    ShowFrameBorders(false);
    current = this;
    hook_ = SetWindowsHookEx(WH_MOUSE, WatchMouse, nullptr, GetCurrentThreadId());
}

FullScreenMode::~FullScreenMode() {
    UnhookWindowsHookEx(hook_);
    current = nullptr;
    strip_.HideMenu();
    if (!frame_.IsLiveWindow()) return;
    ShowFrameBorders(true);
    frame_.Restore();
    SetWindowPlacement(frame_.GetHandle(), &placement_);
}

// Without a caption the frame takes the whole screen and keeps its menu bar to itself.
void FullScreenMode::ShowFrameBorders(bool isShown) {
    const LONG_PTR style = GetWindowLong(frame_.GetHandle(), GWL_STYLE);
    constexpr auto kCaption = static_cast<LONG_PTR>(WS_CAPTION);
    SetWindowLong(frame_.GetHandle(), GWL_STYLE, isShown ? style | kCaption : style & ~kCaption);
    SetWindowPos(frame_.GetHandle(), nullptr, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

LRESULT FullScreenMode::WatchMouse(int code, WPARAM message, LPARAM record) {
    if (!current) return 0;
    if (code == HC_ACTION)
        current->FollowMouse(static_cast<UINT>(message),
                             *reinterpret_cast<const MOUSEHOOKSTRUCT*>(record));
    return current ? CallNextHookEx(current->hook_, code, message, record) : 0;
}

void FullScreenMode::FollowMouse(UINT message, const MOUSEHOOKSTRUCT& mouse) {
    if (message == WM_LBUTTONDOWN) isButtonDown_ = true;
    if (message == WM_LBUTTONUP) isButtonDown_ = false;
    if (isButtonDown_ || (message != WM_MOUSEMOVE && message != WM_NCMOUSEMOVE)) return;
    if (mouse.pt.y <= kUpperEdge)
        strip_.ShowMenu();
    else if (message == WM_MOUSEMOVE && !strip_.IsMenuOpen() && !strip_.IsAt(mouse.pt))
        strip_.HideMenu();
}
