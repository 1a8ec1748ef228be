/*
 * Keeps a cloned item with its place and works out where it ends, from the working length, the
 * written value or the tuplet.
 */
#include "transcription/pending_item.h"

#include "score/notes/note_rest.h"
#include "score/signatures/tuplet.h"

PendingItem::PendingItem(const Item& item, int32_t position, int sourceStave, int sourceBar)
    : position(position), sourceStave(sourceStave), sourceBar(sourceBar), item_(item.Clone()) {}

// Cloned again, so that changes to one copy don't reach the other.
PendingItem::OwnItem::OwnItem(const OwnItem& other) : item_(other->Clone()) {}

std::shared_ptr<Item> PendingItem::CopyItem() const {
    return item_->Clone();
}

const NoteRest* PendingItem::GetNoteRest() const {
    return As<NoteRest>(*item_);
}

const Note* PendingItem::GetFirstNote() const {
    const NoteRest* const chord = GetNoteRest();
    return chord && chord->NoteCount() == 1 ? &chord->Notes()[0] : nullptr;
}

int32_t PendingItem::GetEndPosition() const {
    return position + workingLength.value_or(0);
}

int32_t PendingItem::GetEndInMusic() const {
    if (const auto* tuplet = As<Tuplet>(*item_)) return position + tuplet->GetLength();
    const NoteRest* const chord = GetNoteRest();
    // Without a working length the chord's value counts; an item that is no chord then ends where
    // it begins.
    return chord && !workingLength ? position + chord->GetDuration() : GetEndPosition();
}

bool PendingItem::SoundsAt(int32_t place) const {
    const Note* const note = GetFirstNote();
    if (!note) return false;
    const int32_t end = GetEndPosition();
    // Once ended, a note up to 512 sounds at 511, but at 512 only if it is held.
    return !isEnded || place < end || (place == end && note->IsHeld());
}
