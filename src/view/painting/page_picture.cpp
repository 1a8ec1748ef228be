#include "view/painting/page_picture.h"

#include "core/maths.h"
#include "layout/page_painter.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "view/geometry/view_transform.h"

namespace {

int ToPixels(int32_t length, float zoom) {
    return RoundFloatToInt(static_cast<float>(length) * zoom / ViewTransform::kUnitsPerPixel);
}

} // namespace

PagePicture::PagePicture(const ScoreRect& area, float zoom)
    : area_(area), zoom_(zoom),
      surface_(ToPixels(area.Width(), zoom), ToPixels(area.Height(), zoom)) {}

int PagePicture::GetWidth() const {
    return ToPixels(area_.Width(), zoom_);
}

int PagePicture::GetHeight() const {
    return ToPixels(area_.Height(), zoom_);
}

bool PagePicture::Shows(const ScoreRect& area, float zoom) const {
    return zoom == zoom_ && area_.Contains(area);
}

void PagePicture::DrawPage(const Page& page, MusicPainter& painter, DrawnRegionList& regions) {
    const float scale = zoom_ / ViewTransform::kUnitsPerPixel;
    regions.Clear();
    painter.SetSurface(&surface_);
    painter.SetViewport(GetWidth(), GetHeight(), area_.Width(), area_.Height(),
                        static_cast<float>(area_.Width()) * scale,
                        static_cast<float>(area_.Height()) * scale);
    painter.SetOrigin(-area_.left, -area_.bottom);
    painter.SetRegionList(&regions);
    PagePainter(page, painter).Draw();
    painter.SetRegionList(nullptr);
    surface_.EndMapping();
    painter.SetSurface(nullptr);
}

ScoreRect ChoosePictureArea(const ScoreRect& page, const ScoreRect& needed, float zoom) {
    constexpr int64_t mostPixels = 8'000'000;
    const int64_t pixels = int64_t(ToPixels(page.Width(), zoom)) * ToPixels(page.Height(), zoom);
    if (pixels <= mostPixels) return page;
    // Room to scroll by half of what shows.
    const int32_t dx = needed.Width() / 2;
    const int32_t dy = needed.Height() / 2;
    return {std::max(page.left, needed.left - dx), std::min(page.top, needed.top + dy),
            std::min(page.right, needed.right + dx), std::max(page.bottom, needed.bottom - dy)};
}
