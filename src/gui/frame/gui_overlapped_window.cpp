#include "gui/frame/gui_overlapped_window.h"

#include "core/files/disk_file.h"
#include "core/resources/res_id.h"
#include "graphics/font_lookup.h"
#include "graphics/icon.h"
#include "gui/default_font.h"
#include "gui/frame/status_bar.h"
#include "gui/window_classes.h"
#include "gui/window_procedure.h"
#include "platform/menus.h"
#include "platform/shell.h"
#include "platform/window.h"

#include <memory>

#include <utility>

namespace {

constexpr DWORD kStyle =
    WS_OVERLAPPEDWINDOW | WS_HSCROLL | WS_VSCROLL | WS_CLIPCHILDREN | WS_VISIBLE;
constexpr UINT kCommandLineReceived = WM_USER + 2; // lParam: a String that the receiver deletes
constexpr UINT kWorkWaits = WM_USER + 3;
constexpr int kLongestPath = 4096;

int BarOf(bool isHorizontal) {
    return isHorizontal ? SB_HORZ : SB_VERT;
}

} // namespace

GuiOverlappedWindow::GuiOverlappedWindow() = default;

GuiOverlappedWindow::GuiOverlappedWindow(const String& title, int scrollFlags)
    : GuiOverlappedWindow(title, nullptr, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT,
                          CW_USEDEFAULT, scrollFlags) {}

GuiOverlappedWindow::GuiOverlappedWindow(const String& title, const GuiWindow* parent, int x, int y,
                                         int width, int height, int scrollFlags) {
    if (!Create(kOverlappedWindowClass, title, parent ? kStyle | WS_CHILD : kStyle, x, y, width,
                height, parent))
        return;
    if (!(scrollFlags & kHorizontalBar)) ::ShowScrollBar(handle_, SB_HORZ, FALSE);
    if (!(scrollFlags & kVerticalBar)) ::ShowScrollBar(handle_, SB_VERT, FALSE);
    DragAcceptFiles(handle_, TRUE);
}

GuiOverlappedWindow::~GuiOverlappedWindow() = default;

void GuiOverlappedWindow::SetStatusBar(StatusBar* bar) {
    statusBar_ = bar;
    const RECT client = GetClientRectangle();
    OnSize(client.right, client.bottom);
}

void GuiOverlappedWindow::LayoutBars(int width, int height) {
    if (statusBar_ && statusBar_->IsVisible()) {
        const int barHeight = statusBar_->GetHeight();
        statusBar_->SetBounds(0, height - barHeight, width, barHeight);
    }
    if (toolbar_ && toolbar_->IsVisible()) toolbar_->SetBounds(0, 0, width, toolbar_->GetHeight());
}

void GuiOverlappedWindow::SetScrollPos(bool isHorizontal, int position) {
    ::SetScrollPos(handle_, BarOf(isHorizontal), position, TRUE);
}

int GuiOverlappedWindow::GetScrollPos(bool isHorizontal) const {
    return ::GetScrollPos(handle_, BarOf(isHorizontal));
}

void GuiOverlappedWindow::SetScrollRange(bool isHorizontal, int minimum, int maximum, int page) {
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_PAGE | SIF_RANGE;
    info.nMin = minimum;
    info.nMax = maximum;
    info.nPage = static_cast<UINT>(page);
    SetScrollInfo(handle_, BarOf(isHorizontal), &info, TRUE);
}

void GuiOverlappedWindow::GetScrollRange(bool isHorizontal, int& minimum, int& maximum,
                                         int& page) const {
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_PAGE | SIF_RANGE;
    GetScrollInfo(handle_, BarOf(isHorizontal), &info);
    minimum = info.nMin;
    maximum = info.nMax;
    page = static_cast<int>(info.nPage);
}

bool GuiOverlappedWindow::IsActiveWindow() const {
    return handle_ && GetActiveWindow() == handle_;
}

