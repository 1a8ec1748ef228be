/*
 * Paints a styled text from its finished layout, and measures it for a given drawing context.
 * StyledString::Draw builds a short-lived TextDrawer, whose constructor settles what later lengths
 * depend on: the angle, and the scale that fits a wide text to the page. Its Draw then places the
 * anchor, derives the ink and the box with margins from it, and paints background, lines and
 * enclosure in that order. Layout lengths go through Sized before they meet the anchor, and y
 * grows upwards.
 */
#include "graphics/font_spec.h"
#include "graphics/gui_font.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/painting/own_x_origin.h"
#include "score/text/styled_string.h"
#include "score/text/styled_string_parser.h"
#include "score/text/styled_text_layout.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

using Align = TextStyle::Align;

constexpr double kDegree = 8192; // of a text style's angle

// Texts are set at full size. Where a painter draws smaller, it scales them, but some styles keep
// their size on small staves.
bool KeepsSize(const TextStyle& style, const DrawingContext& context) {
    return context.GetSizeIndex() == SmallStaveSize && style.HasFixedSize(context.GetPart());
}

// Gives the left edge: for x 1000 and width 300 that is 1000 for left, 850 for centre and 700 for
// right.
int AlignedStart(int x, int width, Align alignment) {
    if (alignment == Align::Right) return x - width;
    return alignment == Align::Centre ? x - width / 2 : x;
}

PageRect Grown(const PageRect& box, int left, int right, int top, int bottom) {
    return {box.left - left, box.top + top, box.right + right, box.bottom - bottom};
}

PagePoint CentreOf(const PageRect& box) {
    return {(box.left + box.right) / 2, (box.top + box.bottom) / 2};
}

PageRect Around(const PageRect& box, int radius) {
    const PagePoint centre = CentreOf(box);
    return Grown({centre.x, centre.y, centre.x, centre.y}, radius, radius, radius, radius);
}

// One text while it is drawn.
class TextDrawer {
public:
    // The text must have a style, as it is dereferenced here. Layout, request and painter are held
    // by reference and have to outlive the drawer.
    TextDrawer(const StyledString& text, const StyledTextLayout& layout, const DrawRequest& request,
               MusicPainter& painter, const TextDrawing& drawing)
        : style_(*text.GetTextStyle()), layout_(layout), request_(request), painter_(painter),
          alignment_(drawing.alignment), keepsSize_(KeepsSize(style_, painter)) {
        constexpr double halfTurn = 180;
        // Radians from here on: a style angle of 737280 is 90 degrees, so pi / 2. An angle in the
        // drawing is taken as it is.
        angle_ = drawing.hasAngle ? drawing.angle
                                  : style_.GetAngle() / kDegree * std::numbers::pi / halfTurn;
        // Has to follow angle_, since turned texts are not fitted. It calls Sized while room_ and
        // width_ are still 0, which gives the unfitted width.
        FitBetweenMargins();
    }

