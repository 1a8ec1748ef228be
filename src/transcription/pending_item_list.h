#pragma once

#include "score/music.h"
#include "score/selection/selection_range.h"
#include "transcription/pending_item.h"

#include <memory>
#include <span>
#include <vector>

class Stave;

// What will be written into a passage, in order, and what is known of its notes.
class PendingItemList {
public:
    static constexpr int kSeveralVoices = -1;

    explicit PendingItemList(const SelectionRange& range = {}) : range_(range) {}

    void Append(PendingItem item);
    void InsertAt(PendingItem item, int index);
    // By position, then by type; behind its equals.
    void InsertSorted(PendingItem item);
    // Takes an item into account without keeping it. What is known stays when items are removed.
    void Account(const PendingItem& item);
    void Remove(int index) { items_.erase(items_.begin() + index); }

    std::span<PendingItem> Items() { return items_; }
    std::span<const PendingItem> Items() const { return items_; }
    int Count() const { return static_cast<int>(items_.size()); }
    const SelectionRange& GetRange() const { return range_; }
    std::vector<PendingItemList>& SubLists() { return subLists_; }
    const std::vector<PendingItemList>& SubLists() const { return subLists_; }

    // Pitches are in quarter tones.
    int GetLowestPitch() const { return lowest_; }
    int GetHighestPitch() const { return highest_; }
    float GetMeanPitch() const;
    int GetNoteCount() const { return noteCount_; }
    int64_t GetDurationSum() const { return durationSum_; } // of the chords
    int32_t GetStart() const { return start_; }             // -1: empty
    int32_t GetEnd() const { return end_; }
    int GetSourceStave() const { return sourceStave_; } // of the last chord
    int GetVoice() const { return voice_; }             // of the last chord, 0 to 3

    // How many chords and rests differ from those of another version.
    int CountDifferences(const PendingItemList& other) const;
    // One list out of several that are in order. Tuplets may be taken from the first alone.
    static PendingItemList Merge(std::span<const PendingItemList> lists, bool skipLaterTuplets);

private:
    SelectionRange range_;
    int lowest_ = 255;
    int highest_ = 0;
    int64_t pitchSum_ = 0;
    int64_t durationSum_ = 0;
    int noteCount_ = 0;
    int32_t start_ = -1;
    int32_t end_ = -1;
    int sourceStave_ = 0;
    int voice_ = 0;
    std::vector<PendingItem> items_;
    std::vector<PendingItemList> subLists_;
};
