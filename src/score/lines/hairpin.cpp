/*
 * Holds what a hairpin means for playback, and lets the user, undo and score files change it. The
 * volume stands in two fields, one for a final volume and one for a change, and isDelta_ tells
 * which of them counts. Edits go through Change, which records the old value before it stores the
 * new one, and undo returns to the setters by way of ApplyPlainUndoValue. Read fills the fields
 * directly, in the order in which Serialize wrote them.
 */
#include "score/lines/hairpin.h"

#include "score/bars/changed_bars.h"
#include "score/housestyle/line_style.h"
#include "score/instruments/singers.h"
#include "score/items/user_property.h"
#include "score/staves/stave_state.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/undo/set_property.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Both kinds record under the numbers of the crescendo.
enum UndoId : int32_t {
    kFinalVolumeId = TypeCode::CrescendoLine * 1000,
    kDeltaVolumeId,
    kIsDeltaId,
};

} // namespace

bool Hairpin::IsFromSilence() const {
    return GetLineStyle() &&
           GetLineStyle()->GetId() == StyleIds::LineStaffHairpinCrescendoFromsilence;
}

bool Hairpin::IsToSilence() const {
    return GetLineStyle() &&
           GetLineStyle()->GetId() == StyleIds::LineStaffHairpinDiminuendoTosilence;
}

// An equal value ends here and leaves neither an undo record nor changed playback. The record has
// to come before the assignment, while the field still holds the old value.
template <typename T>
void Hairpin::Change(T& field, T value, int32_t id, const BarEditContext& context) {
    if (field == value) return;
    context.Changes().SetPlaybackChanged(); // all that follows is as loud as it says
    RecordProperty(*this, id, field, context);
    field = value;
}

// The magnitude has to fit a byte, so 255 is the largest. For -40 it stores 40 and answers true,
// even if 40 was there already.
bool Hairpin::SetFinalVolume(int volume, const BarEditContext& context) {
    Change(finalVolume_, static_cast<uint8_t>(std::abs(volume)), kFinalVolumeId, context);
    return volume < 0;
}

void Hairpin::SetDeltaVolume(int8_t volume, const BarEditContext& context) {
    Change(deltaVolume_, volume, kDeltaVolumeId, context);
}

// The number is copied to the field that is about to count, then the flag flips, and both are
// recorded for undo if they change. A change of -10 becomes a final volume of 10, as
// SetFinalVolume drops the sign.
void Hairpin::SetIsDelta(bool on, const BarEditContext& context) {
    if (on == isDelta_) return;
    if (isDelta_)
        SetFinalVolume(deltaVolume_, context);
    else
        SetDeltaVolume(static_cast<int8_t>(finalVolume_), context);
    StoreIsDelta(on, context);
}

// Undo comes back here: it restores the values itself.
void Hairpin::StoreIsDelta(bool on, const BarEditContext& context) {
    Change(isDelta_, on, kIsDeltaId, context);
}

void Hairpin::Serialize(ScoreOutStream& stream) const {
    Line::Serialize(stream);
    stream.UInt8(u"FinalVolume", finalVolume_);
    stream.SizedSection([&] {
        stream.Bool(u"IsDelta", isDelta_);
        stream.Int8(u"DeltaVolume", deltaVolume_);
    });
}

void Hairpin::Read(ScoreInStream& stream) {
    Line::Read(stream);
    stream.UInt8(u"FinalVolume", finalVolume_);
    stream.SizedSection([&] {
        // For a stream from before 5, 3 nothing is read from the section, and both fields keep
        // what they held.
        if (!stream.IsFrom(5, 3)) return;
        stream.Bool(u"IsDelta", isDelta_);
        stream.Int8(u"DeltaVolume", deltaVolume_);
    });
    if (!stream.IsFrom(2, 3) && Voices() == 1) StoreVoices(kAllVoices);
}

void Hairpin::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                  const BarEditContext& context) {
    switch (id) {
    case kFinalVolumeId:
        SetFinalVolume(value.AsInt(), context);
        return;
    case kDeltaVolumeId:
        return SetDeltaVolume(static_cast<int8_t>(value.AsInt()), context);
    case kIsDeltaId:
        return StoreIsDelta(value.AsBool(), context);
    default:
        return Line::ApplyPlainUndoValue(id, value, context);
    }
}

ItemTypeSet Hairpin::GetUserPropertyIds() const {
    return Line::GetUserPropertyIds().Union(
        {UserProperty::HairpinVolume, UserProperty::HairpinIsChange});
}

ItemCreateSpec Hairpin::GetUserProperty(int id, const PartSelection& part) const {
    switch (id) {
    case UserProperty::HairpinVolume:
        return ItemCreateSpec::FromInteger(id, isDelta_ ? deltaVolume_ : finalVolume_);
    case UserProperty::HairpinIsChange:
        return ItemCreateSpec::FromSwitches(id, isDelta_);
    default:
        return Line::GetUserProperty(id, part);
    }
}

void Hairpin::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    constexpr int loudest = 100;
    if (value.IsEmpty()) return;
    // Within 0..100 the value fits both fields: -120 gives 100, and -10 gives 10.
    const int volume = std::clamp(std::abs(value.AsInt()), 0, loudest);
    switch (value.Id()) {
    case UserProperty::HairpinVolume:
        if (isDelta_)
            SetDeltaVolume(static_cast<int8_t>(volume), context);
        else
            SetFinalVolume(volume, context);
        return;
    case UserProperty::HairpinIsChange:
        return SetIsDelta(value.AsBool(), context);
    default:
        return Line::SetUserProperty(value, context);
    }
}

// Level with the dynamics there.
void Hairpin::ResetPosition(const BitMask192& selected, const StaveState& state,
                            const BarEditContext& context, bool horizontal, bool vertical) {
    Line::ResetPosition(selected, state, context, horizontal, vertical);
    const MusicOptions* const rules = state.GetEngravingRules();
    const int16_t usual = rules ? DefaultDy(context, *rules) : int16_t{0};
    // As y grows upwards, a negative usual height is below. Without rules it is 0, and the heights
    // stay as Line left them.
    if (!vertical || usual >= 0 || !IsForSinger(*this)) return;
    // An end that was not selected and stands elsewhere fails this test and keeps its height.
    if (GetDy(context) == usual) SetDy(kHairpinsOverSinger, context);
    if (GetRhDy(context) == usual) SetRhDy(kHairpinsOverSinger, context);
}
