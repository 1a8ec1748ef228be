#include "score/text/page_texts.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/songs.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/painting/position_aids.h"
#include "score/staves/system_stave.h"
#include "score/text/footnotes.h"
#include "score/text/score_text_source.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <utility>
#include <vector>

namespace {

using Align = TextStyle::Align;

bool IsRightHandPage(int number) {
    return number % 2 != 0;
}

struct Margins {
    int left;
    int right;
};

Margins MarginsOf(const MusicOptions& rules, const PartSelection& part, int pageNumber) {
    if (IsRightHandPage(pageNumber))
        return {rules.GetRightPageLMargin(part), rules.GetRightPageRMargin(part)};
    return {rules.GetPageLMargin(part), rules.GetPageRMargin(part)};
}

bool RepeatsOn(const TextStyle& style, const TextPage& page) {
    // The values have to match those of GetRepeatType, which are compared with them as plain
    // numbers.
    enum RepeatType : uint8_t { Never, EvenPages, OddPages, AllPages };
    if (page.isFirst && style.IsNotOnFirstPage()) return false;
    const bool isOdd = IsRightHandPage(page.number);
    switch (style.GetRepeatType()) {
    case EvenPages:
        return !isOdd;
    case OddPages:
        return isOdd;
    // Never ends up here, too, but DrawPageTexts passes on only styles whose type is not 0.
    default:
        return true;
    }
}

// A header for later pages is seen where it hangs while it is selected: so it can be typed there.
bool IsChosenHere(const SystemTextItem& text, const TextPage& page, const MusicPainter& painter) {
    const int bar = text.GetBar()->GetIndex();
    return bar >= page.firstBar && bar <= page.lastBar && painter.IsSelected(&text);
}

// Between the margins, or above or below its place in the music.
int FindX(const Text& item, const TextPage& page, Align alignment, const MusicOptions& rules,
          const PartSelection& part) {
    // The style is used without a check, so the item must have one.
    const TextStyle& style = *item.GetTextStyle();
    const Bar& bar = *item.GetBar();
    const bool isHere = bar.GetIndex() >= page.firstBar && bar.GetIndex() <= page.lastBar;
    // A header repeated on another page has no bar there to stand at, and so goes on to the
    // margins, even if its style is not aligned to the page.
    if (!style.HasFlag(TextStyle::PageAligned) && isHere)
        return page.x + bar.GetSpacing().GetXForPosition(part.part, item.Position(), true) +
               item.GetDx(part);

    const Margins margins = MarginsOf(rules, part, page.number);
    const int left = page.x + margins.left;
    const int right = page.x + rules.GetPageW(part) - margins.right;
    // Asks the style, not the parameter: FindSide has already turned LeftMargin into Left, and the
    // two differ just here.
    const bool isIndented =
        style.HasFlag(TextStyle::AddsSystemIndent) && style.GetAlignment() != Align::LeftMargin;
    // The indent counts for left alignment only, as the next two lines replace x. With a left edge
    // of 400 and a right one of 6000, a centred text stands at 3200.
    int x = isIndented ? page.x + page.staveStart : left;
    if (alignment == Align::Right) x = right;
    if (alignment == Align::Centre) x = (left + right) / 2;
    return style.HasFlag(TextStyle::AddsItemDx) ? x + item.GetDx(part) : x;
}

int FindTop(const Text& item, const TextPage& page, const MusicOptions& rules,
            const PartSelection& part) {
    // A subtitle can hang on a later bar than the title.
    const int bar = item.GetBar()->GetIndex();
    // Needs the songs in the order of their bars. Searched from the end, songs at bars 0 and 20
    // give a title at bar 21 the top of the second one. Texts that are no titles keep to the top
    // margin.
    const auto song = std::find_if(page.songs.rbegin(), page.songs.rend(),
                                   [&](const SongTitles& each) { return each.bar <= bar; });
    if (song != page.songs.rend() && IsTitle(item)) return song->top;
    return rules.GetPageH(part) - rules.GetPageTMargin(part);
}

void DrawText(const Text& item, const TextPage& page, MusicPainter& painter, int lift = 0) {
    painter.SetBar(item.GetBar());
    const TextStyle& style = *item.GetTextStyle();
    const MusicOptions& rules = *painter.GetEngravingRules();
    const PartSelection& part = painter.GetPart();

    const auto [x, alignment] = FindPlaceAcross(item, page, rules, part);
    TextDrawing drawing;
    drawing.alignment = alignment;

    int y = item.GetDy(part);
    // Footnotes are stacked from the lower margin by their lifts alone; the default height of
    // their style would shift the stack.
    if (!item.IsFootnote()) y += style.GetDefaultY(part, 0);
    if (style.GetSnapType() == TextStyle::Snap::PageTop)
        y += FindTop(item, page, rules, part);
    else
        y += rules.GetPageBMargin(part);
    painter.SetLift(lift);
    item.GetStyledString().Draw({.item = &item}, painter, {x, y + lift}, drawing);
    // The next text drawn with this painter would otherwise inherit the lift.
    painter.SetLift(0);
    const BarSpacing& bar = item.GetBar()->GetSpacing();
    DrawArrowToBar(item, {x, y + lift},
                   page.x + bar.GetXForPosition(part.part, item.Position(), true), painter);
}

InkBox MeasureText(const Text& item, const TextPage& page, MusicPainter& painter) {
    InkBox box;
    const InkScope measuring(painter, &box, InkScope::Use::Measure);
    // The same drawing as the real one, so that the box cannot differ from it in place or
    // alignment. It is measured without a lift, which callers add themselves.
    DrawText(item, page, painter);
    return box;
}

// The texts at the head of a page, where their styles put them. Those that nobody moved keep clear
// of all that stand there already, whatever is written in them.
class PageHead {
public:
    explicit PageHead(int pageTop) : pageTop_(pageTop) {}

