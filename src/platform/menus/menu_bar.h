#pragma once

#include "platform/types.h"

#include <vector>

namespace platform {

struct WindowNode;

// Where the items of a window's menu bar lie, measured from the bar's corner; they wrap like words.
// While a document window is maximised, its buttons stand at the bar's end.
struct MenuBarLayout {
    std::vector<RECT> items;
    RECT minimizeButton{};
    RECT restoreButton{};
    RECT closeButton{};
    int height = 0;

    MenuBarLayout(const WindowNode& window, int width);
    int ItemAt(POINT point) const;   // -1 for none
    int ButtonAt(POINT point) const; // an HT code, 0 for none
};

int MenuBarHeight(const WindowNode& window, int width);
void DrawMenuBarOf(const WindowNode& window, HDC dc, const RECT& bar);
// The bar on the screen, empty without one.
RECT MenuBarOnScreen(const WindowNode& window);

} // namespace platform
