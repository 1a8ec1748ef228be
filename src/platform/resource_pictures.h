#pragma once

#include "platform/gdi.h"

// Pictures of resources may have more pixels than they take on an ordinary screen: their density
// says how many. Afterwards the bitmap has its size there, and the pixels of this screen.
void FitToScreen(HBITMAP bitmap, const BITMAPINFOHEADER& header);
