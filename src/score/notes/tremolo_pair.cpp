/*
 * Tells whether a chord begins or ends a tremolo between two chords. FindSecond looks forward for
 * the partner of a chord, and FindTremoloEnd uses it to walk backwards through chords that could
 * each pair with the next.
 */
#include "score/notes/tremolo_pair.h"

#include "score/bars/bar.h"
#include "score/notes/note_rest.h"

static const NoteRest* FindSecond(const NoteRest& first, const Bar& bar,
                                  const PartSelection& part) {
    if (first.DoubleTremolos() == 0 || first.IsRest()) return nullptr;
    // Starts one position later, so that the chord does not find itself.
    const NoteRest* const next =
        bar.FindNoteRestItem(static_cast<int16_t>(first.Position() + 1), first.Voices());
    const bool isPair =
        next && next->HasNotes() && next->IsHiddenIn(part) == first.IsHiddenIn(part);
    return isPair ? next : nullptr;
}

TremoloEnd FindTremoloEnd(const NoteRest& noteRest, const Bar& bar, const PartSelection& part) {
    if (noteRest.IsGraceNote() || noteRest.IsRest()) return TremoloEnd::None;
    // What ends a tremolo begins none.
    bool isSecond = false;
    // Pairs are counted from the start of the chain, and each step back swaps the answer. With
    // strokes on A and B in A, B, C, B is second to A; C takes two steps back and so is no second.
    for (const NoteRest* at = &noteRest;; isSecond = !isSecond) {
        const NoteRest* const before = bar.FindNoteRest(at->Position(), at->Voices());
        if (!before || FindSecond(*before, bar, part) != at) break;
        at = before;
    }
    if (isSecond) return TremoloEnd::Second;
    return FindSecond(noteRest, bar, part) ? TremoloEnd::First : TremoloEnd::None;
}
