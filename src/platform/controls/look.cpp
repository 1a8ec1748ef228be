/*
 * Paints the common parts of controls, such as button faces, marks, arrows and frames, in the
 * system's colours. The functions pick colours from a ControlState, open a SmoothDrawing for the
 * rectangle they touch and lay shapes over one another; the group frame alone is made of plain
 * filled strips. SmoothDrawing holds a cairo context from constructor to destructor, and the
 * destructor reports the rectangle as finished, so shapes should stay inside the one given at the
 * start.
 */
#include "platform/controls/look.h"

#include <cairo.h>
#include <numbers>

#include "platform/gdi.h"
#include "platform/gdi/device_context_object.h"
#include "platform/window.h"

namespace platform {

namespace {

constexpr double kQuarterTurn = std::numbers::pi / 2;

COLORREF LineColour(const ControlState& state) {
    // Tested first, so that a disabled default button doesn't get the highlight colour.
    if (!state.isEnabled)
        return Blend(GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_BTNFACE), 50);
    if (state.isFocused || state.isDefault) return GetSysColor(COLOR_HIGHLIGHT);
    return Blend(GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_3DDKSHADOW), 40);
}

COLORREF FieldColour(const ControlState& state) {
    if (!state.isEnabled) return GetSysColor(COLOR_3DLIGHT);
    // Comes after the test for disabled, so a disabled field looks the same whether pressed or
    // not.
    if (state.isPressed) return GetSysColor(COLOR_BTNFACE);
    return GetSysColor(COLOR_WINDOW);
}

// A chosen box or circle is filled with the selection's colour.
COLORREF MarkColour(const ControlState& state) {
    if (!state.isEnabled) return GetSysColor(COLOR_BTNSHADOW);
    // The second colour, 0, is black: a pressed mark is a quarter darker, so a channel of 200
    // becomes 150.
    return Blend(GetSysColor(COLOR_HIGHLIGHT), 0, state.isPressed ? 25 : 0);
}

void RoundedBox(cairo_t* cairo, double left, double top, double right, double bottom,
                double radius) {
    // The corners run clockwise from the top right, and cairo joins one arc to the next with a
    // straight line, which makes the sides. Angles grow downwards from the right, so -kQuarterTurn
    // points up. With a radius of 0 the arcs shrink to plain corners.
    cairo_new_path(cairo);
    cairo_arc(cairo, right - radius, top + radius, radius, -kQuarterTurn, 0);
    cairo_arc(cairo, right - radius, bottom - radius, radius, 0, kQuarterTurn);
    cairo_arc(cairo, left + radius, bottom - radius, radius, kQuarterTurn, 2 * kQuarterTurn);
    cairo_arc(cairo, left + radius, top + radius, radius, 2 * kQuarterTurn, 3 * kQuarterTurn);
    cairo_close_path(cairo);
}

} // namespace

SmoothDrawing::SmoothDrawing(HDC dc, const RECT& touched)
    : dc_(dc), touched_(touched), cairo_(nullptr) {
    DrawingAccess target(dc);
    // cairo_ stays null here, which turns the shape methods and the destructor into no-ops.
    if (!target) return;
    const POINT corner = dc->ToDevice(touched.left, touched.top);
    const POINT opposite = dc->ToDevice(touched.right, touched.bottom);
    // From here on the rectangle is in device coordinates, as the destructor hands it to Finished.
    touched_ = {corner.x, corner.y, opposite.x, opposite.y};
    cairo_ = target->CreateCairo();
    cairo_translate(cairo_, corner.x - touched.left - 0.5, corner.y - touched.top - 0.5);
}

SmoothDrawing::~SmoothDrawing() {
    if (!cairo_) return;
    // The context has to go before the area is reported, so that its drawing is complete by then.
    cairo_destroy(cairo_);
    DrawingAccess(dc_)->Finished(touched_);
}

void SmoothDrawing::SetColour(COLORREF colour) {
    constexpr double kFull = 255;
    // A COLORREF has red in its lowest byte, then green and blue. cairo_ must not be null; the
    // shape methods check that before they call.
    cairo_set_source_rgb(cairo_, (colour & 0xFF) / kFull, (colour >> 8 & 0xFF) / kFull,
                         (colour >> 16 & 0xFF) / kFull);
}

