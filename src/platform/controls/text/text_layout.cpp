/*
 * Breaks a text into lines, gives every unit its edges within its line, and then translates
 * between text positions and pixels. Build takes one paragraph at a time: units are first placed
 * in reading order while line breaks are chosen, then each line gets its height and alignment, and
 * lines that need it have their units moved into visual order. The queries at the end only read
 * the lines and unit places that Build left, so they hold for the text it was last given.
 * Positions are UTF-16 units throughout.
 */
#include "platform/controls/text/text_layout.h"

#include <algorithm>
#include <climits>
#include <numeric>
#include <span>

namespace platform {

namespace {

// The upper six bits tell a high half (D800 to DBFF) from a low one (DC00 to DFFF). A half without
// its partner counts as a character of its own.
bool IsPairStart(const std::u16string& text, int position) {
    const auto i = static_cast<size_t>(position);
    return i + 1 < text.size() && (text[i] & 0xFC00) == 0xD800 && (text[i + 1] & 0xFC00) == 0xDC00;
}

// A line may end behind these, when more follows.
bool AllowsBreakBehind(char16_t unit) {
    return unit == u' ' || unit == u'\t' || unit == u'-' || unit == u'\u3000';
}

// Unlike a hyphen, which also allows a break, these may hang over the line's end and are left out
// of it.
bool IsBlank(char16_t unit) {
    return unit == u' ' || unit == u'\t' || unit == u'\u3000';
}

// The formats of a text's units, asked for mostly in order.
class RunWalker {
public:
    explicit RunWalker(const std::vector<FormatRun>& runs) : runs_(runs) {}

