/*
 * Gathers what is known of a chord or rest before it is placed among others: its layout, stave,
 * sizes, accidentals and whether it has a stem. The lookups below serve the later steps, where two
 * voices may share a stem and chords are searched by place.
 */
#include "score/engraving/engraved_chord.h"

#include "score/bars/bar.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note_rest.h"
#include "score/painting/drawing_context.h"
#include "score/staves/stave_state.h"

#include <algorithm>

EngravedChord EngraveChord(const NoteRest& noteRest, const StaveState& state,
                           const EngravingStyles& styles, const ChordSurroundings& around) {
    EngravedChord chord;
    chord.layout = LayOutChord(noteRest, state, styles, around);
    // A chord that is in no bar borrows that of the state.
    chord.bar = noteRest.GetBar() ? noteRest.GetBar() : state.GetBar();
    chord.stave = state.GetStave();
    chord.staveType = state.GetStaveType();
    chord.isHidden = noteRest.IsHiddenIn(styles.GetPart());
    chord.size = static_cast<uint8_t>(noteRest.GetSizeFlags(styles.GetPart()));
    chord.staveSize = chord.homeSize = state.IsSmall() ? SmallStaveSize : 0;
    // Rests must leave here: their layout has no style, and the stem test below reads it.
    if (noteRest.IsRest()) return chord;
    if (!chord.layout.hasFrets) CollectAccidentals(noteRest, state, styles, chord.accidentals);
    const bool showsStems = !chord.staveType || chord.staveType->ShowRhythms;
    chord.hasStem =
        showsStems && chord.layout.style->HasStem && chord.layout.headSlot < NoteStyle::Semibreve;
    chord.hasSlash = chord.hasStem && noteRest.SlashThroughStem();
    return chord;
}

bool EngravedChord::IsVisitor() const {
    return bar && stave != &bar->GetStave();
}

int EngravedChord::GetStemSidePosition() const {
    const int own = layout.StemSideHead().position;
    // With a shared stem the outer head of both counts: stems up, 3 and 5 give 5.
    if (!stemSharer) return own;
    const int other = stemSharer->layout.StemSideHead().position;
    return layout.IsStemUp() ? std::max(own, other) : std::min(own, other);
}

std::pair<int, int> GetPlace(const EngravedChord* chord) {
    return {chord->bar->GetIndex(), chord->Item().Position()};
}

std::span<EngravedChord* const> FindBeat(const StandingChords& standing,
                                         const EngravedChord& chord) {
    // A binary search, so the list must already be sorted by GetPlace.
    const auto beat = std::ranges::equal_range(standing, GetPlace(&chord), {}, GetPlace);
    return {beat.begin(), beat.end()};
}
