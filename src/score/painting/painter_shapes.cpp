// Rectangles, lines, curves and pictures.
#include "graphics/gui_bitmap.h"
#include "graphics/gui_brush.h"
#include "graphics/gui_pen.h"
#include "graphics/surface.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/style_id.h"
#include "score/options/music_options.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"

#include <algorithm>
#include <cmath>

namespace {

RECT ToRect(const PageRect& box) {
    return {box.left, box.top, box.right, box.bottom};
}

std::vector<POINT> ToPoints(const PointList& points) {
    std::vector<POINT> converted;
    converted.reserve(points.size());
    for (const PagePoint& point : points)
        converted.push_back({point.x, point.y});
    return converted;
}

// A shape as Bézier control points, to be stretched into a box.
constexpr PagePoint kBracketOutline[] = {{0, 0},     {0, 115},  {40, 205},  {118, 275}, {64, 200},
                                         {41, 130},  {41, 0},   {41, -130}, {64, -200}, {118, -275},
                                         {40, -205}, {0, -115}, {0, 0}};
// The middle line of the bracket, from tip to tip: at y 0 its x is 20, between the outline's 0 and
// 41. A curve takes three points more than it has segments times three, less two: here 7 points
// for 2 segments, and 13 for the outline's 4.
constexpr PagePoint kBracketEdge[] = {{118, 275}, {50, 205},  {20, 122},  {20, 0},
                                      {20, -122}, {50, -205}, {118, -275}};
// The extent of both shapes above, x from 0 to 118 and y from -275 to 275. DrawCurvedBracket
// divides by these two numbers, so they must follow the points.
constexpr int kBracketWidth = 118;
constexpr int kBracketHeight = 550;

// Replaces the caller's priority in the region of a beam.
constexpr uint8_t kLinePriority = 128;

// Goes by the value alone, because ItemColour does not tell why it chose a colour. A selection
// colour that is missing from the list leaves a picture untinted.
bool IsSelectionColour(Colour colour) {
    constexpr Colour colours[] = {0x1C1CE0, 0x33B500, 0x3C8AFF, 0xFF7BDB, 0xFFB300};
    return std::find(std::begin(colours), std::end(colours), colour) != std::end(colours);
}

} // namespace

// Takes the colour as given: a forced colour does not apply, and neither ink nor a region is
// recorded.
void MusicPainter::FillRect(const PageRect& box, Colour colour) {
    const PageRect page = Convert(box);
    if (surface_ && colour != kNoColour && IsVisible(page))
        surface_->FillRect(ToRect(page), colour);
}

void MusicPainter::FrameRect(const PageRect& box, const GuiPen& pen) {
    const PageRect page = Convert(box);
    if (surface_ && IsVisible(page)) surface_->DrawRectangle(ToRect(page), pen);
}

void MusicPainter::FrameItemRect(const DrawRequest& request, const PageRect& box) {
    const PageRect page = Convert(box);
    // The box is tested one unit larger on all sides, so that one without width or height still
    // has an extent. The top grows by adding, since y points upwards.
    if (!surface_ || !IsVisible({page.left - 1, page.top + 1, page.right + 1, page.bottom - 1}))
        return;
    bool regionFlag = false;
    const Colour colour = DrawColour(request, &regionFlag);
    // The pen is about one pixel wide, scaleX_ being the length of a pixel in page units.
    if (colour != kNoColour)
        surface_->DrawRectangle(
            ToRect(page), MakePen(colour, static_cast<int>(std::lround(scaleX_)), 1, scaleY_));
    // Recorded even if nothing was drawn, which is how an unseen handle can still be clicked.
    RecordRect(request, page, regionFlag);
}

// With the Handle flag alone, ItemColour gives no colour and just the region is left. For WithItem
// and a selected item, the selected sub-part loses the Handle flag and gets the full colour, while
// the others are highlighted as handles and so come out lighter.
void MusicPainter::DrawHandle(const Editable& item, int subPart, uint8_t priority, PagePoint point,
                              HandleSeen seen) {
    constexpr float pixels = 3;
    // Half the side of the square, so that it keeps its size on screen at any zoom: with scaleX_
    // at 4.4, 13.2 is rounded to 13 and the side is 26.
    const int half = static_cast<int>(std::lround(pixels * scaleX_));
    DrawRequest request;
    request.item = &item;
    request.flags = DrawRequest::Selectable | DrawRequest::Handle;
    request.subPart = static_cast<uint8_t>(subPart);
    request.priority = priority;
    // The one that is selected stands out from the others.
    if (seen == HandleSeen::WithItem && IsSelected(&item))
        request.flags =
            IsSubItemSelected(&item, subPart)
                ? DrawRequest::Selectable
                : DrawRequest::Selectable | DrawRequest::Handle | DrawRequest::Highlighted;
    FrameItemRect(request, {point.x - half, point.y + half, point.x + half, point.y - half});
}

