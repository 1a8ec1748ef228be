#pragma once

#include "platform/types.h"

// Which window is active, has the focus and holds the mouse.
namespace platform {

struct WindowNode;

HWND ActiveWindow();
HWND FocusWindow();
HWND CaptureWindow();

// Makes a top-level window active, with WM_ACTIVATE and the change of focus; null: none.
void Activate(WindowNode* window, bool byMouse = false);
// The window was hidden, disabled or is about to go: what it held passes on.
void GiveUpActivation(WindowNode& node);
void GiveUpFocusAndCapture(WindowNode& node); // also what its children held

// The native window gained or lost the desktop's focus.
void SetProgramActive(bool active);

} // namespace platform
