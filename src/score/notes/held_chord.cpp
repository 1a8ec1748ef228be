#include "score/notes/held_chord.h"

#include "score/bars/bar.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_base.h"

#include <algorithm>

static bool HasPitch(const NoteRest& chord, int pitch) {
    return std::ranges::any_of(chord.Notes(),
                               [&](const Note& note) { return note.Chrom2() == pitch; });
}

bool IsHeldChord(const NoteRest& chord) {
    if (!chord.HasNotes() || !chord.GetBar()) return false;
    int bar = chord.GetBar()->GetIndex();
    const NoteRest* const before =
        chord.GetBar()->GetStave().FindPrevNoteRest(&chord, chord.Voices(), true, bar);
    return before && IsHeldFrom(*before, chord);
}

bool IsHeldFrom(const NoteRest& before, const NoteRest& chord) {
    const auto isHeld = [&](const Note& note) {
        return std::ranges::any_of(before.Notes(), [&](const Note& other) {
            return other.IsTied() && !other.IsTiedWithSlide() && other.Chrom2() == note.Chrom2();
        });
    };
    return chord.HasNotes() && std::ranges::all_of(chord.Notes(), isHeld);
}

// Null before the first bar, and for a bar that isn't in its stave yet.
static Bar* GetBarBefore(const Bar& bar) {
    const StaveBase& stave = bar.GetStave();
    const int index = bar.GetIndex();
    const bool isInStave = index < stave.GetNumBarEntries() && stave.GetBarAt(index) == &bar;
    return isInStave && index > 1 ? stave.GetBarAt(index - 1) : nullptr;
}

TiesInto::TiesInto(Bar& bar, int position, uint8_t voice)
    : bar_(bar), position_(static_cast<int16_t>(std::max(position, 0))), voice_(voice),
      barBefore_(position_ > 0 ? &bar : GetBarBefore(bar)) {
    const NoteRest* const chord = bar.FindNoteRestAt(position_, voice);
    if (!chord || chord->IsGraceNote() || !barBefore_) return;
    before_ = barBefore_->FindNoteRest(position_ > 0 ? position_ : kPastBarEnd, voice);
    if (!before_) return;
    for (const Note& note : before_->Notes())
        if (note.IsTied() && !note.IsTiedWithSlide() && HasPitch(*chord, note.Chrom2()))
            pitches_.push_back(note.Chrom2());
}

void TiesInto::EndLoose(const EditContext& edit) const {
    if (pitches_.empty()) return;
    const NoteRest* const chord = bar_.FindNoteRestAt(position_, voice_);
    for (int i = 0; i < before_->NoteCount(); ++i) {
        const int pitch = before_->Notes()[i].Chrom2();
        const bool isGone = !chord || chord->IsGraceNote() || !HasPitch(*chord, pitch);
        if (isGone && std::ranges::find(pitches_, pitch) != pitches_.end())
            before_->SetTie(i, false, false, barBefore_->Context(edit));
    }
}
