/*
 * Holds the settings of a gradual tempo change and makes them editable, undoable and storable.
 * User properties and undo values both end in the public setters, which all go through Change, so
 * that each edit is recorded and reported as a change of playback. Reading a score writes the
 * fields directly instead, without undo, and must take them in the order in which Serialize wrote
 * them.
 */
#include "score/lines/ritard_line.h"

#include "score/bars/changed_bars.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/undo/set_property.h"

#include <iterator>

namespace {

enum UndoId : int32_t {
    kIsRitardId = TypeCode::RitardLine * 1000,
    kUsingPercentId,
    kFinalPercentId,
    kFinalAbsoluteId,
    kCurveId,
};

// Indexed by the value of Curve, so the order must be that of the enum. Serialize looks names up
// here without a check: a new curve needs its name as well.
constexpr const WChar* kCurveNames[] = {u"LINEAR", u"EARLY", u"LATE"};

} // namespace

// The old value is recorded before the field is overwritten, since the record takes it from the
// field. An equal value returns first and leaves neither an undo step nor a playback change.
template <typename T>
void RitardLine::Change(T& field, T value, int32_t id, const BarEditContext& context) {
    if (field == value) return;
    context.Changes().SetPlaybackChanged();
    RecordProperty(*this, id, field, context, DrawAgain::Nothing);
    field = value;
}

void RitardLine::SetIsRitard(bool on, const BarEditContext& context) {
    Change(isRitard_, on, kIsRitardId, context);
}
void RitardLine::SetUsingPercent(bool on, const BarEditContext& context) {
    Change(usingPercent_, on, kUsingPercentId, context);
}
void RitardLine::SetFinalTempoPercent(int32_t percent, const BarEditContext& context) {
    Change(finalPercent_, percent, kFinalPercentId, context);
}
void RitardLine::SetFinalTempoAbsolute(int32_t tempo, const BarEditContext& context) {
    Change(finalAbsolute_, tempo, kFinalAbsoluteId, context);
}
void RitardLine::SetCurve(Curve curve, const BarEditContext& context) {
    Change(curve_, curve, kCurveId, context);
}

// Undo uses the ordinary setters, so applying a value records the one that it replaces.
void RitardLine::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                     const BarEditContext& context) {
    switch (id) {
    case kIsRitardId:
        return SetIsRitard(value.AsBool(), context);
    case kUsingPercentId:
        return SetUsingPercent(value.AsBool(), context);
    case kFinalPercentId:
        return SetFinalTempoPercent(value.AsInt(), context);
    case kFinalAbsoluteId:
        return SetFinalTempoAbsolute(value.AsInt(), context);
    case kCurveId:
        return SetCurve(static_cast<Curve>(value.AsInt()), context);
    default:
        return SystemLine::ApplyPlainUndoValue(id, value, context);
    }
}

ItemTypeSet RitardLine::GetUserPropertyIds() const {
    return SystemLine::GetUserPropertyIds().Union(
        {UserProperty::FinalTempo, UserProperty::FinalTempoIsPercent, UserProperty::Curve});
}

// One property stands for two fields: FinalTempo shows the percentage or the absolute tempo,
// whichever is in use.
ItemCreateSpec RitardLine::GetUserProperty(int id, const PartSelection& part) const {
    switch (id) {
    case UserProperty::FinalTempo:
        return ItemCreateSpec::FromInteger(id, GetFinalTempo());
    case UserProperty::FinalTempoIsPercent:
        return ItemCreateSpec::FromSwitches(id, usingPercent_);
    case UserProperty::Curve:
        return ItemCreateSpec::FromInteger(id, static_cast<int32_t>(curve_));
    default:
        return SystemLine::GetUserProperty(id, part);
    }
}

// FinalTempo goes to the field in use at that moment, so FinalTempoIsPercent has to be set before
// it when both change. With the defaults, a 60 becomes the percentage, and switching to absolute
// afterwards shows 100.
void RitardLine::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    if (value.IsEmpty()) return;
    switch (value.Id()) {
    case UserProperty::FinalTempo:
        return usingPercent_ ? SetFinalTempoPercent(value.AsInt(), context)
                             : SetFinalTempoAbsolute(value.AsInt(), context);
    case UserProperty::FinalTempoIsPercent:
        return SetUsingPercent(value.AsBool(), context);
    case UserProperty::Curve:
        // With three names, 0 to 2 are taken; -1 or 3 is ignored.
        if (value.AsInt() >= 0 && value.AsInt() < static_cast<int>(std::size(kCurveNames)))
            SetCurve(static_cast<Curve>(value.AsInt()), context);
        return;
    default:
        return SystemLine::SetUserProperty(value, context);
    }
}

void RitardLine::Serialize(ScoreOutStream& stream) const {
    SystemLine::Serialize(stream);
    stream.Bool(u"IsRitard", isRitard_);
    stream.Bool(u"UsingPercent", usingPercent_);
    // Only the tempo in use is stored, under a name of its own.
    stream.Int32(usingPercent_ ? u"FinalTempoPercent" : u"FinalTempoAbsolute", GetFinalTempo());
    stream.Text(u"Curve", kCurveNames[static_cast<size_t>(curve_)]);
    stream.SizedSection([] {});
}

void RitardLine::Read(ScoreInStream& stream) {
    SystemLine::Read(stream);
    stream.Bool(u"IsRitard", isRitard_);
    stream.Bool(u"UsingPercent", usingPercent_);
    // UsingPercent has to be known by now, as it decides which name comes next. The other tempo
    // keeps the value it had.
    if (usingPercent_)
        stream.Int32(u"FinalTempoPercent", finalPercent_);
    else
        stream.Int32(u"FinalTempoAbsolute", finalAbsolute_);
    String curve;
    stream.Text(u"Curve", curve);
    // A name that isn't in the table leaves the curve linear.
    curve_ = Curve::Linear;
    for (size_t i = 0; i < std::size(kCurveNames); ++i)
        if (curve == kCurveNames[i]) curve_ = static_cast<Curve>(i);
    stream.SizedSection([] {});
}
