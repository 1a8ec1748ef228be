/*
 * Paints a small preview of a line style as it would look on the page. OnPaint draws into a bitmap
 * in memory through painter_, at a scale taken from the style, and copies the finished picture to
 * the window. Draw picks the positions and number of lines by the style's category and leaves the
 * lines themselves to Line::DrawStyleSample. The style is held by reference and read anew at each
 * paint, so after a change to it the control only needs to be invalidated.
 */
#include "dialogs/styles/line_style_control.h"

#include "core/resources/res_id.h"
#include "graphics/gui_font.h"
#include "graphics/memory_surface.h"
#include "gui/surfaces/window_paint_surface.h"
#include "score/housestyle/line_style.h"
#include "score/lines/line.h"
#include "texts/signs.h"

namespace {

constexpr int kScale = 4;          // 1/32 spaces a pixel
constexpr int kLeastWideScale = 5; // thick lines are drawn smaller
constexpr int kUnitsOfPen = 9;
constexpr int kTextSize = 12 * kScale;

// A slightly later line on the system below has the other end.
constexpr LinePiece kFirst{.to = LinePiece::kWhole - 1};
constexpr LinePiece kSecond{.from = 1};

const GuiFont& GetTextFont() {
    static const GuiFont& font = *[] {
        FontSpec spec;
        spec.faceName = u"Arial";
        spec.size = kTextSize;
        return new GuiFont(spec);
    }();
    return font;
}

// A thick pen gets a larger scale, so more units fit in a pixel and the line comes out smaller.
// Width 72 gives 72 / 9 = 8; width 44 gives 4, which is below 5, so kScale is used. Hairpins keep
// kScale whatever their pen.
int ScaleFor(const LineStyle& style) {
    if (style.Category == LineCategory::Crescendo || style.Category == LineCategory::Diminuendo)
        return kScale;
    const int scale = style.Pen.Width / kUnitsOfPen;
    return scale < kLeastWideScale ? kScale : scale;
}

} // namespace

LineStyleControl::LineStyleControl(EventWindow* dialog, int id, Music& music, LineStyle& style)
    : OwnerDrawControl(dialog, id), style_(style), painter_(music) {
    SetDrawingEnabled(true);
}

// Made ready in memory, so that it does not flicker.
void LineStyleControl::OnPaint(WindowPaintSurface& surface) {
    const RECT client = GetClientRectangle();
    if (client.right <= 0 || client.bottom <= 0) return;
    MemorySurface picture(surface, client.right, client.bottom);
    picture.FillRect(client, GuiColors::White);
    const int scale = ScaleFor(style_);
    painter_.SetSurface(&picture);
    painter_.SetViewport(client.right, client.bottom, client.right * scale, client.bottom * scale);
    painter_.SetOrigin(0, 0);
    Draw(client.right * scale, client.bottom * scale);
    // picture ends with this method while painter_ lives on, so the painter must let go of it
    // here.
    painter_.SetSurface(nullptr);
    surface.CopyFrom(client, picture, POINT{0, 0});
}

void LineStyleControl::Draw(int width, int height) {
    const auto at = [&](int x, int y) { return PagePoint{width * x / 100, height * y / 100}; };
    const auto draw = [&](PagePoint from, PagePoint to, const LinePiece& piece = {}) {
        Line::DrawStyleSample(style_, from, to, painter_, piece);
    };
    switch (style_.Category) {
    case LineCategory::Crescendo:
    case LineCategory::Diminuendo:
    case LineCategory::Slur:
        draw(at(20, 75), at(85, 75));
        draw(at(10, 35), at(75, 35));
        return;
    case LineCategory::Tuplet:
        return painter_.DrawString({width / 4, height / 2}, ResId(Texts::TupletSample).GetString(),
                                   GetTextFont(), 0);
    case LineCategory::Glissando:
        return draw(at(20, style_.Horizontal ? 50 : 35), at(85, style_.Horizontal ? 50 : 75));
    case LineCategory::Box:
        return draw(at(20, 75), at(85, 35));
    case LineCategory::Beam:
        return;
    default:
        break;
    }
    if (style_.Vertical) return draw(at(50, 15), at(50, 85));
    draw(at(20, 75), at(85, 75), kFirst);
    draw(at(10, 35), at(75, 35), kSecond);
}
