/*
 * Shows a picture, an icon or a texture in one control, with either the platform or this class
 * doing the drawing. SetBitmap and SetIcon hand the image to the platform's static control and
 * turn own drawing off; SetTexture forgets both and turns it on, so that OnPaint is called.
 * OnPaint then tiles the texture over the whole area or lets DrawSlices stretch it sideways by
 * repeating its middle.
 */
#include "gui/controls/image_static_control.h"

#include "graphics/gui_bitmap.h"
#include "graphics/icon.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/controls.h"
#include "platform/window.h"

#include <algorithm>

ImageStaticControl::ImageStaticControl(EventWindow* parent, int x, int y, int width, int height,
                                       int id, int sliceWidth)
    : OwnerDrawControl(parent, id, String(), x, y, width, height), sliceWidth_(sliceWidth) {}

void ImageStaticControl::SetTexture(const ResId& texture) {
    // Both pointers must be null here, as OnPaint draws nothing while either is set.
    texture_ = texture;
    bitmap_ = nullptr;
    icon_ = nullptr;
    SetDrawingEnabled(true);
    Invalidate(true);
}

void ImageStaticControl::SetBitmap(const GuiBitmap* bitmap) {
    bitmap_ = bitmap;
    // A null bitmap takes the picture away, but own drawing still goes off.
    SendMessage(handle_, STM_SETIMAGE, IMAGE_BITMAP,
                reinterpret_cast<LPARAM>(bitmap ? bitmap->GetHandle() : nullptr));
    SetDrawingEnabled(false);
}

void ImageStaticControl::SetIcon(const Icon* icon) {
    icon_ = icon;
    SendMessage(handle_, STM_SETIMAGE, IMAGE_ICON,
                reinterpret_cast<LPARAM>(icon ? icon->GetHandle() : nullptr));
    SetDrawingEnabled(false);
}

void ImageStaticControl::OnPaint(WindowPaintSurface& surface) {
    if (bitmap_ || icon_ || !texture_.IsSet()) return;
    const GuiBitmap& texture = GetCachedBitmap(texture_);
    // kTiled is negative, so it must not reach DrawSlices as a width. A slice width of 0, as the
    // dialog constructor leaves it, repeats the whole texture from left to right.
    if (sliceWidth_ == kTiled)
        surface.TileBitmap(texture, GetClientRectangle(), POINT{0, 0});
    else
        DrawSlices(surface, texture);
}

void ImageStaticControl::DrawSlices(GraphicSurface& surface, const GuiBitmap& bitmap) const {
    int width, height;
    bitmap.GetSize(width, height);
    // With a control 100 wide, a texture 50 wide and slices of 10, the right end goes to 90 and
    // the middle is 30 wide: it is drawn at 10 and 40 in full and at 70 cut to 20.
    const int end = GetWidth() - sliceWidth_;
    surface.DrawBitmap(bitmap, 0, 0, 0, 0, sliceWidth_, height);
    surface.DrawBitmap(bitmap, end, 0, width - sliceWidth_, 0, sliceWidth_, height);
    const int middle = width - 2 * sliceWidth_;
    // Without a middle the loop would never move on.
    if (middle <= 0) return;
    for (int x = sliceWidth_; x < end; x += middle)
        surface.DrawBitmap(bitmap, x, 0, sliceWidth_, 0, std::min(middle, end - x), height);
}
