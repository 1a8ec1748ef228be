/*
 * Converts between positions in the bar and offsets as written inside nested tuplets. Going in,
 * the ratios are applied from the outermost tuplet to the innermost, and going out in reverse;
 * each step rounds down, so the way back has to choose among several offsets.
 */
#include "score/notes/tuplet_list.h"

#include <algorithm>
#include <bit>

void TupletList::Add(TupletSpan span) {
    // Into divides by left and OutOf by right, so neither may be 0.
    if (span.left == 0 || span.right == 0) span.left = span.right = 1;
    spans_.push_back(span);
}

void TupletList::DropEnded(int16_t position) {
    while (!spans_.empty() && spans_.back().end <= position)
        spans_.pop_back();
}

void TupletList::DropAllEnded(int16_t position) {
    if (spans_.empty()) return; // as nearly always
    std::erase_if(spans_, [&](const TupletSpan& span) { return span.end <= position; });
}

int TupletList::ToBarPosition(int notatedOffset) const {
    if (spans_.empty()) return notatedOffset;
    // Exactly: the division below may fall short of the end.
    if (notatedOffset == Innermost().NotatedLength()) return Innermost().end;
    int offset = notatedOffset;
    for (const TupletSpan& span : spans_)
        offset = span.Into(offset);
    return Innermost().position + offset;
}

// Several notated offsets land on one position. The roundest of them is the one that was written:
// notes start at sums of note values.
int TupletList::ToNotatedOffset(int position) const {
    if (spans_.empty()) return position;
    int first = position - Innermost().position;
    // The range of offsets that land here. In a 3:2 tuplet, 85 after the start gives 127 to 129.
    int last = first + 1;
    for (auto span = spans_.rbegin(); span != spans_.rend(); ++span) {
        first = span->OutOf(first);
        last = span->OutOf(last) + 1;
    }
    --last;
    if (first <= 0 && last >= 0) return 0;

    int roundest = last;
    // Each round clears the lowest set bit: 129 becomes 128, which is kept, and then 0 ends the
    // loop.
    for (int candidate = last; candidate >= first && candidate > 0; candidate &= candidate - 1)
        roundest = candidate;
    return roundest;
}

int TupletList::SnapToWritten(int position) const {
    if (spans_.empty()) return position;
    int grid = 8;
    // Coarsens the grid until its first step is at least 2 positions from the start, or it reaches
    // the unit.
    while (grid < Innermost().unit && ToBarPosition(grid) < Innermost().position + 2)
        grid *= 2;
    const int written = (ToNotatedOffset(position) + grid / 2) / grid * grid;
    return ToBarPosition(std::min(written, Innermost().NotatedLength()));
}

int TupletList::PositionPlusDuration(int position, int duration) const {
    if (spans_.empty()) return position + duration;
    return ToBarPosition(ToNotatedOffset(position) + duration);
}
