#pragma once

#include "core/text/utf16_string.h"
#include "platform/types.h"

class GuiWindow;

// Gives the tip for each place of a window.
class ToolTipCallback {
public:
    virtual String GetToolTipText(POINT client) = 0; // empty: no tip there
    virtual GuiWindow* GetToolTipWindow() = 0;

protected:
    ~ToolTipCallback() = default;
};
