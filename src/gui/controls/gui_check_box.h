#pragma once

#include "gui/gui_control_window.h"

class GuiCheckBox : public GuiControlWindow {
public:
    enum State { kUnchecked, kChecked, kIndeterminate };

    GuiCheckBox(EventWindow* dialog, int id) : GuiControlWindow(dialog, id) {}
    GuiCheckBox(EventWindow* parent, int id, const String& text, int x, int y, int width,
                int height);

    bool IsChecked() const { return GetCheckState() == kChecked; }
    void SetChecked(bool isChecked) { SetCheckState(isChecked); }
    int GetCheckState() const;
    void SetCheckState(int state); // others than the three: unchecked
};
