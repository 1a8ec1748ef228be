/*
 * Implements image lists as vectors of small pixel surfaces. ImageList_AddMasked cuts a bitmap
 * into pictures and turns one colour into pixels of value 0, which from then on mean transparent.
 * Drawing goes through ImageList_DrawEx, which fills the background if there is one, mixes in a
 * colour if asked and then draws the picture. A list belongs to its creator until
 * ImageList_Destroy deletes it.
 */
#include "platform/controls/image_list.h"

#include <algorithm>
#include <utility>

#include "platform/common_controls.h"
#include "platform/controls/look.h"
#include "platform/controls/picture.h"
#include "platform/gdi.h"
#include "platform/gdi/bitmap_object.h"
#include "platform/window.h"

using platform::PixelSurface;

namespace {

constexpr uint32_t kColourBits = 0xFFFFFF;
constexpr uint32_t kOpaque = 0xFF000000;

uint32_t ToPixel(COLORREF colour) { // 0x00BBGGRR to 0xFFRRGGBB
    // Red and blue change places: 0x00112233 becomes 0xFF332211.
    return kOpaque | (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF);
}

COLORREF ToColour(uint32_t pixel) {
    return RGB(static_cast<int>(pixel >> 16 & 0xFF), static_cast<int>(pixel >> 8 & 0xFF),
               static_cast<int>(pixel & 0xFF));
}

PixelSurface Cut(const PixelSurface& source, int leftInUnits, const ImageListObject& list,
                 uint32_t transparent) {
    PixelSurface image({list.width, list.height}, source.Scale(), 0);
    // The position is converted from units to pixels and may be rounded, so it is held back far
    // enough for a whole picture to fit into the source.
    const int left = std::min(source.Scale().ToPixels(leftInUnits), source.Width() - image.Width());
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < image.Width(); ++x) {
            // The top byte is set first, so that the comparison depends on the colour alone and
            // black, 0xFF000000, stays different from the transparent 0.
            const uint32_t pixel = source.Row(y)[left + x] | kOpaque;
            image.Row(y)[x] = pixel == transparent ? 0 : pixel;
        }
    return image;
}

// The image with so much of a colour mixed into it.
PixelSurface Mixed(const PixelSurface& image, COLORREF colour, int percent) {
    PixelSurface mixed(image.Width(), image.Height());
    for (int y = 0; y < image.Height(); ++y)
        std::transform(
            image.Row(y), image.Row(y) + image.Width(), mixed.Row(y), [&](uint32_t pixel) {
                // Blending a transparent pixel would make it opaque, so 0 is passed through.
                return pixel ? ToPixel(platform::Blend(ToColour(pixel), colour, percent)) : 0;
            });
    return mixed;
}

bool Has(const ImageListObject* list, int index) {
    return list && index >= 0 && index < static_cast<int>(list->images.size());
}

} // namespace

HIMAGELIST ImageList_Create(int width, int height, UINT, int, int) {
    // The flags and both counts are ignored, since the vector grows as pictures are added. A size
    // of zero or less gives no list; the loop in ImageList_AddMasked relies on a positive width to
    // end.
    return width > 0 && height > 0 ? new ImageListObject{width, height, CLR_NONE, {}} : nullptr;
}

BOOL ImageList_Destroy(HIMAGELIST list) {
    delete list;
    return list != nullptr;
}

int ImageList_GetImageCount(HIMAGELIST list) {
    return list ? static_cast<int>(list->images.size()) : 0;
}

int ImageList_AddMasked(HIMAGELIST list, HBITMAP bitmap, COLORREF transparent) {
    if (!list || !bitmap) return -1;
    bitmap->TakeSharedBits();
    const PixelSurface& source = bitmap->pixels;
    const SIZE size = source.Units();
    // Cut reads a full picture from the source, which therefore has to be at least that large.
    if (size.cx < list->width || size.cy < list->height) return -1;
    const int first = static_cast<int>(list->images.size());
    // Only whole pictures are taken: a bitmap 50 units wide gives a list of width 16 three
    // pictures, at 0, 16 and 32, and the last 2 units are left out.
    for (int left = 0; left + list->width <= size.cx; left += list->width)
        list->images.push_back(Cut(source, left, *list, ToPixel(transparent & kColourBits)));
    return first;
}

COLORREF ImageList_SetBkColor(HIMAGELIST list, COLORREF colour) {
    if (!list) return CLR_NONE;
    // The caller gets the former colour and can put it back later.
    return std::exchange(list->background, colour);
}

BOOL ImageList_GetIconSize(HIMAGELIST list, int* width, int* height) {
    if (!list) return FALSE;
    *width = list->width;
    *height = list->height;
    return TRUE;
}

BOOL ImageList_Draw(HIMAGELIST list, int index, HDC dc, int x, int y, UINT style) {
    return ImageList_DrawEx(list, index, dc, x, y, 0, 0, CLR_DEFAULT, CLR_DEFAULT, style);
}

BOOL ImageList_DrawEx(HIMAGELIST list, int index, HDC dc, int x, int y, int width, int height,
                      COLORREF background, COLORREF foreground, UINT style) {
    if (!Has(list, index)) return FALSE;
    const PixelSurface& image = list->images[static_cast<size_t>(index)];
    // A width or height of zero or less stands for the list's own.
    const SIZE size{width > 0 ? width : list->width, height > 0 ? height : list->height};
    // The default is resolved before the test for CLR_NONE, because the list's own background may
    // be CLR_NONE.
    if (background == CLR_DEFAULT) background = list->background;
    if (background != CLR_NONE && !(style & ILD_TRANSPARENT))
        platform::FillArea(dc, {x, y, x + size.cx, y + size.cy}, background);
    // If both flags are set, the stronger mixture wins.
    const int percent = style & ILD_BLEND50 ? 50 : style & ILD_BLEND25 ? 25 : 0;
    if (foreground == CLR_DEFAULT) foreground = GetSysColor(COLOR_HIGHLIGHT);
    if (percent > 0 && foreground != CLR_NONE)
        platform::DrawPixels(dc, {x, y}, Mixed(image, foreground, percent), size);
    else
        platform::DrawPixels(dc, {x, y}, image, size);
    return TRUE;
}

// The classes are registered while the library loads, so there is nothing left to do here.
void InitCommonControls() {}