    DrawnText Draw(PagePoint anchor, bool marginInside) {
        const TextExtents& extents = layout_.GetExtents();
        const int height = Sized(extents.height);
        if (style_.GetSnapType() == TextStyle::Snap::PageTop) anchor.y -= Sized(layout_.GetHang());

        constexpr int percent = 100;
        const TextStyle::Margins margins =
            HasEnclosure() ? style_.GetMargins() : TextStyle::Margins{0, 0, 0, 0};
        // Margins are percentages of the text height, at the sides too: 25 at a height of 400
        // gives 100.
        const int marginLeft = height * margins.left / percent;
        const int marginRight = height * margins.right / percent;
        // With the margin inside, the edge of the box stands at the anchor instead of the edge of
        // the letters. Centred text stays.
        if (marginInside && alignment_ == Align::Left) anchor.x += marginLeft;
        if (marginInside && alignment_ == Align::Right) anchor.x -= marginRight;

        const int width = Sized(extents.width);
        const int start = AlignedStart(anchor.x, width, alignment_);
        // The margins count as part of the text when it is checked against the page. The left edge
        // is then worked out again from the moved anchor.
        anchor.x -= ReachPastPage(start - marginLeft, start + width + marginRight);
        const int left = AlignedStart(anchor.x, width, alignment_);
        const PageRect ink{left, anchor.y + height, left + Sized(extents.width),
                           anchor.y - Sized(extents.depth)};
        const int marginTop = height * margins.top / percent;
        const int marginBottom = height * margins.bottom / percent;
        const PageRect box = Grown(ink, marginLeft, marginRight, marginTop, marginBottom);
        // Half the width of the ink plus the widest margin: ink 600 wide with margins up to 50
        // gives 350.
        const int radius = std::max({marginLeft, marginRight, marginTop, marginBottom}) +
                           (ink.right - ink.left) / 2;
        // Filled before the lines, or it would cover them. A request without a colour erases
        // nothing.
        if (style_.HasFlag(TextStyle::ErasesBackground) &&
            painter_.DrawColour(request_) != kNoColour)
            painter_.FillRect(style_.HasFlag(TextStyle::Circle) ? Around(ink, radius) : box,
                              painter_.GetBackground());
        DrawLines(anchor);
        painter_.AddRegion(request_, ClickArea(ink));
        DrawEnclosure(ink, box, radius);
        return {left, ink.bottom};
    }

private:
    // Turns a layout length into one to draw. For styles that keep their size, unscaling cancels
    // what the painter scales later. A text that is too wide shrinks by a ratio: with room 3000
    // for width 4000, 400 becomes 300. The product is 64 bits wide because it can exceed an int.
    int Sized(int length) const {
        if (keepsSize_) length = painter_.UnscaleLength(length);
        return room_ < width_ ? static_cast<int>(int64_t{length} * room_ / width_) : length;
    }

    // What a text leaves free at both sides of the page. Those for a single stave stay at their
    // notes as long as they are on the paper, but for blocks of verses.
    int GetMargin(const MusicOptions& rules) const {
        constexpr int edge = 64; // that printers leave white
        const PartSelection& part = painter_.GetPart();
        const bool isAtNotes =
            style_.IsStaffText() && style_.GetId() != StyleIds::TextStaffLyricsBlock;
        return isAtNotes || style_.HasFlag(TextStyle::PageAligned)
                   ? edge
                   : std::min(rules.GetPageRMargin(part), rules.GetRightPageRMargin(part));
    }

    // Long titles become smaller, and so do other texts that are wider than the page.
    void FitBetweenMargins() {
        const MusicOptions* const rules = painter_.GetEngravingRules();
        if (!rules || angle_ != 0) return;
        const PartSelection& part = painter_.GetPart();
        const int margins = style_.HasFlag(TextStyle::PageAligned)
                                ? rules->GetPageLMargin(part) + rules->GetPageRMargin(part)
                                : 2 * GetMargin(*rules);
        const int room = painter_.UnscaleLength(rules->GetPageW(part) - margins);
        const int width = Sized(layout_.GetExtents().width);
        // When the text fits, both fields stay 0, and the comparison in Sized then keeps it from
        // dividing by zero.
        if (room <= 0 || width <= room) return;
        room_ = room;
        width_ = width;
    }

    // Texts of the last bar can be longer than what is left of the page.
    int ReachPastPage(int left, int right) const {
        const MusicOptions* const rules = painter_.GetEngravingRules();
        if (!rules || angle_ != 0) return 0;
        const PartSelection& part = painter_.GetPart();
        const int margin = GetMargin(*rules);
        // The text moves left by what it exceeds the right margin, but by no more than it has free
        // at the left. On a page 10000 wide with margin 64, a text from 100 to 10100 is 164 too
        // far and has 36 free, so it moves by 36.
        const int past = std::min(painter_.ConvertX(right) - (rules->GetPageW(part) - margin),
                                  painter_.ConvertX(left) - margin);
        return past > 0 ? painter_.UnscaleLength(past) : 0;
    }

    // Erasing counts too, so that the cleared area gets the style's margins even without a frame.
    bool HasEnclosure() const {
        return style_.HasFlag(TextStyle::Box) || style_.HasFlag(TextStyle::Circle) ||
               style_.HasFlag(TextStyle::ErasesBackground);
    }

    // An empty text can still be found.
    PageRect ClickArea(PageRect ink) const {
        constexpr int emptyWidth = 128;
        if (ink.left == ink.right) ink.right += emptyWidth;
        return ink;
    }

    GuiFont FontOf(const FontSpec& run) {
        FontSpec spec = run;
        spec.size = Sized(spec.size);
        spec.angle = static_cast<int32_t>(std::lround(angle_ / std::numbers::pi * 180 * kDegree));
        return painter_.GetScaledFont(spec);
    }

