/*
 * Turns the positions of one bar into text columns. Positions are first collected with the room
 * their text takes, then AssignColumns walks them from left to right, and only then do
 * EnsureDistance and the lookups have real columns to work on. The entries are sorted by position
 * and each gets at least one column more than the one before it.
 */
#include "exchange/tab/tab_column_map.h"

#include "score/bars/bar_position.h"

#include <algorithm>

namespace {

constexpr int kUnitsInColumn = 64;

} // namespace

TabColumnMap::TabColumnMap() {
    // The start of the bar has an entry even when nothing stands there, so gaps are counted from
    // it.
    entries_[kBarStart];
}

void TabColumnMap::AddText(int16_t position, const TabTextGrid::Extent& extent) {
    Entry& entry = entries_[position];
    entry.start = std::min(entry.start, extent.start);
    entry.end = std::max(entry.end, extent.end);
}

void TabColumnMap::AddFrets(int16_t position, int stave, const TabTextGrid::Extent& extent) {
    AddText(position, extent);
    Entry& entry = entries_[position];
    entry.startRows[stave] |= extent.startDigits;
    entry.endRows[stave] |= extent.endDigits;
}

bool TabColumnMap::Touch(const Entry& before, const Entry& entry) {
    // Each bit is a row, so a common bit means that a number ends and another begins on the same
    // string.
    return std::ranges::any_of(entry.startRows, [&](const auto& staveAndRows) {
        const auto end = before.endRows.find(staveAndRows.first);
        return end != before.endRows.end() && (end->second & staveAndRows.second) != 0;
    });
}

void TabColumnMap::AssignColumns(int barLength) {
    int position = kBarStart;
    int column = -1;
    const Entry* before = nullptr;
    for (auto& [next, entry] : entries_) {
        const int gap = std::min(next, barLength + 1) - position;
        // With an end of 2 before it, a start of 0 and a shared string this gives 2 - 0 + 1 = 3,
        // which leaves one column between the numbers.
        const int needed =
            before ? before->end - entry.start + Touch(*before, entry) : std::max(-entry.start, 1);
        column = std::max(entry.column, column + std::max({needed, gap / kUnitsInColumn, 1}));
        entry.column = column;
        position = next;
        before = &entry;
    }
    if (position == kBarEnd) return;
    const int rest = std::max((barLength - position) / kUnitsInColumn, 1);
    Entry& end = entries_[kBarEnd];
    end.column = std::max(end.column, column + std::max(entries_[position].end, rest));
}

void TabColumnMap::EnsureDistance(int16_t from, int16_t to, int distance) {
    const int missing = distance - (GetColumn(to) - GetColumn(from));
    if (missing <= 0) return;
    // The entries behind from, up to and including to, share the missing columns; equal positions
    // leave no gap and nothing moves.
    const auto first = entries_.upper_bound(from);
    const auto end = entries_.upper_bound(to);
    const int gaps = static_cast<int>(std::distance(first, end));
    if (gaps <= 0) return;
    int gap = 0;
    int shift = 0;
    for (auto entry = first; entry != entries_.end(); ++entry) {
        // The last gaps take what is left over.
        if (gap < gaps) shift += missing / gaps + (gap >= gaps - missing % gaps);
        ++gap;
        entry->second.column += shift;
    }
}

int TabColumnMap::GetColumn(int16_t position) const {
    const auto entry = entries_.find(position);
    return entry == entries_.end() ? 0 : entry->second.column;
}

int TabColumnMap::GetColumnUpTo(int position) const {
    const auto next = entries_.upper_bound(position);
    return next == entries_.begin() ? -1 : std::prev(next)->second.column;
}

int TabColumnMap::GetColumnFrom(int position) const {
    const auto entry = entries_.lower_bound(position);
    return entry == entries_.end() ? GetWidth() : entry->second.column;
}

int TabColumnMap::GetWidth() const {
    return GetColumn(kBarEnd);
}
