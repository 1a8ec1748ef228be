/*
 * Collects the columns and barlines of a system bar by bar, and then finds an x for a position.
 * Both lookups are binary searches, so bars have to be added in rising order.
 */
#include "score/lines/system_columns.h"

#include "score/bars/bar_spacing.h"

#include <algorithm>

void SystemColumns::Add(const BarSpacing& bar, const BarSpacing& last, int32_t part) {
    const int32_t start = bar.GetStartPosition();
    // Lines begin and end with empty bars too.
    if (bar.GetSpacings(part).IsEmpty())
        columns.push_back({start, bar.GetXForPosition(part, 0, true)});
    for (const Spacing& column : bar.GetSpacings(part))
        if (column.GetPosition() >= 0 && column.GetPosition() < bar.GetBarLength())
            columns.push_back({start + column.GetPosition(), column.GetX()});
    // For a multirest the position comes from its last bar, but the x from the first, which holds
    // its spacing.
    barEnds.push_back(
        {last.GetStartPosition() + last.GetBarLength(), bar.GetSpacings(part).BarEnd().GetX()});
}

// Between columns, in proportion.
int SystemColumns::GetX(int32_t position) const {
    const auto after =
        std::lower_bound(columns.begin(), columns.end(), position,
                         [](const Column& column, int32_t at) { return column.position < at; });
    if (after == columns.end()) return right;
    if (after->position == position || after == columns.begin()) return after->x;
    const Column& before = *(after - 1);
    // With columns at position 0, x 100 and position 256, x 164, position 64 gives 116. The
    // product is taken in 64 bits so that it cannot overflow.
    return before.x + static_cast<int>(int64_t{after->x - before.x} * (position - before.position) /
                                       (after->position - before.position));
}

// The next barline from there on.
int SystemColumns::FindBarEnd(int32_t position) const {
    const auto bar =
        std::lower_bound(barEnds.begin(), barEnds.end(), position,
                         [](const Column& end, int32_t at) { return end.position < at; });
    return bar == barEnds.end() ? right + kBarlineClearance : bar->x;
}
