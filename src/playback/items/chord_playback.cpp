/*
 * Works out when, how long and how loudly a chord is played, and adds the tremolos, slides,
 * breaths and pauses that belong to it. MakeChordEvents leads: signs and pauses come first, then
 * the melody's level, then swing and length, and last the notes, which are scaled once they are
 * all there. The voice's state carries the top pitch and espressivo level from chord to chord, so
 * chords have to come in playing order. Grace notes and the chords around them find each other
 * through GraceNoteStart, so the state must list a voice's grace notes before the chord ahead of
 * them is handled.
 */
#include "playback/items/chord_playback.h"

#include "playback/effects/chord_event.h"
#include "playback/effects/glissando_effects.h"
#include "playback/effects/length_effects.h"
#include "playback/effects/play_set.h"
#include "playback/effects/tempo_effects.h"
#include "playback/effects/tremolo_effects.h"
#include "playback/items/ornament_playback.h"
#include "playback/libraries/playback_overlay.h"
#include "playback/render/midi_renderer.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/swing_pattern.h"
#include "score/lines/sounding_octave.h"
#include "score/music.h"
#include "score/notes/chord_mark.h"
#include "score/notes/joined_beams.h"
#include "score/notes/note_rest.h"
#include "score/notes/tremolo_pair.h"
#include "score/options/playing_options.h"
#include "score/staves/showing_stave.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstdlib>

