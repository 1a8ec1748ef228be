/*
 * Finds the chords that show at one place of a stave and engraves them side by side, with the
 * stems that their beams give them. PlaceBeat engraves each chord by itself, then has TurnAsInBar
 * lay out the whole beam around those whose stem a beam may turn. The columns come last, because
 * the side on which heads stand depends on the final stem directions.
 */
#include "score/engraving/placed_beat.h"

#include "score/bars/bar.h"
#include "score/engraving/beam_grouping.h"
#include "score/engraving/chord_columns.h"
#include "score/engraving/chord_surroundings.h"
#include "score/engraving/engraved_chord.h"
#include "score/engraving/engraving_styles.h"
#include "score/engraving/stem_length.h"
#include "score/housestyle/note_style.h"
#include "score/notes/joined_beams.h"
#include "score/notes/note_rest.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"

#include <algorithm>

std::vector<const NoteRest*> FindChordsOfBeat(const NoteRest& noteRest, const PartSelection& part) {
    const Bar* const bar = noteRest.GetBar();
    if (!bar || noteRest.IsRest() || noteRest.IsGraceNote() || noteRest.IsHiddenIn(part))
        return {&noteRest};
    // The stave that shows the notes can be another than their own, so the bar of the same index
    // is taken there. Guests and the notes that live on that stave come out in one list.
    const Bar& there = *FindShowingStave(noteRest, part).GetBarAt(bar->GetIndex());
    std::vector<const NoteRest*> beat = FindStandingAt(there, noteRest.Position(), part);
    std::erase_if(beat, [&](const NoteRest* other) {
        return other->IsRest() || other->IsGraceNote() || other->IsHiddenIn(part);
    });
    return beat;
}

// What can stand under one beam with a chord.
static std::vector<const NoteRest*> FindAroundBeam(const NoteRest& chord, const Bar& bar) {
    // One pass over the bar: each note that starts a beam clears what was found before it, until
    // the chord is reached, and the next start then ends the search. With beams A B and C D,
    // looking for D, C throws out A and B, and the start after D breaks off, which leaves C and D.
    std::vector<const NoteRest*> found;
    const NoteRest* before = nullptr;
    bool isReached = false;
    for (const Item* const item : bar.Items()) {
        const auto* const noteRest = As<NoteRest>(*item);
        if (!noteRest || noteRest->Voices() != chord.Voices()) continue;
        // The second note of a double tremolo stays with the first, whatever its own beam says.
        // For a grace note each main note is a boundary, so its run is the main note before it and
        // the grace notes up to the next one.
        const bool isInTremolo = before && before->DoubleTremolos() > 0;
        const bool isFirst =
            !noteRest->IsGraceNote() &&
            (chord.IsGraceNote() || (!isInTremolo && !JoinsBefore(noteRest->Beam())));
        if (isFirst && isReached) break;
        if (isFirst) found.clear();
        found.push_back(noteRest);
        if (!noteRest->IsGraceNote()) before = noteRest;
        isReached = isReached || noteRest == &chord;
    }
    return found;
}

void TurnAsInBar(ChordLayout& chord, const Bar* bar, const StaveState& state,
                 const EngravingStyles& styles) {
    if (!bar) return;
    const PartSelection& part = styles.GetPart();
    const Stave* const host = FindHost(*chord.noteRest, part);
    SurroundingsFinder surroundings(part);
    std::vector<EngravedChord> chords;
    for (const NoteRest* const noteRest : FindAroundBeam(*chord.noteRest, *bar)) {
        EngravedChord& one = chords.emplace_back();
        // The whole run is laid out afresh, since the direction of one stem depends on all chords
        // under the beam.
        const ChordSurroundings around = surroundings.Find(*noteRest, *bar);
        one.bar = bar;
        one.isHidden = noteRest->IsHiddenIn(part);
        const Stave* const there = FindHost(*noteRest, part);
        // The caller's state holds for the stave where the chord stands. Notes shown on another
        // stave, or in a bar where the state changes on the way, have to be read with the state of
        // their own place.
        const bool isReadAlike = there == host && !bar->ChangesDrawState(); // no clef in between
        one.layout = isReadAlike ? LayOutChord(*noteRest, state, styles, around)
                                 : LayOutChord(*noteRest, GetStateWhereShown(*noteRest, part),
                                               styles, around);
        one.hasStem = noteRest->HasNotes() && one.layout.style->HasStem;
        if (there) one.shift = IsAbove(*there, static_cast<const Stave&>(bar->GetStave())) ? 1 : -1;
    }
    const bool overRests = styles.Rules().GetAllowBeamsAfterRests();
    // The groups point into the vector and ChooseDirection changes the layouts through them. They
    // can be built only when no more chords are added, as growth would move the elements.
    for (const BeamGroup& group :
         FindBeamGroups(chords, overRests ? BeamsOverRests::GoOn : BeamsOverRests::End))
        ChooseDirection(group);
    // Only the layout of the chord that was asked for goes back, found by the identity of its
    // note. If the bar doesn't hold that note, the layout stays as it was.
    const auto same = std::ranges::find(chords, chord.noteRest,
                                        [](const EngravedChord& one) { return &one.Item(); });
    if (same != chords.end()) chord = same->layout;
}

// Beams turn stems where notes visit the neighbour stave: those that lead there, and those over
// notes of which only some meet visitors.
static bool MayBeamTurn(const NoteRest& noteRest, std::span<const NoteRest* const> beat) {
    const Bar* const bar = noteRest.GetBar();
    // This test spares most beats the layout of a whole beam. Without a flag there is no beam to
    // turn the stem. Otherwise it takes a chord from another bar in the same beat, or a note of
    // the same voice in this bar that is shown on a different stave.
    if (!bar || CountFlags(noteRest) == 0) return false;
    const auto isOfOtherStave = [&](const NoteRest* other) { return other->GetBar() != bar; };
    return std::ranges::any_of(beat, isOfOtherStave) ||
           std::ranges::any_of(bar->Items(), [&](const Item* item) {
               const auto* const other = As<NoteRest>(*item);
               return other && other->Voices() == noteRest.Voices() &&
                      other->CrossStaveType() != noteRest.CrossStaveType();
           });
}

std::vector<EngravedChord> PlaceBeat(std::span<const NoteRest* const> chords,
                                     const StaveState& state, const EngravingStyles& styles) {
    SurroundingsFinder surroundings(styles.GetPart());
    std::vector<EngravedChord> placed;
    for (const NoteRest* const chord : chords)
        placed.push_back(
            EngraveChord(*chord, state, styles, surroundings.Find(*chord, *chord->GetBar())));
    for (EngravedChord& chord : placed)
        if (MayBeamTurn(chord.Item(), chords)) TurnAsInBar(chord.layout, chord.bar, state, styles);
    // Pointers are taken only after the vector is full, for the same reason as with the groups
    // above.
    std::vector<EngravedChord*> column;
    for (EngravedChord& chord : placed)
        column.push_back(&chord);
    PlaceColumns(column, styles);
    return placed;
}
