#include "platform/controls/picture.h"

#include <cairo.h>

#include "platform/controls/font_measure.h"
#include "platform/gdi.h"
#include "platform/gdi/device_context_object.h"
#include "platform/window/cursor_object.h"

namespace platform {

namespace {

// Draws pixels with colours multiplied by alpha.
void DrawPixels(HDC dc, POINT corner, const uint32_t* pixels, int width, int height) {
    DrawingAccess target(dc);
    if (!target || width <= 0 || height <= 0) return;
    auto* bytes = reinterpret_cast<unsigned char*>(const_cast<uint32_t*>(pixels));
    cairo_surface_t* source =
        cairo_image_surface_create_for_data(bytes, CAIRO_FORMAT_ARGB32, width, height, width * 4);
    const POINT at = dc->ToDevice(corner.x, corner.y);
    cairo_t* cairo = target->CreateCairo();
    cairo_translate(cairo, at.x - 0.5, at.y - 0.5);
    cairo_set_source_surface(cairo, source, 0, 0);
    cairo_paint(cairo);
    cairo_destroy(cairo);
    cairo_surface_destroy(source);
    target->Finished({at.x, at.y, at.x + width, at.y + height});
}

} // namespace

HBITMAP LoadPicture(HINSTANCE module, ResourceName name) {
    const HRSRC resource = FindResource(module, name, RT_BITMAP);
    const auto* info = static_cast<const BITMAPINFO*>(LockResource(LoadResource(module, resource)));
    if (!info) return nullptr;
    return CreateDIBitmap(MeasuringDC(), &info->bmiHeader, CBM_INIT, &info->bmiColors, info,
                          DIB_RGB_COLORS);
}

SIZE PictureSize(HBITMAP bitmap) {
    return bitmap ? SIZE{bitmap->pixels.Width(), bitmap->pixels.Height()} : SIZE{};
}

SIZE PictureSize(HICON icon) {
    return icon ? SIZE{icon->width, icon->height} : SIZE{};
}

void DrawPicture(HDC dc, POINT corner, HBITMAP bitmap) {
    const SIZE size = PictureSize(bitmap);
    HDC memory = CreateCompatibleDC(dc);
    const HGDIOBJ previous = SelectObject(memory, bitmap);
    BitBlt(dc, corner.x, corner.y, size.cx, size.cy, memory, 0, 0, SRCCOPY);
    SelectObject(memory, previous);
    DeleteDC(memory);
}

} // namespace platform

BOOL DrawIcon(HDC dc, int x, int y, HICON icon) {
    if (!icon || icon->pixels.empty()) return FALSE;
    platform::DrawPixels(dc, {x, y}, icon->pixels.data(), icon->width, icon->height);
    return TRUE;
}
