#pragma once

#include "score/bars/bar_position.h"
#include "score/parts/part_selection.h"

#include <cstddef>
#include <cstdint>
#include <vector>

class Bar;
class Item;
class Music;
class ScoreInStream;
class ScoreOutStream;

// Stave numbers in ascending order, each once. -1 is the system stave.
class StaveSet {
public:
    bool IsEmpty() const { return staves_.empty(); }
    int Count() const { return static_cast<int>(staves_.size()); }
    size_t size() const { return staves_.size(); } // for ScoreOutStream::List
    int First() const { return staves_.front(); }
    int Last() const { return staves_.back(); }
    bool Contains(int stave) const;
    auto begin() const { return staves_.begin(); }
    auto end() const { return staves_.end(); }

    // Every number from the first to the larger of both.
    void SetStaves(int first, int last);
    void Add(int stave);
    void Remove(int stave);
    void Clear() { staves_.clear(); }

    bool operator==(const StaveSet&) const = default;

private:
    std::vector<int32_t> staves_;
};

// A passage of the music: some staves, from a position in one bar to a position in another, both
// included. A plain value.
class SelectionRange {
public:
    enum class Extent : int32_t { Passage, WholeBars, WholeScore };

    SelectionRange() = default;
    SelectionRange(int firstStave, int startBar, int startSr, int lastStave, int endBar, int endSr);
    // One whole bar on every stave.
    SelectionRange(const Music& music, int bar);
    static SelectionRange OfItem(const Item& item, const Bar& bar);
    // Nothing, before whatever begins there: what is typed goes to that place.
    static SelectionRange Before(int stave, int bar, int16_t position);

    int GetStartBar() const { return startBar_; }
    int16_t GetStartSr() const { return startSr_; } // kBarStart: before everything in the bar
    int GetEndBar() const { return endBar_; }
    int16_t GetEndSr() const { return endSr_; } // kBarEnd: everything in the bar
    void SetStart(int bar, int16_t sr);
    void SetEnd(int bar, int16_t sr);
    Extent GetHorizontalRange() const { return extent_; }
    void SetHorizontalRange(Extent extent) { extent_ = extent; }
    // Whether a position of a bar lies in it, whatever the stave.
    bool ContainsPosition(int bar, int16_t sr) const;

    const StaveSet& Staves() const { return staves_; }
    void SetStaves(int first, int last) { staves_.SetStaves(first, last); }
    // Contiguous: with all the staves between.
    void AddStave(int stave, bool contiguous);
    // The system stave goes too: the range no longer stands for the whole system.
    void RemoveStave(int stave);
    void SelectAll(const Music& music);

    bool IsPlace() const { return startBar_ == endBar_ && endSr_ < startSr_; }
    bool CoversAllBars(const Music& music) const;
    bool ContainsSystemStave() const { return staves_.Contains(-1); }
    // Only staves that a part shows count; the system stave is in every part.
    bool ContainsStave(int stave, const Music& music, const PartSelection& part) const;
    int CountStaves(const Music& music, const PartSelection& part) const;
    int LastStave(const Music& music, const PartSelection& part) const;
    StaveSet FilteredStaves(const Music& music, const PartSelection& part) const;

    // The object alone, added to the passage, or as its nearer end (as a shift-click does). Without
    // an item the whole bar.
    void SetToItem(const Item* item, const Bar& bar);
    void UniteWithItem(const Item* item, const Bar& bar);
    void ExtendToItem(const Item* item, const Bar& bar);

    // With positions that stand for themselves, and the length.
    SelectionRange Resolved(const Music& music) const;
    // The same passage placed elsewhere, within the score.
    SelectionRange MovedTo(const Music& music, int stave, int bar, int16_t sr) const;

    void Write(ScoreOutStream& stream) const;
    void Read(ScoreInStream& stream);

    bool operator==(const SelectionRange&) const = default;

private:
    void NormaliseStart();

    int16_t startBar_ = 1;
    int16_t startSr_ = kBarStart;
    int16_t endBar_ = 1;
    int16_t endSr_ = 0;
    Extent extent_ = Extent::Passage;
    StaveSet staves_;
    int32_t safeLength_ = -1; // in positions, of a Resolved range
};
