#pragma once

#include "platform/types.h"

// Areas and lines in one colour, for what the platform draws itself.
namespace platform {

void FillArea(HDC dc, const RECT& area, COLORREF colour);
void OutlineArea(HDC dc, const RECT& area, COLORREF colour); // one pixel wide, inside

} // namespace platform
