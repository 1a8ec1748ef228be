/*
 * Finds where objects of the whole system stand and draws its texts there. PlacesOfStyle turns the
 * flags of a text style into staves; DrawSystemText goes through them, adds the text's own offset
 * and hands the drawing to the signs of a stave. The x of an item comes from the spacing of its
 * own bar, or for some rehearsal marks from the bar before. Nothing is kept between calls, but a
 * StaveOrigin changes the painter's origin for as long as it lives.
 */
#include "score/bars/system_places.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/system_item_positions.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/painting/position_aids.h"
#include "score/staves/stave.h"
#include "score/text/styled_string.h"

std::vector<SystemPlace> PlacesOfStyle(const TextStyle& style, const SystemStaveState& state) {
    // With five places this is 31, the bits 0 to 4. Higher flags of the style name no place.
    constexpr uint32_t placeFlags = (1 << SystemItemPositions::kPlaces) - 1;
    std::vector<SystemPlace> places;
    if ((style.GetFlags() & placeFlags) == 0) {
        // All these staves share the number 0, so one offset and one visibility hold for the text
        // at each of them.
        for (const DrawnStave& stave : state.GetStaves())
            if (state.IsShown(stave)) places.push_back({&stave, 0});
        return places;
    }
    for (int place = 0; place < SystemItemPositions::kPlaces; ++place) {
        if (!(style.GetFlags() >> place & 1)) continue;
        // A hidden stave is replaced by the next shown one, so the same stave can come twice, with
        // different place numbers. Flags of 17 ask for the places 0 and 4.
        if (const DrawnStave* const stave = state.GetSystemObjectStave(place))
            places.push_back({stave, place});
    }
    return places;
}

// Reads the bar before as well, so there has to be one. GetXOfSystemItem makes sure of that before
// it asks.
int GetRoomBehindBarline(const Music& music, const PartSelection& part, int barIndex) {
    return music.GetScoreBar(barIndex).GetXForPosition(part.part, kBarStart) -
           music.GetScoreBar(barIndex - 1).GetSpacings(part.part).BarEnd().GetX();
}

bool HoldsOnlySignsBehindBarline(const Music& music, const PartSelection& part, int barIndex) {
    const SpacingList& before = music.GetScoreBar(barIndex - 1).GetSpacings(part.part);
    const SpacingList& bar = music.GetScoreBar(barIndex).GetSpacings(part.part);
    // The gap before the last spacing of the old bar and the one before the first of the new bar.
    // With gaps of 30 and 50, a room of 80 still holds only signs, one of 81 doesn't.
    const int signs = before[before.Count() - 1].GetGapBefore() + bar[0].GetGapBefore();
    return GetRoomBehindBarline(music, part, barIndex) <= signs;
}

int GetXOfSystemItem(const Item& item, const PartSelection& part, bool isInFirstBar) {
    const Bar& bar = *item.GetBar();
    const SpacingList& list = bar.GetSpacing().GetSpacings(part.part);
    // Other types at the end of a bar don't go to the barline here: they take the x that the list
    // gives for their position.
    const bool endsBar =
        item.Position() == kBarEnd &&
        (item.TypeId() == TypeCode::SystemTextItem || item.TypeId() == TypeCode::SystemSymbolItem);
    if (endsBar) return list.BarEnd().GetX();
    const int x = list.GetX(item.Position(), false);
    // What a repeat keeps free before it stands behind the time.
    if (isInFirstBar && item.TypeId() == TypeCode::TimeSignature)
        return x - bar.GetSpacing().GetExtraGapAtStartOfSystem(part.part);
    const bool isMark = item.TypeId() == TypeCode::RehearsalMark && item.Position() <= 0;
    // In the first bar of a system the bar before is not to the left of this one, and below index
    // 1 there is none to measure from.
    if (!isMark || isInFirstBar || bar.GetIndex() < 1) return x;
    const Music& music = bar.GetStave().GetMusic();
    // Where the system is in two pieces, the mark stays with the second piece instead of going
    // back to the barline of the first.
    if (!HoldsOnlySignsBehindBarline(music, part, bar.GetIndex())) return x;
    const BarSpacing& before = music.GetScoreBar(bar.GetIndex() - 1);
    // Counted from the barline, whatever a new key takes up: with the barline at 1000 the mark is
    // at 1080, even if the first note is only at 1200.
    return before.GetSpacings(part.part).BarEnd().GetX() + kFromBarlineToNote;
}

StaveOrigin::StaveOrigin(MusicPainter& painter, const DrawnStave& stave, bool followsSmallStaves)
    : painter_(painter) {
    // Both are needed: the caller wants the size followed, and the stave is small in the part
    // being drawn. Otherwise the size passed on is 0.
    const bool small = followsSmallStaves && stave.stave->Small().Get(painter.GetPart());
    painter_.SetYOrigin(stave.y, small ? SmallStaveSize : 0);
}

StaveOrigin::~StaveOrigin() {
    // Copying is deleted, so each SetYOrigin is matched by one call here, also when a loop goes on
    // early.
    painter_.ClearYOrigin();
}

void DrawSystemText(const StyledString& text, const SystemItemPositions& positions, int x,
                    TextStyle::Align alignment, const DrawRequest& request, MusicPainter& painter,
                    const SystemStaveState& state) {
    const TextStyle* const style = text.GetTextStyle();
    if (!style) return;
    for (const auto& [stave, place] : PlacesOfStyle(*style, state)) {
        if (!positions.IsShown(painter.GetPart(), place)) continue;
        const StaveType* const type = state.GetStaveTypeOf(*stave);
        // A stave without a type counts as having no height, and the text is still drawn.
        const int height = type ? type->Height() : 0;
        int y = style->GetDefaultY(painter.GetPart(), height) +
                positions.GetDy(painter.GetPart(), place);
        // Up to here y counts downwards for this place: a default of 40 and an offset of 10 give
        // 50, which is drawn at -50.
        if (place == SystemItemPositions::kBelowSystem) y = -y;

        // Has to live until the drawing below is done, since y is counted from the middle of this
        // stave. It ends with each round of the loop, before the next stave sets its own.
        const StaveOrigin origin(painter, *stave, style->GetSizes() > 1);
        // A copy, so that the number of the place doesn't stay in the caller's request.
        DrawRequest there = request;
        there.subPart = static_cast<uint8_t>(place);
        const bool isMoved = positions.GetDy(painter.GetPart(), place) != 0;
        // StaveSigns gets the drawing as a function. It holds copies of the request and the
        // coordinates; the painter alone is held by reference.
        const auto draw = [=, &painter] {
            text.Draw(there, painter, {x, y}, {.alignment = alignment});
            if (there.item && IsItemType(there.item->TypeId()))
                DrawPositionAids(static_cast<const Item&>(*there.item), {x, y}, height / 2,
                                 painter);
        };
        // What was put below the system needs its room under the last stave.
        const DrawnStave& last = state.GetStaves().back();
        // Page y grows upwards. With the last stave at 100, a text at -50 from it comes to 50 and
        // goes to the last stave's signs; one at -20 from a stave at 300 comes to 280 and stays
        // with its own. An offset of the text's own makes it Fixed, whatever kind its style has.
        StaveSigns::Draw(stave->y + y < last.y ? last.signs : stave->signs, painter,
                         {.kind = isMoved ? SignKind::Fixed : GetSignKind(*style),
                          .isAbove = y > 0,
                          .type = style->CountsFromLines() ? nullptr : type},
                         draw);
    }
}
