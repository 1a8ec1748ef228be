#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

class Tuplet;

// Positions in tuplets are whole numbers: a note can begin so far from where the one before ends.
constexpr int kTupletRounding = 2;

// A tuplet as positions see it: `left` notes of the length `unit` are written, and take the time of
// `right`. Positions are those of the bar.
struct TupletSpan {
    int16_t position = 0;
    int16_t end = 0;
    uint8_t left = 1;
    uint8_t right = 1;
    uint16_t unit = 0;
    Tuplet* tuplet = nullptr;

    int NotatedLength() const { return left * unit; }
    // Between lengths as written inside the tuplet and outside it.
    int Into(int notated) const { return static_cast<int>(int64_t{right} * notated / left); }
    int OutOf(int real) const {
        constexpr int64_t longest = 1 << 24; // tuplets that stand in a dozen others would exceed it
        return static_cast<int>(std::min(int64_t{left} * real / right, longest));
    }
};

// The tuplets in force at a position in one voice, outermost first. Items stand at the positions
// where they sound; inside tuplets, written durations do not add up to them. So every edit works
// with two coordinates: the position in the bar, and the notated offset from the start of the
// innermost tuplet. Without tuplets both are the same.
class TupletList {
public:
    bool IsEmpty() const { return spans_.empty(); }
    int Count() const { return static_cast<int>(spans_.size()); }
    const TupletSpan& Innermost() const { return spans_.back(); }
    const TupletSpan& Outermost() const { return spans_.front(); }
    auto begin() const { return spans_.begin(); }
    auto end() const { return spans_.end(); }

    // A ratio of 0, from a damaged file, counts as 1.
    void Add(TupletSpan span);
    void RemoveInnermost() { spans_.pop_back(); }
    // While a bar is walked: from the innermost on, up to the first that goes on.
    void DropEnded(int16_t position);
    // Whatever the nesting.
    void DropAllEnded(int16_t position);

    int InnermostStart() const { return IsEmpty() ? 0 : Innermost().position; }
    int ToBarPosition(int notatedOffset) const;
    // The nearest position where a note can be written: between them, notes would need tiny rests
    // before them.
    int SnapToWritten(int position) const;
    int ToNotatedOffset(int position) const;
    int PositionPlusDuration(int position, int duration) const;

private:
    std::vector<TupletSpan> spans_;
};
