/*
 * Keeps the device context and scale that surfaces share, and gives the optional operations
 * defaults that do nothing or leave the work to the caller.
 */
#include "graphics/surface.h"

#include "graphics/gui_palette.h"

void Surface::AttachDC(HDC dc) {
    dc_ = dc;
}

void Surface::BeginMapping(int, int, int logicalWidth, int logicalHeight, float scaleWidth,
                           float scaleHeight) {
    // Showing 2000 logical units on 500 device units gives a scale of 4. A logical size of 0 gives
    // 0, which SetScale turns into 1.
    SetScale(static_cast<float>(logicalWidth) / scaleWidth,
             static_cast<float>(logicalHeight) / scaleHeight);
}

void Surface::SetScale(float x, float y) {
    scaleX_ = x == 0 ? 1 : x;
    scaleY_ = y == 0 ? 1 : y;
}

bool Surface::MeasureString(const GuiFont&, const String&, double&, double&, bool) {
    return false;
}

bool Surface::TextModeMatches(uint32_t) const {
    return true;
}

void Surface::CopyFrom(const RECT&, const Surface&, POINT) {}

void Surface::TileBitmap(const GuiBitmap&, const RECT&, POINT) {}

void Surface::TileBitmapAt(const GuiBitmap&, int, int, int, int, const RECT&) {}

GuiPalette Surface::SelectPalette(const GuiPalette&, bool) {
    return {};
}

void Surface::Control(int, void*) {}