void MusicPainter::DrawBox(const DrawRequest& request, const PenStyle* style, const PageRect& box,
                           BoxKind kind) {
    const PageRect page = Convert(box);
    // Ink is told before the tests for a surface and visibility, so that the extent is known for
    // boxes that are not drawn too.
    TellInk(request, page);
    if (!surface_ || !IsVisible(page)) return;
    const GuiPen& pen = MakeStylePen(style, ItemColour(request));
    if (kind == BoxKind::LeftBracket)
        surface_->DrawLeftBracket(page.left, page.top, page.right, page.bottom, pen);
    else if (kind == BoxKind::RightBracket)
        surface_->DrawRightBracket(page.left, page.top, page.right, page.bottom, pen);
    else
        surface_->DrawRectangle(ToRect(page), pen);
}

void MusicPainter::DrawStyledLine(const DrawRequest& request, const PenStyle* style, PagePoint from,
                                  PagePoint to, const LinePattern& pattern) {
    const PagePoint start = Convert(from);
    const PagePoint end = Convert(to);
    const int width = style ? style->Width : 1;
    DrawRequest drawn = request;
    // A line of width 0 counts as hidden if the pattern says so, whatever the item itself says.
    // Selectable with MayBeHidden becomes Selectable with Hidden, and ItemColour then gives the
    // grey of hidden objects or no colour.
    if (pattern.hiddenWithoutWidth && width == 0)
        drawn.flags = (drawn.flags & ~DrawRequest::MayBeHidden) | DrawRequest::Hidden;
    TellLineInk(drawn, start, end, width);
    if (!surface_ || !IsLineVisible(start, end, width)) return;

    bool regionFlag = false;
    const Colour colour = ItemColour(drawn, &regionFlag);
    // Made even if there is no colour to draw in, because the region below takes its width from
    // the pen.
    const GuiPen& pen = MakeStylePen(style, colour);
    if (hasForcedColour_ || colour != kNoColour)
        surface_->DrawLine(pen, start.x, start.y, end.x, end.y, GuiColors::None,
                           ScaleLength(pattern.gap), ScaleLength(pattern.dash));
    RecordLine(drawn, start, end, pen.GetWidth(), regionFlag);
}

void MusicPainter::DrawBeamLine(const DrawRequest& request, PagePoint from, PagePoint to) {
    PagePoint start = Convert(from);
    PagePoint end = Convert(to);
    // From here on the line runs from left to right. The points are swapped whole, so the slope
    // stays the same.
    if (start.x > end.x) std::swap(start, end);
    const PenStyle* const style = FindPen(StyleIds::PenBeamFlat);
    // The drawn width depends on the part, the size and the engraving rules; without a style or
    // rules the beam is 1 thick.
    const int thickness = style && GetEngravingRules()
                              ? style->DrawnWidth(GetPart(), GetSizeIndex(), *GetEngravingRules())
                              : 1;
    TellLineInk(request, start, end, thickness);
    if (!surface_ || !IsLineVisible(start, end, thickness)) return;

    bool regionFlag = false;
    const Colour colour = DrawColour(request, &regionFlag);
    if (colour != kNoColour) {
        // The ends of beams are vertical, whatever their slope.
        const int32_t half = thickness / 2;
        // Adding the whole thickness to the lower edge keeps an odd one intact: 5 gives a half of
        // 2, and edges at y - 2 and y + 3. The fifth point repeats the first to close the outline.
        POINT outline[] = {{start.x, start.y - half},
                           {start.x, start.y - half + thickness},
                           {end.x, end.y - half + thickness},
                           {end.x, end.y - half},
                           {start.x, start.y - half}};
        surface_->FillPolygon(outline, DefaultPen(), GuiBrush(colour));
    }
    // A copy, since the request belongs to the caller and just the priority differs.
    DrawRequest region = request;
    region.priority = kLinePriority;
    RecordLine(region, start, end, thickness, regionFlag);
}

