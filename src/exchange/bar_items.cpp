/*
 * Builds the bars of a new score from a list of lengths, then puts signs and chords into them,
 * where a chord that meets another at the same place and voices hands its notes over.
 */
#include "exchange/bar_items.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/notes/note_rest.h"

#include <algorithm>
#include <utility>

// Equal ones are made at once.
void MakeBars(Music& music, const std::vector<int>& lengths) {
    if (lengths.empty()) return;
    const EditContext building;
    const int count = static_cast<int>(lengths.size());
    for (auto first = lengths.begin(); first != lengths.end();) {
        const auto end = std::find_if(first, lengths.end(), [&](int length) { return length != *first; });
        // Bars count from 1: lengths 1024, 1024, 768 give two bars at 1, then one at 3.
        music.AddBars(static_cast<int>(first - lengths.begin()) + 1, static_cast<int>(end - first),
                      *first, building);
        first = end;
    }
    music.DeleteBars(count + 1, 1, building); // the one that was there
}

void RemoveItemsOfType(Bar& bar, int type) {
    // Goes through a copy, since deleting changes the bar's own list.
    for (const std::shared_ptr<Item>& item : bar.Items().Copy())
        if (item->TypeId() == type) bar.DeleteItemNoUndo(*item);
}

void PutSign(Bar& bar, std::shared_ptr<Item> sign) {
    if (bar.GetIndex() == 0) RemoveItemsOfType(bar, sign->TypeId());
    bar.AddItem(std::move(sign), true);
}

NoteRest& PutChord(Bar& bar, std::shared_ptr<NoteRest> chord) {
    NoteRest* const other =
        chord->IsGraceNote() ? nullptr : bar.FindNoteRestAt(chord->Position(), chord->Voices());
    // What was found may be a grace note or have begun elsewhere; the chord then stands on its
    // own.
    if (!other || other->IsGraceNote() || other->Position() != chord->Position())
        return static_cast<NoteRest&>(*bar.AddItem(std::move(chord)));
    NoteList& notes = other->BuildNotes();
    // Notes that are there already, or would exceed kMaxNotes, are dropped.
    for (Note& note : chord->BuildNotes())
        if (notes.Count() < NoteRest::kMaxNotes && notes.Find(note) == NoteList::kNotFound)
            notes.Insert(std::move(note));
    return *other;
}
