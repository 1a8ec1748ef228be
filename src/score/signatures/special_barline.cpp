/*
 * Keeps three things of a special barline in step: its type, its play times and the repeat marker
 * derived from both. The constructor, the type setter and reading end by building the marker anew,
 * while a change of the play times writes into the marker that is there. Undo of the type runs
 * through the same setter, so the marker follows there too. The rest answers what layout asks,
 * draws the line in the system pass and stores it. FindEndRepeat goes from a bar of any stave to
 * the system stave, where these barlines stand.
 */
#include "score/signatures/special_barline.h"

#include "core/text/text.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/repeat_marker.h"
#include "score/signatures/barline_painting.h"
#include "score/signatures/barline_shape.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/undo/set_property.h"

namespace {

constexpr int32_t kTypeId = TypeCode::SpecialBarline * 1000;

// Values of a pass mask: 1 has the lowest bit alone, 255 has all eight.
constexpr uint8_t kFirstPass = 1;
constexpr uint8_t kAllPasses = 255;

// Behind an end repeat in the order of the bar.
constexpr int32_t kStartRepeatOrder = 16;

// Indexed by the enum's number, so the order must be that of BarlineType: number 2 is Dotted and
// finds the third name.
constexpr const WChar* kTypeNames[] = {u"StartRepeat", u"EndRepeat", u"Dotted",        u"Double",
                                       u"Final",       u"Invisible", u"BetweenStaves", u"Normal",
                                       u"Ticks",       u"Short"};
static_assert(std::size(kTypeNames) == static_cast<size_t>(BarlineType::Count));

} // namespace

const WChar* BarlineTypeName(BarlineType type) {
    // Without a range check: Count or anything above it would read past the table.
    return kTypeNames[static_cast<size_t>(type)];
}

SpecialBarline::SpecialBarline(BarlineType type, int16_t position) : Item(position), type_(type) {
    // Before the marker is made, as that copies PlayTimes() into its mask.
    if (type == BarlineType::EndRepeat) StorePlayTimes(kFirstPass);
    MakeRepeatMarker();
}

// Replaces the whole marker. Types without a part in playback get null, which also removes what a
// former type left behind.
void SpecialBarline::MakeRepeatMarker() {
    switch (type_) {
    case BarlineType::StartRepeat:
        return SetRepeatMarker(
            std::make_unique<RepeatMarker>(RepeatMarker{.kind = RepeatMarker::Place,
                                                        .type = RepeatMarker::Repeat,
                                                        .passMask = kAllPasses,
                                                        .last = false}));
    case BarlineType::EndRepeat:
        // The mask is a copy of the play times at this moment; SetPlayTimes has to carry later
        // changes over.
        return SetRepeatMarker(
            std::make_unique<RepeatMarker>(RepeatMarker{.kind = RepeatMarker::EndRepeat,
                                                        .type = RepeatMarker::Repeat,
                                                        .passMask = PlayTimes(),
                                                        .last = false}));
    case BarlineType::Final:
        return SetRepeatMarker(std::make_unique<RepeatMarker>(RepeatMarker{
            .kind = RepeatMarker::Place, .type = RepeatMarker::End, .passMask = kAllPasses}));
    default:
        return SetRepeatMarker(nullptr);
    }
}

void SpecialBarline::SetBarlineType(BarlineType type, const BarEditContext& context) {
    // The same type again leaves no undo step and no redraw.
    if (type == type_) return;
    context.Changes().AddRedrawStave(context.bar);
    context.Changes().SetPlaybackChanged();
    // Recorded while type_ still holds the old value; after the assignment there would be nothing
    // to go back to. The marker needs no record of its own, as it is rebuilt from the type.
    RecordProperty(*this, kTypeId, type_, context, DrawAgain::Nothing);
    type_ = type;
    MakeRepeatMarker();
}

void SpecialBarline::SetPlayTimes(uint8_t passes, const BarEditContext& context) {
    Item::SetPlayTimes(passes, context);
    // Types such as Double have no marker, hence the test.
    if (EditRepeatMarker()) EditRepeatMarker()->passMask = passes;
}

int32_t SpecialBarline::SortKey() const {
    // Sets one more bit for a start repeat: with a base key of 256 an end repeat keeps 256 and a
    // start repeat gets 272, so it sorts behind.
    return Item::SortKey() | (type_ == BarlineType::StartRepeat ? kStartRepeatOrder : 0);
}

