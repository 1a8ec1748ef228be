#include "score/housestyle/pitch_map.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

void DrumKitSound::Serialize(ScoreOutStream& stream) const {
    stream.Text(u"Sound", Sound);
    stream.UInt16(u"NoteHead", NoteHead);
    stream.Bool(u"UseHardWiredPitch", UseHardWiredPitch);
    stream.UInt8(u"HardWiredPitch", HardWiredPitch);
    stream.SizedSection([&] { stream.UInt8(u"MIDIInputPitch", MIDIInputPitch); });
}

void DrumKitSound::Read(ScoreInStream& stream) {
    stream.Text(u"Sound", Sound);
    stream.UInt16(u"NoteHead", NoteHead);
    stream.Bool(u"UseHardWiredPitch", UseHardWiredPitch);
    stream.UInt8(u"HardWiredPitch", HardWiredPitch);
    stream.SizedSection([&] {
        if (stream.IsFrom(5, 9)) stream.UInt8(u"MIDIInputPitch", MIDIInputPitch);
    });
}

void PitchMap::Resize(int count, bool keep) {
    if (!keep) lists_.clear();
    lists_.resize(count);
}

void PitchMap::Write(ScoreOutStream& stream) const {
    stream.List(u"DrumKitSounds", lists_,
                [&](const SoundList& sounds) { stream.Records(u"DrumKitSoundList", sounds); });
    stream.SizedSection([&] {
        stream.Bool(u"PitchMapInitialised", initialised_);
        stream.Int32(u"CentralPosIndex", centre_);
    });
}

namespace {

// A list that is an item of another has no name of its own to be looked up by in the text form.
void ReadSounds(ScoreInStream& stream, PitchMap::SoundList& sounds) {
    const int32_t count = stream.BeginUnnamedList();
    for (int32_t i = 0; i < count; ++i) {
        stream.BeginListItem(i);
        stream.BeginObject(TypeCode::DrumKitSound);
        sounds.emplace_back().Read(stream);
        stream.EndObject();
        stream.EndListItem();
    }
    stream.EndList();
}

} // namespace

void PitchMap::Read(ScoreInStream& stream) {
    lists_.clear();
    stream.List(u"DrumKitSounds", [&](int32_t) { ReadSounds(stream, lists_.emplace_back()); });
    centre_ = Count() / 2;
    if (!stream.IsFrom(6, 5)) return;
    stream.SizedSection([&] {
        stream.Bool(u"PitchMapInitialised", initialised_);
        stream.Int32(u"CentralPosIndex", centre_);
    });
}
