#pragma once

#include "platform/types.h"

struct MINMAXINFO;

// Moving, sizing, showing, minimising and maximising windows.
namespace platform {

struct WindowNode;

// Beside the SWP flags of callers, WM_WINDOWPOSCHANGED carries what really happened.
constexpr UINT SWP_NOCLIENTSIZE = 0x0800;
constexpr UINT SWP_NOCLIENTMOVE = 0x1000;
constexpr UINT SWP_STATECHANGED = 0x8000; // minimised, maximised or restored: always WM_SIZE

// The limits that the window itself sets (WM_GETMINMAXINFO).
MINMAXINFO AskSizeLimits(WindowNode& window);
void RecalculateClient(WindowNode& window); // WM_NCCALCSIZE
void SendSizeAndMove(WindowNode& window, bool moved, bool sized);

// The display has a new size: desktop and frame follow.
void FollowDisplaySize();
// The native window was minimised, maximised or restored.
void FollowDisplayState();

} // namespace platform
