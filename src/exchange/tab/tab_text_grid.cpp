/*
 * Keeps sparse rows of text that grow as characters are put into them. Put adds the origin to its
 * row and column, while Measure answers columns relative to the origin again. GetText joins the
 * rows in order and fills in the missing ones.
 */
#include "exchange/tab/tab_text_grid.h"

#include <algorithm>
#include <limits>

void TabTextGrid::Put(int row, int column, TextRef text) {
    std::u16string& line = rows_[origin_.row + row];
    int place = origin_.column + column;
    for (int i = 0; i < text.length; ++i, ++place) {
        if (place < 0) continue;
        if (static_cast<int>(line.size()) <= place)
            line.resize(static_cast<size_t>(place) + 1, u' ');
        line[place] = text.units[i];
    }
}

void TabTextGrid::Fill(int row, int from, int to, WChar character) {
    if (to >= from) Put(row, from, String(character, to - from + 1));
}

// Takes two passes, because the outer columns of all rows must be known before digits can be
// looked for in them. "12" put at the origin gives start 0 and end 2. The bits stand for rows of
// the grid, not rows from the origin.
TabTextGrid::Extent TabTextGrid::Measure() const {
    constexpr int kRows = 32; // that have a bit
    int first = std::numeric_limits<int>::max();
    int last = -1;
    for (const auto& [row, text] : rows_) {
        const size_t start = text.find_first_not_of(u' ');
        if (start == std::u16string::npos) continue;
        first = std::min(first, static_cast<int>(start));
        last = std::max(last, static_cast<int>(text.find_last_not_of(u' ')));
    }
    if (last < 0) return {};
    Extent extent{first - origin_.column, last + 1 - origin_.column};
    for (const auto& [row, text] : rows_) {
        if (row < 0 || row >= kRows) continue;
        const auto hasDigit = [&, &line = text](int place) {
            return place < static_cast<int>(line.size()) && IsDigitChar(line[place]);
        };
        if (hasDigit(first)) extent.startDigits |= 1U << row;
        if (hasDigit(last)) extent.endDigits |= 1U << row;
    }
    return extent;
}

String TabTextGrid::GetText() const {
    String all;
    int next = 0;
    for (const auto& [row, text] : rows_) {
        // Catches up on line ends before each row: text in rows 0 and 2 only is joined by two of
        // them, which leaves row 1 empty.
        for (; next < row; ++next)
            all += u'\n';
        const size_t end = text.find_last_not_of(u' ') + 1; // 0 when there is nothing else
        all += TextRef(text.data(), static_cast<int>(end));
    }
    return all + u"\n";
}
