#pragma once

#include "gui/gui_control_window.h"

// A control that the program draws itself.
class CustomControl : public GuiControlWindow {
public:
    CustomControl(EventWindow* parent, const String& text, int id, int x, int y, int width,
                  int height);

    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;
};