    // On its way from a lift on: upwards past what it stands above, as the name of a part does, as
    // far as the paper goes, and else downwards.
    enum class Way : uint8_t { Up, Nearest };
    // Answers the lift with which the ink keeps its distance. Ink from 940 to 980 that meets a
    // text from 900 to 1000 goes down by 104, so that its top is at 876; with Way::Up it rises by
    // 84, to a bottom of 1024.
    int FindLift(const PageRect& ink, Way way = Way::Nearest, int lift = 0) const {
        bool goesUp = way == Way::Up;
        // The direction is settled once, before the loop. Choosing it anew for each obstacle could
        // send the text to and fro between two of them without end.
        if (const PageRect* const other = FindMet(ink, lift)) goesUp |= ink.top + lift > other->top;
        // Never below the starting lift, so a text that begins too high already is not pulled down
        // by this limit.
        const int highest = std::max(pageTop_ - kDistance - ink.top, lift);
        while (const PageRect* const other = FindMet(ink, lift)) {
            lift =
                goesUp ? other->top + kDistance - ink.bottom : other->bottom - kDistance - ink.top;
            // At the edge of the paper the search gives up, even if the text still meets another
            // one there.
            if (lift >= highest) return highest;
        }
        return lift;
    }
    void Add(const PageRect& ink, int lift) {
        placed_.push_back({ink.left, ink.top + lift, ink.right, ink.bottom + lift});
    }

private:
    static constexpr int kDistance = 24; // 1/32 spaces

    const PageRect* FindMet(const PageRect& ink, int lift) const {
        const auto met = std::ranges::find_if(placed_, [&](const PageRect& other) {
            // Sides may touch, but above and below a gap of kDistance is needed. A gap of exactly
            // 24 is enough, and FindLift relies on that: it moves a text to just this distance,
            // which must no longer count as a meeting.
            return ink.left < other.right && other.left < ink.right &&
                   ink.bottom + lift < other.top + kDistance &&
                   other.bottom < ink.top + lift + kDistance;
        });
        // Points into placed_, so it holds only until the next Add.
        return met == placed_.end() ? nullptr : &*met;
    }

