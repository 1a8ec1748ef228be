#pragma once

#include "platform/base.h"
#include "platform/types.h"

namespace platform {

HBITMAP LoadPicture(HINSTANCE module, ResourceName name); // the caller deletes it
SIZE PictureSize(HBITMAP bitmap);
SIZE PictureSize(HICON icon);
void DrawPicture(HDC dc, POINT corner, HBITMAP bitmap);

} // namespace platform
