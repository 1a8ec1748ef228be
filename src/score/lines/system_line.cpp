/*
 * Implements lines that belong to the system and appear at several of its staves. The horizontal
 * side is left to Line, while the heights live in starts_ and ends_, with one value for each place
 * in the system. Draw goes through the places and draws the same piece at each stave with the
 * heights of that place; DrawPiece then tags it with a handle that names the place. Nudging and
 * resetting read those handles back to decide which places to change.
 */
#include "score/lines/system_line.h"

#include "score/bars/bar.h"
#include "score/bars/system_places.h"
#include "score/bit_mask192.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/editable_type_options.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/painting/position_aids.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/stave_base.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

static constexpr int kFirstHandle = SystemLine::GetHandle(0, false);

// Line gets zero for both heights, since a system line keeps its own in starts_ and ends_.
SystemLine::SystemLine(int16_t position, int32_t duration, LineStyle* style, int16_t dx, int dy,
                       int16_t rhDx, int rhDy)
    : Line(position, kAllVoices, duration, style, dx, 0, rhDx, 0), starts_(dy),
      ends_(rhDy, SystemItemPositions::Block::RightEnd) {}

void SystemLine::NudgePositions(int amount, const BitMask192& selected,
                                const BarEditContext& context) {
    // Handles come in pairs, start before end: the first handle plus 3 is the end at place 1.
    // Anything but a single selected handle of this kind counts as the start at place 0.
    const int bit = selected.HasExactlyOne() ? selected.NextBit(0) : kFirstHandle;
    const int handle = bit >= kFirstHandle ? bit - kFirstHandle : 0;
    SystemItemPositions& end = handle % 2 == 0 ? starts_ : ends_;
    const int place = handle / 2;
    // Place 0 takes all places along, while another place moves alone. The amount is added to each
    // height, so differences between places remain.
    const int last = place == 0 ? SystemItemPositions::kPlaces - 1 : place;
    for (int i = place; i <= last && i < SystemItemPositions::kPlaces; ++i)
        end.SetDy(*this, i, end.GetDy(context, i) + amount, context);
}

bool SystemLine::IsLevel() const {
    return GetLineStyle() && GetLineStyle()->Horizontal;
}

void SystemLine::DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const {
    DrawOnStave(x, painter, state);
}

bool SystemLine::IsMoved(const StaveState& state, int place) const {
    if (!GetBar()) return false;
    const MusicOptions& rules = GetBar()->GetStave().GetMusic().GetEngravingRules();
    const PartSelection& part = state.GetPart();
    const int start = starts_.GetDy(part, place);
    // An imported height counts as the default too, so such a line is not taken for moved.
    const bool isAtDefault = DefaultPosition(rules).IsUsualDy(start) || start == kImportedHeight;
    // The height of the end matters only for a line that may slope.
    return !isAtDefault || (!IsLevel() && ends_.GetDy(part, place) != start);
}

// Only the system stave draws these: its state knows the staves of the system.
void SystemLine::Draw(const LinePiece& piece, MusicPainter& painter, DrawnStaveState& state) const {
    const auto& system = static_cast<const SystemStaveState&>(state);
    const PartSelection& part = painter.GetPart();
    for (int place = 0; place < SystemItemPositions::kBelowSystem; ++place) {
        const DrawnStave* const stave = system.GetSystemObjectStave(place);
        // A place is skipped if no stave stands for it or the line is hidden there in this part.
        // The starts alone decide that, for the whole line.
        if (!stave || !starts_.IsShown(part, place)) continue;
        const StaveOrigin origin(painter, *stave, true);
        const std::optional<SignKind> kind = GetSignKind(*this);
        // Only a sign that still has its default height is free; one that was moved is passed on
        // as fixed.
        const bool isFree = kind && !IsMoved(state, place);
        LinePiece there = piece;
        there.startY = starts_.GetDy(part, place);
        there.endY = ends_.GetDy(part, place);
        there.place = place;
        const StaveType* const type = system.GetStaveTypeOf(*stave);
        const int halfHeight = type ? type->Height() / 2 : 0;
        // The piece and the half height are captured by value, as they belong to this turn of the
        // loop. The painter and state are references and have to outlive the drawing.
        const auto draw = [=, this, &painter, &state] {
            Line::Draw(there, painter, state);
            if (there.HasStart())
                DrawPositionAids(*this, {there.startX, there.startY}, halfHeight, painter);
        };
        StaveSigns::Draw(
            stave->signs, painter,
            {.kind = isFree ? *kind : SignKind::Fixed, .isAbove = there.startY > 0, .type = type},
            draw);
    }
}

