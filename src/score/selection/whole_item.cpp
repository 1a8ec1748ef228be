/*
 * Works out which parts of an item to mark when all of it is meant, and steps back from a selected
 * note to the first piece typed with it.
 */
#include "score/selection/whole_item.h"

#include "score/lines/line.h"
#include "score/lyrics/lyric_item.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/selection/selection.h"

#include <algorithm>

BitMask192 GetWholeItem(const Item& item) {
    if (item.TypeId() == TypeCode::LyricItem) return BitMask192(LyricItem::kTextPart);
    if (item.IsLine()) return BitMask192(Line::WholeHandle);
    const auto* const chord = As<NoteRest>(item);
    BitMask192 whole(0);
    for (int i = 1; chord && i < chord->NoteCount(); ++i)
        whole.Set(NoteRestPart::Notes + i);
    return whole;
}

NoteRest* GetStartOfNote(const Selection& entry) {
    auto* const selected = As<NoteRest>(entry.GetItem());
    if (!selected || entry.GetTypedPieces() <= 1) return selected;
    const std::vector<NoteRest*> pieces = FindPieces(*selected);
    const auto last = std::ranges::find(pieces, selected);
    // Goes back no further than the first piece: with three typed pieces and index 1 selected,
    // min(2, 1) leads to index 0.
    return *(last - std::min<std::ptrdiff_t>(entry.GetTypedPieces() - 1, last - pieces.begin()));
}
