#pragma once

#include "platform/base.h"
#include "platform/types.h"

namespace platform {

class PixelSurface;

HBITMAP LoadPicture(HINSTANCE module, ResourceName name); // the caller deletes it
SIZE PictureSize(HBITMAP bitmap);
SIZE PictureSize(HICON icon);
void DrawPicture(HDC dc, POINT corner, HBITMAP bitmap);
// With what is transparent left alone, stretched to the size.
void DrawPixels(HDC dc, POINT corner, const PixelSurface& picture, SIZE size);

} // namespace platform
