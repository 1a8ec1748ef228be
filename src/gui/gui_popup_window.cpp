#include "gui/gui_popup_window.h"

#include "gui/window_classes.h"
#include "platform/window.h"

namespace {

DWORD WindowStyle(int style) {
    DWORD result = WS_POPUP;
    if (style & GuiPopupWindow::kDialogFrame)
        result |= WS_DLGFRAME;
    else if (style & GuiPopupWindow::kThinBorder)
        result |= WS_BORDER;
    if (style & GuiPopupWindow::kSizingBorder) result |= WS_THICKFRAME;
    if (style & GuiPopupWindow::kCaption) result |= WS_CAPTION;
    if (style & GuiPopupWindow::kSystemMenu) result |= WS_SYSMENU;
    return result;
}

DWORD ExtendedStyle(int style) {
    return (style & GuiPopupWindow::kToolWindow ? WS_EX_TOOLWINDOW : 0) |
           (style & GuiPopupWindow::kClientEdge ? WS_EX_CLIENTEDGE : 0);
}

} // namespace

GuiPopupWindow::GuiPopupWindow(const GuiWindow* owner, const String& title, int x, int y, int width,
                               int height, int style) {
    Create(kPopupWindowClass, title, WindowStyle(style), x, y, width, height, owner, nullptr,
           ExtendedStyle(style));
}

LRESULT GuiPopupWindow::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                      bool& callDefault) {
    switch (message) {
    case WM_DESTROY:
        UnbindWindow();
        return OnDestroyed(), 0;
    case WM_ACTIVATE:
        return LOWORD(wParam) != WA_INACTIVE ? OnActivate() : OnDeactivate(), 0;
    case WM_ERASEBKGND:
        if (!OnEraseBackground(reinterpret_cast<HDC>(wParam))) return 0;
        callDefault = false;
        return 1;
    case WM_COMMAND:
    case WM_SYSCOMMAND:
        if (forwardsCommands_) {
            PostMessage(GetParent(window), message, wParam, lParam);
            callDefault = false;
            return 0;
        }
        // A close that comes from the keyboard was meant for the frame.
        if (message == WM_SYSCOMMAND && (wParam & 0xFFF0) == SC_CLOSE &&
            !HIWORD(static_cast<UINT_PTR>(lParam))) {
            callDefault = false;
            return 0;
        }
        break;
    }
    return ManagedWindow::HandleMessage(window, message, wParam, lParam, callDefault);
}
