#include "gui/controls/gui_radio_button.h"

#include "platform/controls.h"
#include "platform/window.h"

GuiRadioButton::GuiRadioButton(EventWindow* parent, int id, const String& text, int x, int y,
                               int width, int height, bool startsGroup)
    : GuiControlWindow(parent, id, NoWindowYet()) {
    const DWORD group = startsGroup ? WS_GROUP : 0;
    CreateControl(u"BUTTON", text, WS_CHILD | WS_VISIBLE | BS_AUTORADIOBUTTON | group, x, y, width,
                  height);
}

bool GuiRadioButton::IsChecked() const {
    return SendMessage(handle_, BM_GETCHECK, 0, 0) == BST_CHECKED;
}

void GuiRadioButton::SetChecked(bool isChecked) {
    SendMessage(handle_, BM_SETCHECK, isChecked, 0);
}
