/*
 * Keeps the playback settings of a stave, and on top of them those of the click track. The plain
 * setters bring a value to the type of its field and hand it to Change, which records the old one
 * for undo and marks playback as changed. Undo finds the setter by its id and so takes the same
 * path back. Saving and loading share one list of fields for each class, and the order of that
 * list is the order in the file. The height of the velocities goes its own way, because it can
 * differ between parts.
 */
#include "score/instruments/stave_channel.h"

#include "score/bars/changed_bars.h"
#include "score/instruments/default_instrument.h"
#include "score/playback/drum_channel.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

// Ids start at a thousand times the type code, so those of the click and of its base class lie
// apart and one switch can pass on what it doesn't know. The click's sounds are 5 and 6 past its
// first id and its muting 8 past it; 4 and 7 are left free.
enum UndoId : int32_t {
    kConnectionId = TypeCode::StaveMIDIData * 1000,
    kChannelId,
    kPatchId,
    kVolumeId,
    kPanId,
    kDistanceId,
    kMuteModeId,
    kSoloId,
    kPriorityId,
    kVelocitiesDyId,

    kClickPitchId = TypeCode::ClickMIDIData * 1000,
    kClickPeriodId,
    kClickLengthId,
    kFollowsBeatId,
    kAccentSoundId = kClickPitchId + 5,
    kPlainSoundId,
    kClickMutedId = kClickPitchId + 8,
};

} // namespace

// A negative program stands for drums: it selects the drum channel here and becomes program 0
// below. A stave on which the instrument repeats notes starts muted.
StaveChannel::StaveChannel(const DefaultInstrument& instrument, int staveOfInstrument)
    : channel_(instrument.program < 0 ? kDrumChannel : 0), volume_(instrument.balance),
      pan_(instrument.pan), distance_(instrument.distance),
      muteMode_(instrument.RepeatsNotesOn(staveOfInstrument) ? MuteMode::Muted : MuteMode::Sounds) {
    // Without the maximum, -1 would wrap to 255 in the unsigned byte.
    patch_.program = static_cast<uint8_t>(std::max<int>(instrument.program, 0));
}

// An equal value returns at once, with nothing recorded and playback not marked. The record has to
// come before the assignment, since it takes the old value from the field. Field and value share
// the type T, so callers must cast to the exact type of the field or the call won't compile.
template <typename T>
void StaveChannel::Change(T& field, T value, int32_t id, const EditContext& edit) {
    if (field == value) return;
    RecordProperty(*this, id, field, BarEditContext(edit, 0), DrawAgain::Nothing);
    edit.Changes().SetStavePlaybackChanged(true);
    field = value;
}

void StaveChannel::SetConnection(int connection, const EditContext& edit) {
    Change(connection_, static_cast<int16_t>(connection), kConnectionId, edit);
}
void StaveChannel::SetChannelNumber(int channel, const EditContext& edit) {
    // Keeps the low four bits, so 16 becomes 0 and not 15.
    Change(channel_, static_cast<uint8_t>(channel & 15), kChannelId, edit);
}
void StaveChannel::SetMIDIPatch(const MIDIPatch& patch, const EditContext& edit) {
    Change(patch_, patch, kPatchId, edit);
}
void StaveChannel::SetVolume(int volume, const EditContext& edit) {
    // The clamp must come before the cast: 300 would turn into 44 in a byte.
    Change(volume_, static_cast<uint8_t>(std::clamp(volume, 0, 127)), kVolumeId, edit);
}
void StaveChannel::SetPan(int pan, const EditContext& edit) {
    Change(pan_, static_cast<int8_t>(std::clamp(pan, -100, 100)), kPanId, edit);
}
void StaveChannel::SetDistance(int distance, const EditContext& edit) {
    Change(distance_, static_cast<uint8_t>(distance), kDistanceId, edit);
}
void StaveChannel::SetMuteMode(MuteMode mode, const EditContext& edit) {
    Change(muteMode_, mode, kMuteModeId, edit);
}
void StaveChannel::SetSolo(bool on, const EditContext& edit) {
    Change(solo_, on, kSoloId, edit);
}
void StaveChannel::SetPriority(SoundPriority priority, const EditContext& edit) {
    Change(priority_, priority, kPriorityId, edit);
}

// The setters run Change again, so the value that is replaced here is handed to RecordProperty in
// its turn. A new setting needs an id and a case here, or its undo ends up in the base class.
void StaveChannel::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                       const BarEditContext& context) {
    switch (id) {
    case kConnectionId:
        return SetConnection(value.AsInt(), context);
    case kChannelId:
        return SetChannelNumber(value.AsInt(), context);
    case kPatchId:
        return SetMIDIPatch(value.AsRecord<MIDIPatch>(), context);
    case kVolumeId:
        return SetVolume(value.AsInt(), context);
    case kPanId:
        return SetPan(value.AsInt(), context);
    case kDistanceId:
        return SetDistance(value.AsInt(), context);
    case kMuteModeId:
        return SetMuteMode(static_cast<MuteMode>(value.AsInt()), context);
    case kSoloId:
        return SetSolo(value.AsBool(), context);
    case kPriorityId:
        return SetPriority(static_cast<SoundPriority>(value.AsInt()), context);
    default:
        return Editable::ApplyPlainUndoValue(id, value, context);
    }
}

