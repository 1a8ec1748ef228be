#include "gui/controls/gui_push_button.h"

#include "platform/controls.h"
#include "platform/window.h"

GuiPushButton::GuiPushButton(EventWindow* dialog, int id) : SubclassedControl(dialog, id) {
    Subclass();
}

GuiPushButton::GuiPushButton(EventWindow* parent, int id, const String& text, int x, int y,
                             int width, int height, bool isDefault)
    : SubclassedControl(parent, id, NoWindowYet()) {
    const DWORD kind = isDefault ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON;
    CreateControl(u"BUTTON", text, WS_CHILD | WS_VISIBLE | WS_TABSTOP | kind, x, y, width, height);
    Subclass();
}

LRESULT GuiPushButton::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_LBUTTONDOWN && !CanPress()) return 0;
    return SubclassedControl::HandleControlMessage(message, wParam, lParam);
}
