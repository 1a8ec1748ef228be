/*
 * Makes a plain child window for an owner and cuts its tie to the window handle on WM_DESTROY,
 * leaving all other messages to ManagedWindow.
 */
#include "gui/child_window.h"

#include "gui/window_classes.h"
#include "platform/window.h"

ChildWindow::ChildWindow(GuiWindow* owner, int x, int y, int width, int height, DWORD style, int id)
    : owner_(owner) {
    Create(kChildWindowClass, String(), style | WS_CHILD, x, y, width, height, owner,
           reinterpret_cast<HMENU>(static_cast<intptr_t>(id)));
}

LRESULT ChildWindow::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                   bool& callDefault) {
    if (message != WM_DESTROY)
        return ManagedWindow::HandleMessage(window, message, wParam, lParam, callDefault);
    // WM_DESTROY is answered here and does not get to ManagedWindow's handler.
    UnbindWindow();
    return 0;
}
