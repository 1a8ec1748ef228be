/*
 * Draws the arrow from an item to its rhythmic place and the ruler from it to the edge of the
 * stave. DrawPositionAids decides from the view options, the painter's flags and the selection
 * which of the two are wanted, then shifts the painter's origin while it draws and puts it back.
 * DrawArrowToBar shares the arrow and its conditions, but finds its target through the region of a
 * bar. The helpers that force a colour clear it again once they have drawn.
 */
#include "score/painting/position_aids.h"

#include "graphics/gui_font.h"
#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/options/distance_text.h"
#include "score/options/music_options.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/painting/view_options.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr Colour kGrey = 0xC0C0C0;
constexpr Colour kRuler = 0x7070E0;

const PenStyle* FindPen(const MusicPainter& painter, const StyleId& id) {
    return painter.GetMusic()->GetHouseStyle().PenStyles().Find(id);
}

// In a part, the arrow gets the redder, the further the object is away: three spaces sideways or
// six up are usual.
Colour GetArrowColour(int dx, int dy) {
    // The larger of the two distances counts, in 128ths of the usual one. So dx = 96 gives 128 and
    // stays grey, while dx = 144 gives 192, which is 64 beyond: red becomes 223 and the other
    // channels 96. At twice the usual distance the formula itself arrives at full red, so the
    // colour does not jump where the fixed value takes over.
    constexpr int usualX = 96;
    constexpr int usualY = 192;
    constexpr int whole = 128;
    const int distance = std::max(std::abs(dx) * whole / usualX, std::abs(dy) * whole / usualY);
    const int beyond = distance - whole;
    if (beyond <= 0) return kGrey;
    if (beyond > whole) return 0xFF0000;
    const int red = std::min(beyond * 63 / whole + 192, 255);
    const int others = 192 - beyond * 192 / whole;
    return static_cast<Colour>(red << 16 | others << 8 | others);
}

void DrawArrow(PagePoint place, PagePoint target, Colour colour, MusicPainter& painter) {
    if (target.x == place.x && target.y == place.y) return;
    painter.ForceColour(colour);
    const DrawRequest request{.flags = 0, .priority = 128};
    painter.DrawStyledLine(request, FindPen(painter, StyleIds::PenAlways1pix), target, place,
                           {16, 8});
    PagePoint tip = target;
    painter.DrawArrowHead(request, FindPen(painter, StyleIds::PenStem),
                          MusicPainter::ArrowHead::Lines, tip, place);
    painter.ClearForcedColour();
}

// DrawArrowToBar relies on this to rule out missing music, which it dereferences without a check
// of its own.
bool ShowsArrows(const MusicPainter& painter) {
    const ViewOptions& view = painter.GetViewOptions();
    return painter.HasFlag(PaintsAttachments) && painter.GetSurface() && painter.GetMusic() &&
           (painter.GetPart().part == kFullScore ? view.attachmentsInScores
                                                 : view.attachmentsInParts);
}

void DrawRuler(PagePoint place, int halfStave, MusicPainter& painter) {
    constexpr int toLeft = 48;
    constexpr int fontSize = 48;
    constexpr int gap = 8;              // between the ruler and its number
    constexpr int leastWithHeads = 112; // long
    if (std::abs(place.y) <= halfStave) return;
    const PenStyle* const pen = FindPen(painter, StyleIds::PenStave);
    const int x = place.x - toLeft;
    // Measures from the outermost line on the object's side: with halfStave = 64, an object at 200
    // gets a ruler from 64 to 200, one at -200 from -200 to -64.
    const int edge = place.y > 0 ? halfStave : -halfStave;
    const int bottom = std::min(edge, place.y);
    const int top = std::max(edge, place.y);
    DrawRequest request{.flags = 0, .priority = 128};
    painter.ForceColour(kGrey);
    painter.DrawStyledLine(request, pen, {x, place.y}, place, {16, 16});

    painter.ForceColour(kRuler);
    if (top - bottom >= leastWithHeads) {
        PagePoint low{x, bottom};
        PagePoint high{x, top};
        painter.DrawArrowHead(request, pen, MusicPainter::ArrowHead::Lines, low, high);
        painter.DrawArrowHead(request, pen, MusicPainter::ArrowHead::Lines, high, low);
    }
    FontSpec spec;
    spec.faceName = u"Times New Roman";
    spec.size = fontSize;
    const GuiFont font = painter.GetScaledFont(spec);
    const String length = FormatDistance(
        *painter.GetEngravingRules(), painter.GetPart().part, DistanceUse::Properties,
        static_cast<int16_t>(top - bottom), painter.GetYSize() == SmallStaveSize, true);
    const TextExtent extent = font.GetExtent(length);
    const int y = (bottom + top - extent.height) / 2;
    // The line is broken around the number. Between 64 and 200, with a text 48 high, y is 108, so
    // the pieces run from 200 to 164 and from 100 to 64. Where the number leaves no room for them,
    // the line is left out.
    if (bottom + gap < y) {
        painter.DrawStyledLine(request, pen, {x, top}, {x, y + extent.height + gap});
        painter.DrawStyledLine(request, pen, {x, y - gap}, {x, bottom});
    }
    painter.DrawString({x - extent.width / 2, y}, length, font, kRuler);
    painter.ClearForcedColour();
}

} // namespace

