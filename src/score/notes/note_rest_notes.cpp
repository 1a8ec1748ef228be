// The editing of a chord's notes.
#include "score/notes/note_rest.h"

#include "core/logging/exceptions.h"
#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/bit_mask192.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/items/style_mapper.h"
#include "score/music.h"
#include "score/notes/joined_beams.h"
#include "score/staves/stave_base.h"
#include "score/undo/note_list_action.h"
#include "texts/score.h"

#include <algorithm>

namespace {

// The note whose accidental is all that is selected; -1 when it is not so.
int FindOnlyAccidental(const BitMask192& selected, int noteCount) {
    // Accidentals take bits 32 to 63, so bit 34 in a chord of three notes gives 2. A selected
    // notehead gives a negative number, and ties and later parts give 32 or more, which is no
    // index in a chord of at most 32 notes.
    const int note = selected.NextBit(0) - NoteRestPart::Accidentals;
    return selected.HasExactlyOne() && note >= 0 && note < noteCount ? note : -1;
}

// On its own stave, and not on that which its notes visited; but it stays under a beam between
// others that visit it.
void PlaceAsRest(NoteRest& rest, const BarEditContext& context) {
    // The height is reset in any case, but the stave is reconsidered only inside a bar, since the
    // neighbours are looked up there.
    rest.SetDy(0, context);
    const Bar* const bar = rest.GetBar();
    if (rest.CrossStaveType() == 0 || !bar) return;
    const NoteRest* const before = bar->FindNoteRest(rest.Position(), rest.Voices());
    const NoteRest* const next =
        bar->FindNoteRestItem(static_cast<int16_t>(rest.Position() + 1), rest.Voices());
    const auto isThere = [&](const NoteRest* other) {
        return other && other->HasNotes() && other->CrossStaveType() == rest.CrossStaveType();
    };
    // Both neighbours are tested first, so next is not null when its beam is read. The beam has to
    // run through the rest into the next chord, and the rest has to be shorter than a quarter;
    // otherwise it returns to its own stave.
    const bool isUnderBeam = isThere(before) && isThere(next) && JoinsBefore(rest.Beam()) &&
                             JoinsBefore(next->Beam()) && rest.GetDuration() < kQuarterNote;
    if (!isUnderBeam) rest.SetCrossStaveType(0, context);
}

} // namespace

// Answers false and changes nothing unless the selection is exactly the stem or exactly one
// accidental; the stem together with a note is refused, too.
bool NoteRest::SetPartHidden(const BitMask192& selected, bool hidden,
                             const BarEditContext& context) {
    if (selected == BitMask192(NoteRestPart::Stem)) {
        SetHideBeam(hidden, context);
        return true;
    }
    const int index = FindOnlyAccidental(selected, notes_.Count());
    if (index < 0) return false;
    // The change is made on a copy, so that ReplaceNote can still record the list with the old
    // style.
    Note note = notes_[index];
    note.SetAccidentalStyle(hidden ? AccidentalStyle::Hidden : AccidentalStyle::Shown);
    ReplaceNote(index, note, context);
    return true;
}

bool NoteRest::IsPartHiddenIn(const BitMask192& selected, const PartSelection& part) const {
    if (selected == BitMask192(NoteRestPart::Stem)) return hideBeam_;
    const int index = FindOnlyAccidental(selected, notes_.Count());
    // For other selections the answer is that of the whole item; only here does the part matter.
    if (index < 0) return IsHiddenIn(part);
    return notes_[index].GetAccidentalStyle() == AccidentalStyle::Hidden;
}

// Has to run before notes_ changes, because the undo action is made from the chord as it stands.
// The bar is marked for respacing even when nothing is recorded.
void NoteRest::RecordNotes(const BarEditContext& context) {
    context.Changes().AddRespacedBar(context.bar); // accidentals and seconds need room
    if (context.IsRecording())
        context.AddAction(std::make_unique<NoteListAction>(*this, context.bar));
}

int NoteRest::AddNote(const Note& note, const BarEditContext& context) {
    // Index 32 would fall on the first accidental bit of a selection. The test comes before
    // anything is marked or recorded.
    if (notes_.Count() >= kMaxNotes) throw MusicException(ResId(Texts::ChordIsFull));
    context.Changes().AddRedrawStave(context.bar);
    RecordNotes(context);
    // Asked before the insertion, so only the first note clears the height that the rest had.
    if (IsRest()) SetDy(0, context);
    const int index = notes_.Insert(note);
    return index;
}

void NoteRest::RemoveNote(int index, const BarEditContext& context) {
    if (index < 0 || index >= notes_.Count()) return;
    context.Changes().AddRedrawStave(context.bar);
    RecordNotes(context);
    notes_.RemoveAt(index);
    if (IsRest()) PlaceAsRest(*this, context);
}

// The answer can differ from the index passed in: a note on a new step is inserted anew, so
// callers go on with the returned index.
int NoteRest::ReplaceNote(int index, const Note& note, const BarEditContext& context) {
    if (index < 0 || index >= notes_.Count()) return NoteList::kNotFound;
    context.Changes().AddRedrawStave(context.bar);
    RecordNotes(context);
    // Among several notes of its step it keeps its place, too: selections count on it.
    if (note.Diat() == notes_[index].Diat()) {
        notes_[index] = note;
        return index;
    }
    // Removing first keeps a full chord within kMaxNotes during the exchange.
    notes_.RemoveAt(index);
    return notes_.Insert(note);
}

// Sorts, because lists can come in another order, as from SpellChord. An empty list makes a rest
// but leaves its height and stave alone; MakeRest resets these as well.
void NoteRest::SetNoteList(const NoteList& notes, const BarEditContext& context) {
    context.Changes().AddRedrawStave(context.bar);
    RecordNotes(context);
    notes_ = notes;
    notes_.Sort();
}

void NoteRest::MakeRest(const BarEditContext& context) {
    if (IsRest()) return;
    SetNoteList(NoteList(), context);
    PlaceAsRest(*this, context);
}

void NoteRest::SetTie(int index, bool tied, bool slide, const BarEditContext& context) {
    if (index < 0 || index >= notes_.Count()) return;
    const Note& note = notes_[index];
    // The slide counts only for a note that is to be tied. Untying an untied note is no change,
    // whatever the slide says, and records nothing.
    if (note.IsTied() == tied && (!tied || note.IsTiedWithSlide() == slide)) return;
    context.Changes().AddRedrawStave(context.bar);
    RecordNotes(context);
    notes_[index].SetTied(tied, slide);
}

// One undo action covers all the ties, and a chord without ties records none.
void NoteRest::RemoveAllTies(const BarEditContext& context) {
    if (notes_.TiedCount() == 0) return;
    context.Changes().AddRedrawStave(context.bar);
    RecordNotes(context);
    for (Note& note : notes_)
        note.SetTied(false);
}

// Takes no edit context, so nothing is recorded or marked for redrawing here.
void NoteRest::RemapStyles(const StyleMapper& mapper) {
    for (Note& note : notes_)
        note.SetNoteStyle(mapper.MapNotehead(note.NoteStyle()));
}

// One such note is enough; a rest answers false.
bool HasNotesWithoutPitch(const NoteRest& chord, const Music& music) {
    const HouseStyle& house = music.GetHouseStyle();
    return std::ranges::any_of(chord.Notes(), [&](const Note& note) {
        return !house.GetNoteStyle(note.NoteStyle()).Transposable;
    });
}
