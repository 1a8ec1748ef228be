#pragma once

#include "graphics/gui_color.h"
#include "platform/types.h"

// The screen, and how the system draws on it. Sizes are in pixels, unless said.
RECT GetScreenRect();    // from 0, 0
RECT GetDisplaySizeMm(); // the same in millimetres
RECT GetWorkArea();      // without the desktop's own bars, over all monitors
SIZE GetPixelsPerInch();

SIZE GetIconSize();
SIZE GetSmallIconSize();
SIZE GetCursorSize();
SIZE GetFullScreenSize(); // the client area of a maximised window

GuiColor GetSystemColour(int color); // a COLOR_ value
