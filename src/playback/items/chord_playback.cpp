#include "playback/items/chord_playback.h"

#include "playback/effects/chord_event.h"
#include "playback/effects/play_set.h"
#include "playback/render/midi_renderer.h"
#include "score/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/music.h"
#include "score/note_rest.h"
#include "score/options/playing_options.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace {

constexpr float kSecondsPerMinute = 60;
constexpr float kVelocityPerVolume = 1.27F;
constexpr int kLowestVelocity = 2;
constexpr int kHighestVelocity = 127;
constexpr float kLoudest = 100;
constexpr float kNeutralLevel = 128; // an espressivo level

// A melody grows as it rises and falls back as it falls; without movement it returns to neutral.
void ShapeEspressivo(VoicePlayState& voice, const NoteRest& chord, int strength) {
    if (chord.IsRest()) {
        voice.lastTopPitch = 0;
        return;
    }
    const int top = chord.GetTopNote().Chrom2();
    const int before = voice.lastTopPitch;
    voice.lastTopPitch = static_cast<uint8_t>(top);
    if (before == 0) {
        voice.espressivoLevel = VoicePlayState::kFirstEspressivoLevel;
        return;
    }
    constexpr std::array<int, 13> gains{0, 6, 8, 11, 14, 17, 20, 23, 25, 28, 30, 33, 35};
    constexpr int middleC = 120;
    constexpr int lowestLevel = 91;
    constexpr int highestLevel = 179;
    const int neutral = static_cast<int>(kNeutralLevel);
    const int step = (top - before) / 2;
    int gain = gains[std::min<size_t>(std::abs(step), gains.size() - 1)] * (step < 0 ? -1 : 1);
    if (top < middleC) gain /= 2;
    if (strength == 1) gain /= 2;
    if (strength == 3) gain *= 2;
    const int settled = (voice.espressivoLevel - neutral) * (strength + 1) * 2 / 32 + neutral;
    voice.espressivoLevel =
        static_cast<uint8_t>(std::clamp(settled + gain, lowestLevel, highestLevel));
}

// Notes can be played shorter than written, but only by so much.
int ScaledLength(int length, int percent, MIDIRenderer& renderer) {
    const PlayingOptions& options = renderer.GetOptions();
    const float beatsPerSecond = static_cast<float>(renderer.GetTempo()) / kSecondsPerMinute;
    const int most =
        static_cast<int>(options.GetMaxLengthAdjustment() * beatsPerSecond * kQuarterNote);
    const float scale =
        static_cast<float>(percent) * static_cast<float>(options.GetNormalNoteLength()) * 0.0001F;
    const int change = static_cast<int>((scale - 1) * static_cast<float>(length));
    return std::min(length + std::clamp(change, -most, most), length);
}

int ChordVelocity(const VoicePlayState& voice, MIDIRenderer& renderer) {
    const PlayingOptions& options = renderer.GetOptions();
    float volume = voice.volume + voice.volumeOffset;
    if (const int strength = options.GetEspressivo()) {
        volume *= static_cast<float>(voice.espressivoLevel) / kNeutralLevel;
        if (options.GetRandomVolumes())
            volume += static_cast<float>(renderer.NormalDeviate() * strength);
    }
    volume = std::clamp(volume, 0.0F, kLoudest);
    return std::clamp(static_cast<int>(volume * kVelocityPerVolume), kLowestVelocity,
                      kHighestVelocity);
}

// What is left of a chord when the grace notes behind it have taken theirs.
int PlayedLength(int position, int length, const StavePlayState& state, int voice,
                 const MIDIRenderer& renderer) {
    int end = position + length;
    for (const StavePlayState::GraceNote& grace : state.GetGraceNotes(voice))
        if (grace.position > position)
            end = std::min(end, GraceNoteStart(grace.position, grace.dx, state, renderer));
    return end - position;
}

// A grace note lasts to the next one, or to the note that they lead to.
int GraceNoteEnd(int position, int start, const StavePlayState& state, int voice,
                 const MIDIRenderer& renderer) {
    int end = std::max(position, start);
    for (const StavePlayState::GraceNote& grace : state.GetGraceNotes(voice)) {
        if (grace.position != position) continue;
        const int other = GraceNoteStart(grace.position, grace.dx, state, renderer);
        if (other > start) end = std::min(end, other);
    }
    return end;
}

} // namespace

int GraceNoteStart(int position, int dx, const StavePlayState& state,
                   const MIDIRenderer& renderer) {
    const float seconds =
        renderer.GetOptions().GetGraceNoteDurationPerSu() * static_cast<float>(-dx);
    const float ticks =
        static_cast<float>(renderer.GetTempo()) * kQuarterNote * seconds / kSecondsPerMinute;
    return std::min(position, state.GetBarLength()) - static_cast<int>(ticks);
}

void MakeChordEvents(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                     PlaySet& effects) {
    const auto& noteRest = static_cast<const NoteRest&>(item);
    const PlayingOptions& options = renderer.GetOptions();
    const int voiceIndex = FirstVoice(noteRest.Voices());
    VoicePlayState& voice = state.GetVoice(voiceIndex);
    if (options.GetEspressivo()) ShapeEspressivo(voice, noteRest, options.GetEspressivo());

    const int position = std::min<int>(noteRest.Position(), state.GetBarLength());
    const int length = state.GetBar().GetNoteRestEnd(noteRest) - position;
    int start = position;
    int played = length;
    if (noteRest.IsGraceNote()) {
        start = GraceNoteStart(position, noteRest.GetDx(PartSelection()), state, renderer);
        played = GraceNoteEnd(position, start, state, voiceIndex, renderer) - start;
    } else {
        played = PlayedLength(position, length, state, voiceIndex, renderer);
        if (played <= 0) return;
        played = ScaledLength(played, voice.lengthPercent, renderer);
    }

    auto chord = std::make_unique<ChordEvent>(noteRest);
    chord->voice = voiceIndex;
    chord->length = length;
    chord->isGrace = noteRest.IsGraceNote();
    const int velocity = ChordVelocity(voice, renderer);
    const HouseStyle& house = renderer.GetMusic().GetHouseStyle();
    for (const Note& note : noteRest.Notes())
        chord->notes.push_back({.pitch = state.MapNotePitch(note),
                                .velocity = velocity,
                                .offset = start - position,
                                .length = played,
                                .isTiedOn = note.IsTied() && !note.IsTiedWithSlide(),
                                .isAudible = house.GetNoteStyle(note.NoteStyle()).Playable});
    effects.Insert(std::move(chord));
}
