#pragma once

#include "platform/common_controls.h"

class ToolTipCallback;

// Tips that follow the pointer over a window, their text asked for at every place.

// How a tip window knows a tracked window.
TOOLINFO TrackedTool(HWND window);
void TrackTips(ToolTipCallback& callback, HWND window, HWND tip);
// The tip window goes; what it tracked is left to itself.
void ForgetTrackedTips(HWND tip);
