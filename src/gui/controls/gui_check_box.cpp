#include "gui/controls/gui_check_box.h"

#include "platform/controls.h"
#include "platform/window.h"

GuiCheckBox::GuiCheckBox(EventWindow* parent, int id, const String& text, int x, int y, int width,
                         int height)
    : GuiControlWindow(parent, id, NoWindowYet()) {
    CreateControl(u"BUTTON", text, WS_CHILD | WS_VISIBLE | BS_AUTOCHECKBOX, x, y, width, height);
}

int GuiCheckBox::GetCheckState() const {
    return static_cast<int>(SendMessage(handle_, BM_GETCHECK, 0, 0));
}

void GuiCheckBox::SetCheckState(int state) {
    const bool isKnown = state == kChecked || state == kIndeterminate;
    SendMessage(handle_, BM_SETCHECK, static_cast<WPARAM>(isKnown ? state : kUnchecked), 0);
}
