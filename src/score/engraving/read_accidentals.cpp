/*
 * Works out which accidental a reader takes to hold for a note, from what stands before it in the
 * bar. The constructor sorts the chords of the bar once into those before and those beside the
 * chord. FindInForce then goes back through the first list by shown step and ends at the key,
 * while IsContradicted looks at the second. The object keeps references to the chord and the
 * state, so both have to outlive it.
 */
#include "score/engraving/read_accidentals.h"

#include "score/bars/bar.h"
#include "score/engraving/chord_layout.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <climits>
#include <iterator>
#include <ranges>
#include <utility>

namespace {

// Grace notes stand before the notes of their beat.
std::pair<int, bool> GetPlace(const NoteRest& chord) {
    // Pairs compare by position first, and false comes before true: at position 256 a grace note
    // gives {256, false}, which is less than {256, true} of the main note.
    return {chord.Position(), !chord.IsGraceNote()};
}

// A new key takes back what was in force.
int FindStartOfKey(const StaveState& state) {
    // Without a change in this bar the start lies before any position, so no note is left out. Of
    // a key and a transposition that both change in the bar, the later one counts, and notes right
    // at the change are already under it.
    int start = INT_MIN;
    for (const Item* const change : {static_cast<const Item*>(state.GetKeySignature()),
                                     static_cast<const Item*>(state.GetTransposition())})
        if (change && change->GetBar() && change->GetBar()->GetIndex() == state.GetBarIndex())
            start = std::max<int>(start, change->Position());
    return start;
}

} // namespace

ReadAccidentals::ReadAccidentals(const NoteRest& chord, const StaveState& state)
    : chord_(chord), state_(state), beside_{&chord} {
    if (!chord.GetBar() || !state.GetBar()) return;
    const PartSelection& part = state.GetPart();
    const int startOfKey = FindStartOfKey(state);
    bool isPassed = false; // the chord, in the order of its voice
    for (const NoteRest* const other : FindStandingIn(*state.GetBar(), part)) {
        if (other == &chord) isPassed = true;
        if (other == &chord || other->IsRest() || other->Position() < startOfKey ||
            GetPlace(*other) > GetPlace(chord) || other->IsHiddenIn(part))
            continue;
        // Several grace notes of one voice share a place, so only the order of the walk tells
        // which come first. Those met before the chord count as before it, and those after it go
        // into neither list. Chords of other voices at the same place stand beside it.
        const bool isSameVoice =
            other->GetBar() == chord.GetBar() && other->Voices() == chord.Voices();
        if (GetPlace(*other) < GetPlace(chord) || (isSameVoice && !isPassed))
            before_.push_back(other);
        else if (!isSameVoice)
            beside_.push_back(other);
    }
    // FindLast searches this list by halves and needs it sorted. The sort has to be stable, or
    // grace notes of one place would lose their order.
    std::ranges::stable_sort(before_, {}, [](const auto* one) { return GetPlace(*one); });
}

int ReadAccidentals::StepOf(const NoteRest& chord, const Note& note) const {
    return GetShownStep(chord, note, state_);
}

// From the chord on to the start of the bar, beat by beat: mostly the answer is near.
ReadAccidentals::Sign ReadAccidentals::FindLast(int step) const {
    // The key holds if no sign turns up on this step.
    Sign last{state_.KeyAccidental(step)};
    for (auto end = before_.end(); end != before_.begin();) {
        // The range from start to end holds all chords of one place. It has to be read whole
        // before the search may stop, since two voices can disagree there.
        const auto place = GetPlace(**std::prev(end));
        const auto start = std::ranges::lower_bound(before_.begin(), end, place, {},
                                                    [](const auto* one) { return GetPlace(*one); });
        bool isFound = false;
        for (const NoteRest* const chord : std::ranges::subrange(start, end))
            for (const Note& note : chord->Notes()) {
                if (StepOf(*chord, note) != step || !HasSign(*chord, note)) continue;
                const int accidental = note.Chrom2() - state_.NaturalPitchOf(step);
                // The first sign at a place is clear, and a second one keeps it so only if it is
                // the same: 2 and then 0 on one step leave it unclear. Grace notes stand one after
                // another, so there the later sign simply replaces the earlier.
                last.isClear = !isFound || chord->IsGraceNote() ||
                               (last.isClear && last.accidental == accidental);
                last.accidental = accidental;
                isFound = true;
            }
        if (isFound) break;
        end = start;
    }
    return last;
}

ReadAccidentals::Sign ReadAccidentals::FindInForce(const Note& note) const {
    // Previews stand in no bar.
    if (!chord_.GetBar()) return {state_.GetAccidentalInForce(note.Diat())};
    const int step = StepOf(chord_, note);
    const int written = note.Chrom2() - state_.NaturalPitchOf(step);
    const Sign last = FindLast(step);
    // A tie matters only where the page doesn't already say the right accidental. If a raised
    // note, written 2, is tied into a bar whose key gives 0 on that step, the note's own 2 is
    // returned as in force, while an untied note gets the 0.
    const bool isSaid = last.isClear && last.accidental == written;
    return isSaid || !FindStartOfTie(chord_, note, state_.GetPart()) ? last : Sign{written};
}

bool ReadAccidentals::IsContradicted(const NoteRest& chord, const Note& note,
                                     const Chords& around) const {
    const int step = StepOf(chord, note);
    return std::ranges::any_of(around, [&](const NoteRest* beside) {
        // The list of chords before holds many places, so the place is compared first. The chord
        // itself is in the list as well, so two of its own heads on one step with different
        // pitches contradict each other.
        return GetPlace(*beside) == GetPlace(chord) &&
               std::ranges::any_of(beside->Notes(), [&](const Note& other) {
                   return other.Chrom2() != note.Chrom2() && StepOf(*beside, other) == step;
               });
    });
}

// What a tie carries over holds for that note alone.
bool ReadAccidentals::HasSign(const NoteRest& chord, const Note& note) const {
    // A note that no tie leads to counts whatever its style. At the end of a tie it takes a style
    // that shows the sign, or another pitch on the same step at that place.
    const AccidentalStyle style = note.GetAccidentalStyle();
    return style == AccidentalStyle::Shown || style == AccidentalStyle::Bracketed ||
           !FindStartOfTie(chord, note, state_.GetPart()) || IsContradicted(chord, note, before_);
}
