/*
 * Keeps measured rooms by a line's first bar and tells those with the same first bar apart by the
 * system's shape.
 */
#include "layout/measured_lines.h"

#include "layout/system.h"

std::shared_ptr<const LineRoom> MeasuredLines::Find(const System& system) const {
    const uint64_t shape = system.GetShape();
    const auto [begin, end] = lines_.equal_range(system.GetFirstBar());
    for (auto line = begin; line != end; ++line)
        if (line->second.shape == shape) return line->second.room;
    return nullptr;
}

void MeasuredLines::Add(const System& system, std::shared_ptr<const LineRoom> room) {
    // A line is tried with more bars before it shares them with the next one.
    constexpr size_t most = 3;
    const int firstBar = system.GetFirstBar();
    if (lines_.count(firstBar) >= most) lines_.erase(lines_.find(firstBar));
    lines_.insert({firstBar, {system.GetEndBar(), system.GetShape(), std::move(room)}});
}

void MeasuredLines::Forget(int firstBar, int lastBar) {
    std::erase_if(lines_, [&](const auto& line) {
        // The bars are widened by one at their end: a change in bar 5 also drops a line that
        // starts with bar 6, but not one from bar 7.
        return line.first - 1 <= lastBar && line.second.endBar >= firstBar;
    });
}
