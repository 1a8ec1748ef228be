/*
 * Finds the tuplets that are open at a place in a bar by replaying its items in order into a
 * TupletList, and takes ends and lengths from that. Nothing is kept between calls, so each
 * question walks the items again. The walk by position stops at the first item behind it and so
 * needs the items sorted.
 */
#include "score/bars/bar.h"

#include "score/items/item.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"

#include <algorithm>

TupletList Bar::BuildTupletList(int16_t position, uint8_t voices) const {
    TupletList tuplets;
    if (tupletCount_ == 0) return tuplets;
    for (const Item* item : items_) {
        if (item->Position() > position) break;
        item->ApplyToTuplets(tuplets, voices);
    }
    tuplets.DropAllEnded(position);
    return tuplets;
}

// Stops at the item itself and not at its position, so a tuplet at the same place but later in the
// list does not count.
TupletList Bar::BuildTupletListBefore(const Item& item, uint8_t voices) const {
    TupletList tuplets;
    if (tupletCount_ == 0) return tuplets;
    for (const Item* earlier : items_) {
        if (earlier == &item) break;
        earlier->ApplyToTuplets(tuplets, voices);
    }
    tuplets.DropEnded(item.Position());
    return tuplets;
}

int Bar::GetContextEnd(const TupletList& tuplets) const {
    return tuplets.IsEmpty() ? GetLength() : tuplets.Innermost().end;
}

int Bar::GetContextNotatedLength(const TupletList& tuplets) const {
    return tuplets.IsEmpty() ? GetLength() : tuplets.Innermost().NotatedLength();
}

int Bar::GetNoteRestEnd(const NoteRest& noteRest) const {
    return BuildTupletList(noteRest.Position(), noteRest.Voices())
        .PositionPlusDuration(noteRest.Position(), noteRest.GetDuration());
}

int Bar::LengthAt(int16_t position, const NoteRest& noteRest) const {
    const TupletList tuplets = BuildTupletList(position, noteRest.Voices());
    // End minus start, so that rounding agrees with GetNoteRestEnd.
    return tuplets.PositionPlusDuration(position, noteRest.GetDuration()) - position;
}

bool Bar::IsInsideTuplet(const NoteRest& noteRest) const {
    const TupletList tuplets = BuildTupletList(noteRest.Position(), noteRest.Voices());
    return !tuplets.IsEmpty() && noteRest.Position() >= tuplets.Outermost().position &&
           noteRest.Position() < tuplets.Outermost().end - 1;
}

bool Bar::IsInsideTupletInVoices(int16_t position, uint8_t voices) const {
    // Each voice gets its own list, as tuplets of different voices would otherwise nest in one. A
    // mask of 5 tests 1 and 4.
    for (uint8_t voice = 1; voice <= kAllVoices; voice <<= 1) {
        if (!(voices & voice)) continue;
        const TupletList tuplets = BuildTupletList(position, voice);
        if (!tuplets.IsEmpty() && position >= tuplets.Outermost().position &&
            position < tuplets.Outermost().end - 1)
            return true;
    }
    return false;
}
