#pragma once

#include "platform/window/window_node.h"

// Where windows are: handles, kinship, order, coordinates and what of them can be seen.
namespace platform {

WindowNode& Desktop(); // the root; its client area is the screen
WindowNode* FindNode(HWND window);
WindowNode* CheckNode(HWND window); // leaves an error code when there is none
WindowNode& AddNode(WindowClass& windowClass);
void RetireNode(WindowNode& node); // the handle is dead from here on
void BuryRetiredNodes();           // only when no message is being handled

// The program's frame, which fills the display; null before it exists.
WindowNode* HostedFrame();

WindowNode& TopLevelOf(WindowNode& node);
const WindowNode& TopLevelOf(const WindowNode& node);
bool IsWithin(const WindowNode& node, const WindowNode& ancestor); // a node is within itself
bool IsShownInTree(const WindowNode& node);
bool IsEnabledInTree(const WindowNode& node);

POINT ClientOrigin(const WindowNode& node); // on the screen
RECT FrameOnScreen(const WindowNode& node);
RECT ClientOnScreen(const WindowNode& node);
POINT SurfaceOrigin(const WindowNode& node); // of the client area, on the top-level's surface

enum class Part { Frame, Client };
// What drawing on a window may touch, in surface coordinates. Children are left out when asked;
// siblings above it when the window clips them, or always when `strictly`.
Region VisiblePart(const WindowNode& node, Part part, bool withoutChildren, bool strictly = false);

// Puts a window below `after` or at HWND_TOP, HWND_BOTTOM ... Owned windows stay above their
// owners.
void Reorder(WindowNode& node, HWND after);

// Locked by LockWindowUpdate: nothing draws on it or its children.
void LockDrawing(HWND window);
HWND LockedWindow();

} // namespace platform