namespace {

constexpr float kSecondsPerMinute = 60;
constexpr float kVelocityPerVolume = 1.27F;
constexpr int kLowestVelocity = 2;
constexpr int kHighestVelocity = 127;
constexpr float kLoudest = 100;
constexpr int kPercent = 100;
constexpr float kNeutralLevel = 128; // an espressivo level

// A melody grows as it rises and falls back as it falls; without movement it returns to neutral.
void ShapeEspressivo(VoicePlayState& voice, const NoteRest& chord, int strength) {
    if (chord.IsRest()) {
        // 0 stands for no pitch, so the next chord starts afresh at the first level.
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
    // Pitches are in quarter tones, so half the difference is the step in semitones. At strength
    // 2, a rise from 120 to 124 is a step of 2 with a gain of 8, which lifts a neutral level of
    // 128 to 136.
    const int step = (top - before) / 2;
    int gain = gains[std::min<size_t>(std::abs(step), gains.size() - 1)] * (step < 0 ? -1 : 1);
    if (top < middleC) gain /= 2;
    if (strength == 1) gain /= 2;
    if (strength == 3) gain *= 2;
    // Only part of the old deviation survives each chord: an eighth at strength 1, a quarter at
    // strength 3. At strength 1 a level of 144 settles to 130 before the gain is added.
    const int settled = (voice.espressivoLevel - neutral) * (strength + 1) * 2 / 32 + neutral;
    voice.espressivoLevel =
        static_cast<uint8_t>(std::clamp(settled + gain, lowestLevel, highestLevel));
}

// Notes can be played shorter than written, but only by so much.
int ScaledLength(int length, int position, int percent, const MIDIRenderer& renderer) {
    const PlayingOptions& options = renderer.GetOptions();
    // It must not be negative, since std::clamp needs its lower bound to be no greater than its
    // upper one.
    const int most = std::max(renderer.ToTicks(options.GetMaxLengthAdjustment(), position), 0);
    // Both factors are percentages, hence the 0.0001: 100 and 90 give 0.9.
    const float scale =
        static_cast<float>(percent) * static_cast<float>(options.GetNormalNoteLength()) * 0.0001F;
    const int change = static_cast<int>((scale - 1) * static_cast<float>(length));
    // If a length of 256 should lose 25 but the most is 16, it becomes 240. The outer min rules
    // out a note longer than its given length, even for a scale above 1.
    return std::min(length + std::clamp(change, -most, most), length);
}

int ToVelocity(float volume) {
    // A volume of 50 becomes 63, and one of 0 still gives the lowest velocity, 2.
    return std::clamp(static_cast<int>(std::clamp(volume, 0.0F, kLoudest) * kVelocityPerVolume),
                      kLowestVelocity, kHighestVelocity);
}

int ChordVelocity(const VoicePlayState& voice, int stress, MIDIRenderer& renderer) {
    const PlayingOptions& options = renderer.GetOptions();
    float volume = voice.volume;
    // Without espressivo the melody's level, the stress of the swing and the random deviation all
    // have no effect.
    if (const int strength = options.GetEspressivo()) {
        volume *= static_cast<float>(voice.espressivoLevel) / kNeutralLevel *
                  static_cast<float>(stress) / kPercent;
        if (options.GetRandomVolumes())
            volume += static_cast<float>(renderer.NormalDeviate() * strength);
    }
    return ToVelocity(volume);
}

// What is left of a chord when the grace notes behind it have taken theirs.
int PlayedLength(int position, int length, const StavePlayState& state, int voice,
                 const MIDIRenderer& renderer) {
    // Grace notes at the chord's own position sound before it and take nothing from it. The result
    // can be zero or less if later ones begin too early, which the caller has to check.
    int end = position + length;
    for (const StavePlayState::GraceNote& grace : state.GetGraceNotes(voice))
        if (grace.position > position)
            end = std::min(end, GraceNoteStart(grace.position, grace.dx, voice, state, renderer));
    return end - position;
}

// A grace note lasts to the next one, or to the note that they lead to.
int GraceNoteEnd(int position, int start, const StavePlayState& state, int voice,
                 const MIDIRenderer& renderer) {
    // A grace note drawn to the right of its position starts after it. The max then makes its
    // length 0 rather than negative.
    int end = std::max(position, start);
    for (const StavePlayState::GraceNote& grace : state.GetGraceNotes(voice)) {
        if (grace.position != position) continue;
        const int other = GraceNoteStart(grace.position, grace.dx, voice, state, renderer);
        // The strict comparison passes over the note itself and others drawn at the same place,
        // which sound together with it.
        if (other > start) end = std::min(end, other);
    }
    return end;
}

// What the signs at a chord do together.
ArticulationMark CombineArticulations(uint16_t signs, const std::vector<ArticulationMark>& marks) {
    constexpr uint8_t tenutoLength = 88; // alone
    ArticulationMark combined;
    bool isFirst = true;
    for (size_t i = 0; i < marks.size(); ++i) {
        // Bit i of the signs belongs to entry i of the marks, so the order of the table matters.
        if (!(signs >> i & 1)) continue;
        const ArticulationMark& mark = marks[i];
        // Lengths multiply while volume changes and pauses add up: 50 and 80 percent make 40. The
        // cap at 100 waits until after the loop, so 200 and 50 percent make 100 and not 50.
        const int length = mark.LengthPercent * (isFirst ? 100 : combined.LengthPercent) / 100;
        combined.LengthPercent = static_cast<uint8_t>(std::min(length, 255));
        combined.VolumeChange += mark.VolumeChange;
        combined.PauseLength += mark.PauseLength;
        isFirst = false;
    }
    combined.LengthPercent = std::min<uint8_t>(combined.LengthPercent, 100);
    // The comparison is with the whole set of signs, so tenuto beside another sign keeps the
    // combined length.
    if (signs == ChordMark::Tenuto) combined.LengthPercent = tenutoLength;
    return combined;
}

// Short notes with dots are played shorter, the freer the playing, the more.
int DottedPercent(const NoteRest& chord, int length, int position, MIDIRenderer& renderer) {
    const PlayingOptions& options = renderer.GetOptions();
    const Meter& meter = renderer.GetMeterState().GetMeter();
    // 6/8 or 12/8 qualify, and so does 3/8. Dotted notes are ordinary beats there and keep their
    // length.
    const bool isCompound = meter.numerator % 3 == 0 && meter.denominator % 8 == 0;
    if (!options.GetShortenDotted() || chord.Dots() == 0 || isCompound) return kPercent;
    constexpr std::array<int, 4> shortest{100, 90, 80, 60};
    constexpr double shortTime = 0.2;
    constexpr double longTime = 0.5;
    // The espressivo strength is the index, and strengths past the table use its last entry.
    const int least = shortest[std::min<size_t>(options.GetEspressivo(), shortest.size() - 1)];
    const double seconds = length * kSecondsPerMinute / kQuarterNote / renderer.GetTempo(position);
    // From 0.5 seconds on a note keeps its full length, and up to 0.2 it gets the least. At
    // strength 3, a note of 0.35 seconds lies halfway between 60 and 100 percent and gets about
    // 80.
    const double share = std::clamp((seconds - shortTime) / (longTime - shortTime), 0.0, 1.0);
    return static_cast<int>(least + share * (kPercent - least));
}

// "stacc." is a dot on every note that is under no slur.
int DetachedPercent(const VoicePlayState& voice, StavePlayState& state) {
    const auto isSlur = [](const auto& effect) {
        return dynamic_cast<const NoteLengthEffect*>(effect.get()) != nullptr;
    };
    // Percentages of 100 and more are left to ScaledLength, and those below come from here, so a
    // voice's percentage is not applied twice. An active length effect on the stave cancels the
    // dots altogether.
    if (voice.lengthPercent >= kPercent || std::ranges::any_of(state.GetActiveEffects(), isSlur))
        return kPercent;
    return voice.lengthPercent;
}

void ScaleNotes(ChordEvent& chord, int percent, float volumeChange) {
    for (NoteEvent& note : chord.notes) {
        // A note that is held into the next keeps its length, as shortening it would leave a gap
        // within the tie.
        if (!note.isTiedOn) note.ShapeLength(note.length * percent / kPercent);
        // The change is given in units of volume and has to be brought to velocity first. A change
        // of -10 takes off 12.7.
        note.ShapeVelocity(std::clamp(
            static_cast<int>(static_cast<float>(note.velocity) + volumeChange * kVelocityPerVolume),
            0, kHighestVelocity));
    }
}

// What was recorded of a live performance.
void TakeLiveValues(const Note& note, NoteEvent& played) {
    // A recorded velocity or length needs two flags, that it exists and that it is to be used. The
    // start needs just the latter.
    played.hasLiveVelocity =
        note.HasLiveFlag(Note::UseLiveVelocity) && note.HasLiveFlag(Note::HasLiveVelocity);
    played.hasLiveStart = note.HasLiveFlag(Note::UseLiveStart);
    played.hasLiveLength =
        note.HasLiveFlag(Note::UseLiveDuration) && note.HasLiveFlag(Note::HasLiveDuration);
    if (played.hasLiveVelocity) played.velocity = note.LiveVelocity();
    if (played.hasLiveStart) played.offset = note.LiveStart();
    if (played.hasLiveLength) played.length = note.LiveDuration();
}

// Without its notes.
std::unique_ptr<ChordEvent> BeginChord(const NoteRest& noteRest, int length, StavePlayState& state,
                                       const MIDIRenderer& renderer) {
    auto chord = std::make_unique<ChordEvent>(noteRest);
    chord->voice = FirstVoice(noteRest.Voices());
    chord->length = length;
    chord->isGrace = noteRest.IsGraceNote();
    // The voice's volume alone, without the espressivo level, stress or chance that go into the
    // velocity of the notes.
    chord->plainVelocity = ToVelocity(state.GetVoice(chord->voice).volume);
    if (const PlayedBarChanges* const library = state.GetLibraryChanges())
        chord->attack = library->FindVelocity(noteRest);
    else
        chord->sound = state.FindOtherSound(renderer.GetOutputs());
    return chord;
}

// All of them are played as the given one, but for what each has of its own.
void AddNotes(const NoteRest& noteRest, const NoteEvent& common, StavePlayState& state,
              const MIDIRenderer& renderer, ChordEvent& chord) {
    const HouseStyle& house = renderer.GetMusic().GetHouseStyle();
    const PlayedBarChanges* const library = state.GetLibraryChanges();
    constexpr int highestPitch = 255;
    const bool isVisitor = FindHost(noteRest, PartSelection(), StavesInForce::All) != nullptr;
    const int octaves = isVisitor ? GetOctavesOver(noteRest) : 0; // at home, the lines see to it
    for (int i = 0; i < noteRest.NoteCount(); ++i) {
        const Note& note = noteRest.Notes()[i];
        // -1 means that there is no library or that it names no key for this note; the mapped
        // pitch then stands.
        const int key = library ? library->FindKey(noteRest, i) : -1;
        NoteEvent event = common;
        event.pitch = state.MapNotePitch(note, renderer.GetOutputs());
        // Keys count semitones and pitches quarter tones, so key 60 becomes pitch 120.
        if (key >= 0) event.pitch = static_cast<uint8_t>(2 * key);
        // The sum is formed as an int and clamped before the cast, so that an octave shift can't
        // wrap around in the byte.
        event.pitch = static_cast<uint8_t>(std::clamp(event.pitch + octaves, 0, highestPitch));
        event.isTiedOn = note.IsHeld();
        event.isAudible = house.GetNoteStyle(note.NoteStyle()).Playable;
        if (renderer.GetOptions().GetLiveMode()) TakeLiveValues(note, event);
        chord.notes.push_back(event);
    }
}

bool BeginsBeam(const NoteRest& chord) {
    if (chord.Beam() != BeamSetting::Start || chord.GetDuration() >= kQuarterNote) return false;
    const Item* const next = chord.GetBar()->FindNextItem(
        chord.Position(), TypeCode::NoteRest, Bar::Filter::RhythmOnly, chord.Voices(), &chord);
    // A start that no later chord of the voice joins is a single flagged note, and gets no accent.
    return next && JoinsBefore(static_cast<const NoteRest*>(next)->Beam());
}

SwingPattern::Result ApplySwing(int position, int length, MIDIRenderer& renderer) {
    const Meter& meter = renderer.GetMeterState().GetMeter();
    const SwingPattern* const swing = renderer.GetMeterState().GetSwing(position);
    const auto at = static_cast<int16_t>(position);
    const auto lasting = static_cast<int16_t>(length);
    // Without a swing that fits the meter, place and length stay as they are and the stress is a
    // neutral 100 percent.
    if (!swing || !swing->FitsTimeSignature(meter.numerator, meter.denominator))
        return {at, lasting, kPercent};
    const PlayingOptions& options = renderer.GetOptions();
    const bool isScoresOwn = swing->GetId() == options.GetSwing(); // else a word has chosen it
    return swing->Apply(at, lasting,
                        isScoresOwn ? options.GetSwingAsShorthand() : swing->GetSwingAsShorthand());
}

// Cues that the parts alone show are there to be read by players who wait to come in.
bool IsLeftOut(const NoteRest& chord, const MIDIRenderer& renderer) {
    // Notes of normal size are kept whatever their visibility. Small ones drop out when cues are
    // not played, and those for the parts alone drop out even when they are.
    return chord.CueNoteSize().Get(kFullScore) &&
           (!renderer.PlaysCueNotes() ||
            chord.GetVisibility(kFullScore) == ItemVisibility::PartsOnly);
}

void AddTremolos(const NoteRest& chord, PlaySet& effects) {
    constexpr int buzzRoll = 5;
    if (!chord.PlayTremolo() || chord.IsGraceNote() || chord.IsRest()) return;
    // Both chords of a pair pass through here, but the first alone adds the effect, so it is there
    // once.
    if (FindTremoloEnd(chord, *chord.GetBar(), PartSelection()) == TremoloEnd::First)
        effects.Add<DoubleTremoloEffect>(chord, chord.DoubleTremolos());
    // A buzz roll takes precedence over the number of strokes. This is no else branch: a chord
    // that opens a pair can have strokes of its own as well.
    if (chord.ZStem() || chord.SingleTremolos() > 0)
        effects.Add<TremoloEffect>(chord, chord.ZStem() ? buzzRoll : chord.SingleTremolos());
}

} // namespace

int GraceNoteStart(int position, int dx, int voice, const StavePlayState& state,
                   const MIDIRenderer& renderer) {
    const auto toTime = [&](int distance) {
        const float perUnit = renderer.GetOptions().GetGraceNoteDurationPerSu();
        return renderer.ToTicks(perUnit * static_cast<float>(distance), position);
    };
    // 64 bits, since it is multiplied by the longest time before the division.
    int64_t time = toTime(-dx);
    int total = 0;
    int longest = INT_MAX;
    for (const StavePlayState::GraceNote& grace : state.GetGraceNotes(voice)) {
        if (grace.position != position) continue;
        total = std::max(total, toTime(-grace.dx));
        longest = grace.longestTime;
    }
    // If the grace notes reach back further than they may, all shrink in proportion and keep their
    // order. With a limit of 64, notes at 96 and 48 ticks before move to 64 and 32. With none
    // listed, INT_MAX leaves the time unscaled.
    if (total > longest) time = time * longest / total;
    return std::min(position, state.GetBarLength()) - static_cast<int>(time);
}

void FollowBarRest(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                   PlaySet& effects) {
    // Its kinds are the last marks of notes.
    constexpr size_t firstPause = 12;
    const int pause = state.GetBar().GetSpacing().GetPauseType();
    const std::vector<ArticulationMark>& marks = renderer.GetOptions().Articulations();
    // Pause type 1 is the mark at index 12, type 2 the next. Type 0 means no pause and is ruled
    // out below, as is a type past the end of the table.
    const size_t mark = firstPause - 1 + static_cast<size_t>(pause);
    if (pause > 0 && mark < marks.size() && marks[mark].PauseLength > 0)
        effects.Add<TempoPulseEffect>(marks[mark].PauseLength, state.GetBarLength());
    if (renderer.GetOptions().GetEspressivo())
        state.GetVoice(FirstVoice(item.Voices())).lastTopPitch = 0;
}

void MakeChordEvents(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                     PlaySet& effects) {
    const auto& noteRest = static_cast<const NoteRest&>(item);
    const PlayingOptions& options = renderer.GetOptions();
    // A chord placed beyond the end of the bar is played at its end.
    const int position = std::min<int>(noteRest.Position(), state.GetBarLength());
    const int length = noteRest.GetBar()->GetNoteRestEnd(noteRest) - position;
    const ArticulationMark signs = CombineArticulations(noteRest.Artic(), options.Articulations());
    // This comes before the return for TempoOnly because pauses are part of the tempo.
    if (signs.PauseLength > 0) effects.Add<TempoPulseEffect>(signs.PauseLength, position + length);
    if (renderer.GetMode() == MIDIRenderer::Mode::TempoOnly) return;

    const int voiceIndex = FirstVoice(noteRest.Voices());
    VoicePlayState& voice = state.GetVoice(voiceIndex);
    // This comes before chords are left out, so even one that is not played moves the melody's
    // level on.
    if (options.GetEspressivo()) ShapeEspressivo(voice, noteRest, options.GetEspressivo());
    if (IsLeftOut(noteRest, renderer) || renderer.IsSilent(noteRest)) return;

    const SwingPattern::Result swing = ApplySwing(position, length, renderer);
    const int shift = swing.position - position;
    std::unique_ptr<ChordEvent> chord = BeginChord(noteRest, length, state, renderer);
    int start = position;
    int played = length;
    if (noteRest.IsGraceNote()) {
        start =
            GraceNoteStart(position, noteRest.GetDx(PartSelection()), voiceIndex, state, renderer);
        played = GraceNoteEnd(position, start, state, voiceIndex, renderer) - start;
    } else {
        const int longest = PlayedLength(position, length, state, voiceIndex, renderer);
        // The grace notes behind it have used up its time. Nothing more is made for it, neither
        // notes nor tremolos, and the division by longest below stays clear of zero.
        if (longest <= 0) return;
        played = longest;
        if (signs.PauseLength > 0)
            chord->HoldUntil(played, signs.PauseLength, renderer.GetTempo(position + length));
        // The max leaves percentages below 100 to DetachedPercent.
        played = ScaledLength(played, position, std::max(voice.lengthPercent, kPercent), renderer);
        chord->lengthScale = static_cast<double>(std::max(played, 1)) / longest;
        constexpr int leftOver = 32;
        // A note that swing delays gives up the delay, so that its end stays put: 240 ticks with a
        // shift of 40 become 200. If no more than 32 would remain, it keeps its length. A note
        // moved forward grows by the shift, up to longest.
        if (played > shift + leftOver) played = std::min(played - shift, longest);
    }

    AddNotes(noteRest,
             {.velocity = ChordVelocity(voice, swing.stress, renderer),
              .offset = start + shift - position,
              .length = played},
             state, renderer, *chord);

    constexpr float beamAccent = 0.05F;
    const bool isAccented = options.GetAccentBeams() && BeginsBeam(noteRest);
    // The shorter of the two wins and they do not multiply: a sign of 50 percent under 80 percent
    // gives 50. Shortening for dots does multiply, so 90 percent of that leaves 45.
    const int detached = std::min<int>(signs.LengthPercent, DetachedPercent(voice, state));
    ScaleNotes(*chord, detached * DottedPercent(noteRest, played, position, renderer) / kPercent,
               signs.VolumeChange + (isAccented ? voice.volume * beamAccent : 0));
    const PlayedBarChanges* const library = state.GetLibraryChanges();
    if (!library || !library->LacksTremolo(noteRest)) AddTremolos(noteRest, effects);
    const auto slides = [](const Note& note) { return note.IsTiedWithSlide(); };
    // One tied slide is enough, and a chord gets a single effect however many of its notes slide.
    if (std::any_of(noteRest.Notes().begin(), noteRest.Notes().end(), slides))
        effects.Add<SlideEffect>(length, voiceIndex);
    if (renderer.GetMode() == MIDIRenderer::Mode::Normal && noteRest.HasNotes())
        if (const double breath = FindBreathAfter(noteRest, renderer); breath > 0)
            effects.Add<BreathEffect>(renderer.ToTicks(breath, position), noteRest.Voices());
    // Last, as the pointer is empty after the move.
    effects.Insert(std::move(chord));
}