    int pageTop_;
    std::vector<PageRect> placed_;
};

// Where titles and names stand, beside the heights that their styles give them.
struct PlacedTitle {
    const SystemTextItem* text;
    PageRect ink;
    // False for a text that was moved by hand: it stays where it is, and others make way for it.
    bool gives;
    int lift = 0;
};

// The poet and the composer stay in one line when only one of them gives way to the title.
void KeepNamesInLine(std::span<PlacedTitle> names, const PartSelection& part) {
    const auto height = [&](const PlacedTitle& name) {
        return name.text->GetTextStyle()->GetDefaultY(part, 0);
    };
    for (const PlacedTitle& lower : names) {
        // Only a move downwards is shared; a name that had to rise does not take the others along.
        if (lower.lift >= 0) continue;
        for (PlacedTitle& name : names)
            if (name.gives && height(name) == height(lower))
                name.lift = std::min(name.lift, lower.lift);
    }
}

// Titles first, from the top, then the names beside them.
void DrawTitles(const std::vector<const SystemTextItem*>& texts, const TextPage& page,
                PageHead& head, MusicPainter& painter) {
    const PartSelection& part = painter.GetPart();
    std::vector<PlacedTitle> placed;
    for (const SystemTextItem* const text : texts) {
        const InkBox box = MeasureText(*text, page, painter);
        // Texts that hang from elsewhere or leave no ink are drawn at once and take up no room at
        // the head.
        if (text->GetTextStyle()->GetSnapType() == TextStyle::Snap::PageTop && !box.IsEmpty())
            placed.push_back({text, box.Get(), text->GetDy(part) == 0});
        else
            DrawText(*text, page, painter);
    }
    std::ranges::stable_sort(placed, {}, [&](const PlacedTitle& each) {
        // Negated, so that the highest comes first. Those of equal height stay in the order of the
        // music.
        return -each.text->GetTextStyle()->GetDefaultY(part, 0);
    });
    // Centred texts move to the front and count as titles; what is returned is the range of the
    // others, the names. Both keep their order by height.
    const auto names = std::ranges::stable_partition(placed, [](const PlacedTitle& each) {
        return each.text->GetTextStyle()->GetAlignment() == Align::Centre;
    });
    for (PlacedTitle& title : std::span(placed.begin(), names.begin())) {
        if (title.gives) title.lift = head.FindLift(title.ink);
        head.Add(title.ink, title.lift);
    }
    // Looks for room beside the titles only, as no name is added yet. The lifts found here are
    // just proposals, which have to be complete before the names can be brought into line.
    for (PlacedTitle& name : names)
        if (name.gives) name.lift = head.FindLift(name.ink);
    KeepNamesInLine(names, part);
    for (PlacedTitle& name : names) {
        // Starts from the shared lift and now meets the names added before, too, so that two on
        // the same side do not cover each other.
        if (name.gives) name.lift = head.FindLift(name.ink, PageHead::Way::Nearest, name.lift);
        head.Add(name.ink, name.lift);
    }
    // Drawn last, when no lift can change any more.
    for (const PlacedTitle& each : placed)
        DrawText(*each.text, page, painter, each.lift);
}

// Headers with one place stand one above the other: that of the score, and the name of a part.
void DrawRepeatedTexts(std::span<const SystemTextItem* const> texts, const TextPage& page,
                       PageHead& head, MusicPainter& painter) {
    const PartSelection& part = painter.GetPart();
    for (const SystemTextItem* const text : texts) {
        const InkBox box = MeasureText(*text, page, painter);
        int lift = 0;
        if (text->GetTextStyle()->GetSnapType() == TextStyle::Snap::PageTop && !box.IsEmpty()) {
            // A header moved by hand keeps its place.
            if (text->GetDy(part) == 0) lift = head.FindLift(box.Get(), PageHead::Way::Up);
            // Hidden ones are drawn like the rest, but push no later header away.
            if (!text->IsHiddenIn(part)) head.Add(box.Get(), lift);
        }
        DrawText(*text, page, painter, lift);
    }
}

// One below the other, the last one on the lower margin, or above the copyright lines there.
void DrawFootnotes(const Music& music, const TextPage& page, int lift, MusicPainter& painter) {
    const PartSelection& part = painter.GetPart();
    const std::vector<const Text*> footnotes =
        FindFootnotes(music, part, page.firstBar, page.lastBar);
    // From the last one up, since the stack grows from the margin.
    for (auto text = footnotes.rbegin(); text != footnotes.rend(); ++text) {
        const TextExtents size = (*text)->GetStyledString().Measure(part);
        painter.SetStave(&(*text)->GetBar()->GetStave());
        // Raised by its depth, so that the lowest part of the text, not its baseline, stands on
        // the stack. With a depth of 10 and a height of 40 each, two footnotes get lifts of 10 and
        // 50.
        DrawText(**text, page, painter, lift + size.depth);
        // GetFootnoteHeight leaves out hidden ones as well; both have to agree.
        if (!(*text)->IsHiddenIn(part)) lift += size.FullHeight();
    }
}

} // namespace