void SmoothDrawing::Box(const RECT& box, double radius, COLORREF fill, COLORREF line) {
    if (!cairo_) return;
    // The outline is a full box in the line's colour with a smaller one laid on top, which leaves
    // a rim of one pixel. Passing the same colour twice gives a solid box.
    RoundedBox(cairo_, box.left, box.top, box.right, box.bottom, radius);
    SetColour(line);
    cairo_fill(cairo_);
    // One less than outside keeps the rim evenly wide around the corners: 3 outside gives 2
    // inside.
    const double inner = radius > 1 ? radius - 1 : 0;
    RoundedBox(cairo_, box.left + 1, box.top + 1, box.right - 1, box.bottom - 1, inner);
    SetColour(fill);
    cairo_fill(cairo_);
}

void SmoothDrawing::Disc(double x, double y, double radius, COLORREF fill) {
    if (!cairo_) return;
    SetColour(fill);
    cairo_new_path(cairo_);
    // Four quarter turns make the full circle.
    cairo_arc(cairo_, x, y, radius, 0, 4 * kQuarterTurn);
    cairo_fill(cairo_);
}

void SmoothDrawing::Line(const double (&points)[3][2], double width, COLORREF colour) {
    if (!cairo_) return;
    SetColour(colour);
    cairo_set_line_width(cairo_, width);
    cairo_set_line_cap(cairo_, CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(cairo_, CAIRO_LINE_JOIN_ROUND);
    cairo_new_path(cairo_);
    // After cairo_new_path there is no current point, so the first cairo_line_to merely sets the
    // start; the three points give two strokes.
    for (const auto& [x, y] : points)
        cairo_line_to(cairo_, x, y);
    cairo_stroke(cairo_);
}

// Mixes channel by channel in whole numbers: from 200 to 100 at 30 percent is 200 - 100 * 30 / 100
// = 170. At 0 the first colour comes back, at 100 the second. The signed int matters, as the
// difference may be negative.
COLORREF Blend(COLORREF first, COLORREF second, int percentOfSecond) {
    const auto part = [&](int shift) {
        const int from = static_cast<int>(first >> shift & 0xFF);
        const int to = static_cast<int>(second >> shift & 0xFF);
        return from + (to - from) * percentOfSecond / 100;
    };
    return RGB(part(0), part(8), part(16));
}

COLORREF TextColour(bool isEnabled) {
    return GetSysColor(isEnabled ? COLOR_BTNTEXT : COLOR_GRAYTEXT);
}

void DrawButtonFace(HDC dc, const RECT& place, const ControlState& state) {
    constexpr double kRadius = 3;
    // The later tests override the earlier ones: disabled wins over pressed, and pressed over hot.
    COLORREF fill = Blend(GetSysColor(COLOR_BTNFACE), GetSysColor(COLOR_BTNHIGHLIGHT), 65);
    if (state.isHot) fill = GetSysColor(COLOR_BTNHIGHLIGHT);
    if (state.isPressed) fill = Blend(GetSysColor(COLOR_BTNFACE), GetSysColor(COLOR_BTNSHADOW), 30);
    if (!state.isEnabled)
        fill = Blend(GetSysColor(COLOR_BTNFACE), GetSysColor(COLOR_BTNHIGHLIGHT), 25);
    const COLORREF line = LineColour(state);
    SmoothDrawing drawing(dc, place);
    drawing.Box(place, kRadius, fill, line);
    // The focus shows as a second line.
    if (!state.isFocused) return;
    // One pixel further in, so the second line lies right beside the outer one.
    const RECT inside{place.left + 1, place.top + 1, place.right - 1, place.bottom - 1};
    drawing.Box(inside, kRadius - 1, fill, Blend(line, fill, 45));
}

void DrawCheckMark(HDC dc, POINT corner, Mark mark, const ControlState& state) {
    const RECT box{corner.x, corner.y, corner.x + kMarkSize, corner.y + kMarkSize};
    SmoothDrawing drawing(dc, box);
    if (mark == Mark::None) return drawing.Box(box, 2, FieldColour(state), LineColour(state));
    const COLORREF fill = MarkColour(state);
    // Line and fill are the same, so a chosen box shows no rim.
    drawing.Box(box, 2, fill, fill);
    const double x = corner.x;
    const double y = corner.y;
    const COLORREF ink = GetSysColor(COLOR_HIGHLIGHTTEXT);
    if (mark == Mark::Checked)
        drawing.Line({{x + 3.2, y + 6.7}, {x + 5.6, y + 9.1}, {x + 9.9, y + 4.1}}, 1.7, ink);
    else
        drawing.Line({{x + 3.5, y + 6.5}, {x + 6.5, y + 6.5}, {x + 9.5, y + 6.5}}, 2, ink);
}

void DrawRadioMark(HDC dc, POINT corner, bool isChecked, const ControlState& state) {
    // Half of 13 is 6.5, which puts the centre in the middle of a pixel.
    constexpr double kRadius = kMarkSize / 2.0;
    const RECT box{corner.x, corner.y, corner.x + kMarkSize, corner.y + kMarkSize};
    SmoothDrawing drawing(dc, box);
    const double x = corner.x + kRadius;
    const double y = corner.y + kRadius;
    drawing.Disc(x, y, kRadius, isChecked ? MarkColour(state) : LineColour(state));
    // A chosen circle gets a small dot. An empty one is covered up to one pixel from its edge,
    // which leaves a ring in the line's colour.
    if (isChecked)
        drawing.Disc(x, y, 2.5, GetSysColor(COLOR_HIGHLIGHTTEXT));
    else
        drawing.Disc(x, y, kRadius - 1, FieldColour(state));
}

void DrawArrow(HDC dc, const RECT& place, Arrow direction, COLORREF colour, double width) {
    constexpr double kLine = 1.5;
    const double x = (place.left + place.right) / 2.0;
    const double y = (place.top + place.bottom) / 2.0;
    const double wide = width / 2;
    const bool isForward = direction == Arrow::Down || direction == Arrow::Right;
    // The sign turns the tip around, so that one set of points serves two directions. The default
    // width of 7 pointing down goes from 1.75 above the middle to 1.75 below it, half as deep as
    // wide.
    const double deep = isForward ? width / 4 : -width / 4;
    SmoothDrawing drawing(dc, place);
    if (direction == Arrow::Up || direction == Arrow::Down)
        drawing.Line({{x - wide, y - deep}, {x, y + deep}, {x + wide, y - deep}}, kLine, colour);
    else
        drawing.Line({{x - deep, y - wide}, {x + deep, y}, {x - deep, y + wide}}, kLine, colour);
}

void DrawFieldFrame(HDC dc, const RECT& place, const ControlState& state) {
    // Being the default or hot makes no difference to a field's line; the focus does.
    const COLORREF line = state.isFocused ? LineColour(state) : GetSysColor(COLOR_BTNSHADOW);
    // The temporary object ends with this statement, so the area is reported at once.
    SmoothDrawing(dc, place).Box(place, 0, FieldColour(state), line);
}

void DrawGroupFrame(HDC dc, const RECT& place) {
    const COLORREF line = Blend(GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_BTNFACE), 25);
    // Four strips of one pixel leave the inside untouched, with whatever is already painted there.
    FillArea(dc, {place.left, place.top, place.right, place.top + 1}, line);
    FillArea(dc, {place.left, place.bottom - 1, place.right, place.bottom}, line);
    FillArea(dc, {place.left, place.top, place.left + 1, place.bottom}, line);
    FillArea(dc, {place.right - 1, place.top, place.right, place.bottom}, line);
}

void DrawTrack(HDC dc, const RECT& place, COLORREF fill) {
    const int thickness =
        static_cast<int>(std::min(place.right - place.left, place.bottom - place.top));
    const COLORREF line = Blend(fill, GetSysColor(COLOR_3DDKSHADOW), 30);
    // The radius is at most half the thickness, or the corners would overlap: a track 4 pixels
    // thick gets 2, one of 16 gets 3.
    SmoothDrawing(dc, place).Box(place, std::min(thickness / 2.0, 3.0), fill, line);
}

} // namespace platform