// Clicks on it tell at which stave they are.
void SystemLine::DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to,
                           MusicPainter& painter, StaveState&) const {
    // Without a style nothing is drawn. A piece that continues from another system has no start,
    // so a click on it takes the end handle of its place.
    if (LineStyle* const style = GetLineStyle())
        style->Draw(from, to, painter,
                    {piece.HasStart(), piece.HasEnd(), this,
                     static_cast<uint8_t>(GetHandle(piece.place, !piece.HasStart()))});
}

void SystemLine::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                const BarEditContext& context) {
    // The starts are asked first, then the ends; an id that neither of them knows goes to Line.
    if (!starts_.ApplyUndoValue(*this, id, value, context) &&
        !ends_.ApplyUndoValue(*this, id, value, context))
        Line::ApplyUndoValue(id, value, context);
}

void SystemLine::ResetPosition(const BitMask192& selected, const StaveState& state,
                               const BarEditContext& context, bool horizontal, bool vertical) {
    // The handle of the whole line and the start at place 0 both stand for everything.
    const bool all = selected.Test(kFirstHandle) || selected.Test(WholeHandle);
    const MusicOptions* const rules = state.GetEngravingRules();
    if (horizontal) {
        // The default start offset comes from the engraving rules, so without rules the old one is
        // kept; the end has a default that needs none.
        if ((all || selected.Test(StartHandle)) && rules)
            SetDx(DefaultDx(context, *rules), context);
        if (all || selected.Test(EndHandle)) SetRhDx(GetDefaultRhDx(), context);
        ResetSegmentOffsets(true, false, context);
    }
    // When the context clears, the heights stay as they are and only the horizontal part above has
    // been done.
    if (!vertical || context.clear) return;
    // Whichever end was moved, the line is level again. Only further staves have handles of their
    // own.
    const auto isSelected = [&](int place) {
        return selected.Test(GetHandle(place, false)) || selected.Test(GetHandle(place, true));
    };
    // Any handle of the line proper or of place 0 resets all places. A handle of place 2 resets
    // place 2 only.
    const bool everywhere =
        all || selected.Test(StartHandle) || selected.Test(EndHandle) || isSelected(0);
    const int dy = rules ? DefaultDy(context, *rules) : 0;
    for (int place = 0; place < SystemItemPositions::kPlaces; ++place) {
        if (!everywhere && !isSelected(place)) continue;
        // Both ends get the same height, even if only one of them was selected.
        starts_.SetDy(*this, place, dy, context);
        ends_.SetDy(*this, place, dy, context);
    }
    ResetSegmentOffsets(false, true, context);
}

void SystemLine::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    Line::ResetDesign(selected, context);
    // Places that were hidden show the line again. Both ends are done, though Draw asks only the
    // starts.
    starts_.ShowAll(*this, context);
    ends_.ShowAll(*this, context);
}

bool SystemLine::DiffersInParts(const PartSelection& part, const Music& music, int index) const {
    const PartIdSet& removed = music.GetParts().GetRemovedPartIds();
    // A difference in the heights of either end is enough; otherwise Line decides.
    return starts_.DiffersInParts(part.part, removed) || ends_.DiffersInParts(part.part, removed) ||
           Line::DiffersInParts(part, music, index);
}

void SystemLine::Serialize(ScoreOutStream& stream) const {
    Line::Serialize(stream);
    // Starts come before ends, after what Line writes; Read has to keep the same order.
    starts_.Write(stream);
    ends_.Write(stream);
}

void SystemLine::Read(ScoreInStream& stream) {
    Line::Read(stream);
    starts_.Read(stream);
    ends_.Read(stream);
}

std::shared_ptr<Item> CreateStoredItem(int typeCode, bool isOfSystem) {
    // Only the plain line type has a form of its own for the system. All other codes give the same
    // item wherever they are stored.
    if (isOfSystem && typeCode == TypeCode::Line) return std::make_shared<SystemLine>();
    return CreateItem(typeCode);
}
