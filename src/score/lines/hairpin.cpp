#include "score/lines/hairpin.h"

#include "score/housestyle/line_style.h"
#include "score/instruments/singers.h"
#include "score/staves/stave_state.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/undo/set_property.h"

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

bool Hairpin::SetFinalVolume(int volume, const BarEditContext& context) {
    const auto stored = static_cast<uint8_t>(std::abs(volume));
    if (stored != finalVolume_) RecordProperty(*this, kFinalVolumeId, finalVolume_, context);
    finalVolume_ = stored;
    return volume < 0;
}

void Hairpin::SetDeltaVolume(int8_t volume, const BarEditContext& context) {
    if (volume != deltaVolume_) RecordProperty(*this, kDeltaVolumeId, deltaVolume_, context);
    deltaVolume_ = volume;
}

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
    if (on == isDelta_) return;
    RecordProperty(*this, kIsDeltaId, isDelta_, context);
    isDelta_ = on;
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

// Level with the dynamics there.
void Hairpin::ResetPosition(const BitMask192& selected, const StaveState& state,
                            const BarEditContext& context, bool horizontal, bool vertical) {
    Line::ResetPosition(selected, state, context, horizontal, vertical);
    const MusicOptions* const rules = state.GetEngravingRules();
    const int16_t usual = rules ? DefaultDy(context, *rules) : int16_t{0};
    if (!vertical || usual >= 0 || !IsForSinger(*this)) return;
    if (GetDy(context) == usual) SetDy(kHairpinsOverSinger, context);
    if (GetRhDy(context) == usual) SetRhDy(kHairpinsOverSinger, context);
}
