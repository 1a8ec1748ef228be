/*
 * Enters chords and single notes into a stave at positions of the score. Missing bars are appended
 * first. What does not fit into one bar is carried on into the next ones with ties, but not past
 * the end of a song. Both ways of entry fit the notes to the stave at each place, let a bar editor
 * write them, and return everything that was made. The functions at the end prepare typed notes:
 * where they begin, how long they may be in a tuplet, and whether the song has room.
 */
#include "score/edits/note_entry.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/songs.h"
#include "score/edits/append_bars.h"
#include "score/edits/song_edits.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/held_chord.h"
#include "score/notes/pitch_spelling.h"
#include "score/notes/tuplet_list.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

#include <algorithm>

NoteEntry::Place NoteEntry::GetBarAtPosition(int32_t position) {
    BarPlace place = music_.PositionToBar(position);
    const int missing = place.bar - music_.GetNumBars();
    // If the bars cannot be appended the place has no bar, and callers have to test for that.
    if (missing > 0 && !AppendBars(music_, missing, music_.GetLengthOfNewBars(), edit_)) return {};
    return {stave_.GetBarAt(place.bar), place.position};
}

void NoteEntry::Fit(NoteList& notes, const Place& place) const {
    const StaveState& state =
        stave_.GetPartStateAtBar(PartSelection(), place.bar->GetIndex(), place.position);
    // On tablature the notes are fitted to the stave whatever spelling was asked for. Otherwise
    // they keep their spelling and are only sorted.
    if (spelling_ == Spelling::ByKey || state.IsOnTablature())
        FitNotes(state, notes);
    else
        notes.Sort();
}

bool NoteEntry::Insert(const NoteRest& model, const Place& place, CreatedList& created) {
    auto piece = std::make_shared<NoteRest>(model);
    piece->StorePosition(place.position);
    const int barIndex = place.bar->GetIndex();
    Fit(piece->BuildNotes(), place);
    // Taken before the move, which leaves the shared pointer empty.
    NoteRest* entered = piece.get();
    BarEditor editor(*place.bar, music_.GetMeter(barIndex), edit_);
    if (!editor.InsertNoteRest(std::move(piece))) return false;
    created.push_back({place.bar, entered});
    return true;
}

// No note reaches into the next one.
static bool EndsSong(const Bar& bar) {
    return BeginsSong(bar.GetStave().GetMusic(), bar.GetIndex() + 1);
}

NoteEntry::CreatedList NoteEntry::InsertNoteRest(const NoteRest& model, int32_t position) {
    CreatedList created;
    const int duration = model.GetDuration();
    Place place = GetBarAtPosition(position);
    const int sounding = place.bar ? place.bar->LengthAt(place.position, model) : 0;
    // Appends the bars that the note will reach. The last position it fills is what counts: 1024
    // long from the start of a bar of 1024, it asks for 1023 and needs no further bar.
    if (sounding > 0) GetBarAtPosition(position + sounding - 1);
    // The whole chord is tried first and split only if the bar does not take it. Without a
    // duration there is nothing to split.
    if (!place.bar || Insert(model, place, created) || duration == 0) return created;

    for (int remaining = duration; remaining > 0;) {
        const int room = place.bar->GetLength() - place.position;
        const int length = std::min(room, remaining);
        // Set before the piece is written, because the marks and the tie depend on whether more
        // follows. 1536 from the middle of a bar of 1024 leaves 1024 after the first piece. At the
        // end of a song the rest is dropped.
        remaining = EndsSong(*place.bar) ? 0 : remaining - length;
        // Written by the beats: not every length is one note value.
        NoteRest piece(model);
        KeepMarksOfPiece(piece, created.empty(), remaining == 0);
        InsertSpan(piece, place, length, remaining > 0, created);
        place = {stave_.GetBarAt(place.bar->GetIndex() + 1), 0};
        if (!place.bar) break;
    }
    return created;
}

void NoteEntry::InsertSpan(const NoteRest& model, const Place& place, int length, bool tieOn,
                           CreatedList& created) {
    const int barIndex = place.bar->GetIndex();
    BarEditor editor(*place.bar, music_.GetMeter(barIndex), edit_);
    NoteRest piece(model);
    piece.StorePosition(place.position);
    Fit(piece.BuildNotes(), place);
    // Whether an earlier piece exists is asked once, before the loop adds the new ones to the
    // list.
    for (NoteRest* entered : editor.InsertSpan(piece, length, tieOn, !created.empty()))
        created.push_back({place.bar, entered});
}

NoteEntry::CreatedList NoteEntry::AddNote(const Note& note, uint8_t voice, int32_t position,
                                          int32_t length) {
    CreatedList created;
    if (length <= 0) return created;
    Place place = GetBarAtPosition(position);
    GetBarAtPosition(position + length - 1);
    while (place.bar && length > 0) {
        const int barIndex = place.bar->GetIndex();
        const int end = std::min<int>(place.position + length, place.bar->GetLength());
        length = EndsSong(*place.bar) ? 0 : length - (end - place.position);
        // Fitted anew in each bar, since the state of the stave can differ there.
        NoteList fitted;
        fitted.Insert(note);
        Fit(fitted, place);
        BarEditor editor(*place.bar, music_.GetMeter(barIndex), edit_);
        for (NoteRest* noteRest :
             editor.AddNoteOverSpan(fitted[0], voice, place.position, end, length > 0))
            created.push_back({place.bar, noteRest});
        place = {stave_.GetBarAt(barIndex + 1), 0};
    }
    return created;
}

int16_t FindEntryPosition(const Bar& bar, int16_t position, uint8_t voice) {
    constexpr int shortestTyped = 16; // a 64th
    const NoteRest* const own = bar.FindNoteRestItem(position, voice);
    const bool isOwn = own && own->Position() == position;
    if (isOwn || position % shortestTyped == 0 || !bar.BuildTupletList(position, voice).IsEmpty())
        return position;
    // Left are positions off the grid inside a tuplet of another voice, and entry goes back to
    // where that tuplet begins. In one from 0 to 256, position 85 gives 0, while 96 is a multiple
    // of 16 and has already been returned.
    for (const Item* const item : bar.Items())
        if (const auto* const tuplet = As<Tuplet>(item);
            tuplet && item->Position() < position && position < tuplet->GetEndPosition())
            return item->Position();
    return position;
}

void FitIntoTuplet(const Bar& bar, int16_t position, NoteRest& noteRest) {
    if (noteRest.IsGraceNote()) return;
    const TupletList tuplets = bar.BuildTupletList(position, noteRest.Voices());
    if (tuplets.IsEmpty()) return;
    // Counted in written lengths: 384 in all and 128 already passed leave 256, so a note of 512 is
    // cut to 256.
    const int room = bar.GetContextNotatedLength(tuplets) - tuplets.ToNotatedOffset(position);
    if (noteRest.GetDuration() > room) noteRest.StoreDuration(room);
}

int32_t FitTypedNote(Music& music, const Bar& bar, int16_t position, NoteRest& noteRest,
                     const EditContext& edit) {
    // The note is cut first, because the room needed in the song is measured by the length it ends
    // up with.
    FitIntoTuplet(bar, position, noteRest);
    const int32_t start = bar.GetStartPosition() + position;
    MakeRoomInSong(music, bar.GetIndex(), start + bar.LengthAt(position, noteRest), edit);
    return start;
}
