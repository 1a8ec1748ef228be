#include "gui/frame/mdi_child_window.h"

#include "graphics/window_exception.h"
#include "gui/frame/mdi_client_window.h"
#include "gui/frame/mdi_frame_window.h"
#include "gui/window_classes.h"
#include "gui/window_procedure.h"
#include "platform/base.h"
#include "platform/mdi.h"
#include "platform/shell.h"
#include "platform/window.h"

#include <utility>

namespace {

DWORD StyleFor(MDIChildWindow::ShowState state, bool wantsScrollBars, int scrollFlags) {
    DWORD style = WS_CHILD | WS_CLIPSIBLINGS;
    if (state == MDIChildWindow::kMinimized) style |= WS_MINIMIZE;
    if (state == MDIChildWindow::kMaximized) style |= WS_MAXIMIZE;
    if (!wantsScrollBars) return style;
    if (scrollFlags & GuiOverlappedWindow::kHorizontalBar) style |= WS_HSCROLL;
    if (scrollFlags & GuiOverlappedWindow::kVerticalBar) style |= WS_VSCROLL;
    return style;
}

} // namespace

MDIChildWindow::MDIChildWindow(MDIFrameWindow* frame, const String& title, int x, int y, int width,
                               int height, ShowState state, bool wantsScrollBars, int scrollFlags)
    : frame_(frame) {
    const HWND window = CreateMDIWindow(
        kDocumentWindowClass, title.Chars(), StyleFor(state, wantsScrollBars, scrollFlags), x, y,
        width, height, frame->GetClient()->GetHandle(), GetModuleHandle(nullptr), 0);
    if (!window) {
        ReportWindowFailure(u"Could not create mdi child window");
        return;
    }
    OwnWindow(window);
    BindWindow(window);
    DragAcceptFiles(window, TRUE);
}

LRESULT MDIChildWindow::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                      bool& callDefault) {
    switch (message) {
    case WM_KEYDOWN:
    case WM_KEYUP:
        if (!GetKeyTarget()) break;
        callDefault = false;
        return SendMessage(GetKeyTarget()->GetHandle(), message, wParam, lParam);
    case WM_SYSKEYDOWN:
    case WM_SYSKEYUP:
        if (GetKeyTarget())
            return SendMessage(GetKeyTarget()->GetHandle(), message, wParam, lParam);
        ManagedWindow::HandleMessage(window, message, wParam, lParam, callDefault);
        if (message == WM_SYSKEYDOWN) dropsSystemChar_ = !callDefault;
        return 0;
    case WM_SYSCHAR:
        if (std::exchange(dropsSystemChar_, false)) callDefault = false;
        return 0;
    case WM_DROPFILES: // opened, wherever they are dropped
        return SendMessage(frame_->GetHandle(), message, wParam, lParam);
    case WM_MDIACTIVATE:
        return reinterpret_cast<HWND>(lParam) == window ? OnActivate() : OnDeactivate(), 0;
    }
    return GuiOverlappedWindow::HandleMessage(window, message, wParam, lParam, callDefault);
}

LRESULT DocumentWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETMINMAXINFO) {
        const LRESULT answer = DefMDIChildProc(window, message, wParam, lParam);
        AskFullScreenGeometry(window, lParam, false);
        return answer;
    }
    bool callDefault = true;
    const LRESULT answer = HandleByObject(window, message, wParam, lParam, callDefault);
    return callDefault ? DefMDIChildProc(window, message, wParam, lParam) : answer;
}