void DrawPositionAids(const Item& item, PagePoint place, int halfStave, MusicPainter& painter) {
    const InkScope unread(painter, nullptr);
    const ViewOptions& view = painter.GetViewOptions();
    const PartSelection& part = painter.GetPart();
    const bool showsArrows = ShowsArrows(painter);
    const bool showsRulers =
        painter.HasFlag(PaintsRulers) && (view.objectRulers || view.selectionRulers);
    if (!showsArrows && !showsRulers) return;
    if (!painter.GetSurface() || !painter.GetMusic() || !painter.GetEngravingRules()) return;

    const bool isSelected = painter.IsSelected(&item);
    const bool isSeen = isSelected || !item.IsHiddenIn(part) ||
                        (view.hiddenObjects && painter.HasFlag(PaintsHiddenObjects));
    const bool isSlur = item.TypeId() == TypeCode::Slur;
    // Slurs get no ruler but can still have an arrow. Without objectRulers, only a selected item
    // gets a ruler.
    const bool hasRuler = showsRulers && isSeen && !isSlur && (view.objectRulers || isSelected);
    const bool hasArrow = showsArrows && isSelected;
    if (!hasRuler && !hasArrow) return;

    // Signs stand further out than their items say where there is no room, and the origin can have
    // moved with them.
    const int moved = painter.GetLift();
    const int y = painter.GetYOrigin();
    // Takes the lift out of the origin and adds it to place.y, so that zero is the stave's middle
    // again, from which halfStave and the arrow's target are measured. With no lift in the
    // painter, the one recorded in the item's region is used, if there is one. Nothing may return
    // between here and the call that restores the origin.
    painter.SetYOrigin(y - moved, painter.GetYSize());
    const DrawnRegion* const drawn = moved == 0 ? painter.FindRegionOf(item) : nullptr;
    place.y += painter.UnscaleLength(drawn ? drawn->lift : moved);
    if (hasRuler) DrawRuler(place, halfStave, painter);
    if (hasArrow) {
        const int dx = item.GetDx(part);
        const bool isPart = part.part != kFullScore;
        // Taking dx off leads back to the rhythmic place: an item at x = 300 with dx = 50 belongs
        // at 250.
        DrawArrow(place, {place.x - dx, 0}, isPart ? GetArrowColour(dx, place.y) : kGrey, painter);
    }
    painter.SetYOrigin(y, painter.GetYSize());
}

void DrawArrowToBar(const Item& text, PagePoint place, int x, MusicPainter& painter) {
    if (!ShowsArrows(painter) || !painter.IsSelected(&text)) return;
    const DrawnRegion* bar = painter.FindRegionOf(*text.GetBar());
    const Music& music = *painter.GetMusic();
    // Where the text's own bar has no region, the bar with the same index on another stave will
    // do. If none has one, no arrow is drawn.
    for (int i = 0; !bar && i < music.GetNumStaves(); ++i) // the highest that is shown
        bar = painter.FindRegionOf(*music.GetStaveAt(i).GetBarAt(text.GetBar()->GetIndex()));
    if (bar) DrawArrow(place, {x, (bar->top + bar->bottom) / 2}, kGrey, painter);
}
