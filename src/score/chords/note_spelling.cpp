/*
 * Does arithmetic on spelled notes, each a number that indexes kSpellings. Transpose does the main
 * work by looking for a letter and accidental that give the wanted pitch; MoveWithinKey and
 * FromNote turn their tasks into a call of it. A number outside the table counts as no note and
 * gives 0, which is also the number of C.
 */
#include "score/chords/note_spelling.h"

#include "core/maths.h"
#include "score/notes/accidental_memory.h"
#include "score/signatures/keys.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr int kSteps = 7;
constexpr int kOctave = 24; // in quarter tones
constexpr int kSemitone = 2;

enum Accidental { kFlat, kNatural, kSharp, kAccidentals };

struct Spelling {
    int step; // above C
    Accidental accidental;
    int pitchClass;
};

constexpr Spelling kSpellings[] = {
    {0, kNatural, 0},  {0, kSharp, 2},    {1, kFlat, 2},     {1, kNatural, 4},  {1, kSharp, 6},
    {2, kFlat, 6},     {2, kNatural, 8},  {3, kNatural, 10}, {3, kSharp, 12},   {4, kFlat, 12},
    {4, kNatural, 14}, {4, kSharp, 16},   {5, kFlat, 16},    {5, kNatural, 18}, {5, kSharp, 20},
    {6, kFlat, 20},    {6, kNatural, 22},
};

// The columns follow Accidental, and pitches wrap at 24: C flat is 22 and B sharp 0.
constexpr int kPitchClasses[kSteps][kAccidentals] = {
    {22, 0, 2}, {2, 4, 6}, {6, 8, 10}, {8, 10, 12}, {12, 14, 16}, {16, 18, 20}, {20, 22, 0}};

const Spelling* Find(int spelling) {
    return spelling >= 0 && spelling < static_cast<int>(std::size(kSpellings))
               ? &kSpellings[spelling]
               : nullptr;
}

// Takes a step from 0 to 6. A spelling that the table lacks becomes the natural next to it: C flat
// goes to step 6, B, and E sharp to F. Each step has a natural, so the second call ends the
// search.
int FindSpelling(int step, int accidental) {
    const auto found =
        std::find_if(std::begin(kSpellings), std::end(kSpellings), [&](const Spelling& each) {
            return each.step == step && each.accidental == accidental;
        });
    if (found != std::end(kSpellings)) return static_cast<int>(found - std::begin(kSpellings));
    return FindSpelling(Modulo(accidental == kFlat ? step - 1 : step + 1, kSteps), kNatural);
}

int QuarterTonesInKey(int step, int sharps) {
    return AccidentalOfKeyWord(KeyAccidentalWord(sharps), step);
}

} // namespace

int NoteSpelling::GetPitchClass(int spelling) {
    const Spelling* const note = Find(spelling);
    return note ? note->pitchClass : 0;
}

int NoteSpelling::Transpose(int spelling, int steps, int quarterTones) {
    const Spelling* const note = Find(spelling);
    if (!note) return 0;
    const int step = Modulo(note->step + steps, kSteps);
    const int pitchClass = Modulo(note->pitchClass + quarterTones, kOctave);
    // Tries the wanted letter first, then its neighbours, lower before higher. C with 4 quarter
    // tones fits neither C nor B, so it becomes D.
    for (const int shift : {0, -1, 1, -2, 2}) {
        const int letter = Modulo(step + shift, kSteps);
        const int* const pitches = kPitchClasses[letter];
        const int* const match = std::find(pitches, pitches + kAccidentals, pitchClass);
        if (match != pitches + kAccidentals)
            return FindSpelling(letter, static_cast<int>(match - pitches));
    }
    return 0;
}

int NoteSpelling::MoveWithinKey(int spelling, int steps, int sharps) {
    const Spelling* const note = Find(spelling);
    if (!note) return 0;
    const int step = Modulo(note->step + steps, kSteps);
    // What the note has beyond its key is added to the key's pitch for the new step. In a key of
    // one sharp, C moved by 3 steps gives 10 + 2 + 0 = 12, F sharp.
    const int beyondKey =
        (note->accidental - kNatural) * kSemitone - QuarterTonesInKey(note->step, sharps);
    const int pitchClass =
        kPitchClasses[step][kNatural] + QuarterTonesInKey(step, sharps) + beyondKey;
    return Transpose(spelling, steps, pitchClass - note->pitchClass);
}

int NoteSpelling::FromNote(int step, int accidental) {
    return Transpose(FindSpelling(step, kNatural), 0, accidental);
}
