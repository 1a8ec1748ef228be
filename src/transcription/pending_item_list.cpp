/*
 * Keeps items in order together with running figures about them: pitches, durations, start and
 * end. Append and both inserts go through Account, so the figures grow with the list, and Merge
 * gets them for the joined list by appending one item after the other. InsertSorted and Merge
 * share one order, by position and type, and need lists that are already in it.
 */
#include "transcription/pending_item_list.h"

#include "score/bars/bar.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <tuple>

namespace {

auto KeyOf(const PendingItem& item) {
    return std::tuple(item.position, item.GetItem().TypeId());
}

bool IsTuplet(const PendingItem& item) {
    return item.GetItem().TypeId() == TypeCode::Tuplet;
}

bool SoundsLike(const NoteRest& a, const NoteRest& b) {
    // Rests are alike if their durations are, as neither has notes; pitches are compared in the
    // order of the notes.
    return a.GetDuration() == b.GetDuration() &&
           std::equal(a.Notes().begin(), a.Notes().end(), b.Notes().begin(), b.Notes().end(),
                      [](const Note& x, const Note& y) { return x.Chrom2() == y.Chrom2(); });
}

} // namespace

void PendingItemList::Account(const PendingItem& item) {
    // Rests can move the start and the end, but leave pitches, durations, voice and source stave
    // alone.
    if (const NoteRest* const chord = item.GetNoteRest(); chord && chord->HasNotes()) {
        durationSum_ += chord->GetDuration();
        for (const Note& note : chord->Notes()) {
            ++noteCount_;
            lowest_ = std::min(lowest_, note.Chrom2());
            highest_ = std::max(highest_, note.Chrom2());
            pitchSum_ += note.Chrom2();
        }
        voice_ = chord->GetSingleVoiceIndex();
        sourceStave_ = item.sourceStave;
    }
    start_ = start_ < 0 ? item.position : std::min(start_, item.position);
    // A tuplet counts with its whole length even if it is marked to keep the end.
    if (IsTuplet(item) || !item.keepsListEnd) end_ = std::max(end_, item.GetEndInMusic());
}

float PendingItemList::GetMeanPitch() const {
    return noteCount_ ? static_cast<float>(pitchSum_) / static_cast<float>(noteCount_) : 0;
}

void PendingItemList::Append(PendingItem item) {
    // Accounted for first, since the item is moved away in the next step.
    Account(item);
    items_.push_back(std::move(item));
}

void PendingItemList::InsertAt(PendingItem item, int index) {
    Account(item);
    items_.insert(items_.begin() + index, std::move(item));
}

void PendingItemList::InsertSorted(PendingItem item) {
    const auto place = std::upper_bound(
        items_.begin(), items_.end(), item,
        [](const PendingItem& a, const PendingItem& b) { return KeyOf(a) < KeyOf(b); });
    InsertAt(std::move(item), static_cast<int>(place - items_.begin()));
}

// Both are walked side by side; what stands at a place of its own counts on both sides.
int PendingItemList::CountDifferences(const PendingItemList& other) const {
    int differences = 0;
    size_t mine = 0;
    size_t theirs = 0;
    while (mine < items_.size() && theirs < other.items_.size()) {
        const PendingItem& a = items_[mine];
        const PendingItem& b = other.items_[theirs];
        if (!a.GetNoteRest() || !b.GetNoteRest()) {
            if (!a.GetNoteRest()) ++mine;
            if (!b.GetNoteRest()) ++theirs;
        } else if (a.position == b.position) {
            differences += SoundsLike(*a.GetNoteRest(), *b.GetNoteRest()) ? 0 : 1;
            ++mine;
            ++theirs;
        } else {
            // Only the earlier side moves on, so the later one can still find its partner: chords
            // at 0 and 256 against 0, 128 and 256 give 2 if those at equal places sound alike.
            differences += 2;
            ++(a.position < b.position ? mine : theirs);
        }
    }
    return differences;
}

PendingItemList PendingItemList::Merge(std::span<const PendingItemList> lists,
                                       bool skipLaterTuplets) {
    PendingItemList result;
    std::vector<size_t> next(lists.size(), 0);
    for (;;) {
        size_t first = lists.size();
        for (size_t i = 0; i < lists.size(); ++i) {
            if (next[i] == lists[i].items_.size()) continue;
            // The strict comparison lets the earlier list win among equals.
            if (first == lists.size() ||
                KeyOf(lists[i].items_[next[i]]) < KeyOf(lists[first].items_[next[first]]))
                first = i;
        }
        if (first == lists.size()) return result;
        // The cursor moves on even if the item is then skipped, or the loop would not end.
        const PendingItem& item = lists[first].items_[next[first]++];
        if (first == 0 || !skipLaterTuplets || !IsTuplet(item)) result.Append(item);
    }
}
