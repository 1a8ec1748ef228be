#pragma once

#include "score/bars/bar_position.h"
#include "score/options/part_number.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <vector>

class ScoreInStream;
class ScoreOutStream;
class SpacingTable;

// Which of the two remembered widths an operation is about.
enum class SpaceKind : uint8_t { Note, Auto, Neither };

// A rhythmic position of a bar at which some stave has an item, and the room before it. Widths are
// in 1/32 spaces.
//
// Every position but the start of the bar and the end marker keeps a gap of at least 1, and
// 0 <= note space <= auto space.
class Spacing {
public:
    Spacing() = default;
    Spacing(int gap, int position, int count, SpaceKind kind);

    int16_t GetPosition() const { return position_; }
    void SetPosition(int position) { position_ = static_cast<int16_t>(position); }
    // From the entry before.
    int16_t GetGapBefore() const { return gapBefore_; }
    // What solid objects take of the gap, at its start and at its end.
    int16_t GetSolidAtStart() const { return solidAtStart_; }
    int16_t GetSolidAtEnd() const { return solidAtEnd_; }
    // What the note spacing last asked of the gap, without and with room for colliding voices.
    int16_t GetLastNoteSpace() const { return lastNoteSpace_; }
    int16_t GetLastAutoSpace() const { return lastAutoSpace_; }
    // What the user added to the gap.
    int GetAddedSpace() const { return std::max(0, gapBefore_ - lastAutoSpace_); }

    // Items at the position. The start and end of a bar are there without any.
    static constexpr int16_t kFixed = std::numeric_limits<int16_t>::min();
    int16_t GetCount() const { return count_; }
    bool IsFixed() const { return count_ < 0; }
    void SetCount(int count) { count_ = static_cast<int16_t>(count); }
    void AddToCount(int delta) { SetCount(count_ + delta); }

    // Solid widths shrink with the gap.
    void SetGapBefore(int gap);
    void SetSolidAtStart(int width) { SetSolid(solidAtStart_, width, solidAtEnd_); }
    void SetSolidAtEnd(int width) { SetSolid(solidAtEnd_, width, solidAtStart_); }
    void SetLastSpaces(int space, SpaceKind kind, bool onlyRaise);
    void SetGapAndLastSpaces(int width, SpaceKind kind, bool onlyRaise);

    // Where the layout put the position in its system; 0 until then. Not stored.
    int16_t GetX() const { return x_; }
    void SetX(int x) { x_ = static_cast<int16_t>(x); }
    bool GetLayoutFlag() const { return layoutFlag_; }
    void SetLayoutFlag(bool on) { layoutFlag_ = on; }

    void Write(ScoreOutStream& stream) const;
    void Read(ScoreInStream& stream);

    // Layout results do not count.
    bool operator==(const Spacing& other) const;

private:
    bool KeepsRoom() const { return position_ != kBarStart && position_ != kBarEnd; }
    void SetSolid(int16_t& solid, int width, int16_t otherSolid);

    int16_t gapBefore_ = 0;
    int16_t solidAtStart_ = 0;
    int16_t solidAtEnd_ = 0;
    int16_t lastNoteSpace_ = 0;
    int16_t lastAutoSpace_ = 0;
    int16_t position_ = 0;
    int16_t x_ = 0;
    int16_t count_ = 0;
    bool layoutFlag_ = false;
};

// The horizontal spacing of a bar for one part, by position: the start of the bar, its items, the
// end of the bar (at its length) and an end marker (at kBarEnd). A bar without items has three
// entries.
class SpacingList {
public:
    static constexpr int kFixedEntries = 3;
    static constexpr int kEmptyBarGap = 384;

    SpacingList() = default;
    SpacingList(int barLength, int emptyBarGap);

    int Count() const { return static_cast<int>(entries_.size()); }
    bool IsEmpty() const { return Count() == kFixedEntries; }
    Spacing& operator[](int index) { return entries_[index]; }
    const Spacing& operator[](int index) const { return entries_[index]; }
    auto begin() { return entries_.begin(); }
    auto end() { return entries_.end(); }
    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }

    const Spacing& BarEnd() const { return entries_[Count() - 2]; }
    Spacing& BarEnd() { return entries_[Count() - 2]; }
    int GetBarLength() const { return BarEnd().GetPosition(); }

    // Indices; Count() when there is none. At or after, after, and the last one before (-1: none).
    int FindFrom(int position) const;
    int FindAfter(int position) const { return FindFrom(position + 1); }
    int FindBefore(int position) const { return FindFrom(position) - 1; }
    const Spacing* FindAt(int position) const;

    void Insert(int index, const Spacing& entry) {
        entries_.insert(entries_.begin() + index, entry);
    }
    void Remove(int index) { entries_.erase(entries_.begin() + index); }

    // Items come and go at a position (spacing_positions.cpp).
    void AddPosition(int position, PartNumber part, const SpacingTable& table);
    void RemovePosition(int position, PartNumber part, const SpacingTable& table);
    // Gives the time between two positions the width that its length asks for, and what notes of
    // two voices need to stand clear of each other.
    void ApplyNoteSpace(int from, int to, int voiceConflictWidth, PartNumber part,
                        const SpacingTable& table);
    // Gives the time between two positions at least that width, and the solid widths at its ends.
    void DistributeWidth(int from, int to, int width, int solidAtStart, int solidAtEnd,
                         SpaceKind kind);
    // Answers the last entry whose gap grew, or -1.
    int ScaleGaps(int from, int to, float factor, SpaceKind kind);

    // The place of any position, between those of its neighbours. In an empty bar the start keeps
    // clear of what stands there.
    int GetX(int position, bool allowance) const;

    // Whether the fixed entries are there and positions ascend; files may be damaged.
    bool IsSound() const;

    bool operator==(const SpacingList&) const = default;

private:
    friend void WriteValue(ScoreOutStream& stream, const SpacingList& list);
    friend void ReadValue(ScoreInStream& stream, SpacingList& list);

    std::vector<Spacing> entries_;
};

void WriteValue(ScoreOutStream& stream, const SpacingList& list);
void ReadValue(ScoreInStream& stream, SpacingList& list);
