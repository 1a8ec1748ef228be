#pragma once

#include "platform/types.h"

// The heading of a group in dialogs: a text and an etched line to the right edge, or only the line.
// Templates name the class; there is no object for it.
LRESULT SeparatorProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