    void DrawLines(PagePoint anchor) {
        DrawRequest hidden = request_;
        hidden.flags |= DrawRequest::Hidden;
        const Colour colour = painter_.DrawColour(request_);
        const Colour playbackColour = painter_.DrawColour(hidden);
        const double cosine = std::cos(angle_);
        const double sine = std::sin(angle_);
        for (const StyledTextLayout::Line& line : layout_.Lines()) {
            // Each line is aligned by its own width, as an offset from the anchor, so that the
            // turn below goes around the anchor.
            const int start = AlignedStart(0, Sized(line.width), alignment_);
            for (const StyledTextLayout::Run& run : line.runs) {
                // Comes before the colour checks, so that visible runs count as ink even when they
                // have no colour.
                TellInk(run, start, line.y, anchor, sine, cosine);
                const Colour runColour = run.isHidden ? playbackColour : colour;
                if (run.isHidden && runColour == kNoColour) return; // it ends what is seen
                if (runColour == kNoColour) continue;
                const double x = start + Sized(run.x);
                const double y = Sized(line.y);
                // Turns counterclockwise: at 90 degrees the offset (200, 0) becomes (0, 200), so
                // the text runs upwards.
                const PagePoint point{
                    anchor.x + static_cast<int>(std::lround(x * cosine - y * sine)),
                    anchor.y + static_cast<int>(std::lround(x * sine + y * cosine))};
                painter_.DrawString(point, run.text, FontOf(run.font), runColour);
            }
        }
    }

    // The box around the run's, when it is turned.
    void TellInk(const StyledTextLayout::Run& run, int start, int lineY, PagePoint anchor,
                 double sine, double cosine) {
        if (run.isHidden) return;
        InkBox box;
        // Turns all four corners, since any of them can be the outermost one, and lets the box
        // grow around them.
        for (const int x : {start + Sized(run.x), start + Sized(run.x + run.width)})
            for (const int y : {Sized(lineY + run.top), Sized(lineY + run.bottom)}) {
                const int turnedX = anchor.x + static_cast<int>(std::lround(x * cosine - y * sine));
                const int turnedY = anchor.y + static_cast<int>(std::lround(x * sine + y * cosine));
                box.AddInk({turnedX, turnedY, turnedX, turnedY});
            }
        painter_.AddInk(request_, box.Get());
    }

    void DrawEnclosure(const PageRect& ink, const PageRect& box, int radius) {
        const Music* music = painter_.GetMusic();
        if (!music) return;
        const PenStyle* pen = music->GetHouseStyle().PenStyles().Find(StyleIds::PenTextborder);
        if (style_.HasFlag(TextStyle::Box))
            painter_.DrawBox(request_, pen, box, MusicPainter::BoxKind::Closed);
        if (!style_.HasFlag(TextStyle::Circle)) return;
        painter_.DrawCircle(request_, pen, CentreOf(ink), radius);
    }

    const TextStyle& style_;
    const StyledTextLayout& layout_;
    const DrawRequest& request_;
    MusicPainter& painter_;
    Align alignment_;
    bool keepsSize_;
    int room_ = 0; // what is wider is drawn smaller
    int width_ = 0;
    double angle_;
};

} // namespace

// Shrinking to the page width happens only in TextDrawer and is not included here, so a wide text
// can be drawn narrower than this says.
TextExtents StyledString::Measure(const DrawingContext& context) const {
    TextExtents extents = Measure(context.GetPart());
    if (!style_ || !KeepsSize(*style_, context)) return extents;
    for (int32_t* length : {&extents.width, &extents.height, &extents.depth})
        *length = context.UnscaleLength(*length);
    return extents;
}

DrawnText StyledString::Draw(const DrawRequest& request, MusicPainter& painter, PagePoint point,
                             const TextDrawing& drawing) const {
    if (!style_ || !isShown_) return {};
    const OwnXOrigin origin(painter, point);
    DrawnText drawn = TextDrawer(*this, GetLayout(painter.GetPart()), request, painter, drawing)
                          .Draw(point, drawing.marginInside);
    // The drawer reports the edge relative to the origin it drew with; the shift turns it back
    // into the caller's coordinates.
    drawn.left += origin.GetShift();
    return drawn;
}
