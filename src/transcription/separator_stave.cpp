/*
 * Keeps the groups of notes given to one stave, with the pitch range and mean over all of them.
 * Adding, removing or ending a stretch recomputes both from the groups; changes made through the
 * mutable GetGroups do not. EndStretch reads the groups' voices, so these have to be set before
 * it.
 */
#include "transcription/separator_stave.h"

#include <algorithm>

// 40 to 60 with 50 to 80 gives all = 40 and shared = 10, so 40 - 100 / 80 = 38.75. An empty range
// (255 to 0) adds nothing to the other's width.
float PitchRange::GetSpread(const PitchRange& other) const {
    const int all = std::max(highest, other.highest) - std::min(lowest, other.lowest);
    const int shared = std::min(highest, other.highest) - std::max(lowest, other.lowest);
    if (shared <= 0) return static_cast<float>(all);
    return static_cast<float>(all) -
           static_cast<float>(shared * shared) / static_cast<float>(2 * all);
}

NoteGroup::NoteGroup(NoteRefs line) : notes(std::move(line)) {
    int sum = 0;
    for (const PlayedNote* const note : notes) {
        sum += note->GetPitch();
        range.lowest = std::min(range.lowest, note->GetPitch());
        range.highest = std::max(range.highest, note->GetPitch());
    }
    mean = notes.empty() ? 0 : static_cast<float>(sum) / static_cast<float>(notes.size());
}

void SeparatorStave::AddGroup(NoteGroup group) {
    groups_.push_back(std::move(group));
    UpdateStatistics();
}

NoteGroup SeparatorStave::RemoveGroup(size_t index) {
    NoteGroup removed = std::move(groups_[index]);
    groups_.erase(groups_.begin() + static_cast<ptrdiff_t>(index));
    UpdateStatistics();
    return removed;
}

void SeparatorStave::UpdateStatistics() {
    range_ = {};
    float sum = 0;
    size_t count = 0;
    for (const NoteGroup& group : groups_) {
        range_.lowest = std::min(range_.lowest, group.range.lowest);
        range_.highest = std::max(range_.highest, group.range.highest);
        // Weighted by notes: three at mean 100 and one at 60 give 90, not 80.
        sum += group.mean * static_cast<float>(group.notes.size());
        count += group.notes.size();
    }
    mean_ = count ? sum / static_cast<float>(count) : 0;
}

// The first of equals wins. Without groups the answer is 0, which is no valid index.
size_t SeparatorStave::FindLowestGroup() const {
    return std::ranges::min_element(groups_, {}, &NoteGroup::mean) - groups_.begin();
}

size_t SeparatorStave::FindHighestGroup() const {
    return std::ranges::max_element(groups_, {}, &NoteGroup::mean) - groups_.begin();
}

int SeparatorStave::GetStretch(int32_t start, int32_t end) const {
    constexpr int kReach = 28; // a ninth
    NoteRefs notes;
    for (const NoteGroup& group : groups_)
        notes.insert(notes.end(), group.notes.begin(), group.notes.end());
    // Groups were appended one after another, so their notes are not yet in order of time.
    std::ranges::stable_sort(notes, {}, &PlayedNote::start);
    const int span = ChordColumns(notes, start, end).GetWidestSpan();
    return span > kReach ? span : 0;
}

void SeparatorStave::EndStretch(int32_t end) {
    // Only pitch and voice are copied, so what is carried outlives the groups cleared below.
    carried_.clear();
    for (const NoteGroup& group : groups_)
        for (const PlayedNote* const note : group.notes)
            if (!note->isEnded || note->GetEnd() > end)
                carried_.push_back({note->GetPitch(), group.voice.value_or(0)});
    groups_.clear();
    UpdateStatistics();
}
