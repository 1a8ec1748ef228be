/*
 * Keeps how a trill plays, and carries these settings through files, undo and user properties.
 * Undo values and user properties both end in the same setters, which record the old value before
 * they change a field. Read fills the fields directly and records nothing. Whatever isn't
 * particular to a trill goes on to Line. GetStepAbove stands apart and measures the scale step
 * over a chord.
 */
#include "score/lines/trill_line.h"

#include "score/engraving/sign_kind.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/notes/note_rest.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

// ApplyPlainUndoValue hands every number it doesn't know to Line, so these must not meet any that
// Line uses.
enum UndoId : int32_t { kIntervalId = TypeCode::Trill * 1000, kSpeedId, kStraightId, kAboveId };

} // namespace

void TrillLine::SetDeltaQuarterTones(int8_t interval, const BarEditContext& context) {
    // An unchanged value leaves no undo step. The record has to come before the assignment, since
    // it takes the old value from the field; the other setters work the same way.
    if (interval == deltaQuarterTones_) return;
    RecordProperty(*this, kIntervalId, deltaQuarterTones_, context, DrawAgain::Nothing);
    deltaQuarterTones_ = interval;
}

void TrillLine::SetTrillsPerSecond(uint16_t speed, const BarEditContext& context) {
    // Raised before the comparison, so that 0 on a trill of speed 1 counts as no change.
    speed = std::max<uint16_t>(speed, 1);
    if (speed == trillsPerSecond_) return;
    RecordProperty(*this, kSpeedId, trillsPerSecond_, context, DrawAgain::Nothing);
    trillsPerSecond_ = speed;
}

void TrillLine::SetPlayStraight(bool on, const BarEditContext& context) {
    if (on == playStraight_) return;
    RecordProperty(*this, kStraightId, playStraight_, context, DrawAgain::Nothing);
    playStraight_ = on;
}

void TrillLine::SetNoteAbove(bool on, const BarEditContext& context) {
    if (on == noteAbove_) return;
    RecordProperty(*this, kAboveId, noteAbove_, context, DrawAgain::Nothing);
    noteAbove_ = on;
}

// Those of lower voices stand as far below the stave as others above it.
void TrillLine::ResetPosition(const BitMask192& selected, const StaveState& state,
                              const BarEditContext& context, bool horizontal, bool vertical) {
    // Line has to go first: the heights it leaves are compared with the usual one below.
    Line::ResetPosition(selected, state, context, horizontal, vertical);
    const MusicOptions* const rules = state.GetEngravingRules();
    const int16_t usual = rules ? DefaultDy(context, *rules) : int16_t{0};
    // Only a usual height above zero is mirrored, say 300 to -300. Without engraving rules it
    // counts as 0 and nothing more happens.
    if (!vertical || usual <= 0 || !BelongsBelow(*this)) return;
    const auto below = static_cast<int16_t>(-usual);
    // Each end is looked at by itself, and one that stands at another height keeps it.
    if (GetDy(context) == usual) SetDy(below, context);
    if (GetRhDy(context) == usual) SetRhDy(below, context);
}

void TrillLine::Serialize(ScoreOutStream& stream) const {
    Line::Serialize(stream);
    stream.Int8(u"DeltaQuarterTones", deltaQuarterTones_);
    stream.UInt16(u"TrillsPerSecond", trillsPerSecond_);
    // Read takes the values in this same order, with the last two in a section of their own, so
    // both methods must change together.
    stream.SizedSection([&] {
        stream.Bool(u"PlayStraight", playStraight_);
        stream.Bool(u"NoteAbove", noteAbove_);
    });
}

void TrillLine::Read(ScoreInStream& stream) {
    Line::Read(stream);
    stream.Int8(u"DeltaQuarterTones", deltaQuarterTones_);
    stream.UInt16(u"TrillsPerSecond", trillsPerSecond_);
    // A stored 0 would break the rule that the speed is at least 1, which the setter keeps
    // elsewhere.
    if (trillsPerSecond_ == 0) trillsPerSecond_ = kDefaultSpeed;
    stream.SizedSection([&] {
        // In files older than these versions the value isn't there, and the field keeps what it
        // had, which is false in a new trill.
        if (stream.IsFrom(2, 4)) stream.Bool(u"PlayStraight", playStraight_);
        if (stream.IsFrom(3, 1)) stream.Bool(u"NoteAbove", noteAbove_);
    });
}

void TrillLine::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                    const BarEditContext& context) {
    switch (id) {
    case kIntervalId:
        // Going through the setter records the value that is being replaced in its turn.
        return SetDeltaQuarterTones(static_cast<int8_t>(value.AsInt()), context);
    case kSpeedId:
        return SetTrillsPerSecond(static_cast<uint16_t>(value.AsInt()), context);
    case kStraightId:
        return SetPlayStraight(value.AsBool(), context);
    case kAboveId:
        return SetNoteAbove(value.AsBool(), context);
    default:
        return Line::ApplyPlainUndoValue(id, value, context);
    }
}

ItemTypeSet TrillLine::GetUserPropertyIds() const {
    // Each id named here needs its case in GetUserProperty and SetUserProperty, or it falls
    // through to Line.
    return Line::GetUserPropertyIds().Union({UserProperty::TrillSemitones, UserProperty::TrillSpeed,
                                             UserProperty::TrillIsStraight,
                                             UserProperty::TrillNoteAbove});
}

ItemCreateSpec TrillLine::GetUserProperty(int id, const PartSelection& part) const {
    switch (id) {
    case UserProperty::TrillSemitones:
        // Whole semitones only: 3 quarter tones give 1, and the division drops the rest towards
        // zero.
        return ItemCreateSpec::FromInteger(id, deltaQuarterTones_ / 2);
    case UserProperty::TrillSpeed:
        return ItemCreateSpec::FromInteger(id, trillsPerSecond_);
    case UserProperty::TrillIsStraight:
        return ItemCreateSpec::FromSwitches(id, playStraight_);
    case UserProperty::TrillNoteAbove:
        return ItemCreateSpec::FromSwitches(id, noteAbove_);
    default:
        return Line::GetUserProperty(id, part);
    }
}

void TrillLine::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    // An empty value changes nothing, for the properties of Line as well.
    if (value.IsEmpty()) return;
    switch (value.Id()) {
    case UserProperty::TrillSemitones:
        // Clamped to -64 up to 63 before doubling, so the result fits into int8_t: 100 semitones
        // become 63, stored as 126 quarter tones.
        return SetDeltaQuarterTones(
            static_cast<int8_t>(std::clamp(value.AsInt(), INT8_MIN / 2, INT8_MAX / 2) * 2),
            context);
    case UserProperty::TrillSpeed:
        return SetTrillsPerSecond(value.AsNearest<uint16_t>(), context);
    case UserProperty::TrillIsStraight:
        return SetPlayStraight(value.AsBool(), context);
    case UserProperty::TrillNoteAbove:
        return SetNoteAbove(value.AsBool(), context);
    default:
        return Line::SetUserProperty(value, context);
    }
}

// Takes the next step up from the bottom note, at the pitch that the signs in force at the chord
// give it, and subtracts the note's own pitch. In C major, E to F gives 2 and C to D gives 4.
int GetStepAbove(const NoteRest& chord) {
    const Note& note = chord.GetBottomNote();
    return GetStateWhereShown(chord, PartSelection(), StavesInForce::All)
               .PitchInForce(note.Diat() + 1) -
           note.Chrom2();
}
