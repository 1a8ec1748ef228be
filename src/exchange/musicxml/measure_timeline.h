#pragma once

#include <cstdint>
#include <vector>

// The lengths that all parts have in common.
class MeasureTimeline {
public:
    void Add(int length) {
        lengths_.push_back(length);
        starts_.push_back(starts_.back() + length);
    }
    int GetCount() const { return static_cast<int>(lengths_.size()); }
    int GetLength(int measure) const { return lengths_[measure]; }
    const std::vector<int>& GetLengths() const { return lengths_; }
    int64_t GetTime(int measure, int position) const { return starts_[measure] + position; }
    // Between positions in measures; 0 when the second comes first.
    int GetDistance(int measure, int position, int endMeasure, int endPosition) const;

private:
    std::vector<int> lengths_;
    std::vector<int64_t> starts_{0};
};
