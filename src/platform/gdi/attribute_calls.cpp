/*
 * Reads and changes the drawing attributes in a context's DrawingState, the part that SaveDC
 * copies and RestoreDC brings back. Most setters go through one helper that stores the new value
 * and hands back the old one. The two origins are plain offsets, which LPtoDP adds to points and
 * DPtoLP takes away again.
 */
#include "platform/gdi/device_context_object.h"

#include <utility>

using namespace platform;

namespace {

// The member pointer names the field to change. Without a context the answer is 0, which for a
// colour would mean black, so the colour setters test the context themselves and answer
// CLR_INVALID.
template <class Value>
Value Exchange(HDC dc, Value DrawingState::*attribute, Value value) {
    return dc ? std::exchange(dc->state.*attribute, value) : Value{};
}

BOOL SetOrigin(HDC dc, POINT DrawingState::*origin, int x, int y, POINT* previous) {
    if (!dc) return FALSE;
    const POINT old = std::exchange(dc->state.*origin, POINT{x, y});
    if (previous) *previous = old;
    return TRUE;
}

} // namespace

int GetMapMode(HDC dc) {
    return dc ? MM_TEXT : 0;
}

int SetMapMode(HDC dc, int mode) {
    return dc && mode == MM_TEXT ? MM_TEXT : 0;
}

BOOL SetWindowOrgEx(HDC dc, int x, int y, POINT* previous) {
    return SetOrigin(dc, &DrawingState::windowOrigin, x, y, previous);
}

BOOL SetViewportOrgEx(HDC dc, int x, int y, POINT* previous) {
    return SetOrigin(dc, &DrawingState::viewportOrigin, x, y, previous);
}

BOOL LPtoDP(HDC dc, POINT* points, int count) {
    for (int i = 0; dc && i < count; ++i)
        points[i] = dc->ToDevice(points[i].x, points[i].y);
    return dc != nullptr;
}

BOOL DPtoLP(HDC dc, POINT* points, int count) {
    if (!dc) return FALSE;
    // The mapping only shifts, so where (0, 0) lands is the whole offset. With a window origin of
    // x 10 and a viewport origin of x 30 that is 20, and device x 25 becomes logical 5.
    const POINT zero = dc->ToDevice(0, 0);
    for (int i = 0; i < count; ++i)
        points[i] = {points[i].x - zero.x, points[i].y - zero.y};
    return TRUE;
}

int SetROP2(HDC dc, int mode) {
    const bool isKnown = mode >= R2_BLACK && mode <= R2_WHITE;
    // A mode out of range leaves the state alone, and the 0 cannot be mistaken for a previous
    // mode, as these start at 1.
    return isKnown ? Exchange(dc, &DrawingState::drawingMode, mode) : 0;
}

int GetROP2(HDC dc) {
    return dc ? dc->state.drawingMode : 0;
}

int SetBkMode(HDC dc, int mode) {
    return Exchange(dc, &DrawingState::backMode, mode);
}

int GetBkMode(HDC dc) {
    return dc ? dc->state.backMode : 0;
}

COLORREF SetBkColor(HDC dc, COLORREF colour) {
    return dc ? Exchange(dc, &DrawingState::backColour, colour) : CLR_INVALID;
}

COLORREF GetBkColor(HDC dc) {
    return dc ? dc->state.backColour : CLR_INVALID;
}

COLORREF SetTextColor(HDC dc, COLORREF colour) {
    return dc ? Exchange(dc, &DrawingState::textColour, colour) : CLR_INVALID;
}

COLORREF GetTextColor(HDC dc) {
    return dc ? dc->state.textColour : CLR_INVALID;
}

UINT SetTextAlign(HDC dc, UINT mode) {
    return Exchange(dc, &DrawingState::textAlign, mode);
}

UINT GetTextAlign(HDC dc) {
    return dc ? dc->state.textAlign : 0;
}

int SetStretchBltMode(HDC dc, int mode) {
    return Exchange(dc, &DrawingState::stretchMode, mode);
}

COLORREF GetNearestColor(HDC dc, COLORREF colour) {
    // Clearing the top byte keeps the answer for a real context different from CLR_INVALID.
    return dc ? colour & 0xFFFFFF : CLR_INVALID;
}
