/*
 * Turns the program's cursor into a native one and shows it. Standard shapes are made once and
 * kept for the whole process, while a cursor with its own picture is made anew at each call and
 * belongs to the SdlCursor until the next one replaces it. The picture conversion also works for
 * other images, such as a window's icon.
 */
#include "platform/display/sdl_cursor.h"

#include "platform/gdi/pixel_surface.h"
#include "platform/window.h"
#include "platform/window/cursor_object.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

namespace platform {

static SDL_SystemCursor SystemCursorOf(WORD standard) {
    switch (standard) {
    case IDC_IBEAM:
        return SDL_SYSTEM_CURSOR_IBEAM;
    case IDC_WAIT:
        return SDL_SYSTEM_CURSOR_WAIT;
    case IDC_CROSS:
        return SDL_SYSTEM_CURSOR_CROSSHAIR;
    case IDC_SIZENWSE:
        return SDL_SYSTEM_CURSOR_SIZENWSE;
    case IDC_SIZENESW:
        return SDL_SYSTEM_CURSOR_SIZENESW;
    case IDC_SIZEWE:
        return SDL_SYSTEM_CURSOR_SIZEWE;
    case IDC_SIZENS:
        return SDL_SYSTEM_CURSOR_SIZENS;
    case IDC_SIZEALL:
        return SDL_SYSTEM_CURSOR_SIZEALL;
    case IDC_NO:
        return SDL_SYSTEM_CURSOR_NO;
    case IDC_HAND:
        return SDL_SYSTEM_CURSOR_HAND;
    }
    return SDL_SYSTEM_CURSOR_ARROW;
}

// SDL's pictures have colours that are not multiplied by alpha.
SDL_Surface* MakeSdlPicture(const CursorObject& picture, PixelScale scale) {
    PixelSurface source({picture.width, picture.height}, PixelScale(picture.density), 0);
    // Copied in one go from the first row on, so the rows must lie in memory without gaps.
    std::ranges::copy(picture.pixels, source.Row(0));
    const PixelSurface shown = source.At(scale);
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, shown.Width(), shown.Height(), 32,
                                                          SDL_PIXELFORMAT_ARGB8888);
    if (!surface) return nullptr;
    for (int y = 0; y < shown.Height(); y++) {
        auto* row =
            reinterpret_cast<uint32_t*>(static_cast<char*>(surface->pixels) + y * surface->pitch);
        std::transform(shown.Row(y), shown.Row(y) + shown.Width(), row, [](uint32_t pixel) {
            const uint32_t alpha = pixel >> 24;
            const auto plain = [&](int shift) {
                // Divides alpha out again: a channel of 64 at alpha 128 becomes 64 * 255 / 128 =
                // 127. A channel above its alpha would exceed 255 and spill into the next one,
                // hence the limit. Alpha 0 must not divide.
                return alpha
                           ? std::min<uint32_t>((pixel >> shift & 0xFF) * 255 / alpha, 255) << shift
                           : 0;
            };
            return alpha << 24 | plain(16) | plain(8) | plain(0);
        });
    }
    return surface;
}

void SdlCursor::Set(const CursorObject* cursor, PixelScale scale) {
    // Shared by all SdlCursor objects and filled on first use; these are never freed.
    static SDL_Cursor* standard[SDL_NUM_SYSTEM_CURSORS];
    SDL_ShowCursor(cursor ? SDL_ENABLE : SDL_DISABLE);
    if (!cursor) return;
    // Kept until the new cursor is set: SDL falls back to its default pointer when the one in use
    // is freed.
    SDL_Cursor* old = std::exchange(picture_, nullptr);
    if (cursor->pixels.empty() || cursor->standard) {
        SDL_SystemCursor shape = SystemCursorOf(cursor->standard);
        if (!standard[shape]) standard[shape] = SDL_CreateSystemCursor(shape);
        SDL_SetCursor(standard[shape]);
    } else {
        SDL_Surface* picture = MakeSdlPicture(*cursor, scale);
        picture_ = SDL_CreateColorCursor(picture, scale.ToPixels(cursor->hotspot.x),
                                         scale.ToPixels(cursor->hotspot.y));
        SDL_FreeSurface(picture);
        SDL_SetCursor(picture_);
    }
    if (old) SDL_FreeCursor(old);
}

} // namespace platform