// Barlines at different positions do not collide. At one position the answer is yes for a single
// pair: this one an end repeat, the other a start repeat. The type id is compared first, since the
// cast is valid for a SpecialBarline alone.
bool SpecialBarline::CanShareBarWith(const Item& other) const {
    if (Position() != other.Position()) return true;
    return other.TypeId() == TypeId() && type_ == BarlineType::EndRepeat &&
           static_cast<const SpecialBarline&>(other).type_ == BarlineType::StartRepeat;
}

bool SpecialBarline::GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                               int16_t& right) const {
    const BarlinePens pens(state.GetStave()->GetMusic(), part);
    // At the start of a bar the extent begins a thick pen's width to the right of the place,
    // elsewhere the same width to the left of it.
    left = static_cast<int16_t>(Position() == kBarStart ? pens.thick : -pens.thick);
    right = static_cast<int16_t>(pens.GetWidth(type_));
    return true;
}

int SpecialBarline::GetMultirestJoining(const PartSelection&, const StaveState&, bool atSystemStart,
                                        bool hidden, int) const {
    // Tested before the position, so a hidden barline at the end of a bar gives 2 and not 1.
    if (hidden || (atSystemStart && Position() <= 0)) return 2;
    return Position() == kBarEnd ? 1 : 0;
}

void SpecialBarline::DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const {
    constexpr bool goesOn = true; // at the end of a system, too: it is not known here
    // Single lines are drawn before their place, others behind it: all end with the stave.
    const bool isSingle = type_ == BarlineType::Normal || type_ == BarlineType::Short ||
                          type_ == BarlineType::Ticks || type_ == BarlineType::BetweenStaves;
    // Shifts by the line's own width, as it is drawn before x: with x 100 and width 4, DrawBarline
    // gets 104. At the start of a bar x stays.
    if (isSingle && Position() == kBarEnd)
        x += BarlinePens(*painter.GetMusic(), painter.GetPart()).GetWidth(type_);
    DrawBarline(x, painter, state, *this, goesOn);
}

void SpecialBarline::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                         const BarEditContext& context) {
    // Through the setter and not straight into type_, so that the marker, the redraw and the
    // playback follow, and the step back is recorded in its turn.
    if (id == kTypeId) return SetBarlineType(static_cast<BarlineType>(value.AsInt()), context);
    Item::ApplyPlainUndoValue(id, value, context);
}

void SpecialBarline::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                    const BarEditContext& context) {
    // The positions are asked first; the base class gets the ids that they decline.
    if (!positions_.ApplyUndoValue(*this, id, value, context))
        Item::ApplyUndoValue(id, value, context);
}

// Read takes the fields in this same order, down to the empty section at the end; a change here
// needs its counterpart there.
void SpecialBarline::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    positions_.Write(stream);
    stream.UInt8(u"BarlineType", static_cast<int>(type_));
    stream.SizedSection([] {});
}

void SpecialBarline::Read(ScoreInStream& stream) {
    Item::Read(stream);
    positions_.Read(stream);
    auto type = static_cast<uint8_t>(BarlineType::Final);
    stream.UInt8(u"BarlineType", type);
    // Checked before the cast. Count is 10, so a stored 12 becomes Normal and the name table is
    // not overrun.
    type_ = type < static_cast<uint8_t>(BarlineType::Count) ? static_cast<BarlineType>(type)
                                                            : BarlineType::Normal;
    // For files from before 8.22 the end repeat gets the first pass here, ahead of the marker that
    // copies it.
    if (type_ == BarlineType::EndRepeat && !stream.IsFrom(8, 22)) StorePlayTimes(kFirstPass);
    stream.SizedSection([] {});
    // Last, when both type and play times are known.
    MakeRepeatMarker();
}

const SpecialBarline* FindEndRepeat(const Bar& bar) {
    // The bar of the same index in the system stave; it must exist, as the result is dereferenced.
    const Bar& system = *bar.GetStave().GetMusic().GetSystemStave().GetBarAt(bar.GetIndex());
    // Both limits are the bar's end, so a barline at its start is not found.
    const auto* const barline = static_cast<const SpecialBarline*>(
        system.FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd));
    return barline && barline->GetBarlineType() == BarlineType::EndRepeat ? barline : nullptr;
}
