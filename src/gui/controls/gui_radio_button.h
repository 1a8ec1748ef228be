#pragma once

#include "gui/gui_control_window.h"

class GuiRadioButton : public GuiControlWindow {
public:
    GuiRadioButton(EventWindow* dialog, int id) : GuiControlWindow(dialog, id) {}
    GuiRadioButton(EventWindow* parent, int id, const String& text, int x, int y, int width,
                   int height, bool startsGroup);

    bool IsChecked() const;
    void SetChecked(bool isChecked); // leaves the others of its group alone
};
