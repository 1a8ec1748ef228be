/*
 * Decides how single chords sound: short bowed notes, rolls, harp harmonics and the attack of
 * sustained notes. The processors pass information on through the stave's state. The bow
 * preprocessor sets a technique that the postprocessor takes away again, so whatever plays the
 * chord belongs between the two. The velocity processor reads what others leave behind, such as
 * the end of a trill line, and so has to follow them.
 */
#include "playback/libraries/gpo_note_processors.h"

#include "playback/libraries/gpo_line_processors.h"
#include "playback/libraries/gpo_playback_settings.h"
#include "playback/libraries/stave_sound_state.h"
#include "score/bars/bar.h"
#include "score/notes/chord_mark.h"
#include "score/notes/note_rest.h"
#include "score/options/playing_options.h"
#include "sounds/midi_named_patch.h"

#include <algorithm>

namespace {

// A rest is a NoteRest too; having no notes, it gives null like any other item.
const NoteRest* AsChord(const Item& item) {
    const auto* chord = As<NoteRest>(item);
    return chord && chord->HasNotes() ? chord : nullptr;
}

bool HasTremolo(const NoteRest& chord) {
    return chord.SingleTremolos() > 0 || chord.ZStem();
}

// 0: none was recorded.
int FindLiveVelocity(const NoteRest& chord) {
    int highest = 0;
    // A recorded velocity counts only if the note is also told to use it. The loudest such note
    // speaks for the whole chord.
    for (const Note& note : chord.Notes())
        if (note.HasLiveFlag(Note::UseLiveVelocity) && note.HasLiveFlag(Note::HasLiveVelocity))
            highest = std::max(highest, note.LiveVelocity());
    return highest;
}

} // namespace

void GPOUpDownBowPreprocessor::ProcessItem(const Item& item, StaveSoundState& state) {
    constexpr int longest = 150; // ms
    constexpr int perSecond = 1000;
    const NoteRest* const chord = AsChord(item);
    if (!chord || !(chord->Artic() & (ChordMark::UpBow | ChordMark::DownBow))) return;
    // The limit is in real time, so the same note value may pass at a fast tempo and fail at a
    // slow one. Fractions of a millisecond are dropped: 150.9 still passes.
    const double seconds = state.GetTimes().ToSeconds(chord->GetDuration(), state.GetTick(item));
    if (static_cast<int>(seconds * perSecond) > longest) return;
    // If a chord carries both signs, the down bow wins.
    state.SetTechnique(chord->Artic() & ChordMark::DownBow ? Technique::DownBow : Technique::UpBow,
                       true);
    state.SelectKeySwitch(state.GetKeySwitchStart(*chord));
}

void GPOUpDownBowPostprocessor::ProcessItem(const Item& item, StaveSoundState& state) {
    const NoteRest* const chord = AsChord(item);
    if (!chord) return;
    if (!state.HasTechnique(Technique::UpBow) && !state.HasTechnique(Technique::DownBow)) return;
    // Both are cleared before the key switch is selected again, so that the bowing ends with this
    // chord.
    state.SetTechnique(Technique::UpBow, false);
    state.SetTechnique(Technique::DownBow, false);
    state.SelectKeySwitch(state.GetNoteEnd(*chord), StaveSoundState::Edge::End);
}

void GPOTremoloProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    constexpr int crotchet = 8; // as a note value
    const NoteRest* const chord = AsChord(item);
    if (!chord || !HasTremolo(*chord) || !HasTrillSounds(state)) return;
    // Flags count as strokes. A code of 7, one below the crotchet, gives one flag, and with two
    // tremolo strokes that makes 3. Longer notes have none, hence the floor of 0.
    const int flags = std::max(crotchet - chord->DurationCode(), 0);
    const int strokes = chord->SingleTremolos() + flags;
    // A chord with ZStem set needs no minimum of strokes.
    if (!chord->ZStem() && strokes < settings_.minUnmeasuredTremolos) return;
    const int32_t end = state.GetNoteEnd(*chord);
    const auto sound = state.FindSwitch(Technique::Roll);
    if (!sound || !state.IsSingleVoice(state.GetTick(item), end)) return;
    state.AddAction(sound->there, state.GetKeySwitchStart(*chord));
    state.AddAction(sound->back, end, StaveSoundState::Edge::End);
    // The roll sound stands for the strokes, so the chord is listed as one to play without them.
    // The list keeps the item's address and must not outlive it.
    if (PlayedBarChanges* const changes = state.GetChanges())
        changes->chordsWithoutTremolo.push_back(&item);
    state.AddTechnique(Technique::Roll, state.GetTick(item), end);
}

void GPOHarmonicsProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    const NoteRest* const chord = AsChord(item);
    if (!chord || !(chord->Artic() & ChordMark::Harmonic)) return;
    if (state.GetKeySwitchType() == KeySwitchType::GPOHarp)
        state.PlayChordWith(Technique::Harmonics, *chord);
}

int GPONoteVelocitiesProcessor::GetAttack(const NoteRest& chord,
                                          const StaveSoundState& state) const {
    const bool isRepeated = HasTremolo(chord) && !state.HasTechnique(Technique::Roll);
    // Repeated notes without a roll sound, and notes under a trill line, share one fixed attack
    // whatever the dynamic.
    int attack = isRepeated || state.GetTick(chord) < state.trillEnd
                     ? settings_.trillAndTremoloAttack
                 : settings_.changeAttackWithDynamics ? state.GetAttack()
                                                      : settings_.defaultAttack;
    if (!settings_.modifyArticulationAttack) return attack;
    const std::pair<uint16_t, int> offsets[] = {
        {ChordMark::Staccatissimo, settings_.staccatissimoAttackOffset},
        {ChordMark::Staccato, settings_.staccatoAttackOffset},
        {ChordMark::Marcato, settings_.marcatoAttackOffset},
        {ChordMark::Tenuto, settings_.tenutoAttackOffset},
        {ChordMark::Accent, settings_.accentAttackOffset},
        {ChordMark::Wedge, settings_.wedgeAttackOffset},
    };
    constexpr int limit = 127;
    // Offsets of several signs add up, with the limit applied after each: 100 with offsets of 10
    // and 20 goes to 110, then 127. The order of the table can therefore matter. Negative results
    // are allowed here and raised by ProcessItem.
    for (const auto& [sign, offset] : offsets)
        if (chord.Artic() & sign) attack = std::clamp(attack + offset, -limit, limit);
    return attack;
}

// The next note that was not recorded is as loud as its dynamic again.
void GPONoteVelocitiesProcessor::SendLiveVolume(int velocity, const NoteRest& chord,
                                                StaveSoundState& state) const {
    const bool isLive = velocity > 0 && settings_.convertLiveVelocitiesToVolume;
    // In a run of chords without live volume, only the first after a live one sends the stave's
    // volume again.
    if (isLive || state.hasLiveVolume)
        state.AddVolume(isLive ? velocity : state.GetVolume(), state.GetKeySwitchStart(chord));
    state.hasLiveVolume = isLive;
}

void GPONoteVelocitiesProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    constexpr int softest = 1;
    constexpr int hardest = 127;
    const NoteRest* const chord = AsChord(item);
    if (!chord || !state.IsSustained()) return;
    const int live = state.GetOptions().GetLiveMode() ? FindLiveVelocity(*chord) : 0;
    // Comes before the return below, because volume and attack are converted independently.
    // Outside live mode the velocity is 0, which also ends an earlier live volume.
    SendLiveVolume(live, *chord, state);
    if (live > 0 && settings_.convertLiveVelocitiesToAttack) return; // the notes have their own
    PlayedBarChanges* const changes = state.GetChanges();
    if (!changes) return;
    if (changes->velocities.empty()) changes->velocities.reserve(state.GetBar().Items().Count());
    // The floor is 1 because a MIDI note-on with velocity 0 means note-off.
    const int attack = std::clamp(GetAttack(*chord, state), softest, hardest);
    changes->velocities.push_back({&item, static_cast<uint8_t>(attack)});
}
