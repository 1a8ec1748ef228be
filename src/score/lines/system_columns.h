#pragma once

#include <cstdint>
#include <vector>

class BarSpacing;

// Where a system lies, and where each of its positions stands. Positions count from the start of
// the score. x is the page's.
struct SystemColumns {
    static constexpr int kBarlineClearance = 16; // 1/32 spaces
    struct Column {
        int32_t position;
        int x;
    };

    int32_t start = 0;
    int32_t end = 0;
    int left = 0; // behind the key signature
    int right = 0;
    int startOfKey = 0;
    std::vector<Column> columns = {};
    std::vector<Column> barEnds = {}; // barlines, by the position after them

    // Of a bar; a multirest has those of its first one, and lasts up to another.
    void Add(const BarSpacing& bar, const BarSpacing& last, int32_t part);
    int GetX(int32_t position) const;
    int FindBarEnd(int32_t position) const;
};
