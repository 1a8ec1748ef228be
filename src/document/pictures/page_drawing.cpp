/*
 * Paints a requested page through a MusicPainter in two ways. For bitmaps FindArea turns the
 * options into a size in pixels and an origin, and DrawArea shows just that part of the page. For
 * metafiles and PostScript DrawPage draws the whole page and then covers what lies outside a
 * rectangle. Both leave the choice of systems to Draw. A scale is the number of pixels for four
 * page units, so that scale 2 makes a unit half a pixel.
 */
#include "document/pictures/page_drawing.h"

#include "core/maths.h"
#include "core/resources/res_id.h"
#include "document/score.h"
#include "document/score_data_cache.h"
#include "graphics/bitmap_capture_surface.h"
#include "graphics/graphics_export_exception.h"
#include "graphics/smoothing.h"
#include "layout/page.h"
#include "layout/page_painter.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "texts/pictures.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kUnitsPerStaveHeight = 128;
constexpr uint32_t kSmoothing =
    SmoothsDiagonalLines | SmoothsPolygons | SmoothsCurves | SmoothsAllText | SmoothsTextLikeSystem;

int Truncated(float value) {
    return static_cast<int>(value);
}

} // namespace

// Only a reference to the request is kept, so the request must outlive this object.
PageDrawing::PageDrawing(const PictureRequest& request, Ink ink) : request_(request), ink_(ink) {}

int PageDrawing::GetPageWidth() const {
    return request_.score.GetMusic().GetEngravingRules().GetPageW(request_.part);
}

int PageDrawing::GetPageHeight() const {
    return request_.score.GetMusic().GetEngravingRules().GetPageH(request_.part);
}

float PageDrawing::GetUnitsPerMm() const {
    const MusicOptions& rules = request_.score.GetMusic().GetEngravingRules();
    // A stave of 8 mm gives 128 / 8 = 16 units per millimetre.
    return kUnitsPerStaveHeight / rules.GetStaveHeightmm(request_.part);
}

// --- What is shown ---

void PageDrawing::RequireSize(float scale) const {
    // 1048576 pixels, which a side of as many units reaches at scale 4.
    constexpr float mostPixels = 1 << 20;
    const int longestSide = std::max(GetPageWidth(), GetPageHeight());
    if (static_cast<float>(longestSide) * scale / 4 > mostPixels)
        throw GraphicsExportException(ResId(Texts::PictureTooLarge));
}

PageDrawing::Area PageDrawing::FindArea(float scale) const {
    // Comes first, so that sizes are checked before they are turned into whole pixels and a
    // picture is made of them.
    RequireSize(scale);
    // A rectangle takes precedence over cropping.
    if (request_.options.IsRectangle()) return GetRectangleArea(scale);
    return request_.options.isCropped ? GetCroppedArea(scale) : GetWholePage(scale);
}

PageDrawing::Area PageDrawing::GetWholePage(float scale) const {
    const float pixels = scale / 4;
    // Part of a pixel is dropped: 2979 units at scale 1 are 744.75 pixels and give 744.
    return {Truncated(static_cast<float>(GetPageWidth()) * pixels),
            Truncated(static_cast<float>(GetPageHeight()) * pixels)};
}

PageDrawing::Area PageDrawing::GetRectangleArea(float scale) const {
    const SaveGraphicsOptions::Rectangle& r = request_.options.rectangle;
    const int height = GetPageHeight();
    const auto toPixels = [&](int length) {
        return Truncated(static_cast<float>(length) * scale / 4);
    };
    // The edges are truncated before they are subtracted, so each falls on a pixel of the whole
    // page. At scale 1, left 3 and right 9 become 0 and 2, a width of 2. Heights are measured from
    // the top, as pixels are, but the origin is the lower left corner in page units.
    return {toPixels(r.right) - toPixels(r.left),
            toPixels(height - r.bottom) - toPixels(height - r.top), r.left, r.bottom};
}

// The music is found on a small picture of the page.
PageDrawing::Area PageDrawing::GetCroppedArea(float scale) const {
    constexpr int margin = 5;
    // Scale 1 makes a pixel of four units, whatever the scale of the final picture. The area is
    // taken from GetWholePage, as FindArea would lead back here.
    const Area small = GetWholePage(1);
    BitmapCaptureSurface picture(small.width, small.height, true);
    DrawArea(picture, small, 1);
    const RECT ink = picture.FindContentBounds();

    const Area page = GetWholePage(scale);
    // A small pixel becomes as many final ones as the scale says. At scale 2, ink from pixel 30
    // starts with its margin at (30 - 5) * 2 = 50, which is 50 * 4 / 2 = 100 units from the left
    // of the page.
    const auto toPixels = [&](LONG place) { return RoundToInt(static_cast<float>(place) * scale); };
    const int left = std::max(toPixels(ink.left - margin), 0);
    const int top = std::max(toPixels(ink.top - margin), 0);
    // The margin must not reach beyond the page.
    const int right = std::min(toPixels(ink.right + margin), page.width);
    const int bottom = std::min(toPixels(ink.bottom + margin), page.height);
    // The lower edge is counted from the top in pixels, so it is subtracted from the page height
    // to get the origin.
    return {right - left, bottom - top, Truncated(static_cast<float>(left) * 4 / scale),
            GetPageHeight() - Truncated(static_cast<float>(bottom) * 4 / scale)};
}

