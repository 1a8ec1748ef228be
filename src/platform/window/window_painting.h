#pragma once

#include "platform/window/window_tree.h"

// What has to be painted, and the device contexts of windows.
namespace platform {

enum class WithChildren { ByStyle, Always, Never };

// `area` is in client coordinates. By style, children are invalid too unless the window clips them.
void Invalidate(WindowNode& node, const Region& area, bool erase,
                WithChildren children = WithChildren::ByStyle);
// The whole window with its frame and children.
void InvalidateAll(WindowNode& node);
// `area` is in surface coordinates and names pixels that belong to the node or its children.
void InvalidateOnSurface(WindowNode& node, Region area);

// The next window that needs WM_PAINT; paints stale frames on the way. Null: nothing is left.
WindowNode* NextToPaint(HWND within);
bool IsAnythingToPaint();
void PaintNow(WindowNode& node); // with its children

// A context that draws on the window; `area`, in client coordinates, limits it further.
HDC OpenContext(WindowNode& node, Part part, const Region* area = nullptr);
bool CloseContext(HDC dc);
// To be called when windows moved, appeared or went while contexts may be open.
void RefreshContexts();

// Only over whole pixels; else what was to be moved is painted anew.
bool CanMovePixels(const PixelSurface& surface, int dx, int dy);
// Moves pixels of a surface: `target` says where they arrive.
void MovePixels(PixelSurface& surface, const Region& target, int dx, int dy);

// The class brush of a window, also when it is given as a system colour; null for none.
HBRUSH ClassBrush(const WindowNode& node);

} // namespace platform
