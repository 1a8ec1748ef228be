#pragma once

#include "platform/gdi/pixel_scale.h"

struct CursorObject;
struct SDL_Cursor;
struct SDL_Surface;

namespace platform {

SDL_Surface* MakeSdlPicture(const CursorObject& picture, PixelScale scale); // null without memory

// The native mouse pointer.
class SdlCursor {
public:
    void Set(const CursorObject* cursor, PixelScale scale); // null: none is seen

private:
    SDL_Cursor* picture_ = nullptr; // that is shown, when it is no standard one
};

} // namespace platform
