/*
 * Draws a folder and a file icon from plain boxes, at the top left corner the caller gives. The
 * folder has fixed colours, while the file takes its own from the system.
 */
#include "platform/dialogs/file_icons.h"

#include "platform/controls/look.h"
#include "platform/window.h"

namespace platform {

void DrawFolderIcon(HDC dc, int x, int y) {
    constexpr COLORREF kPaper = RGB(0xF3, 0xCF, 0x74);
    constexpr COLORREF kEdge = RGB(0xC2, 0x96, 0x2C);
    SmoothDrawing drawing(dc, {x, y, x + kFileIconSize.cx, y + kFileIconSize.cy});
    // The tab comes first, as the body then covers all but its top.
    drawing.Box({x, y, x + 7, y + 5}, 1.5, kPaper, kEdge);
    drawing.Box({x, y + 2, x + kFileIconSize.cx, y + kFileIconSize.cy}, 1.5, kPaper, kEdge);
}

void DrawFileIcon(HDC dc, int x, int y) {
    const COLORREF line = GetSysColor(COLOR_BTNSHADOW);
    SmoothDrawing drawing(dc, {x, y - 1, x + kFileIconSize.cx, y + kFileIconSize.cy + 1});
    drawing.Box({x + 2, y - 1, x + 12, y + kFileIconSize.cy + 1}, 1, GetSysColor(COLOR_WINDOW),
                line);
    for (int row = 2; row <= 8; row += 3)
        drawing.Box({x + 4, y + row, x + 10, y + row + 1}, 0, line, line);
}

} // namespace platform
