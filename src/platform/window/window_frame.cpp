/*
 * Works out where the parts of a window's frame lie, draws them and tells which part a point hits.
 * FrameLayout carves the window's rectangle from the outside in: border, caption with its buttons,
 * menu bar, client edge and scroll bars, and what remains is the client area. DrawFrame and
 * HitTest both read that one result, so a change to the carving reaches both. FrameMargins does
 * the same sum outwards, from style bits alone, and must be kept in step with the constructor.
 */
#include "platform/window/window_frame.h"

#include "platform/gdi.h"
#include "platform/gdi/device_context.h"
#include "platform/menus/menu_bar.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"
#include "platform/window/plain_drawing.h"
#include "platform/window/window_painting.h"

#include <algorithm>

namespace platform {
namespace {

constexpr int kCaptionHeight = 20;
constexpr int kToolCaptionHeight = 16;
constexpr int kScrollBarWidth = 17;
constexpr int kCornerGrip = 14; // how far from a corner both sides are sized
constexpr COLORREF kActiveLine = RGB(0x1C, 0x5F, 0xB4);
constexpr COLORREF kCloseRed = RGB(0xC4, 0x3A, 0x31);

bool HasCaption(DWORD style) {
    // WS_CAPTION is made of the WS_BORDER and WS_DLGFRAME bits, so both have to be set; a window
    // with only a thin border has no caption.
    return (style & WS_CAPTION) == WS_CAPTION;
}

// The program's frame takes the whole screen, without its menu bar, while it has no caption.
bool IsFullScreen(const WindowNode& window) {
    return window.isHosted && !HasCaption(window.style);
}

// The widest border that the style asks for wins. WS_THICKFRAME is tested first, as it often comes
// together with the caption bits, which include WS_DLGFRAME.
int BorderWidth(DWORD style, DWORD exStyle) {
    if (style & WS_THICKFRAME) return 4;
    if ((style & WS_DLGFRAME) || (exStyle & WS_EX_DLGMODALFRAME)) return 3;
    return style & WS_BORDER ? 1 : 0;
}

int EdgeWidth(DWORD exStyle) {
    return exStyle & WS_EX_CLIENTEDGE ? 2 : exStyle & WS_EX_STATICEDGE ? 1 : 0;
}

int CaptionHeight(DWORD style, DWORD exStyle) {
    if (!HasCaption(style)) return 0;
    return exStyle & WS_EX_TOOLWINDOW ? kToolCaptionHeight : kCaptionHeight;
}

// A button at the right end of what is left of the caption, which it takes away.
RECT TakeButton(RECT& caption) {
    int side = Height(caption);
    caption.right -= side;
    return {caption.right, caption.top, caption.right + side, caption.bottom};
}

// The small signs of caption buttons, drawn two pixels for each step of a slanted stroke.
void DrawCross(HDC dc, int x, int y, int size, COLORREF ink) {
    for (int i = 0; i < size; i++) {
        FillArea(dc, {x + i, y + i, x + i + 2, y + i + 1}, ink);
        FillArea(dc, {x + size - 1 - i, y + i, x + size + 1 - i, y + i + 1}, ink);
    }
}

void DrawEdge(HDC dc, const RECT& inside, int width) {
    // The outer line is dark and the second one light, so a static edge of width 1 gets only the
    // dark line.
    for (int i = 0; i < width; i++)
        OutlineArea(dc, Inset(inside, i), i ? RGB(0xE8, 0xE8, 0xE8) : GetSysColor(COLOR_BTNSHADOW));
}

void DrawCaption(HDC dc, const WindowNode& window, const FrameLayout& layout) {
    bool active = window.looksActive;
    COLORREF paper = GetSysColor(active ? COLOR_ACTIVECAPTION : COLOR_INACTIVECAPTION);
    COLORREF ink = GetSysColor(active ? COLOR_CAPTIONTEXT : COLOR_INACTIVECAPTIONTEXT);
    // Its band reaches up to the outer line.
    FillArea(dc, {1, 1, window.Width() - 1, layout.caption.bottom}, paper);
    // The layout has already taken the buttons off this rectangle, so a long title ends before
    // them.
    RECT text = layout.caption;
    text.left += 5;
    text.right -= 3;
    DrawTextLine(dc, text, window.text, ink, TextPlace::Left);
    bool isZoomed = window.style & WS_MAXIMIZE;
    bool isIconic = window.style & WS_MINIMIZE;
    if (!IsEmpty(layout.closeButton))
        DrawCaptionButton(dc, layout.closeButton, HTCLOSE, false, false, ink, paper);
    if (!IsEmpty(layout.maximizeButton))
        DrawCaptionButton(dc, layout.maximizeButton, HTMAXBUTTON, isZoomed, false, ink, paper);
    // A minimised window passes true here, which draws the restore sign in place of the minimise
    // sign.
    if (!IsEmpty(layout.minimizeButton))
        DrawCaptionButton(dc, layout.minimizeButton, HTMINBUTTON, isIconic, false, ink, paper);
}

} // namespace

RECT FrameMargins(DWORD style, DWORD exStyle, bool hasMenu) {
    int border = BorderWidth(style, exStyle) + EdgeWidth(exStyle);
    // With a thick frame, a caption and no client edge or menu, the margins are 4 at the sides and
    // bottom and 4 + 20 = 24 at the top.
    int top = border + CaptionHeight(style, exStyle) + (hasMenu ? GetSystemMetrics(SM_CYMENU) : 0);
    return {border, top, border, border};
}

FrameLayout::FrameLayout(const WindowNode& window)
    : FrameLayout(window, window.Width(), window.Height()) {}

FrameLayout::FrameLayout(const WindowNode& window, int width, int height) {
    const DWORD style = window.style;
    inside = {0, 0, width, height};
    // A hosted window gets no border, caption or buttons; its layout starts with the menu bar at
    // the very top.
    if (!window.isHosted) {
        // Limited to half the shorter side so that the inset cannot turn the rectangle inside out:
        // a 6 by 6 window with a thick frame gets 3 instead of 4.
        border = std::min(BorderWidth(style, window.exStyle), std::min(width, height) / 2);
        isSizable = (style & WS_THICKFRAME) && !(style & (WS_MINIMIZE | WS_MAXIMIZE));
        inside = Inset(inside, border);
        caption = inside;
        caption.bottom = std::min(inside.bottom, inside.top + CaptionHeight(style, window.exStyle));
        inside.top = caption.bottom;
    }
    if (!IsEmpty(caption) && (style & WS_SYSMENU)) {
        // Buttons are taken from the right, so the order of these calls is their order on screen:
        // close outermost, then maximise, then minimise.
        closeButton = TakeButton(caption);
        if (style & (WS_MAXIMIZEBOX | WS_MINIMIZEBOX) && !(window.exStyle & WS_EX_TOOLWINDOW)) {
            if (style & WS_MAXIMIZEBOX) maximizeButton = TakeButton(caption);
            if (style & WS_MINIMIZEBOX) minimizeButton = TakeButton(caption);
        }
    }
    // A child has an id in place of a menu, so it gets no menu bar.
    if (window.menu && !window.IsChild() && !IsFullScreen(window)) {
        menuBar = inside;
        menuBar.bottom = std::min(inside.bottom, inside.top + MenuBarHeight(window, Width(inside)));
        inside.top = menuBar.bottom;
    }
    client = Inset(inside, EdgeWidth(window.exStyle));
    // A client area narrower than the bar gets none, although the style asks for it.
    if ((style & WS_VSCROLL) && Width(client) >= kScrollBarWidth) {
        verticalBar = client;
        // The bar starts as a copy of the client area, and this one value then becomes the left
        // end of the bar and the right end of the client area.
        client.right = verticalBar.left = client.right - kScrollBarWidth;
    }
    if ((style & WS_HSCROLL) && Height(client) >= kScrollBarWidth) {
        // The client area has already lost the vertical bar's width, so this bar stops short of
        // the corner. A client of 100 by 100 with both bars shrinks to 83 by 83, and the corner is
        // the 17 by 17 square between the bars.
        horizontalBar = client;
        client.bottom = horizontalBar.top = client.bottom - kScrollBarWidth;
        if (!IsEmpty(verticalBar)) {
            corner = {verticalBar.left, horizontalBar.top, verticalBar.right, horizontalBar.bottom};
            verticalBar.bottom = horizontalBar.top;
        }
    }
    // In a tiny window the client edge can push the sides past each other; the client area then
    // becomes empty and never has a negative size.
    client.right = std::max(client.left, client.right);
    client.bottom = std::max(client.top, client.bottom);
}

int FrameLayout::HitTest(POINT point) const {
    // Rebuilds the outer rectangle by undoing the cuts. The top of inside has moved down past the
    // caption and menu bar, so it is taken from the uppermost of these that exists.
    RECT whole = Inset(inside, -border);
    if (!IsEmpty(caption)) whole.top = caption.top - border;
    if (!IsEmpty(menuBar)) whole.top = std::min(whole.top, menuBar.top - border);
    if (!Contains(whole, point)) return HTNOWHERE;
    if (Contains(client, point)) return HTCLIENT;
    if (Contains(closeButton, point)) return HTCLOSE;
    if (Contains(maximizeButton, point)) return HTMAXBUTTON;
    if (Contains(minimizeButton, point)) return HTMINBUTTON;
    if (Contains(menuBar, point)) return HTMENU;
    if (Contains(horizontalBar, point)) return HTHSCROLL;
    if (Contains(verticalBar, point)) return HTVSCROLL;
    if (Contains(caption, point)) return HTCAPTION;
    // What is still unclaimed inside the border is the client edge and the corner between the
    // scroll bars.
    if (Contains(inside, point)) return HTBORDER;
    if (!isSizable) return HTBORDER;
    // From here on the point lies on the outer border. Near a corner both sides are sized: in a
    // 200 by 100 window, (10, 2) and (2, 10) both give HTTOPLEFT, while (2, 50) gives HTLEFT.
    bool left = point.x < whole.left + kCornerGrip;
    bool right = point.x >= whole.right - kCornerGrip;
    if (point.y < whole.top + border) return left ? HTTOPLEFT : right ? HTTOPRIGHT : HTTOP;
    if (point.y >= whole.bottom - border)
        return left ? HTBOTTOMLEFT : right ? HTBOTTOMRIGHT : HTBOTTOM;
    bool top = point.y < whole.top + kCornerGrip;
    bool bottom = point.y >= whole.bottom - kCornerGrip;
    if (left) return top ? HTTOPLEFT : bottom ? HTBOTTOMLEFT : HTLEFT;
    // The top and bottom strips and the left side are ruled out by now, so only the right side
    // remains.
    return top ? HTTOPRIGHT : bottom ? HTBOTTOMRIGHT : HTRIGHT;
}

void DrawCaptionButton(HDC dc, const RECT& button, int hitCode, bool isZoomed, bool isPressed,
                       COLORREF ink, COLORREF paper) {
    if (isPressed) {
        paper = hitCode == HTCLOSE ? kCloseRed : GetSysColor(COLOR_BTNSHADOW);
        ink = GetSysColor(COLOR_HIGHLIGHTTEXT);
    }
    FillArea(dc, button, paper);
    constexpr int kSign = 8;
    // Centres the sign: in a button {176, 4, 196, 24} it starts at x 182 and y 10.
    int x = (button.left + button.right - kSign) / 2;
    int y = (button.top + button.bottom - kSign) / 2;
    if (hitCode == HTCLOSE) return DrawCross(dc, x, y, kSign, ink);
    if (isZoomed) { // two windows, one behind the other
        OutlineArea(dc, {x + 2, y, x + kSign + 1, y + kSign - 2}, ink);
        // Covers the part of the rear window that the front one hides, so it must come between the
        // two outlines.
        FillArea(dc, {x, y + 2, x + kSign - 1, y + kSign}, paper);
        OutlineArea(dc, {x, y + 2, x + kSign - 1, y + kSign}, ink);
    } else if (hitCode == HTMAXBUTTON) {
        OutlineArea(dc, {x, y, x + kSign + 1, y + kSign}, ink);
        FillArea(dc, {x, y, x + kSign + 1, y + 2}, ink);
    } else {
        FillArea(dc, {x, y + kSign - 2, x + kSign, y + kSign}, ink);
    }
}

void DrawFrame(WindowNode& window) {
    FrameLayout layout(window);
    RECT whole{0, 0, window.Width(), window.Height()};
    // The client area fills the whole window, so there is no frame to draw.
    if (Same(window.client, whole)) return;
    // The region is in client coordinates, while the drawing below counts from the frame's corner.
    // With the client at (4, 24), the whole window starts at (-4, -24). Taking the client area out
    // keeps frame drawing from painting over it.
    Region around(Moved(whole, -window.client.left, -window.client.top));
    around.Subtract(RECT{0, 0, window.ClientWidth(), window.ClientHeight()});
    HDC dc = OpenContext(window, Part::Frame, &around);
    if (layout.border) {
        COLORREF line = window.looksActive ? kActiveLine : GetSysColor(COLOR_BTNSHADOW);
        // Only a window with a caption shows by its outline that it is active.
        if (!HasCaption(window.style)) line = GetSysColor(COLOR_BTNSHADOW);
        OutlineArea(dc, whole, line);
        for (int i = 1; i < layout.border; i++)
            OutlineArea(dc, Inset(whole, i), GetSysColor(COLOR_BTNFACE));
    }
    // Comes after the border because the caption's band covers the border's inner lines at the
    // top.
    if (!IsEmpty(layout.caption)) DrawCaption(dc, window, layout);
    if (!IsEmpty(layout.menuBar)) DrawMenuBarOf(window, dc, layout.menuBar);
    DrawEdge(dc, layout.inside, EdgeWidth(window.exStyle));
    if (!IsEmpty(layout.horizontalBar))
        window.scrollBars[SB_HORZ].Draw(dc, layout.horizontalBar, false);
    if (!IsEmpty(layout.verticalBar)) window.scrollBars[SB_VERT].Draw(dc, layout.verticalBar, true);
    if (!IsEmpty(layout.corner)) FillArea(dc, layout.corner, GetSysColor(COLOR_SCROLLBAR));
    CloseContext(dc);
}

} // namespace platform

using namespace platform;

// Turns a wanted client rectangle into the window rectangle around it: {0, 0, 300, 200} with a
// thick frame, a caption and no menu becomes {-4, -24, 304, 204}.
BOOL AdjustWindowRectEx(RECT* rectangle, DWORD style, BOOL hasMenu, DWORD exStyle) {
    RECT margins = FrameMargins(style, exStyle, hasMenu);
    rectangle->left -= margins.left;
    rectangle->top -= margins.top;
    rectangle->right += margins.right;
    rectangle->bottom += margins.bottom;
    return TRUE;
}
