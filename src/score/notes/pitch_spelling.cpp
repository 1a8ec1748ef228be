/*
 * Chooses the written step for a sounding pitch and keeps the pitch itself. FindInKey first splits
 * a pitch into the tonic's step and the semitones above it; tables then turn these semitones into
 * steps. Single pitches prefer a step that already sounds right, while chords first settle on
 * sharps or flats together and then refine each note. Typed letters go the other way, from a step
 * to a pitch. The key, transposition and accidentals are read from the StaveState, which has to
 * stand at the place of the notes.
 */
#include "score/notes/pitch_spelling.h"

#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/notes/fret_chooser.h"
#include "score/notes/note_list.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/keys.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

namespace {

constexpr int kDegrees = 12;
constexpr int kDoubleSharp = 4;
using DegreeTable = std::array<int, kDegrees>;

// Steps above the tonic of the twelve semitones above it.
constexpr DegreeTable kMajorSteps = {0, 0, 1, 2, 2, 3, 3, 4, 4, 5, 6, 6};
// Differs from the major table only at degree 3. Counted from C, that is D sharp here and E flat
// in major. FindInKey does not ask for the mode, so both tables count from the same tonic.
constexpr DegreeTable kMinorSteps = {0, 0, 1, 1, 2, 3, 3, 4, 4, 5, 6, 6};
constexpr DegreeTable kFlatSteps = {0, 1, 1, 2, 2, 3, 4, 4, 5, 5, 6, 6};
// Differs from the flat table at degrees 1, 3, 6, 8 and 10, where the flat spelling lies one step
// higher.
constexpr DegreeTable kSharpSteps = {0, 0, 1, 1, 2, 3, 3, 4, 4, 5, 5, 6};
// A chord whose degrees sum up below 0 is written with flats.
constexpr DegreeTable kSharpness = {-2, 1, 0, -1, 2, -3, 2, -1, 0, 1, -2, 3};

struct PlaceInKey {
    int tonicStep; // in the octave of the pitch
    int degree;    // semitones above the tonic
};

// Halving turns quarter tones into semitones and drops an odd quarter tone. The ten added octaves
// keep the remainder from being negative for low or transposed pitches. With C as tonic at pitch
// 0, pitch 126 is semitone 63: degree 3 above step 35.
PlaceInKey FindInKey(const StaveState& state, int pitch) {
    constexpr int highestTonic = 67;
    const KeyTonic tonic = GetKeyTonic(state.GetDisplaySharps());
    const int semitones =
        pitch / 2 - state.GetChromaticTransposition() / 2 - tonic.pitch / 2 + 10 * kDegrees;
    const int degree = semitones % kDegrees;
    int step = (state.GetDiatonicShift() + tonic.step + 4 * kStepsInOctave) % kStepsInOctave;
    // Climbs by octaves as long as the next tonic plus the degree is not above the pitch.
    while (step < highestTonic && pitch / 2 >= degree + state.KeyPitchOf(step + kStepsInOctave) / 2)
        step += kStepsInOctave;
    return {step, degree};
}

// How badly a step fits a pitch: double accidentals are the worst.
int Cost(const StaveState& state, int step, int pitch, int noteCount) {
    if (std::abs(pitch - state.NaturalPitchOf(step)) >= kDoubleSharp) return 2 * (noteCount + 1);
    return state.PitchInForce(step) == pitch ? 0 : 1;
}

// A neighbouring step may have the accidental that the pitch needs in force already.
int Refine(const StaveState& state, int step, int pitch, int noteCount) {
    const int here = Cost(state, step, pitch, noteCount);
    const int below = Cost(state, step - 1, pitch, noteCount);
    const int above = Cost(state, step + 1, pitch, noteCount);
    // The step below has to beat both others; when both neighbours are equally cheap and better
    // than this one, the upper one wins.
    if (below < here && below < above) return step - 1;
    if (above < here) return step + 1;
    const int sounding = state.PitchInForce(step);
    // Without a cheaper neighbour, the note still moves to one that sounds the same as this step,
    // below first. A double accidental is accepted there only if the key itself has it.
    const auto canMoveTo = [&](int other) {
        const bool isDouble = std::abs(pitch - state.NaturalPitchOf(other)) == kDoubleSharp;
        return state.PitchInForce(other) == sounding &&
               (!isDouble || std::abs(state.KeyAccidental(other)) == kDoubleSharp);
    };
    if (canMoveTo(step - 1)) return step - 1;
    return canMoveTo(step + 1) ? step + 1 : step;
}

} // namespace

