/*
 * Keeps the sounds of a percussion stave in one list per place, and converts between played
 * pitches, places and noteheads. Places become steps relative to centre_, and steps become pitches
 * in quarter tones. Initialise gives the sounds the pitches that FindSound later compares, so
 * centre_ must be settled before it runs. Read therefore calls it last, for maps stored without
 * assigned pitches.
 */
#include "score/housestyle/pitch_map.h"

#include "score/notes/note.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

void DrumKitSound::Serialize(ScoreOutStream& stream) const {
    stream.Text(u"Sound", Sound);
    stream.WriteNoteheadRef(u"NoteHead", NoteHead);
    stream.Bool(u"UseHardWiredPitch", UseHardWiredPitch);
    stream.UInt8(u"HardWiredPitch", HardWiredPitch);
    stream.SizedSection([&] { stream.UInt8(u"MIDIInputPitch", MIDIInputPitch); });
}

void DrumKitSound::Read(ScoreInStream& stream) {
    stream.Text(u"Sound", Sound);
    NoteHead = stream.ReadNoteheadRef(u"NoteHead");
    stream.Bool(u"UseHardWiredPitch", UseHardWiredPitch);
    stream.UInt8(u"HardWiredPitch", HardWiredPitch);
    stream.SizedSection([&] {
        // Files before 5.9 leave the default of 60. PitchMap::Read then assigns the pitches
        // itself, as such files also lack its flag.
        if (stream.IsFrom(5, 9)) stream.UInt8(u"MIDIInputPitch", MIDIInputPitch);
    });
}

void PitchMap::Resize(int count, bool keep) {
    // Clearing first makes every list empty; the resize alone would leave the old sounds in place.
    if (!keep) lists_.clear();
    lists_.resize(count);
}

int PitchMap::Insert(int position, const DrumKitSound& sound) {
    if (position >= Count()) Resize(position + 1, true);
    SoundList& sounds = lists_[position];
    // A list sorted by notehead stays sorted, and a new sound goes before one with the same
    // notehead: 7 put into 3, 7, 9 lands at index 1.
    const auto next = std::ranges::find_if(
        sounds, [&](const DrumKitSound& other) { return other.NoteHead >= sound.NoteHead; });
    const auto index = static_cast<int>(next - sounds.begin());
    sounds.insert(next, sound);
    return index;
}

void PitchMap::Initialise(int middleStep) {
    constexpr int semitone = 2;
    for (int position = 0; position < Count(); ++position) {
        const int step = PositionToPitch(position, middleStep);
        const int natural = NaturalPitch(step);
        // Neighbouring naturals are 4 quarter tones apart or, as from E to F, 2. Only in the first
        // case does natural + 2 lie free between them.
        const bool hasSharp = natural + semitone < NaturalPitch(step + 1);
        SoundList& sounds = lists_[position];
        // Sounds from the third on get the natural again, so FindSound, which stops at the first
        // match, answers an earlier sound for that pitch.
        for (size_t i = 0; i < sounds.size(); ++i)
            sounds[i].MIDIInputPitch =
                static_cast<uint8_t>(i == 1 && hasSharp ? natural + semitone : natural);
    }
    initialised_ = true;
}

PitchMap::Found PitchMap::FindSound(int pitch) const {
    for (int position = 0; position < Count(); ++position)
        for (const DrumKitSound& sound : lists_[position])
            if (sound.MIDIInputPitch == pitch) return {&sound, position};
    return {nullptr, Count()};
}

int PitchMap::NoteheadIndexAt(int position) const {
    const bool hasSound = position >= 0 && position < Count() && !lists_[position].empty();
    return hasSound ? lists_[position].front().NoteHead : 0;
}

PitchMap::WrittenNote PitchMap::WritePitch(int pitch, int middleStep) const {
    // The pitch answered is the natural of the place, so the semitone of a second sound is left
    // out.
    if (const auto [sound, position] = FindSound(pitch); sound)
        return {NaturalPitch(PositionToPitch(position, middleStep)), sound->NoteHead, position};
    // This can lie below 0 or past the last list; NoteheadIndexAt answers 0 there.
    const int position = PitchToPosition(StepOfPitch(pitch), middleStep);
    return {pitch, NoteheadIndexAt(position), position};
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
    // Files before 6.5 keep this centre and have no assigned pitches, which makes Initialise run
    // below.
    centre_ = Count() / 2;
    initialised_ = false;
    if (stream.IsFrom(6, 5))
        stream.SizedSection([&] {
            stream.Bool(u"PitchMapInitialised", initialised_);
            stream.Int32(u"CentralPosIndex", centre_);
        });
    constexpr int32_t farthest = 1000; // damaged files have any value
    if (centre_ < -farthest || centre_ > farthest) centre_ = Count() / 2;
    if (!initialised_) Initialise();
}
