#include "gui/custom_control.h"

#include "gui/window_classes.h"
#include "platform/window.h"

CustomControl::CustomControl(EventWindow* parent, const String& text, int id, int x, int y,
                             int width, int height)
    : GuiControlWindow(parent, id, NoWindowYet()) {
    CreateControl(kCustomControlClass, text, WS_CHILD | WS_VISIBLE, x, y, width, height);
}

LRESULT CustomControl::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                     bool& callDefault) {
    if (message != WM_DESTROY)
        return GuiControlWindow::HandleMessage(window, message, wParam, lParam, callDefault);
    UnbindWindow();
    callDefault = false;
    return 0;
}
