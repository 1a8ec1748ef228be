/*
 * Answers where items stand in one bar: at, before, after or across a position. Lookups by
 * position start at the first index at or after it and walk from there, which works only while the
 * items are sorted. Voices are bit masks, and the searches differ in whether an item must share a
 * bit with the mask, have no bits outside it or equal it. Nothing here changes the bar.
 */
#include "score/bar.h"

#include "score/item.h"
#include "score/note_rest.h"
#include "score/tuplet_list.h"

#include <algorithm>
#include <cstdlib>

namespace {

bool IsRhythmItem(const Item& item) {
    return item.TypeId() == TypeCode::BarRest ||
           (item.TypeId() == TypeCode::NoteRest &&
            !static_cast<const NoteRest&>(item).IsGraceNote());
}

bool Matches(const Item& item, int type, Bar::Filter filter, uint8_t voices) {
    return (type == Bar::kAnyType || item.TypeId() == type) &&
           (filter == Bar::Filter::All || IsRhythmItem(item)) && item.SharesVoice(voices);
}

NoteRest* AsNoteRest(Item* item) {
    return item && item->TypeId() == TypeCode::NoteRest ? static_cast<NoteRest*>(item) : nullptr;
}

} // namespace

Item* Bar::FindItem(int type, int16_t from, int16_t to) const {
    for (int i = items_.FindFirstAtOrAfter(from); i < items_.Count(); ++i) {
        Item* item = items_.At(i);
        if (item->Position() > to) return nullptr;
        if (item->TypeId() == type) return item;
    }
    return nullptr;
}

Item* Bar::FindNextItem(int16_t position, int type, Filter filter, uint8_t voices,
                        const Item* after) const {
    // With after given, position is ignored and the walk goes on right behind that item, so
    // repeated calls can step through items sharing a position.
    int i = after ? items_.IndexOf(after) + 1 : items_.FindFirstAtOrAfter(position);
    for (; i < items_.Count(); ++i)
        if (Matches(*items_.At(i), type, filter, voices)) return items_.At(i);
    return nullptr;
}

Item* Bar::FindPrevItem(int16_t position, int type, Filter filter, uint8_t voices,
                        const Item* before) const {
    int i = before ? items_.IndexOf(before) : items_.FindFirstAtOrAfter(position);
    // Decrementing first skips the start index, so an item standing at position, or before itself,
    // is left out.
    while (--i >= 0)
        if (Matches(*items_.At(i), type, filter, voices)) return items_.At(i);
    return nullptr;
}

NoteRest* Bar::FindNoteRestItem(int16_t position, uint8_t voices) const {
    return AsNoteRest(FindNextItem(position, TypeCode::NoteRest, Filter::RhythmOnly, voices));
}

NoteRest* Bar::FindNoteRest(int16_t position, uint8_t voices) const {
    return AsNoteRest(FindPrevItem(position, TypeCode::NoteRest, Filter::RhythmOnly, voices));
}

NoteRest* Bar::FindNoteRestAt(int16_t position, uint8_t voices) const {
    for (int i = items_.FindFirstAtOrAfter(position); i < items_.Count(); ++i) {
        NoteRest* noteRest = AsNoteRest(items_.At(i));
        if (items_.At(i)->Position() > position) return nullptr;
        // No voice may lie outside the mask: with mask 3, voices 1 pass and voices 5 fail, since 5
        // & ~3 leaves 4.
        if (noteRest && (noteRest->Voices() & ~voices) == 0) return noteRest;
    }
    return nullptr;
}

// Walks from the start of the bar, because a long note may have begun well before position, and
// keeps the latest note-rest. Once one is found it decides alone: if it has already ended, the
// result is null even beside a bar rest.
Item* Bar::FindNoteRestCovering(int16_t position, uint8_t voices) const {
    NoteRest* sounding = nullptr;
    Item* barRest = nullptr;
    for (Item* item : items_) {
        NoteRest* noteRest = AsNoteRest(item);
        if (noteRest && (item->Voices() & ~voices) == 0 && item->Position() <= position) {
            if (!noteRest->IsGraceNote()) sounding = noteRest;
        } else if (item->TypeId() == TypeCode::BarRest && item->SharesVoice(voices)) {
            barRest = item;
        } else if (item->Position() > position) {
            break;
        }
    }
    if (!sounding) return barRest;
    const TupletList tuplets = BuildTupletList(sounding->Position(), voices);
    const int end = tuplets.PositionPlusDuration(sounding->Position(), sounding->GetDuration());
    // The end is exclusive: a note from 256 to 512 covers 511 but not 512. Its own start counts
    // whatever its length.
    return sounding->Position() == position || position < end ? sounding : nullptr;
}