void GuiOverlappedWindow::SetIcon(const Icon& icon) {
    SendMessage(handle_, WM_SETICON, ICON_BIG, reinterpret_cast<LPARAM>(icon.GetHandle()));
}

void GuiOverlappedWindow::ShowScrollBar(bool isHorizontal, bool isShown) {
    ::ShowScrollBar(handle_, BarOf(isHorizontal), isShown);
}

void GuiOverlappedWindow::OnSettingChange(const String&) {}
bool GuiOverlappedWindow::OnSysCommand(int) {
    return false;
}
void GuiOverlappedWindow::GetFullScreenGeometry(POINT&, POINT&, POINT&, bool) {}
void GuiOverlappedWindow::OnFileDropped(const DiskFile&) {}
void GuiOverlappedWindow::OnMove(int, int) {}
void GuiOverlappedWindow::OnNonClientMouseMove(int, int) {}
void GuiOverlappedWindow::OnHelp(bool, int, int) {}
bool GuiOverlappedWindow::OnChildLeftButtonDown(int, int) {
    return false;
}
bool GuiOverlappedWindow::OnChildRightButtonDown(int, int) {
    return false;
}
void GuiOverlappedWindow::OnCommandLineReceived(const String&) {}

void GuiOverlappedWindow::OnMenuItemSelected(int id) {
    const int* const text = statusBar_ ? menuHelp_.Find(id) : nullptr;
    if (text) statusBar_->SetSimpleText(ResId(*text).GetString());
}

void GuiOverlappedWindow::OnExitMenuLoop() {
    if (statusBar_) statusBar_->EndSimple();
}

void GuiOverlappedWindow::HandleDestroy() {
    const bool isTopLevel = !GetParent(handle_);
    UnbindWindow();
    if (isTopLevel) PostQuitMessage(0);
    OnDestroyed();
}

// Another copy of the program hands over its command line. It waits for the answer, so the work is
// done later.
void GuiOverlappedWindow::ReceiveCopyData(HWND window, LPARAM record) {
    const auto& data = *reinterpret_cast<const COPYDATASTRUCT*>(record);
    const int length = static_cast<int>(data.cbData / sizeof(WChar));
    auto text = std::make_unique<String>(static_cast<const WChar*>(data.lpData), length);
    if (PostMessage(window, kCommandLineReceived, 0, reinterpret_cast<LPARAM>(text.get())))
        text.release();
}

void GuiOverlappedWindow::ReceiveCommandLine(HWND window, LPARAM parameter) {
    const std::unique_ptr<String> text(reinterpret_cast<String*>(parameter));
    SetForegroundWindow(window);
    if (text) DoWithoutDialog([this, received = *text] { OnCommandLineReceived(received); });
}

// Files may come at any time, but a dialog works on what was there when it was opened. While one is
// open, its window is disabled.
void GuiOverlappedWindow::DoWithoutDialog(std::function<void()> work) {
    if (IsWindowEnabled(GetHandle())) return work();
    waitingWork_.push_back(std::move(work));
}

void GuiOverlappedWindow::DoLater(std::function<void()> work) {
    waitingWork_.push_back(std::move(work));
    PostMessage(GetHandle(), kWorkWaits, 0, 0);
}

void GuiOverlappedWindow::DoWaitingWork() {
    const HWND window = GetHandle();
    for (std::function<void()>& work : std::exchange(waitingWork_, {}))
        if (IsWindow(window)) DoWithoutDialog(std::move(work)); // else the work before closed it
}

void GuiOverlappedWindow::TakeDroppedFiles(WPARAM parameter) {
    const auto drop = reinterpret_cast<HDROP>(parameter);
    const UINT count = DragQueryFile(drop, UINT32_MAX, nullptr, 0);
    for (UINT i = 0; i < count; ++i) {
        WChar path[kLongestPath];
        if (DragQueryFile(drop, i, path, kLongestPath))
            DoWithoutDialog([this, file = DiskFile(String(path))] { OnFileDropped(file); });
    }
    DragFinish(drop);
}

