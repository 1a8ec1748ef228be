/*
 * Lays out, measures, hit-tests and draws the menu bar of a window. MenuBarLayout does the
 * arithmetic: it places the items in rows and, when the frame has a maximised document, reserves
 * room at the right for that document's three buttons. Its rectangles start at the bar's own
 * corner, so drawing moves them by the bar's position. They also stand in the order of the menu's
 * items, and drawing pairs the two by index.
 */
#include "platform/menus/menu_bar.h"

#include "platform/gdi.h"
#include "platform/gdi/device_context.h"
#include "platform/mdi/document_client.h"
#include "platform/menus.h"
#include "platform/menus/menu.h"
#include "platform/menus/menu_tracking.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"
#include "platform/window/plain_drawing.h"
#include "platform/window/window_frame.h"
#include "platform/window/window_tree.h"

namespace platform {
namespace {

constexpr int kRowHeight = 20;
constexpr int kItemMargin = 8;
constexpr int kDocumentSignWidth = 26;
constexpr int kButtonWidth = 20;

// Opened once and kept, so measuring text needs no window and no new context for each item.
HDC MeasuringContext() {
    static HDC dc = OpenDisplayDC();
    return dc;
}

int ItemWidth(const MenuItem& item) {
    if (item.type & MF_BITMAP) return kDocumentSignWidth;
    return TextWidth(MeasuringContext(), Label(item.text).text) + 2 * kItemMargin;
}

// Stands for the maximised document's system menu: a small sheet of paper.
void DrawDocumentSign(HDC dc, const RECT& item) {
    // The sheet is 11 by 14 pixels around the middle: in an item 26 wide and 20 high it begins at
    // 8, 3.
    int x = (item.left + item.right) / 2 - 5;
    int y = (item.top + item.bottom) / 2 - 7;
    FillArea(dc, {x, y, x + 11, y + 14}, GetSysColor(COLOR_3DDKSHADOW));
    FillArea(dc, {x + 1, y + 1, x + 10, y + 13}, GetSysColor(COLOR_WINDOW));
    for (int line = 3; line <= 9; line += 3)
        FillArea(dc, {x + 3, y + line, x + 8, y + line + 1}, GetSysColor(COLOR_BTNSHADOW));
}

} // namespace

MenuBarLayout::MenuBarLayout(const WindowNode& window, int width) {
    Menu* menu = FindMenu(window.menu);
    if (!menu) return;
    int room = width;
    if (ZoomedDocument(window.handle)) {
        // The room shrinks for all rows, though the buttons stand in the first: a width of 400
        // leaves 340 for items, with buttons at 340, 360 and 380.
        room -= 3 * kButtonWidth;
        minimizeButton = {room, 0, room + kButtonWidth, kRowHeight};
        restoreButton = Moved(minimizeButton, kButtonWidth, 0);
        closeButton = Moved(restoreButton, kButtonWidth, 0);
    }
    int x = 0, y = 0;
    for (const MenuItem& item : menu->items) {
        int itemWidth = ItemWidth(item);
        // An item that does not fit starts a new row, but never when it is already first, so a
        // very wide one leaves no empty row above it.
        if (x > 0 && x + itemWidth > room) x = 0, y += kRowHeight;
        items.push_back({x, y, x + itemWidth, y + kRowHeight});
        x += itemWidth;
    }
    // Even a menu without items takes one row.
    height = y + kRowHeight;
}

int MenuBarLayout::ItemAt(POINT point) const {
    for (size_t i = 0; i < items.size(); i++)
        if (Contains(items[i], point)) return static_cast<int>(i);
    return -1;
}

// Answers with the hit-test codes of caption buttons, the restore button as HTMAXBUTTON, or 0
// beside them.
int MenuBarLayout::ButtonAt(POINT point) const {
    if (Contains(closeButton, point)) return HTCLOSE;
    if (Contains(restoreButton, point)) return HTMAXBUTTON;
    return Contains(minimizeButton, point) ? HTMINBUTTON : 0;
}

// The height depends on where the items wrap, so the whole layout has to be worked out for this
// width.
int MenuBarHeight(const WindowNode& window, int width) {
    return MenuBarLayout(window, width).height;
}

void DrawMenuBarOf(const WindowNode& window, HDC dc, const RECT& bar) {
    Menu* menu = FindMenu(window.menu);
    if (!menu) return;
    HBRUSH background = menu->background ? menu->background : GetSysColorBrush(COLOR_MENU);
    FillRect(dc, &bar, background);
    MenuBarLayout layout(window, Width(bar));
    int open = OpenBarItem(window.handle);
    for (size_t i = 0; i < layout.items.size(); i++) {
        const MenuItem& item = menu->items[i];
        RECT place = Moved(layout.items[i], bar.left, bar.top);
        bool isOpen = static_cast<int>(i) == open;
        if (isOpen) FillRect(dc, &place, GetSysColorBrush(COLOR_HIGHLIGHT));
        COLORREF ink = GetSysColor(isOpen             ? COLOR_HIGHLIGHTTEXT
                                   : item.IsEnabled() ? COLOR_MENUTEXT
                                                      : COLOR_GRAYTEXT);
        if (item.type & MF_BITMAP)
            DrawDocumentSign(dc, place);
        else
            DrawLabel(dc, place, Label(item.text), ink, TextPlace::Centre);
    }
    COLORREF ink = GetSysColor(COLOR_MENUTEXT), paper = GetSysColor(COLOR_MENU);
    LOGBRUSH record{};
    // The buttons are painted on the colour of the menu's own brush; if the brush cannot be read,
    // the system's menu colour stays.
    if (GetObject(background, sizeof(record), &record)) paper = record.lbColor;
    // The layout sets the button rectangles only for a maximised document.
    if (IsEmpty(layout.closeButton)) return;
    auto button = [&](const RECT& place, int code, bool isZoomed) {
        DrawCaptionButton(dc, Moved(place, bar.left, bar.top), code, isZoomed, false, ink, paper);
    };
    button(layout.minimizeButton, HTMINBUTTON, false);
    button(layout.restoreButton, HTMAXBUTTON, true);
    button(layout.closeButton, HTCLOSE, false);
}

// The frame layout counts from the window's corner, so adding the corner's place on screen gives
// screen coordinates.
RECT MenuBarOnScreen(const WindowNode& window) {
    RECT frame = FrameOnScreen(window);
    return Moved(FrameLayout(window).menuBar, frame.left, frame.top);
}

} // namespace platform
