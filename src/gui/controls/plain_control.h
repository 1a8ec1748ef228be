#pragma once

#include "gui/gui_control_window.h"

// Any control of a dialog that needs no more than to be moved, shown or named.
class PlainControl : public GuiControlWindow {
public:
    PlainControl(EventWindow* dialog, int id) : GuiControlWindow(dialog, id) {}
};
