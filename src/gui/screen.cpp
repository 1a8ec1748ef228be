#include "gui/screen.h"

#include "graphics/display_surface.h"
#include "platform/gdi.h"
#include "platform/window.h"

#include <algorithm>

namespace {

SIZE MetricPair(int width, int height) {
    return {GetSystemMetrics(width), GetSystemMetrics(height)};
}

SIZE DisplayCaps(int horizontal, int vertical) {
    const DisplaySurface display;
    return {GetDeviceCaps(display.GetDC(), horizontal), GetDeviceCaps(display.GetDC(), vertical)};
}

} // namespace

RECT GetScreenRect() {
    return {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
}

RECT GetDisplaySizeMm() {
    const SIZE size = DisplayCaps(HORZSIZE, VERTSIZE);
    return {0, 0, size.cx, size.cy};
}

RECT GetWorkArea() {
    RECT area = GetScreenRect();
    SystemParametersInfo(SPI_GETWORKAREA, 0, &area, 0);
    const int left = GetSystemMetrics(SM_XVIRTUALSCREEN);
    const int top = GetSystemMetrics(SM_YVIRTUALSCREEN);
    return {left, std::max<int>(area.top, top), left + GetSystemMetrics(SM_CXVIRTUALSCREEN),
            std::min<int>(area.bottom, top + GetSystemMetrics(SM_CYVIRTUALSCREEN))};
}

SIZE GetPixelsPerInch() {
    return DisplayCaps(LOGPIXELSX, LOGPIXELSY);
}

SIZE GetIconSize() {
    return MetricPair(SM_CXICON, SM_CYICON);
}

SIZE GetSmallIconSize() {
    return MetricPair(SM_CXSMICON, SM_CYSMICON);
}

SIZE GetCursorSize() {
    return MetricPair(SM_CXCURSOR, SM_CYCURSOR);
}

SIZE GetFullScreenSize() {
    return MetricPair(SM_CXFULLSCREEN, SM_CYFULLSCREEN);
}

GuiColor GetSystemColour(int color) {
    return FromColorRef(GetSysColor(color));
}
