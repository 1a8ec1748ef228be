#pragma once

#include "platform/types.h"

namespace platform {

struct WindowNode;

// Where the parts of a window around its client area lie, measured from the frame's corner. The
// client area, hit codes and drawing all come from here, so that they always agree. Parts that a
// window lacks are empty.
struct FrameLayout {
    int border = 0; // width of the outer border
    bool isSizable = false;
    RECT caption{};
    RECT closeButton{};
    RECT maximizeButton{};
    RECT minimizeButton{};
    RECT systemMenu{}; // the icon
    RECT menuBar{};
    RECT inside{}; // between menu bar and borders: client area and scroll bars
    RECT horizontalBar{};
    RECT verticalBar{};
    RECT corner{}; // between two scroll bars
    RECT client{};

    FrameLayout(const WindowNode& window, int width, int height);
    explicit FrameLayout(const WindowNode& window);
    int HitTest(POINT point) const; // an HT code
};

// How far the frame reaches beyond the client area on each side, for a menu bar of one row.
RECT FrameMargins(DWORD style, DWORD exStyle, bool hasMenu);

void DrawFrame(WindowNode& window); // WM_NCPAINT
// The buttons of a maximised document window are drawn on the frame's menu bar too.
void DrawCaptionButton(HDC dc, const RECT& button, int hitCode, bool isZoomed, bool isPressed,
                       COLORREF ink, COLORREF paper);

} // namespace platform