Item* Bar::FindItemAtPosition(int16_t position, int index) const {
    Item* item = items_.At(items_.FindFirstAtOrAfter(position) + index);
    return item && item->Position() == position ? item : nullptr;
}

int Bar::CountItemsAt(int16_t position) const {
    return static_cast<int>(std::count_if(items_.begin(), items_.end(), [&](const Item* item) {
        return item->Position() == position;
    }));
}

bool Bar::NextItemPosition(int16_t& position) const {
    // One past the current position jumps over all items that share it; when nothing follows,
    // position stays as it was.
    const Item* next = items_.At(items_.FindFirstAtOrAfter(static_cast<int16_t>(position + 1)));
    if (!next) return false;
    position = next->Position();
    return true;
}

NoteRest* Bar::FindGraceNoteAt(int16_t position, int graceIndex, uint8_t voices) const {
    std::vector<NoteRest*> candidates;
    int graceNotes = 0;
    for (int i = items_.FindFirstAtOrAfter(position); i < items_.Count(); ++i) {
        NoteRest* noteRest = AsNoteRest(items_.At(i));
        if (items_.At(i)->Position() != position) break;
        if (!noteRest || noteRest->Voices() != voices) continue;
        candidates.push_back(noteRest);
        graceNotes += noteRest->IsGraceNote();
    }
    // Counts back from the main note, which stands behind its grace notes: with two of them, index
    // 0 gives candidate 2, the note, index 1 the second grace note and index 2 the first.
    const size_t wanted = std::max(graceNotes - graceIndex, 0);
    return wanted < candidates.size() ? candidates[wanted] : nullptr;
}

int Bar::GetGraceIndex(const NoteRest& noteRest) const {
    if (!noteRest.IsGraceNote()) return 0;
    int index = 0;
    bool met = false;
    for (int i = items_.FindFirstAtOrAfter(noteRest.Position()); i < items_.Count(); ++i) {
        const NoteRest* other = AsNoteRest(items_.At(i));
        if (items_.At(i)->Position() != noteRest.Position()) break;
        if (!other || other->Voices() != noteRest.Voices()) continue;
        // Counting starts at the note itself, so of two grace notes the first gets 2 and the
        // second 1, as FindGraceNoteAt expects.
        met = met || other == &noteRest;
        index += met && other->IsGraceNote();
    }
    return index;
}

NoteRest* Bar::NearestNoteAt(int16_t position) const {
    if (position == kBarStart) position = 0;
    if (position == kBarEnd) position = static_cast<int16_t>(GetLength());
    NoteRest* nearest = nullptr;
    for (Item* item : items_) {
        NoteRest* noteRest = AsNoteRest(item);
        if (!noteRest || noteRest->IsGraceNote()) continue;
        // With <= a tie goes to the later item: for position 256, a note at 512 wins over one at
        // 0.
        if (!nearest ||
            std::abs(noteRest->Position() - position) <= std::abs(nearest->Position() - position))
            nearest = noteRest;
    }
    return nearest;
}

bool Bar::IsSingleVoice() const {
    return std::none_of(items_.begin(), items_.end(),
                        [](const Item* item) { return item->IsRhythmic() && item->Voices() != 1; });
}

bool Bar::IsEmpty(const EditContext& edit) const {
    return std::none_of(items_.begin(), items_.end(), [&](const Item* item) {
        return item->CountsAsContent(edit) && !item->FollowsBarVisibility();
    });
}

bool Bar::HasStaveTypeChange() const {
    return std::any_of(items_.begin(), items_.end(), [](const Item* item) {
        return item->TypeId() == TypeCode::StaveTypeChange;
    });
}

ItemAddress Bar::GetItemAddress(const Item& item) const {
    const int32_t key = item.SortKey();
    // Items of equal key are told apart by their distance from the first of them: at indices 4, 5
    // and 6, the item at 5 gets occurrence 1.
    return {key, items_.IndexOf(&item) - items_.FindPlaceBefore(key)};
}

Item* Bar::FindItemByAddress(const ItemAddress& address) const {
    Item* item = items_.At(items_.FindPlaceBefore(address.sortKey) + address.occurrence);
    // An occurrence beyond the last item of this key lands on another key and is refused.
    return item && item->SortKey() == address.sortKey ? item : nullptr;
}
