/*
 * Loads bitmaps from a module's resources and draws pictures on device contexts. Pixel surfaces
 * and icons go through Draw, which scales them and blends them by their alpha with cairo. Bitmaps
 * are copied by BitBlt in DrawPicture, without scaling or blending.
 */
#include "platform/controls/picture.h"

#include <cairo.h>

#include "platform/controls/font_measure.h"
#include "platform/gdi.h"
#include "platform/gdi/device_context_object.h"
#include "platform/gdi/dib.h"
#include "platform/resource_pictures.h"
#include "platform/window/cursor_object.h"

namespace platform {

namespace {

// Draws pixels whose colours are multiplied by alpha.
void Draw(HDC dc, POINT corner, const uint32_t* pixels, SIZE source, SIZE size) {
    DrawingAccess target(dc);
    if (!target || source.cx <= 0 || source.cy <= 0) return;
    // Cairo wants a pointer it could write through, but the picture serves as a source here and is
    // merely read.
    auto* bytes = reinterpret_cast<unsigned char*>(const_cast<uint32_t*>(pixels));
    // Cairo doesn't copy the pixels, so they must outlive the surface. The stride of width * 4
    // requires rows without gaps between them.
    cairo_surface_t* picture = cairo_image_surface_create_for_data(
        bytes, CAIRO_FORMAT_ARGB32, source.cx, source.cy, source.cx * 4);
    // The corner alone is converted; the size is taken as device pixels.
    const POINT at = dc->ToDevice(corner.x, corner.y);
    cairo_t* cairo = target->CreateCairo();
    cairo_translate(cairo, at.x - 0.5, at.y - 0.5);
    // A source 32 wide shown at 16 gives a factor of 0.5.
    cairo_scale(cairo, static_cast<double>(size.cx) / source.cx,
                static_cast<double>(size.cy) / source.cy);
    cairo_set_source_surface(cairo, picture, 0, 0);
    cairo_paint(cairo);
    cairo_destroy(cairo);
    cairo_surface_destroy(picture);
    target->Finished({at.x, at.y, at.x + size.cx, at.y + size.cy});
}

} // namespace

void DrawPixels(HDC dc, POINT corner, const PixelSurface& picture, SIZE size) {
    // Row(0) stands for the whole picture, so the surface's rows must follow one another in
    // memory.
    Draw(dc, corner, picture.Row(0), {picture.Width(), picture.Height()}, size);
}

HBITMAP LoadPicture(HINSTANCE module, ResourceName name) {
    const HRSRC resource = FindResource(module, name, RT_BITMAP);
    const auto* info = static_cast<const BITMAPINFO*>(LockResource(LoadResource(module, resource)));
    if (!info) return nullptr;
    const void* const bits = ColourTable(*info) + info->bmiHeader.biClrUsed;
    const HBITMAP bitmap =
        CreateDIBitmap(MeasuringDC(), &info->bmiHeader, CBM_INIT, bits, info, DIB_RGB_COLORS);
    FitToScreen(bitmap, info->bmiHeader);
    return bitmap;
}

SIZE PictureSize(HBITMAP bitmap) {
    return bitmap ? bitmap->pixels.Units() : SIZE{};
}

SIZE PictureSize(HICON icon) {
    return icon ? SIZE{icon->width, icon->height} : SIZE{};
}

void DrawPicture(HDC dc, POINT corner, HBITMAP bitmap) {
    const SIZE size = PictureSize(bitmap);
    HDC memory = CreateCompatibleDC(dc);
    const HGDIOBJ previous = SelectObject(memory, bitmap);
    BitBlt(dc, corner.x, corner.y, size.cx, size.cy, memory, 0, 0, SRCCOPY);
    // A bitmap still selected could not be deleted by its owner, so it is taken out first.
    SelectObject(memory, previous);
    DeleteDC(memory);
}

} // namespace platform

BOOL DrawIcon(HDC dc, int x, int y, HICON icon) {
    if (!icon || icon->pixels.empty()) return FALSE;
    const SIZE size{icon->width, icon->height};
    // The icon holds density times as many pixels each way: 16 at a density of 2 is a source of
    // 32, drawn at 16.
    const SIZE pixels{size.cx * icon->density, size.cy * icon->density};
    platform::Draw(dc, {x, y}, icon->pixels.data(), pixels, size);
    return TRUE;
}