Align FindSide(Align alignment, bool isLeftHandPage) {
    // The outer edge is the left one on a left-hand page and the right one on the other; inside is
    // the reverse.
    if (alignment == Align::Outside) return isLeftHandPage ? Align::Left : Align::Right;
    if (alignment == Align::Inside) return isLeftHandPage ? Align::Right : Align::Left;
    return alignment == Align::LeftMargin ? Align::Left : alignment;
}

PlaceAcross FindPlaceAcross(const Text& item, const TextPage& page, const MusicOptions& rules,
                            const PartSelection& part) {
    const Align alignment =
        FindSide(item.GetTextStyle()->GetAlignment(), !IsRightHandPage(page.number));
    return {FindX(item, page, alignment, rules, part), alignment};
}

void DrawSongTitles(const Music& music, const TextPage& page, const SongTitles& song,
                    MusicPainter& painter) {
    TextPage place(page);
    // With this song alone in the list, FindTop cannot pick the top of another one on the page.
    place.songs = {song};
    std::vector<const SystemTextItem*> titles;
    for (const Item* const item : music.GetSystemStave().GetBarAt(song.bar)->Items())
        if (IsTitle(*item)) titles.push_back(static_cast<const SystemTextItem*>(item));
    painter.ClearXOrigin();
    painter.ClearYOrigin();
    painter.SetStave(&music.GetSystemStave());
    // Starts empty, so the titles keep clear of each other, but not of other texts on the page.
    PageHead head(painter.GetEngravingRules()->GetPageH(painter.GetPart()));
    DrawTitles(titles, place, head, painter);
    painter.SetBar(nullptr);
    painter.SetStave(nullptr);
}

void DrawPageTexts(const Music& music, const TextPage& page, MusicPainter& painter) {
    if (!painter.GetEngravingRules()) return;
    painter.ClearXOrigin();
    painter.ClearYOrigin();
    painter.SetStave(&music.GetSystemStave()); // the mouse finds them there
    std::vector<const SystemTextItem*> shown;
    std::vector<const SystemTextItem*> repeated; // the latest of each style
    // Starts at the first bar of the music, not of the page, because a repeated header holds from
    // its bar on until another of its style replaces it.
    for (int i = 0; i <= page.lastBar; ++i) {
        const Bar* bar = music.GetSystemStave().GetBarAt(i);
        if (!bar) break;
        for (const Item* item : bar->Items()) {
            const auto* text = As<SystemTextItem>(item);
            if (!text || !text->IsOnPage()) continue;
            if (page.leavesOutMoved && text->GetDy(painter.GetPart()) != 0) continue;
            if (text->GetTextStyle()->GetRepeatType() != 0) {
                const auto hasSameStyle = [&](const SystemTextItem* other) {
                    return other->GetTextStyle() == text->GetTextStyle();
                };
                // One that is only seen elsewhere ends none.
                if (text->IsHiddenIn(painter.GetPart()) &&
                    std::ranges::any_of(repeated, hasSameStyle))
                    continue;
                // The later text takes over from the earlier one, so the list has one entry for a
                // style at most.
                std::erase_if(repeated, hasSameStyle);
                repeated.push_back(text);
            } else if (i >= page.firstBar || (i == 0 && page.isFirst)) {
                shown.push_back(text);
            }
        }
    }
    const std::vector<CopyrightLine> copyrights =
        StackCopyrightLines(music, painter.GetPart(), page.firstBar, page.lastBar);
    for (const CopyrightLine& line : copyrights) {
        // Taken out of the others, or DrawTitles would draw it a second time without its lift.
        std::erase(shown, line.text);
        DrawText(*line.text, page, painter, line.lift);
    }
    // Shared by titles and headers. The titles are entered first, so the headers are the ones that
    // give way.
    PageHead head(painter.GetEngravingRules()->GetPageH(painter.GetPart()));
    DrawTitles(shown, page, head, painter);
    // Filtered only after all bars are read: a header that is not for this page must still replace
    // an earlier one of its style.
    std::erase_if(repeated, [&](const SystemTextItem* text) {
        return !RepeatsOn(*text->GetTextStyle(), page) && !IsChosenHere(*text, page, painter);
    });
    // Those that the first page has, too, stand where they stand there.
    std::ranges::stable_partition(repeated, [](const SystemTextItem* text) {
        return !text->GetTextStyle()->IsNotOnFirstPage();
    });
    DrawRepeatedTexts(repeated, page, head, painter);
    DrawFootnotes(music, page, GetCopyrightLift(copyrights), painter);
    painter.SetBar(nullptr);
    painter.SetStave(nullptr);
}