// The stave type in force has to have a tuning, as it is dereferenced here.
FretChooser MakeFretChooser(const StaveState& state) {
    return {*state.GetStaveType()->GetTuning(), state.GetStave()->GetMusic().GetExtras().frets};
}

// A step that is already within the limit stays. With C at 0 and a limit of 2, pitch 4 goes from G
// (14) past F (10) and E (8) to D. At either end of the range the walk stops even if the limit is
// not met.
int FindStepWithin(const StaveState& state, int pitch, int step, int limit) {
    constexpr int lowest = -kStepsInOctave; // transposed notes can be written so low
    while (step > lowest && pitch - state.NaturalPitchOf(step) < -limit)
        --step;
    while (step < kHighestStep && pitch - state.NaturalPitchOf(step) > limit)
        ++step;
    return step;
}

int SpellPitch(const StaveState& state, int pitch) {
    const PlaceInKey place = FindInKey(state, pitch);
    const KeySignature* key = state.GetKeySignature();
    const bool major = !key || key->IsMajor(state.GetPart());
    const int step = place.tonicStep + (major ? kMajorSteps : kMinorSteps)[place.degree];
    // If D sharp is in force, degree 3 in C major is written on D, although the table says E.
    for (int candidate : {step, step + 1, step - 1})
        if (state.PitchInForce(candidate) == pitch) return std::clamp(candidate, 0, kHighestStep);
    return std::clamp(step, 0, kHighestStep);
}

void SpellChord(const StaveState& state, NoteList& notes) {
    int sharpness = 0;
    std::array<bool, kDegrees> counted = {};
    std::vector<PlaceInKey> places;
    for (const Note& note : notes) {
        places.push_back(FindInKey(state, note.Chrom2()));
        const int degree = places.back().degree;
        // A doubled degree counts once. C, E flat and G give -2 - 1 - 1 = -4, hence flats; E, G
        // sharp and B give 2 + 0 + 3 = 5, hence sharps.
        if (!counted[degree]) sharpness += kSharpness[degree];
        counted[degree] = true;
    }
    const DegreeTable& steps = sharpness < 0 ? kFlatSteps : kSharpSteps;
    for (int i = 0; i < notes.Count(); ++i) {
        const int pitch = notes[i].Chrom2();
        const int step = places[i].tonicStep + steps[places[i].degree];
        notes[i].SetPitch(FoldStep(Refine(state, step, pitch, notes.Count())), pitch);
    }
}

void FitNote(const StaveState& state, Note& note) {
    if (!state.IsOnTablature())
        note.SetPitch(SpellPitch(state, note.Chrom2()), note.Chrom2(), true);
}

void FitNotes(const StaveState& state, NoteList& notes) {
    for (Note& note : notes)
        FitNote(state, note);
    // New steps can break the order of the list.
    notes.Sort();
}

Note PlaceTypedNote(const StaveState& state, int letter, int previousPitch) {
    const int diatonic = state.GetDiatonicShift();
    const int chromatic = state.GetChromaticTransposition();
    const int wanted = previousPitch - chromatic;
    int octave = wanted / kQuarterTonesInOctave;
    const int sameOctave = letter + octave * kStepsInOctave;
    // Accidentals are looked up on the written step, pitches compared without the transposition.
    // After B (142), C in the same octave (120) is 22 lower, more than 12, so it goes up an
    // octave.
    const int there = NaturalPitch(sameOctave) + state.GetAccidentalInForce(sameOctave + diatonic);
    constexpr int half = kQuarterTonesInOctave / 2;
    if (there - wanted >= half) --octave; // of two that are equally near, the lower one
    if (wanted - there > half) ++octave;
    const int step = std::max(letter + octave * kStepsInOctave, 0);
    const int written = FoldStep(step + diatonic);
    // The accidental is looked up again, since the octave may have changed.
    return {written, NaturalPitch(step) + state.GetAccidentalInForce(written) + chromatic};
}
