#include "score/text/footnotes.h"

#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"

#include <algorithm>

// Most scores have none: their bars are not walked.
static bool HasFootnotes(const Music& music) {
    const StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    return std::ranges::any_of(
        styles, [](const auto& style) { return style->IsInUse() && style->IsForFootnotes(); });
}

std::vector<const Text*> FindFootnotes(const Music& music, const PartSelection& part, int firstBar,
                                       int lastBar) {
    // Hidden ones are among the results, so callers have to ask IsHiddenIn themselves. The bars
    // from first to last must exist on the staves of the part.
    std::vector<const Text*> found;
    if (!HasFootnotes(music)) return found;
    for (int bar = firstBar; bar <= lastBar; ++bar) {
        const size_t start = found.size();
        for (const Stave* const stave : music.GetParts().GetPartStaves(part.part))
            for (const Item* const item : stave->GetBarAt(bar)->Items())
                if (item->TypeId() == TypeCode::Text &&
                    static_cast<const Text*>(item)->IsFootnote())
                    found.push_back(static_cast<const Text*>(item));
        // Sorts only what this bar added, which keeps the bars in order. Texts at one position
        // stay in the order of their staves.
        std::stable_sort(
            found.begin() + static_cast<std::ptrdiff_t>(start), found.end(),
            [](const Text* a, const Text* b) { return a->Position() < b->Position(); });
    }
    return found;
}

static bool IsCopyrightLine(const SystemTextItem& text, const PartSelection& part) {
    const TextStyle* const style = text.GetTextStyle();
    // A line that is hidden or was moved by hand takes no part in the stack.
    return style && style->GetId() == StyleIds::TextSystemPageAlignedCopyright &&
           !text.IsHiddenIn(part) && text.GetDy(part) == 0;
}

std::vector<CopyrightLine> StackCopyrightLines(const Music& music, const PartSelection& part,
                                               int firstBar, int lastBar) {
    std::vector<CopyrightLine> lines;
    for (int bar = firstBar; bar <= lastBar; ++bar)
        for (const Item* const item : music.GetSystemStave().GetBarAt(bar)->Items())
            if (const auto* text = As<SystemTextItem>(item); text && IsCopyrightLine(*text, part))
                lines.push_back({text, 0});
    int height = 0;
    for (auto line = lines.rbegin(); line != lines.rend(); ++line) {
        const StyledString& words = line->text->GetStyledString();
        // Looks only at lines below this one, which have their lifts already. If A, B, A are each
        // 40 high, the last A gets 0, B gets 40, and the first A shares the 0 of the last. Plain
        // text is compared, so a different font makes no different line.
        const auto same = std::find_if(lines.rbegin(), line, [&](const CopyrightLine& lower) {
            return lower.text->GetStyledString().GetPlainText(part) == words.GetPlainText(part);
        });
        line->lift = same == line ? height : same->lift;
        if (same == line) height += words.Measure(part).FullHeight();
    }
    return lines;
}

int GetCopyrightLift(const std::vector<CopyrightLine>& lines) {
    // The first line need not be the highest, as it may share the place of a lower one.
    return lines.empty() ? 0 : std::ranges::max(lines, {}, &CopyrightLine::lift).lift;
}

int GetFootnoteHeight(const Music& music, const PartSelection& part, int firstBar, int lastBar) {
    constexpr int gapAbove = 96; // low notes and pedal marks of the last stave reach into it
    // The lift of the uppermost line is the height of those below it, so one line alone adds
    // nothing. With 40 from there and a footnote of 50, the result is 40 + 50 + 96 = 186.
    int height = GetCopyrightLift(StackCopyrightLines(music, part, firstBar, lastBar));
    for (const Text* const text : FindFootnotes(music, part, firstBar, lastBar))
        if (!text->IsHiddenIn(part)) height += text->GetStyledString().Measure(part).FullHeight();
    return height == 0 ? 0 : height + gapAbove;
}