// Tells no ink and records no region, so a caller that needs either must see to it. The points are
// converted first because visibility is judged by the whole list.
void MusicPainter::DrawBezier(const DrawRequest& request, const PenStyle* pen,
                              const PointList& points) {
    PointList page;
    for (const PagePoint& point : points)
        page.push_back(Convert(point));
    if (!surface_ || !IsVisible(page)) return;
    const Colour colour = ItemColour(request);
    if (colour != kNoColour) surface_->Bezier(ToPoints(page), MakeStylePen(pen, colour));
}

void MusicPainter::FillBezier(const DrawRequest& request, const PointList& points) {
    PointList page;
    for (const PagePoint& point : points)
        page.push_back(Convert(point));
    if (!surface_ || !IsVisible(page)) return;
    // DrawColour applies a forced colour here, which the brush would otherwise not get.
    const Colour colour = DrawColour(request);
    if (colour != kNoColour) surface_->BezierFilled(ToPoints(page), GuiBrush(colour));
}

void MusicPainter::FillCircle(const DrawRequest& request, PagePoint centre, int radius) {
    const PagePoint page = Convert(centre);
    const int reach = ScaleLength(radius);
    TellInk(request, {page.x - reach, page.y + reach, page.x + reach, page.y - reach});
    // The circle is tested as a line without length, from the centre to itself, that is as wide as
    // the diameter.
    if (!surface_ || !IsLineVisible(page, page, 2 * reach)) return;
    const Colour colour = DrawColour(request);
    if (colour != kNoColour) surface_->FillCircle(page.x, page.y, reach, colour);
}

void MusicPainter::DrawCircle(const DrawRequest& request, const PenStyle* pen, PagePoint centre,
                              int radius) {
    const PagePoint page = Convert(centre);
    const int reach = ScaleLength(radius);
    TellInk(request, {page.x - reach, page.y + reach, page.x + reach, page.y - reach});
    if (!surface_ || !IsLineVisible(page, page, 2 * reach)) return;
    const Colour colour = DrawColour(request);
    if (colour == kNoColour) return;
    // A circle smaller than a pixel is a dot.
    const float smallest = 0.75f * std::min(scaleX_, scaleY_);
    // On a screen, a radius of up to three quarters of the smaller scale gives a filled square:
    // with scales of 4 and 6 the limit is 3. Other surfaces get the circle at any size.
    if (static_cast<float>(radius) <= smallest && surface_->GetOptions() & Surface::IsScreen)
        surface_->FillRect(RECT{page.x - reach, page.y + reach, page.x + reach, page.y - reach},
                           colour);
    else
        surface_->DrawCircle(page.x, page.y, reach, MakeStylePen(pen, colour));
}

// The tip is changed for OpenNotched alone, and only once the head is drawn; the early returns
// leave it as it was.
void MusicPainter::DrawArrowHead(const DrawRequest& request, const PenStyle* style, ArrowHead kind,
                                 PagePoint& tip, PagePoint start) {
    // Rounded, so that a line shorter than half a unit counts as 0 and gets no head. This also
    // keeps the divisions below from dividing by zero.
    const double length = std::round(std::hypot(start.x - tip.x, start.y - tip.y));
    if (!surface_ || !style || kind == ArrowHead::None || length == 0 || onlyMeasures_) return;
    const Colour colour = ItemColour(request);
    if (colour == kNoColour) return;

    // The head grows with the line: a width of 10 gives 30 to either side and a length of 60.
    const int halfWidth = style->Width * 3;
    const int headLength = halfWidth * 2;
    // A vector of about length 1 that points from the tip back towards the start.
    const double dx = (start.x - tip.x) / length;
    const double dy = (start.y - tip.y) / length;
    // A point so far back from the tip and so far to the side of the line. With the tip at 0, 0
    // and the start at 100, 0, at(60, 30) is 60, 30. The result is in the caller's coordinates and
    // still has to be converted.
    const auto at = [&](double along, double across) {
        return PagePoint{static_cast<int32_t>(std::lround(tip.x + dx * along - dy * across)),
                         static_cast<int32_t>(std::lround(tip.y + dy * along + dx * across))};
    };
    const PagePoint left = Convert(at(headLength, halfWidth));
    const PagePoint right = Convert(at(headLength, -halfWidth));
    const PagePoint point = Convert(tip);
    const GuiPen& pen = MakeStylePen(style, colour);
    if (kind == ArrowHead::Lines) {
        surface_->DrawLine(pen, left.x, left.y, point.x, point.y);
        surface_->DrawLine(pen, right.x, right.y, point.x, point.y);
        return;
    }

    // Four fifths of the way back, 48 for a head of 60. It stays unconverted because it may be
    // handed back as the tip.
    const PagePoint notch = at(headLength * 0.8, 0);
    surface_->BeginPath();
    surface_->MoveTo(left.x, left.y);
    surface_->LineTo(point.x, point.y);
    surface_->LineTo(right.x, right.y);
    if (kind == ArrowHead::FilledNotched || kind == ArrowHead::OpenNotched) {
        const PagePoint page = Convert(notch);
        surface_->LineTo(page.x, page.y);
    }
    surface_->CloseFigure();
    surface_->EndPath();
    // The filling uses the plain colour, which leaves out the rules for hidden objects and places
    // in the part, while the outline keeps the pen's colour.
    if (kind == ArrowHead::FilledNotched || kind == ArrowHead::Filled)
        surface_->StrokeAndFillPath(pen, GuiBrush(DrawPlainColour(request)));
    else
        surface_->StrokePath(pen);
    // Lets the caller end the line in the notch instead of drawing it through the open head.
    if (kind == ArrowHead::OpenNotched) tip = notch;
}