LRESULT GuiOverlappedWindow::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                           bool& callDefault) {
    const int x = GET_X_LPARAM(lParam), y = GET_Y_LPARAM(lParam);
    switch (message) {
    case WM_DESTROY:
        return HandleDestroy(), 0;
    case WM_MOVE:
        if (!IsMinimized()) OnMove(x, y);
        return 0;
    case WM_ACTIVATE:
        return LOWORD(wParam) != WA_INACTIVE ? OnActivate() : OnDeactivate(), 0;
    case WM_SETFOCUS:
        OnSetFocus();
        return Invalidate(), 0;
    case WM_KILLFOCUS:
        return OnKillFocus(), 0;
    case WM_ACTIVATEAPP:
        return wParam ? OnAppActivated() : OnAppDeactivated(), 0;
    case WM_WININICHANGE:
        ForgetDefaultGuiFont();
        return OnSettingChange(String(reinterpret_cast<const WChar*>(lParam))), 0;
    case WM_FONTCHANGE:
        return ListInstalledFonts(), 0;
    case WM_DISPLAYCHANGE:
        return OnDisplayChange(static_cast<int>(wParam), x, y), 0;
    case WM_COPYDATA:
        ReceiveCopyData(window, lParam);
        callDefault = false;
        return TRUE;
    case WM_ENABLE: // later: the dialog that ends has not given its answer yet
        if (wParam && !waitingWork_.empty()) PostMessage(window, kWorkWaits, 0, 0);
        break;
    case kWorkWaits:
        return DoWaitingWork(), 0;
    case kCommandLineReceived:
        return ReceiveCommandLine(window, lParam), 0;
    case WM_HELP: {
        const auto& help = *reinterpret_cast<const HELPINFO*>(lParam);
        return OnHelp(help.iContextType == HELPINFO_MENUITEM, help.iCtrlId,
                      static_cast<int>(help.dwContextId)),
               0;
    }
    case WM_NCMOUSEMOVE:
        return OnNonClientMouseMove(x, y), 0;
    case WM_SYSCOMMAND:
        if (OnSysCommand(LOWORD(wParam))) callDefault = false;
        return 0;
    case WM_INITMENU:
        return OnInitMenu(reinterpret_cast<HMENU>(wParam)), 0;
    case WM_MENUSELECT:
        if (!(HIWORD(wParam) & MF_POPUP)) OnMenuItemSelected(LOWORD(wParam));
        return 0;
    case WM_PARENTNOTIFY:
        if (LOWORD(wParam) == WM_LBUTTONDOWN) OnChildLeftButtonDown(x, y);
        if (LOWORD(wParam) == WM_RBUTTONDOWN) OnChildRightButtonDown(x, y);
        return 0;
    case WM_DROPFILES:
        return TakeDroppedFiles(wParam), 0;
    }
    return ManagedWindow::HandleMessage(window, message, wParam, lParam, callDefault);
}

void AskFullScreenGeometry(HWND window, LPARAM minMaxInfo, bool isTopLevel) {
    auto* const object = static_cast<GuiOverlappedWindow*>(FindWindowObject(window));
    if (!object || object->IsBeingDestroyed()) return;
    auto& limits = *reinterpret_cast<MINMAXINFO*>(minMaxInfo);
    object->GetFullScreenGeometry(limits.ptMaxSize, limits.ptMaxPosition, limits.ptMaxTrackSize,
                                  isTopLevel);
}

LRESULT OverlappedWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_GETMINMAXINFO) return PlainWindowProcedure(window, message, wParam, lParam);
    const LRESULT answer = DefWindowProc(window, message, wParam, lParam);
    AskFullScreenGeometry(window, lParam, true);
    return answer;
}
