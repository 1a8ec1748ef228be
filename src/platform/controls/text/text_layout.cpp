#include "platform/controls/text/text_layout.h"

#include <algorithm>

namespace platform {

namespace {

bool IsPairStart(const std::u16string& text, int position) {
    const auto i = static_cast<size_t>(position);
    return i + 1 < text.size() && (text[i] & 0xFC00) == 0xD800 && (text[i + 1] & 0xFC00) == 0xDC00;
}

bool IsAccent(char16_t unit) {
    return unit >= 0x0300 && unit < 0x0370;
}

// A line may end behind these, when more follows.
bool AllowsBreakBehind(char16_t unit) {
    return unit == u' ' || unit == u'\t' || unit == u'-' || unit == u'\u3000';
}

bool IsBlank(char16_t unit) {
    return unit == u' ' || unit == u'\t' || unit == u'\u3000';
}

// The formats of a text's units, asked for mostly in order.
class RunWalker {
public:
    explicit RunWalker(const std::vector<FormatRun>& runs) : runs_(runs) {}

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

int NextTabStop(int x, const TextFlow& flow) {
    int last = 0;
    int distance = flow.defaultTab;
    for (const int stop : flow.tabStops) {
        if (stop > x) return stop;
        distance = stop - last;
        last = stop;
    }
    distance = std::max(distance, 1);
    return last + ((x - last) / distance + 1) * distance;
}

} // namespace

int NextCharacter(const std::u16string& text, int position) {
    const int length = static_cast<int>(text.size());
    if (position >= length) return length;
    position += IsPairStart(text, position) ? 2 : 1;
    while (position < length && IsAccent(text[static_cast<size_t>(position)]))
        ++position;
    return position;
}

int PreviousCharacter(const std::u16string& text, int position) {
    while (position > 1 && IsAccent(text[static_cast<size_t>(position) - 1]))
        --position;
    return std::max(position - (position > 1 && IsPairStart(text, position - 2) ? 2 : 1), 0);
}

void TextLayout::Build(const StyledText& text, const TextFlow& flow, TextMeasure& measure) {
    lines_.clear();
    rights_.assign(static_cast<size_t>(text.Length()), 0);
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
    RunWalker formats(text.Runs());
    int lineStart = start;
    int breakAt = start;
    int x = 0;
    for (int i = start; i < end;) {
        const int size = flow.mask || !IsPairStart(units, i) ? 1 : 2;
        const char16_t* character = flow.mask ? &flow.mask : &units[static_cast<size_t>(i)];
        const int right = *character == u'\t' ? NextTabStop(x, flow)
                                              : x + measure.Advance(formats.At(i), character, size);
        if (flow.wraps && right > flow.width && i > lineStart && !IsBlank(*character)) {
            const int next = breakAt > lineStart ? breakAt : i;
            int lineEnd = next;
            while (lineEnd > lineStart + 1 && IsBlank(units[static_cast<size_t>(lineEnd) - 1]))
                --lineEnd;
            AddLine(text, lineStart, lineEnd, next, flow, measure);
            i = lineStart = next;
            x = 0;
            continue;
        }
        rights_[static_cast<size_t>(i)] = size == 2 ? x : right;
        rights_[static_cast<size_t>(i + size) - 1] = right;
        x = right;
        i += size;
        if (AllowsBreakBehind(*character)) breakAt = i;
    }
    AddLine(text, lineStart, end, std::min(end + 1, text.Length()), flow, measure);
}

void TextLayout::AddLine(const StyledText& text, int start, int end, int next, const TextFlow& flow,
                         TextMeasure& measure) {
    TextLine line{.start = start, .end = end, .next = next, .x = 0, .top = 0, .width = 0};
    if (!lines_.empty()) line.top = lines_.back().top + lines_.back().Height();
    if (end > start) line.width = rights_[static_cast<size_t>(end) - 1];
    const int room = std::max(flow.width - line.width, 0);
    line.x = flow.align == TextAlign::Left ? 0 : flow.align == TextAlign::Right ? room : room / 2;

    const auto cover = [&](FormatId format) {
        const TextMeasure::Height height = measure.HeightOf(format);
        line.ascent = std::max(line.ascent, height.ascent);
        line.descent = std::max(line.descent, height.descent);
    };
    int runStart = 0;
    for (const FormatRun& run : text.Runs()) {
        if (runStart < next && runStart + run.length > start) cover(run.format);
        runStart += run.length;
    }
    if (next == start) cover(flow.emptyFormat);
    lines_.push_back(line);
}

int TextLayout::Width() const {
    return std::ranges::max_element(lines_, {}, &TextLine::width)->width;
}

int TextLayout::LineOf(int position) const {
    const auto above = std::ranges::upper_bound(lines_, position, {}, &TextLine::start);
    return std::max(static_cast<int>(above - lines_.begin()) - 1, 0);
}

int TextLayout::LineAt(int y) const {
    const auto above = std::ranges::upper_bound(lines_, y, {}, &TextLine::top);
    return std::max(static_cast<int>(above - lines_.begin()) - 1, 0);
}

int TextLayout::XIn(int line, int position) const {
    const TextLine& found = lines_[static_cast<size_t>(line)];
    const int last = std::min(position, found.end);
    return found.x + (last > found.start ? rights_[static_cast<size_t>(last) - 1] : 0);
}

int TextLayout::PositionAt(const std::u16string& text, int line, int x) const {
    const TextLine& found = lines_[static_cast<size_t>(line)];
    int position = found.start;
    while (position < found.end) {
        const int next = NextCharacter(text, position);
        if (x < (XIn(line, position) + XIn(line, next)) / 2) break;
        position = next;
    }
    return std::min(position, found.end);
}

} // namespace platform
