#pragma once

#include "exchange/tab/tab_text_grid.h"

#include <cstdint>
#include <map>

// The columns of one bar: where what stands at each of its positions begins.
class TabColumnMap {
public:
    TabColumnMap();

    void AddPosition(int16_t position) { entries_[position]; }
    void AddText(int16_t position, const TabTextGrid::Extent& extent);
    // Numbers of one string keep apart.
    void AddFrets(int16_t position, int stave, const TabTextGrid::Extent& extent);
    // A semiquaver takes a column, or what its text needs.
    void AssignColumns(int barLength);
    // Moves what follows, when two positions stand closer.
    void EnsureDistance(int16_t from, int16_t to, int distance);

    int GetColumn(int16_t position) const;
    int GetColumnUpTo(int position) const; // of the last one that is not later; -1 for none
    int GetColumnFrom(int position) const; // of the first one that is not earlier
    int GetWidth() const;

private:
    struct Entry {
        int start = 0;
        int end = 0;
        std::map<int, uint32_t> startRows; // by stave
        std::map<int, uint32_t> endRows;
        int column = 0;
    };
    static bool Touch(const Entry& before, const Entry& entry);

    std::map<int, Entry> entries_; // by position
};