    // Goes on from the run found last and starts over only for an earlier position. The position
    // has to lie within the runs, as the walk doesn't check for their end.
    FormatId At(int position) {
        if (position < runStart_) run_ = runStart_ = 0;
        while (position >= runStart_ + runs_[static_cast<size_t>(run_)].length)
            runStart_ += runs_[static_cast<size_t>(run_++)].length;
        return runs_[static_cast<size_t>(run_)].format;
    }

private:
    const std::vector<FormatRun>& runs_;
    int run_ = 0;
    int runStart_ = 0;
};

// Gives the first stop beyond x; behind the last one its distance repeats. With stops at 50 and
// 120, x = 130 leads to 120 + (10 / 70 + 1) * 70 = 190. The stops have to ascend.
int NextTabStop(int x, const TextFlow& flow) {
    int last = 0;
    int distance = flow.defaultTab;
    for (const int stop : flow.tabStops) {
        if (stop > x) return stop;
        distance = stop - last;
        last = stop;
    }
    // Two equal stops would otherwise lead to a division by zero.
    distance = std::max(distance, 1);
    return last + ((x - last) / distance + 1) * distance;
}

// Where a run has to end: a tab and the characters of a format stand by themselves.
std::vector<int> BordersIn(const StyledText& text, int start, int end) {
    std::vector<int> borders;
    RunWalker formats(text.Runs());
    for (int i = start + 1; i < end; ++i) {
        const char16_t* const unit = &text.Units()[static_cast<size_t>(i)];
        // Borders count from the paragraph's or line's start: "a", a tab and "b" give 1 and 2.
        if (unit[-1] == u'\t' || *unit == u'\t' || formats.At(i) != formats.At(i - 1))
            borders.push_back(i - start);
    }
    return borders;
}

std::u16string_view PartOf(const StyledText& text, int start, int end) {
    return std::u16string_view(text.Units())
        .substr(static_cast<size_t>(start), static_cast<size_t>(end - start));
}

// How far each unit of a paragraph moves on; empty where they don't depend on each other.
std::vector<int> MeasureShaped(const StyledText& text, int start, int end, TextMeasure& measure) {
    const std::u16string_view paragraph = PartOf(text, start, end);
    if (!NeedsShaping(paragraph)) return {};
    std::vector<int> advances(paragraph.size());
    for (const DirectionRun& run :
         ::OrderLine(paragraph, StartsRightToLeft(paragraph), BordersIn(text, start, end))) {
        const std::vector<int> own = measure.AdvancesOf(
            text.FormatAt(start + run.start),
            paragraph.substr(static_cast<size_t>(run.start), static_cast<size_t>(run.length)));
        // Runs come in visual order, but their advances are stored in reading order, one for each
        // unit, which is how AddParagraph looks them up.
        std::ranges::copy(own, advances.begin() + run.start);
    }
    return advances;
}

} // namespace

std::vector<int> TextMeasure::AdvancesOf(FormatId format, std::u16string_view text) {
    std::vector<int> advances;
    for (const char16_t& unit : text)
        advances.push_back(Advance(format, &unit, 1));
    return advances;
}

int NextCharacter(const std::u16string& text, int position) {
    const int length = static_cast<int>(text.size());
    if (position >= length) return length;
    // Steps over the character first, then over the marks that belong to it.
    position += IsPairStart(text, position) ? 2 : 1;
    while (position < length && IsMark(text[static_cast<size_t>(position)]))
        ++position;
    return position;
}

int PreviousCharacter(const std::u16string& text, int position) {
    // Goes back over marks to the character that carries them, then over that one. Position 0
    // stays 0.
    while (position > 1 && IsMark(text[static_cast<size_t>(position) - 1]))
        --position;
    return std::max(position - (position > 1 && IsPairStart(text, position - 2) ? 2 : 1), 0);
}

// Adds at least one line, even for an empty text. A line end as the last unit is followed by an
// empty line: "a\n" gives lines that start at 0 and 2.
void TextLayout::Build(const StyledText& text, const TextFlow& flow, TextMeasure& measure) {
    lines_.clear();
    units_.assign(static_cast<size_t>(text.Length()), {});
    int start = 0;
    while (true) {
        const size_t found = text.Units().find(u'\n', static_cast<size_t>(start));
        const int end = found == std::u16string::npos ? text.Length() : static_cast<int>(found);
        AddParagraph(text, start, end, flow, measure);
        if (end == text.Length()) return;
        start = end + 1;
    }
}

// Fills a line as far as it goes, then steps back to the last place where it may break.
void TextLayout::AddParagraph(const StyledText& text, int start, int end, const TextFlow& flow,
                              TextMeasure& measure) {
    const std::u16string& units = text.Units();
    // Masked text shows the same mark everywhere, so its letters can't influence each other.
    const std::vector<int> shaped =
        flow.mask ? std::vector<int>() : MeasureShaped(text, start, end, measure);
    RunWalker formats(text.Runs());
    const auto advanceOf = [&](int i, const char16_t* character, int size) {
        if (shaped.empty()) return measure.Advance(formats.At(i), character, size);
        const auto own = shaped.begin() + (i - start);
        // A pair has an advance for each half; together they are the character's.
        return std::accumulate(own, own + size, 0);
    };
    int lineStart = start;
    int breakAt = start;
    int x = 0;
    for (int i = start; i < end;) {
        // Under a mask each unit gets a mark of its own, also the halves of a pair, just as
        // PaintLine draws them.
        const int size = flow.mask || !IsPairStart(units, i) ? 1 : 2;
        const char16_t* character = flow.mask ? &flow.mask : &units[static_cast<size_t>(i)];
        const int right =
            *character == u'\t' ? NextTabStop(x, flow) : x + advanceOf(i, character, size);
        // At least one character goes on every line, however narrow, or the loop would not
        // advance. Blanks may pass the edge without causing a break.
        if (flow.wraps && right > flow.width && i > lineStart && !IsBlank(*character)) {
            // A word longer than the line has no earlier break and is cut before the character
            // that didn't fit.
            const int next = breakAt > lineStart ? breakAt : i;
            int lineEnd = next;
            // With units 10 wide and a width of 50, "ab cdefg" overflows at the e: the next line
            // starts at 3, and this one ends at 2, without the blank.
            while (lineEnd > lineStart + 1 && IsBlank(units[static_cast<size_t>(lineEnd) - 1]))
                --lineEnd;
            AddLine(text, lineStart, lineEnd, next, flow, measure);
            // The units after the break are placed again from 0, so a tab among them gets its new
            // width.
            i = lineStart = next;
            x = 0;
            continue;
        }
        // The first half of a pair has no width and the second has all of it, so the end of a
        // character's last unit is its far edge.
        units_[static_cast<size_t>(i)] = {x, size == 2 ? x : right};
        if (size == 2) units_[static_cast<size_t>(i) + 1] = {x, right};
        x = right;
        i += size;
        if (AllowsBreakBehind(*character)) breakAt = i;
    }
    // The next line starts behind the line end, but not beyond the text.
    AddLine(text, lineStart, end, std::min(end + 1, text.Length()), flow, measure);
}

void TextLayout::AddLine(const StyledText& text, int start, int end, int next, const TextFlow& flow,
                         TextMeasure& measure) {
    TextLine line{.start = start, .end = end, .next = next, .x = 0, .top = 0, .width = 0};
    if (!lines_.empty()) line.top = lines_.back().top + lines_.back().Height();
    // Has to be read before OrderLine, after which the last unit read may stand anywhere on the
    // line.
    if (end > start) line.width = units_[static_cast<size_t>(end) - 1].end;
    const int room = std::max(flow.width - line.width, 0);
    line.x = flow.align == TextAlign::Left ? 0 : flow.align == TextAlign::Right ? room : room / 2;

    const auto cover = [&](FormatId format) {
        const TextMeasure::Height height = measure.HeightOf(format);
        line.ascent = std::max(line.ascent, height.ascent);
        line.descent = std::max(line.descent, height.descent);
    };
    int runStart = 0;
    for (const FormatRun& run : text.Runs()) {
        // Reaches up to next, so dropped blanks and the line end count towards the height as well.
        if (runStart < next && runStart + run.length > start) cover(run.format);
        runStart += run.length;
    }
    // Only an empty line at the text's end has no units at all; an empty one before that still
    // holds its line end.
    if (next == start) cover(flow.emptyFormat);
    if (!flow.mask && NeedsShaping(PartOf(text, start, end))) OrderLine(text, line);
    lines_.push_back(line);
}

// The units were placed as they are read: now each run goes to its place on the line.
void TextLayout::OrderLine(const StyledText& text, TextLine& line) {
    const std::u16string_view shown = PartOf(text, line.start, line.end);
    line.isRightToLeft = StartsRightToLeft(shown);
    line.runs = ::OrderLine(shown, line.isRightToLeft, BordersIn(text, line.start, line.end));
    int left = 0;
    for (DirectionRun& run : line.runs) {
        // Runs arrive counted from the line's start; from here on they hold positions in the text.
        run.start += line.start;
        UnitPlace* const units = &units_[static_cast<size_t>(run.start)];
        const int before = units[0].begin;
        const int width = units[run.length - 1].end - before;
        for (UnitPlace& unit : std::span(units, static_cast<size_t>(run.length))) {
            const auto placed = [&](int along) {
                // From right to left the places are mirrored within the run: 20-30 and 30-45
                // become 25-15 and 15-0 when left is 0. Begin is then the greater edge.
                return run.isRightToLeft ? left + width - (along - before) : left + along - before;
            };
            unit = {placed(unit.begin), placed(unit.end)};
        }
        left += width;
    }
}

int TextLayout::Width() const {
    return std::ranges::max_element(lines_, {}, &TextLine::width)->width;
}

int TextLayout::LineOf(int position) const {
    // With lines starting at 0, 5 and 9, position 4 is on the first and 5 on the second.
    const auto above = std::ranges::upper_bound(lines_, position, {}, &TextLine::start);
    return std::max(static_cast<int>(above - lines_.begin()) - 1, 0);
}

int TextLayout::LineAt(int y) const {
    const auto above = std::ranges::upper_bound(lines_, y, {}, &TextLine::top);
    return std::max(static_cast<int>(above - lines_.begin()) - 1, 0);
}

// Uses the far edge of the unit before the position, or the near edge of the first unit at the
// line's start. Positions among dropped blanks are drawn back to the line's end, and an empty line
// has only its own x.
int TextLayout::XIn(int line, int position) const {
    const TextLine& found = lines_[static_cast<size_t>(line)];
    const int last = std::min(position, found.end);
    if (last > found.start) return found.x + units_[static_cast<size_t>(last) - 1].end;
    return found.x + (found.end > found.start ? units_[static_cast<size_t>(last)].begin : 0);
}

TextLayout::Span TextLayout::SpanOf(int line, int start, int end) const {
    const int x = lines_[static_cast<size_t>(line)].x;
    // A unit from right to left begins at its greater edge, hence the sorting. The range must not
    // be empty.
    const auto [left, right] = std::minmax(units_[static_cast<size_t>(start)].begin,
                                           units_[static_cast<size_t>(end) - 1].end);
    return {x + left, x + right};
}

// Beside the lines it is the outermost character's edge.
int TextLayout::PositionAt(const std::u16string& text, int line, int x) const {
    const TextLine& found = lines_[static_cast<size_t>(line)];
    int nearest = found.start;
    int leastDistance = INT_MAX;
    for (int position = found.start; position < found.end;) {
        const int next = std::min(NextCharacter(text, position), found.end);
        const Span span = SpanOf(line, position, next);
        const int distance = std::max({span.left - x, x - span.right, 0});
        // The distance is 0 inside a character; on an edge that two share, the later one in the
        // text wins.
        if (distance <= leastDistance) {
            const bool isLeftHalf = x < (span.left + span.right) / 2;
            const bool beginsLeft =
                found.x + units_[static_cast<size_t>(position)].begin <= span.left;
            // The nearer edge decides. In a character from right to left at 15 to 25, x = 17 is in
            // the left half, where it ends, so the result is the position after it.
            nearest = isLeftHalf == beginsLeft ? position : next;
            leastDistance = distance;
        }
        position = next;
    }
    return nearest;
}

} // namespace platform