// --- Drawing ---

uint32_t PageDrawing::GetPainterFlags() const {
    const SaveGraphicsOptions& options = request_.options;
    const uint32_t flags = options.looksLikeScreen ? PrintPaintingWithViewOptions : PrintPainting;
    // Black ink overrides the wish for colour; the bit for note colours is then cleared from the
    // chosen flags.
    return options.isInColour && ink_ != Ink::Black ? flags | PaintsOwnColours
                                                    : flags & ~PaintsNoteColours;
}

void PageDrawing::DrawArea(Surface& surface, const Area& area, float scale) const {
    surface.SetOptions(surface.GetOptions() & ~Surface::IsScreen);
    // All pixels: the page can end within the last ones.
    surface.FillRect(RECT{0, 0, area.width, area.height}, GuiColors::White);
    MusicPainter painter(request_.part, GetPainterFlags(), request_.view);
    painter.SetTextQuality(kSmoothing);
    painter.AttachMusic(&request_.score.GetMusic());
    painter.SetSurface(&surface);
    const float units = 4 / scale;
    // Rounded up so that the last pixels are covered too. The size in pixels is then worked out
    // again from the rounded units, which keeps the scale exact: 100 pixels at scale 3 are 133.3
    // units, so 134 units go on 100.5 pixels.
    const int logicalWidth = static_cast<int>(std::ceil(static_cast<float>(area.width) * units));
    const int logicalHeight = static_cast<int>(std::ceil(static_cast<float>(area.height) * units));
    painter.SetViewport(area.width, area.height, logicalWidth, logicalHeight,
                        static_cast<float>(logicalWidth) / units,
                        static_cast<float>(logicalHeight) / units);
    // Moves the lower left corner of the area to that of the surface.
    painter.SetOrigin(-area.originX, -area.originY);
    Draw(painter);
}

void PageDrawing::DrawPage(Surface& surface, float width, float height, Paper paper) const {
    surface.SetOptions(surface.GetOptions() & ~Surface::IsScreen);
    MusicPainter painter(request_.part, GetPainterFlags(), request_.view);
    painter.AttachMusic(&request_.score.GetMusic());
    painter.SetSurface(&surface);
    painter.SetViewport(RoundToInt(width), RoundToInt(height), GetPageWidth(), GetPageHeight(),
                        width, height);
    painter.SetOrigin(0, 0);
    if (paper == Paper::White)
        painter.FillRect({0, GetPageHeight(), GetPageWidth(), 0}, GuiColors::White);
    Draw(painter);
    // Must follow the drawing, since it paints over music that is already there.
    if (request_.options.IsRectangle()) MaskOutsideRectangle(painter);
}

void PageDrawing::Draw(MusicPainter& painter) const {
    ScoreDataCache times(request_.score);
    painter.SetTimes(&times);
    const PageSysInfo& shown = request_.page;
    // If there is no such page, nothing is drawn on the surface here.
    if (const Page* const page = request_.score.GetPages().GetPage(request_.part, shown.page)) {
        PagePainter pagePainter(*page, painter);
        if (shown.systems == std::vector{PageSysInfo::kAllSystems})
            pagePainter.Draw();
        else
            pagePainter.DrawSystems(shown.systems);
    }
    // The painter outlives the cache, which ends with this method, so it must not keep the
    // pointer.
    painter.SetTimes(nullptr);
}

// Surfaces that get the whole page aren't cut to the rectangle, so white strips above, left, right
// and below hide the rest. Top is the larger y in these rectangles.
void PageDrawing::MaskOutsideRectangle(MusicPainter& painter) const {
    const SaveGraphicsOptions::Rectangle& r = request_.options.rectangle;
    const int width = GetPageWidth(), height = GetPageHeight();
    painter.ClearYOrigin();
    painter.FillRect({0, height, width, r.top + 1}, GuiColors::White);
    painter.FillRect({0, height, r.left - 1, 0}, GuiColors::White);
    painter.FillRect({r.right + 1, height, width, 0}, GuiColors::White);
    painter.FillRect({0, r.bottom, width, 0}, GuiColors::White);
}
