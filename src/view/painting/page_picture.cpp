/*
 * Draws a page, or a part of it, into a memory surface at one zoom. ChoosePictureArea limits how
 * much is drawn, PlaceOn finds the pixels this covers on the sheet, and DrawPage maps the part
 * onto a surface of that size.
 */
#include "view/painting/page_picture.h"

#include "layout/page_painter.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "view/geometry/view_transform.h"

#include <algorithm>

namespace {

float GetScale(float zoom) {
    return zoom / ViewTransform::kUnitsPerPixel;
}

// The pixel that surfaces draw a place on, in a picture that shows so much of the sheet.
int PixelAt(int32_t place, int32_t shown, float zoom) {
    const auto length = static_cast<float>(shown);
    // The division repeats the ratio of the sizes that DrawPage gives the viewport, and the cast
    // cuts off: at a zoom of 1, place 1003 falls on pixel 250. The shown length must not be 0.
    return static_cast<int>(static_cast<float>(place) / (length / (length * GetScale(zoom))));
}

RECT PlaceOn(const ScoreRect& sheet, const ScoreRect& part, float zoom) {
    const int width = ViewTransform::LengthToPixels(sheet.Width(), zoom);
    const int height = ViewTransform::LengthToPixels(sheet.Height(), zoom);
    if (part == sheet) return {0, 0, width, height};
    const auto pixelAtX = [&](int32_t x) { return PixelAt(x, part.Width(), zoom); };
    const auto pixelAtY = [&](int32_t y) { return height - PixelAt(y, part.Height(), zoom); };
    // The limits keep a part at the very edge of the sheet from losing its last pixel.
    return {std::min(pixelAtX(part.left), width - 1), std::max(pixelAtY(part.top), 0),
            std::min(pixelAtX(part.right), width), std::max(pixelAtY(part.bottom), 1)};
}

} // namespace

// The surface takes its size from place_, so place_ must stay declared before surface_.
PagePicture::PagePicture(const ScoreRect& sheet, const ScoreRect& part, float zoom)
    : part_(part), zoom_(zoom), place_(PlaceOn(sheet, part, zoom)),
      surface_(GetWidth(), GetHeight()) {}

bool PagePicture::Shows(const ScoreRect& area, float zoom) const {
    return zoom == zoom_ && part_.Contains(area);
}

void PagePicture::DrawPage(const Page& page, MusicPainter& painter, DrawnRegionList& regions) {
    regions.Clear();
    painter.SetSurface(&surface_);
    painter.SetViewport(GetWidth(), GetHeight(), part_.Width(), part_.Height(),
                        static_cast<float>(part_.Width()) * GetScale(zoom_),
                        static_cast<float>(part_.Height()) * GetScale(zoom_));
    // Moves the lower left corner of the part to the origin of the viewport.
    painter.SetOrigin(-part_.left, -part_.bottom);
    painter.SetRegionList(&regions);
    PagePainter(page, painter).Draw();
    // The painter can outlive the list and this picture, so both pointers are taken back after
    // drawing.
    painter.SetRegionList(nullptr);
    surface_.EndMapping();
    painter.SetSurface(nullptr);
}

ScoreRect ChoosePictureArea(const ScoreRect& page, const ScoreRect& needed, float zoom) {
    constexpr int64_t mostPixels = 8'000'000;
    const int64_t pixels = int64_t(ViewTransform::LengthToPixels(page.Width(), zoom)) *
                           ViewTransform::LengthToPixels(page.Height(), zoom);
    if (pixels <= mostPixels) return page;
    // Room to scroll by half of what shows.
    const int32_t dx = needed.Width() / 2;
    const int32_t dy = needed.Height() / 2;
    // Clipped to the page, this is at most about twice as wide and twice as high as what is
    // needed.
    return {std::max(page.left, needed.left - dx), std::min(page.top, needed.top + dy),
            std::min(page.right, needed.right + dx), std::max(page.bottom, needed.bottom - dy)};
}
