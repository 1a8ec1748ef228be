/*
 * Holds the bars of a stave and searches them for notes and rests. It also remembers which bars
 * change the draw state and how far their lines reach; GetStateBars extends this list on demand,
 * and FindBarsReaching reads it. Inserting or removing bars calls InvalidateStates, which cuts the
 * list back and passes the news on to the derived class.
 */
#include "score/staves/stave_base.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/undo/stave_bars_action.h"

#include <algorithm>

StaveBase::StaveBase(Music& music) : music_(music) {}

StaveBase::~StaveBase() = default;

Bar* StaveBase::AppendBar(std::shared_ptr<Bar> bar) {
    // Needs no invalidation of the found bars: stateBarsEnd_ never lies past the end of the list,
    // so a later search still comes to the new bar.
    bars_.push_back(std::move(bar));
    return bars_.back().get();
}

// -1: none.
static int32_t FindLongestReach(const Bar& bar) {
    // The longest line decides: in a bar starting at 4096, lines ending at 4608 and 6144 give
    // 2048.
    int32_t reach = -1;
    for (const Item* const item : bar.Items())
        if (const auto* const line = As<Line>(item))
            reach = std::max(reach, line->GetEnd() - bar.GetStartPosition());
    return reach;
}

std::span<const int> StaveBase::GetStateBars(int from, int to) const {
    to = std::min(to, GetNumBarEntries());
    // There is at most one entry for each bar, so the additions below never move the list. It can
    // move here once bars have been added.
    stateBars_.reserve(bars_.size()); // answers stay valid while others ask for more
    for (; stateBarsEnd_ < to; ++stateBarsEnd_) {
        if (!bars_[stateBarsEnd_]->ChangesDrawState()) continue;
        stateBars_.push_back(stateBarsEnd_);
        lineEnds_.push_back(FindLongestReach(*bars_[stateBarsEnd_]));
    }
    // The list ascends, so both ends can be searched for. With 0, 3 and 7 found, from 1 to 7 gives
    // just 3; a range that ends before it starts gives nothing.
    const auto first = std::lower_bound(stateBars_.begin(), stateBars_.end(), from);
    return {first, std::lower_bound(first, stateBars_.end(), to)};
}

std::vector<int> StaveBase::FindBarsReaching(int bar) const {
    const int32_t start = music_.GetBarStartPosition(bar);
    std::vector<int> reaching;
    // Has to be a reference: the element's address gives its index, and with it the matching entry
    // of lineEnds_.
    for (const int& before : GetStateBars(1, bar)) {
        const int32_t reach = lineEnds_[static_cast<size_t>(&before - stateBars_.data())];
        // A line that ends exactly at the start counts: one reaching 500 from a bar at 1000
        // reaches a bar at 1500.
        if (reach >= 0 && music_.GetBarStartPosition(before) + reach >= start)
            reaching.push_back(before);
    }
    return reaching;
}

void StaveBase::InvalidateStates(int fromBar) {
    // The mark only moves back. With 0, 3 and 7 found up to 10, invalidating from 5 leaves 0 and
    // 3, and the search goes on at 5.
    stateBarsEnd_ = std::min(stateBarsEnd_, std::max(fromBar, 0));
    std::erase_if(stateBars_, [&](int bar) { return bar >= stateBarsEnd_; });
    // The erased bars were the tail of an ascending list, so cutting the same length here keeps
    // the two lists in step.
    lineEnds_.resize(stateBars_.size());
    ForgetStates(fromBar);
}

// Reads the bars by index, so they must be in the list: InsertBars calls it after inserting,
// RemoveBars before erasing.
void StaveBase::NoteBarsChange(int first, int count, const EditContext& edit) {
    ChangedBars& changes = edit.Changes();
    changes.AddRedrawStave(first);
    changes.SetPlaybackChanged();
    for (int i = first; i < first + count; ++i)
        if (bars_[i]->HasStaveTypeChanges()) changes.SetStaveTypesChanged(true);
}

void StaveBase::InsertBars(int first, std::vector<std::shared_ptr<Bar>> bars,
                           const EditContext& edit) {
    const int count = static_cast<int>(bars.size());
    if (edit.IsRecording()) edit.AddAction(std::make_unique<StaveBarsAction>(*this, first, count));
    bars_.insert(bars_.begin() + first, std::make_move_iterator(bars.begin()),
                 std::make_move_iterator(bars.end()));
    NoteBarsChange(first, count, edit);
    InvalidateStates(first);
}

void StaveBase::RemoveBars(int first, int count, const EditContext& edit) {
    NoteBarsChange(first, count, edit);
    edit.Changes().SetBarsRemoved(true);
    const auto begin = bars_.begin() + first;
    // The pointers are moved out first, so that the undo action can keep the bars alive. Without
    // recording, the stave's hold on them ends with this vector.
    std::vector<std::shared_ptr<Bar>> removed(std::make_move_iterator(begin),
                                              std::make_move_iterator(begin + count));
    bars_.erase(begin, begin + count);
    InvalidateStates(first);
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<StaveBarsAction>(*this, first, std::move(removed)));
}

NoteRest* StaveBase::FindNextNoteRest(const Item* after, uint8_t voices, bool rhythmOnly,
                                      int& barIndex) const {
    const auto filter = rhythmOnly ? Bar::Filter::RhythmOnly : Bar::Filter::All;
    for (; barIndex < GetNumBarEntries(); ++barIndex, after = nullptr) {
        const Bar& bar = *bars_[barIndex];
        // An item that isn't in this bar gives no starting point, and the bar is then searched
        // from position 0. Later bars start from kBarStart, as after is cleared. If nothing is
        // found, barIndex ends at the number of entries.
        const Item* start = after && bar.Items().Contains(after) ? after : nullptr;
        Item* found =
            bar.FindNextItem(after ? 0 : kBarStart, TypeCode::NoteRest, filter, voices, start);
        if (found) return static_cast<NoteRest*>(found);
    }
    return nullptr;
}

NoteRest* StaveBase::FindPrevNoteRest(const Item* before, uint8_t voices, bool rhythmOnly,
                                      int& barIndex) const {
    const auto filter = rhythmOnly ? Bar::Filter::RhythmOnly : Bar::Filter::All;
    for (;; --barIndex, before = nullptr) {
        Item* found = bars_[barIndex]->FindPrevItem(before ? kBarEnd : kPastBarEnd,
                                                    TypeCode::NoteRest, filter, voices, before);
        if (found) return static_cast<NoteRest*>(found);
        // Tested only after the search, so the bar asked for is looked through even if it is entry
        // 0, while going back ends at the first real bar. barIndex must be a valid entry on the
        // way in.
        if (barIndex <= 1) return nullptr;
    }
}

NoteRest* StaveBase::FindNoteRestBefore(int16_t position, uint8_t voices, int& barIndex) const {
    // The position limits only the first bar; those before it are searched from their end.
    for (;; --barIndex, position = kBarEnd) {
        if (NoteRest* found = bars_[barIndex]->FindNoteRest(position, voices)) return found;
        if (barIndex <= 1) return nullptr;
    }
}

NoteRest* StaveBase::FindNoteRestFrom(int16_t position, uint8_t voices, int& barIndex) const {
    // Later bars are searched from their start, whatever the position was in the first.
    for (; barIndex < GetNumBarEntries(); ++barIndex, position = kBarStart)
        if (NoteRest* found = bars_[barIndex]->FindNoteRestItem(position, voices)) return found;
    return nullptr;
}
