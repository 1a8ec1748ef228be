/*
 * Finds items in a bar by position, type and voice, and decides from them whether the bar is empty
 * or keeps its stave visible. The searches rely on items_ being ordered by position, which lets
 * them start at an index and stop early. Voices are tested in two ways: sharing one is enough in
 * Matches, while the note searches at a given position want the note's voices wholly inside the
 * given ones. Emptiness and visibility are judged for one view through IsContentOf, so parts can
 * get different answers.
 */
#include "score/bars/bar.h"

#include "score/engraving/shown_rhythm.h"
#include "score/instruments/other_hand.h"
#include "score/items/item.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <cstdlib>

namespace {

bool IsRhythmItem(const Item& item) {
    return item.IsRhythmic() && !IsGraceNote(item);
}

bool Matches(const Item& item, int type, Bar::Filter filter, uint8_t voices) {
    return (type == Bar::kAnyType || item.TypeId() == type) &&
           (filter == Bar::Filter::All || IsRhythmItem(item)) && item.SharesVoice(voices);
}

} // namespace

Item* Bar::FindItem(int type, int16_t from, int16_t to) const {
    for (int i = items_.FindFirstAtOrAfter(from); i < items_.Count(); ++i) {
        Item* item = items_.At(i);
        // Both ends of the range count, so an item at `to` is still found.
        if (item->Position() > to) return nullptr;
        if (item->TypeId() == type) return item;
    }
    return nullptr;
}

Item* Bar::FindNextItem(int16_t position, int type, Filter filter, uint8_t voices,
                        const Item* after) const {
    // With `after` given the position plays no part: the search goes on behind that item, which
    // lets a caller step through several items at one position.
    int i = after ? items_.IndexOf(after) + 1 : items_.FindFirstAtOrAfter(position);
    for (; i < items_.Count(); ++i)
        if (Matches(*items_.At(i), type, filter, voices)) return items_.At(i);
    return nullptr;
}

Item* Bar::FindPrevItem(int16_t position, int type, Filter filter, uint8_t voices,
                        const Item* before) const {
    // The loop steps back before it looks, so items at the position itself, or `before`, are left
    // out. In an empty bar i goes from 0 to -1 and nothing is found.
    int i = before ? items_.IndexOf(before) : items_.FindFirstAtOrAfter(position);
    while (--i >= 0)
        if (Matches(*items_.At(i), type, filter, voices)) return items_.At(i);
    return nullptr;
}

// Begins at the position and goes forward, passing over grace notes.
NoteRest* Bar::FindNoteRestItem(int16_t position, uint8_t voices) const {
    return As<NoteRest>(FindNextItem(position, TypeCode::NoteRest, Filter::RhythmOnly, voices));
}

// Looks strictly before the position, where FindNoteRestItem looks from it onwards.
NoteRest* Bar::FindNoteRest(int16_t position, uint8_t voices) const {
    return As<NoteRest>(FindPrevItem(position, TypeCode::NoteRest, Filter::RhythmOnly, voices));
}

// A grace note only where it stands alone.
NoteRest* Bar::FindNoteRestAt(int16_t position, uint8_t voices) const {
    NoteRest* graceNote = nullptr;
    for (int i = items_.FindFirstAtOrAfter(position); i < items_.Count(); ++i) {
        NoteRest* noteRest = As<NoteRest>(items_.At(i));
        if (items_.At(i)->Position() > position) break;
        // With voices 1, a note in voices 3 leaves bit 2 and is passed over.
        if (!noteRest || (noteRest->Voices() & ~voices) != 0) continue;
        if (!noteRest->IsGraceNote()) return noteRest;
        // The first grace note is only kept in reserve, since a full note may follow at the same
        // position.
        if (!graceNote) graceNote = noteRest;
    }
    return graceNote;
}

Item* Bar::FindNoteRestCovering(int16_t position, uint8_t voices) const {
    NoteRest* sounding = nullptr;
    Item* barRest = nullptr;
    for (Item* item : items_) {
        NoteRest* noteRest = As<NoteRest>(item);
        if (noteRest && (item->Voices() & ~voices) == 0 && item->Position() <= position) {
            // Later notes overwrite earlier ones, so the last one that begins at or before the
            // position remains.
            if (!noteRest->IsGraceNote()) sounding = noteRest;
        } else if (item->TypeId() == TypeCode::BarRest && item->SharesVoice(voices)) {
            barRest = item;
        } else if (item->Position() > position) {
            break;
        }
    }
    // The bar rest is the answer only if no full note has begun by then. Once one has, a gap
    // behind it gives null.
    if (!sounding) return barRest;
    // Inside a tuplet the written duration is not the time taken in the bar, so the end is worked
    // out through the tuplets.
    const TupletList tuplets = BuildTupletList(sounding->Position(), voices);
    const int end = tuplets.PositionPlusDuration(sounding->Position(), sounding->GetDuration());
    // A note is found at its own start whatever its length. Outside a tuplet, one at 256 that
    // lasts 256 covers 511 but not 512.
    return sounding->Position() == position || position < end ? sounding : nullptr;
}

// What is hidden here and shown in other views does not count, as a cue in the score.
static bool IsContentOf(const EditContext& view, const Item& item) {
    return item.CountsAsContent(view) && !IsOnlyElsewhere(item, view);
}

// An ordinary bar rest follows the bar's visibility, so it leaves the bar empty even where it
// keeps the stave shown. A sign for repeated bars does not follow it and can count.
bool Bar::IsEmpty(const EditContext& edit) const {
    return std::none_of(items_.begin(), items_.end(), [&](const Item* item) {
        return IsContentOf(edit, *item) && !item->FollowsBarVisibility();
    });
}

// Unlike in IsEmpty, an ordinary bar rest that is set to make the stave visible counts here.
bool Bar::MakesStaveVisible(const PartSelection& part) const {
    if (makesStaveVisible_.Get(part)) return true;
    const EditContext view(part, nullptr);
    const auto hasContent = [&](const Bar& bar) {
        return std::ranges::any_of(bar.items_,
                                   [&](const Item* item) { return IsContentOf(view, *item); });
    };
    if (hasContent(*this)) return true;
    // The cast to Stave below relies on system staves having left here.
    if (stave_->IsSystemStave()) return false;
    const auto isSeen = [&](const NoteRest* visitor) { return IsContentOf(view, *visitor); };
    if (std::ranges::any_of(FindVisitors(*this, part), isSeen)) return true;
    // Hands that were hidden together come back together.
    const Stave* const otherHand = FindOtherHand(static_cast<const Stave&>(*stave_));
    const Bar* const beside = otherHand ? otherHand->GetBarAt(GetIndex()) : nullptr;
    // The other hand helps only by its own items, and not where its own setting is on. Asking its
    // MakesStaveVisible instead could send the two hands round in a circle.
    return beside && !beside->makesStaveVisible_.Get(part) && hasContent(*beside);
}

bool Bar::HasStaveTypeChange() const {
    return std::any_of(items_.begin(), items_.end(), [](const Item* item) {
        return item->TypeId() == TypeCode::StaveTypeChange;
    });
}
