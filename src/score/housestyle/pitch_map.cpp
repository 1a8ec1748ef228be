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

void PitchMap::Read(ScoreInStream& stream) {
    lists_.clear();
    stream.List(u"DrumKitSounds",
                [&](int32_t) { stream.Records(u"DrumKitSoundList", lists_.emplace_back()); });
    centre_ = Count() / 2;
    if (!stream.IsFrom(6, 5)) return;
    stream.SizedSection([&] {
        stream.Bool(u"PitchMapInitialised", initialised_);
        stream.Int32(u"CentralPosIndex", centre_);
    });
}