void MusicPainter::DrawBitmap(const DrawRequest& request, const GuiBitmap& bitmap,
                              const PageRect& box) {
    // Must equal kHiddenColour in painter_colours.cpp, or hidden pictures would not be faded.
    constexpr Colour hidden = 0xC0C0C0;
    const PageRect page = Convert(box);
    if (!surface_ || !IsVisible(page)) return;
    bool regionFlag = false;
    // The colour serves to choose the look and is not painted. A forced colour from DrawColour
    // would conceal whether the item is selected or hidden.
    const Colour colour = ItemColour(request, &regionFlag);
    if (colour != kNoColour) {
        const BitmapLook look = IsSelectionColour(colour) ? BitmapLook::Tinted
                                : colour == hidden        ? BitmapLook::Faded
                                                          : BitmapLook::Picture;
        surface_->StretchBitmap(bitmap, page.left, page.top, page.right, page.bottom, look);
    }
    RecordRect(request, page, regionFlag);
}

// The centre is the middle of the bracket's back, not of its box; the tips lie a width away, to
// the right or, if mirrored, to the left.
void MusicPainter::DrawCurvedBracket(const DrawRequest& request, PagePoint centre, int width,
                                     int height, bool mirrored) {
    const PagePoint page = Convert(centre);
    // A mirrored bracket has a negative width, which turns the shape around in fit. The box needs
    // min and max for that reason: at x 100 with a width of -50 it runs from 50 to 100.
    const int pageWidth = ScaleLength(std::max(width, 1)) * (mirrored ? -1 : 1);
    const int pageHeight = ScaleLength(height);
    const PageRect box{std::min(page.x, page.x + pageWidth), page.y + pageHeight / 2,
                       std::max(page.x, page.x + pageWidth), page.y - pageHeight / 2};
    TellInk(request, box);
    if (!surface_ || !IsVisible(box)) return;

    bool regionFlag = false;
    const Colour colour = DrawColour(request, &regionFlag);
    // Multiplies before it divides, as whole numbers would otherwise be lost: with a width of 59,
    // x 40 becomes 40 * 59 / 118 = 20, whereas 40 / 118 is 0. Generic, since the two shapes differ
    // in length.
    const auto fit = [&](const auto& shape) {
        std::vector<POINT> points;
        for (const PagePoint& point : shape)
            points.push_back({page.x + point.x * pageWidth / kBracketWidth,
                              page.y + point.y * pageHeight / kBracketHeight});
        return points;
    };
    if (colour != kNoColour) {
        // The filling goes first, so that the edge is drawn over it.
        surface_->BezierFilled(fit(kBracketOutline), GuiBrush(colour));
        surface_->Bezier(fit(kBracketEdge),
                         MakeStylePen(FindPen(StyleIds::PenSlurOutline), colour));
    }
    RecordRect(request, box, regionFlag);
}
