/*
 * Chooses the last bar of a line so that the lines of a passage share its bars evenly. FindLineEnd
 * lets Collect cut the coming bars into groups that stay together, takes the shortest run of them
 * that IsGoodPassage accepts, and narrows its lines as far as their number allows. FillLine packs
 * one line and CountLines repeats it to the end of the run. They read groups_, which Collect
 * rebuilds on each call and so must fill first.
 */
#include "layout/passage_lines.h"

#include "layout/bar_questions.h"
#include "layout/multirest_finder.h"
#include "score/bars/bar_spacing.h"
#include "score/music.h"
#include "score/options/score_options.h"

#include <algorithm>

int PassageLines::FindLineEnd(int firstBar, int pageEndBar) {
    Collect(firstBar, pageEndBar);
    size_t count = 1;
    while (count <= groups_.size() && !IsGoodPassage(count))
        ++count;
    if (count > groups_.size()) return 0;

    // The narrowest lines that are no more than the widest ones.
    const int lines = CountLines(count, 0);
    if (lines > kMostLines) return 0;
    // `kept` is a margin that holds the number of lines, `tooMuch` the upper limit of the search.
    // With lines of 550, a start of 50 and 16 bars of 100, lines hold 5, 5, 5 and 1; they stay
    // four up to a margin of 100, which gives each 4.
    int kept = 0;
    int tooMuch = widths_.firstLine;
    while (tooMuch - kept > 1) {
        const int middle = (kept + tooMuch) / 2;
        (CountLines(count, middle) > lines ? tooMuch : kept) = middle;
    }
    return groups_[FillLine(0, count, kept) - 1].lastBar;
}

// Up to the end of the passage, or as much as its lines could hold and half a line after them.
void PassageLines::Collect(int firstBar, int pageEndBar) {
    groups_.clear();
    const PartSelection& part = source_.part;
    const bool breaksAtEvents = BreaksAtEvents(source_);
    int missing = kMostLines * widths_.laterLines + widths_.laterLines / 2;
    int width = 0;
    int signs = 0;
    for (int bar = firstBar; missing > 0;) {
        const SystemStep step = multirests_.Find(bar).value_or(SystemStep{bar, bar});
        // The width is 0 again after each finished group, so the signs come from the bar that
        // would begin a line.
        if (width == 0)
            signs = source_.music.GetScoreBar(bar).GetExtraGapAtStartOfSystem(part.part);
        for (const Spacing& entry : source_.music.GetScoreBar(step.firstBar).GetSpacings(part.part))
            width += entry.GetGapBefore();
        width += source_.ExtraRestWidth(step);
        if (const int gap = GapBefore(source_, bar); bar != firstBar && gap != 0)
            width += widths_.start + gap;
        const BarSpacing& last = source_.music.GetScoreBar(step.lastBar);
        const int allowed = AllowedAfter(last, source_);
        const bool isEnd = step.lastBar >= source_.LastBar() || step.lastBar == pageEndBar ||
                           !(allowed & SystemContinues);
        bar = step.lastBar + 1;
        // An end closes the group even where no break is allowed; other such bars stay in the
        // group and widen it.
        if (!isEnd && (!(allowed & SystemEnds) || IsInRepeatSign(source_, step.lastBar))) continue;
        const bool isEvent = breaksAtEvents && !isEnd && !last.SuppressesAutoLayout(part.part) &&
                             SuitsSystemBreak(source_, step);
        groups_.push_back({step.lastBar, width, signs, isEvent, isEnd});
        if (isEnd) return;
        missing -= width;
        width = 0;
    }
}

// The groups that a line holds, one at least; answers the first after them.
size_t PassageLines::FillLine(size_t first, size_t count, int kept) const {
    const int width = (first == 0 ? widths_.firstLine : widths_.laterLines) - kept;
    // The first group is taken even when it is too wide, so that CountLines moves on each time.
    int filled = widths_.start + groups_[first].signs + groups_[first].width;
    size_t next = first + 1;
    while (next < count && filled + groups_[next].width <= width)
        filled += groups_[next++].width;
    return next;
}

int PassageLines::CountLines(size_t count, int kept) const {
    int lines = 0;
    for (size_t next = 0; next < count; ++lines)
        next = FillLine(next, count, kept);
    return lines;
}

int PassageLines::WidthOf(size_t first, size_t count) const {
    int width = 0;
    for (size_t i = first; i < count; ++i)
        width += groups_[i].width;
    return width;
}

int PassageLines::LeastFull() const {
    return static_cast<int>(widths_.firstLine *
                            source_.options.GetMinFullSystemForAutoSystemBreaks(source_.part));
}

// Events begin a line when that leaves well-filled lines before them and after them.
bool PassageLines::IsGoodPassage(size_t count) const {
    const Group& last = groups_[count - 1];
    if (last.isEnd) return true;
    if (!last.endsPassage) return false;
    const int lines = CountLines(count, 0);
    // With 2 lines, a start of 50 and a least of 700, the bars need 1300 together.
    if (WidthOf(0, count) + lines * widths_.start < lines * LeastFull()) return false;

    size_t end = count;
    while (end < groups_.size() && !groups_[end].isEnd)
        ++end;
    // If the collected bars stop short of an end, the event passes without this test.
    return end == groups_.size() || WidthOf(count, end + 1) >= LeastFull();
}
