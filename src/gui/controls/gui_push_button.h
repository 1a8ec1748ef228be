#pragma once

#include "gui/controls/subclassed_control.h"

class GuiPushButton : public SubclassedControl {
public:
    GuiPushButton(EventWindow* dialog, int id);
    GuiPushButton(EventWindow* parent, int id, const String& text, int x, int y, int width,
                  int height, bool isDefault = false);

    virtual bool CanPress() { return true; } // false: the mouse does nothing

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
};
