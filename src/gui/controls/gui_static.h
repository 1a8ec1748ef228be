#pragma once

#include "gui/gui_control_window.h"

// A line or block of text.
class GuiStatic : public GuiControlWindow {
public:
    enum Alignment { kLeft, kRight, kCentre };

    GuiStatic(EventWindow* dialog, int id) : GuiControlWindow(dialog, id) {}
    GuiStatic(EventWindow* parent, int id, const String& text, int x, int y, int width, int height,
              int alignment = kLeft);
};
