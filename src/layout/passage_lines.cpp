#include "layout/passage_lines.h"

#include "layout/bar_questions.h"
#include "layout/multirest_finder.h"
#include "score/bars/bar_spacing.h"
#include "score/music.h"
#include "score/options/score_options.h"

#include <algorithm>

PassageLines::PassageLines(const LayoutSource& source, const MultirestFinder& multirests,
                           int lineWidth, int startWidth)
    : source_(source), multirests_(multirests), lineWidth_(lineWidth), startWidth_(startWidth) {}

int PassageLines::FindLineEnd(int firstBar, int pageEndBar) {
    Collect(firstBar, pageEndBar);
    size_t count = 1;
    while (count <= groups_.size() && !IsGoodPassage(count))
        ++count;
    if (count > groups_.size()) return 0;

    // The narrowest lines that are no more than the widest ones.
    const int lines = CountLines(count, lineWidth_);
    if (lines > kMostLines) return 0;
    int tooNarrow = 0;
    int width = lineWidth_;
    while (width - tooNarrow > 1) {
        const int middle = (tooNarrow + width) / 2;
        (CountLines(count, middle) > lines ? tooNarrow : width) = middle;
    }
    return groups_[FillLine(0, count, width) - 1].lastBar;
}

// Up to the end of the passage, or as much as its lines could hold and half a line after them.
void PassageLines::Collect(int firstBar, int pageEndBar) {
    groups_.clear();
    const PartSelection& part = source_.part;
    const bool breaksAtEvents = BreaksAtEvents(source_);
    int missing = kMostLines * lineWidth_ + lineWidth_ / 2;
    int width = 0;
    for (int bar = firstBar; missing > 0;) {
        const SystemStep step = multirests_.Find(bar).value_or(SystemStep{bar, bar});
        for (const Spacing& entry : source_.music.GetScoreBar(step.firstBar).GetSpacings(part.part))
            width += entry.GetGapBefore();
        width += source_.ExtraRestWidth(step);
        if (const int gap = GapBefore(source_, bar); bar != firstBar && gap != 0)
            width += startWidth_ + gap;
        const BarSpacing& last = source_.music.GetScoreBar(step.lastBar);
        const int allowed = AllowedAfter(last, source_);
        const bool isEnd = step.lastBar >= source_.LastBar() || step.lastBar == pageEndBar ||
                           !(allowed & SystemContinues);
        bar = step.lastBar + 1;
        if (!isEnd && (!(allowed & SystemEnds) || IsInRepeatSign(source_, step.lastBar))) continue;
        const bool isEvent = breaksAtEvents && !isEnd && !last.SuppressesAutoLayout(part.part) &&
                             SuitsSystemBreak(source_, step);
        groups_.push_back({step.lastBar, width, isEvent, isEnd});
        if (isEnd) return;
        missing -= width;
        width = 0;
    }
}

// The groups that a line of this width holds, one at least; answers the first after them.
size_t PassageLines::FillLine(size_t first, size_t count, int width) const {
    int filled = startWidth_ + groups_[first].width;
    size_t next = first + 1;
    while (next < count && filled + groups_[next].width <= width)
        filled += groups_[next++].width;
    return next;
}

int PassageLines::CountLines(size_t count, int width) const {
    int lines = 0;
    for (size_t next = 0; next < count; ++lines)
        next = FillLine(next, count, width);
    return lines;
}

int PassageLines::WidthOf(size_t first, size_t count) const {
    int width = 0;
    for (size_t i = first; i < count; ++i)
        width += groups_[i].width;
    return width;
}

int PassageLines::LeastFull() const {
    return static_cast<int>(lineWidth_ *
                            source_.options.GetMinFullSystemForAutoSystemBreaks(source_.part));
}

// Events begin a line when that leaves well-filled lines before them and after them.
bool PassageLines::IsGoodPassage(size_t count) const {
    const Group& last = groups_[count - 1];
    if (last.isEnd) return true;
    if (!last.endsPassage) return false;
    const int lines = CountLines(count, lineWidth_);
    if (WidthOf(0, count) + lines * startWidth_ < lines * LeastFull()) return false;

    size_t end = count;
    while (end < groups_.size() && !groups_[end].isEnd)
        ++end;
    return end == groups_.size() || WidthOf(count, end + 1) >= LeastFull();
}
