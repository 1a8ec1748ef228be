#pragma once

#include "platform/gdi/region.h"
#include "platform/window/scroll_bar_part.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace platform {

class PixelSurface;
struct WindowClass;

// One window: its place in the tree, its data, and what of it has to be painted. A destroyed node
// stays in memory until no message is being handled, so that its address can be held across one.
struct WindowNode {
    HWND handle = nullptr;
    WindowClass* windowClass = nullptr;
    WNDPROC procedure = nullptr;
    bool isDestroyed = false;

    DWORD style = 0;
    DWORD exStyle = 0;
    UINT_PTR id = 0;      // of a child
    HMENU menu = nullptr; // of any other window
    HMENU systemMenu = nullptr;
    HINSTANCE instance = nullptr;
    LONG_PTR userData = 0;
    std::vector<char> extra;
    std::u16string text;
    HICON icons[2] = {}; // small and big
    DWORD helpId = 0;
    BYTE alpha = 255;

    WindowNode* parent = nullptr; // of a top-level window: the desktop
    WindowNode* owner = nullptr;
    std::vector<WindowNode*> children; // topmost first

    RECT frame{};  // in the parent's client coordinates
    RECT client{}; // measured from the frame's corner
    RECT normal{}; // the frame to come back to when minimised or maximised
    bool restoresToMaximized = false;
    // Where it was put, while the screen has no room for it there.
    std::optional<POINT> wantedCorner;
    bool isHosted = false; // the program's frame: it fills the display, whose title it shares

    bool awaitsFirstShow = true; // what is laid out by what shows wants WM_SIZE again then
    bool drawsNothing = false; // WM_SETREDRAW
    bool isFrameStale = false; // the non-client part wants painting
    bool wantsErase = false;
    bool looksActive = false;
    bool isHiddenWithOwner = false;        // the owner is minimised
    Region update;                         // in client coordinates
    std::shared_ptr<PixelSurface> surface; // of a top-level window, as large as its frame

    ScrollBarPart scrollBars[2]; // SB_HORZ and SB_VERT

    bool IsChild() const { return style & 0x40000000; }
    bool IsShown() const { return style & 0x10000000; } // by its own flag
    bool IsDisabled() const { return style & 0x08000000; }
    int Width() const { return frame.right - frame.left; }
    int Height() const { return frame.bottom - frame.top; }
    int ClientWidth() const { return client.right - client.left; }
    int ClientHeight() const { return client.bottom - client.top; }
};

} // namespace platform