// Self is const when writing and not when reading, so one list serves both and they can't drift
// apart. Priority is left out because it stands in a section of its own after these fields.
template <typename Stream, typename Self>
void StaveChannel::Fields(Stream& stream, Self& self) {
    stream.Int16(u"Connection", self.connection_);
    stream.UInt8(u"Channel", self.channel_);
    stream.UInt8(u"Program", self.patch_.program);
    stream.UInt8(u"BankHigh", self.patch_.bankHigh);
    stream.UInt8(u"BankLow", self.patch_.bankLow);
    stream.UInt8(u"Volume", self.volume_);
    stream.Int8(u"Pan", self.pan_);
    stream.UInt8(u"Distance", self.distance_);
    stream.UInt8(u"MuteMode", self.muteMode_);
    stream.Bool(u"Solo", self.solo_);
}

// This moves what is drawn and not what is heard, so the staves are redrawn and playback isn't
// marked. Change can't store it, as the field has values for parts.
void StaveChannel::SetVelocitiesDy(int dy, const EditContext& edit) {
    if (!ChangesPartValue(velocitiesDy_, dy, edit)) return;
    edit.Changes().RedrawAllStaves();
    StorePartValue(*this, velocitiesDy_, dy, kVelocitiesDyId, BarEditContext(edit, 0),
                   DrawAgain::Nothing);
}

// The height belongs to a part, so its id is taken here and not among the plain values.
void StaveChannel::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                  const BarEditContext& context) {
    if (id == kVelocitiesDyId) return SetVelocitiesDy(value.AsInt(), context);
    Editable::ApplyUndoValue(id, value, context);
}

void StaveChannel::Serialize(ScoreOutStream& stream) const {
    Fields(stream, *this);
    stream.SizedSection([&] { stream.UInt8(u"Priority", priority_); });
}

void StaveChannel::Read(ScoreInStream& stream) {
    Fields(stream, *this);
    stream.LaterSection([&] { stream.UInt8(u"Priority", priority_); });
    // A byte from a file can hold more than these fields mean. Channel 17 becomes 1, and a mode or
    // priority past the last of its enum gets the default.
    channel_ &= 15;
    if (muteMode_ > MuteMode::Muted) muteMode_ = MuteMode::Sounds;
    if (priority_ > SoundPriority::High) priority_ = SoundPriority::Normal;
}

// The channel is private to the base class, so it is set through the setter.
ClickMIDIData::ClickMIDIData() {
    SetChannelNumber(kDrumChannel, EditContext());
}

void ClickMIDIData::SetClickPitch(int pitch, const EditContext& edit) {
    Change(pitch_, static_cast<uint8_t>(pitch), kClickPitchId, edit);
}
void ClickMIDIData::SetClickPeriod(int period, const EditContext& edit) {
    Change(period_, static_cast<int16_t>(period), kClickPeriodId, edit);
}
void ClickMIDIData::SetClickLength(int length, const EditContext& edit) {
    Change(length_, static_cast<int16_t>(length), kClickLengthId, edit);
}
void ClickMIDIData::SetFollowsBeat(bool on, const EditContext& edit) {
    Change(followsBeat_, on, kFollowsBeatId, edit);
}
void ClickMIDIData::SetAccentSound(int pitch, const EditContext& edit) {
    Change(accentSound_, static_cast<int16_t>(pitch), kAccentSoundId, edit);
}
void ClickMIDIData::SetPlainSound(int pitch, const EditContext& edit) {
    Change(plainSound_, static_cast<int16_t>(pitch), kPlainSoundId, edit);
}
// The choice also goes to the setting for new scores, even when Change finds nothing to do. Undo
// comes through here too and turns that setting back along with the score.
void ClickMIDIData::SetMuted(bool on, const EditContext& edit) {
    Change(isMuted_, on, kClickMutedId, edit);
    isOnInNewScores = !on;
}

void ClickMIDIData::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                        const BarEditContext& context) {
    switch (id) {
    case kClickPitchId:
        return SetClickPitch(value.AsInt(), context);
    case kClickPeriodId:
        return SetClickPeriod(value.AsInt(), context);
    case kClickLengthId:
        return SetClickLength(value.AsInt(), context);
    case kFollowsBeatId:
        return SetFollowsBeat(value.AsBool(), context);
    case kAccentSoundId:
        return SetAccentSound(value.AsInt(), context);
    case kPlainSoundId:
        return SetPlainSound(value.AsInt(), context);
    case kClickMutedId:
        return SetMuted(value.AsBool(), context);
    default:
        return StaveChannel::ApplyPlainUndoValue(id, value, context);
    }
}

template <typename Stream, typename Self>
void ClickMIDIData::Fields(Stream& stream, Self& self) {
    stream.UInt8(u"ClickPitch", self.pitch_);
    stream.Int16(u"ClickPeriod", self.period_);
    stream.Int16(u"ClickLength", self.length_);
    stream.Bool(u"FollowBeat", self.followsBeat_);
    stream.Int16(u"OldBarsIntro", self.oldBarsIntro_);
    // A section without content is passed in both directions, which keeps reader and writer at the
    // same place.
    stream.SizedSection([] {});
}

void ClickMIDIData::Serialize(ScoreOutStream& stream) const {
    StaveChannel::Serialize(stream);
    Fields(stream, *this);
}

// The base class reads first, its priority section included, because Serialize wrote it first.
void ClickMIDIData::Read(ScoreInStream& stream) {
    StaveChannel::Read(stream);
    Fields(stream, *this);
}
