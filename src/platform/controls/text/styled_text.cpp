/*
 * Keeps the characters in one string and their formats in a list of runs whose lengths add up to
 * the length of that string. An edit splits runs until its ends fall on run borders, swaps whole
 * runs, and joins neighbours that have come to share a format. Positions are not checked here:
 * callers pass 0 <= start <= end <= Length().
 */
#include "platform/controls/text/styled_text.h"

#include <algorithm>
#include <cstddef>

namespace platform {

StyledText::StyledText(std::u16string_view text, FormatId format) : units_(text) {
    if (!text.empty()) runs_.push_back({Length(), format});
}

FormatId StyledText::FormatAt(int position) const {
    for (const FormatRun& run : runs_) {
        if (position < run.length) return run.format;
        position -= run.length;
    }
    return runs_.empty() ? FormatId{0} : runs_.back().format;
}

// With runs of 3 and 5, position 4 cuts the second into 1 and 4 and answers 2. Position 3 is a
// border already, so nothing is cut and the answer is 1.
size_t StyledText::SplitRunAt(int position) {
    size_t index = 0;
    while (index < runs_.size() && position >= runs_[index].length)
        position -= runs_[index++].length;
    if (position == 0 || index == runs_.size()) return index;
    const FormatRun rest{runs_[index].length - position, runs_[index].format};
    runs_[index].length = position;
    runs_.insert(runs_.begin() + static_cast<std::ptrdiff_t>(index) + 1, rest);
    return index + 1;
}

void StyledText::JoinEqualRuns() {
    size_t kept = 0;
    for (size_t i = 1; i < runs_.size(); ++i) {
        if (runs_[i].format == runs_[kept].format)
            runs_[kept].length += runs_[i].length;
        else
            runs_[++kept] = runs_[i];
    }
    // Without the test, an empty list would grow to one run.
    if (!runs_.empty()) runs_.resize(kept + 1);
}

StyledText StyledText::Copy(int start, int end) const {
    StyledText copy;
    copy.units_ = units_.substr(static_cast<size_t>(start), static_cast<size_t>(end - start));
    int runStart = 0;
    for (const FormatRun& run : runs_) {
        const int from = std::max(start, runStart);
        const int to = std::min(end, runStart + run.length);
        if (from < to) copy.runs_.push_back({to - from, run.format});
        runStart += run.length;
    }
    return copy;
}

void StyledText::Replace(int start, int end, const StyledText& text) {
    const auto first = static_cast<std::ptrdiff_t>(SplitRunAt(start));
    // Splitting at `end` second leaves `first` right, since a new run can only go in behind it.
    const auto last = static_cast<std::ptrdiff_t>(SplitRunAt(end));
    runs_.erase(runs_.begin() + first, runs_.begin() + last);
    runs_.insert(runs_.begin() + first, text.runs_.begin(), text.runs_.end());
    JoinEqualRuns();
    units_.replace(static_cast<size_t>(start), static_cast<size_t>(end - start), text.units_);
}

} // namespace platform
