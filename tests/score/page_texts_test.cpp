/*
 * Paints one page of a small score into a bitmap and checks where the texts of page-aligned styles
 * come to stand. AddText hangs a text on a bar of the system stave and returns the very item; Draw
 * paints a page and fills a list of regions; a test then finds the region whose item has that
 * address. A region tells the box in page units, with heights growing upwards, and the lift by
 * which the text was moved from its usual place. One test paints nothing and looks at the bars
 * that an edit reports as changed.
 */
#include "score/text/page_texts.h"

#include "graphics/memory_surface.h"
#include "score/bars/changed_bars.h"
#include "score/options/music_options.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/staves/system_stave.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

namespace {

// The item lives on in its bar after the local shared pointer is gone, so the reference holds as
// long as the bar keeps it. Tests compare its address with DrawnRegion::item.
Item& AddText(Music& music, int bar, const StyleId& style, const String& words) {
    return *music.GetSystemStave().GetBarAt(bar)->AddItem(std::make_shared<SystemTextItem>(
        0, StyledString(words, music.GetHouseStyle().TextStyles().Find(style))));
}

// The viewport maps the whole page, as the engraving rules measure it, onto 500 by 500 pixels, so
// the regions come back in page units and can be compared with the margins. The rules are asked of
// the painter, hence the music is attached first.
void Draw(Music& music, const TextPage& page, DrawnRegionList& regions) {
    constexpr int pixels = 500;
    MemorySurface surface(pixels, pixels);
    MusicPainter painter{PartSelection(), ScreenPainting};
    painter.SetSurface(&surface);
    painter.AttachMusic(&music);
    const MusicOptions& rules = *painter.GetEngravingRules();
    painter.SetViewport(pixels, pixels, rules.GetPageW(PartSelection()),
                        rules.GetPageH(PartSelection()));
    painter.SetRegionList(&regions);
    DrawPageTexts(music, page, painter);
    painter.SetSurface(nullptr);
}

TEST(PageTexts, TitlesFitBetweenTheMarginsAndAboveTheirAuthors) {
    const struct {
        const WChar* title;
        bool pushesComposer;
    } cases[] = {
        {u"Song", false},
        {u"A Long Title That Goes Gently Along", true},
        {u"A very long title of a song that nobody could ever remember by heart, not even its "
         u"singers",
         false}, // smaller letters leave room
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        ScoreSketch sketch;
        sketch.Write(0, 1, 1, "c5/1");
        Music& music = sketch.music;
        const Item& composer = AddText(music, 1, StyleIds::TextSystemPageAlignedComposer,
                                       u"Wolfgang Amadeus Composer-Longname");
        const Item& poet = AddText(music, 1, StyleIds::TextSystemPageAlignedLyricist, u"Anon.");
        const Item& title = AddText(music, 1, StyleIds::TextSystemPageAlignedTitle, each.title);
        DrawnRegionList regions;
        Draw(music, TextPage(), regions);

        const auto shownTitle = std::ranges::find(regions, &title, &DrawnRegion::item);
        const auto shownComposer = std::ranges::find(regions, &composer, &DrawnRegion::item);
        const auto shownPoet = std::ranges::find(regions, &poet, &DrawnRegion::item);
        ASSERT_TRUE(shownTitle != regions.end() && shownComposer != regions.end());
        ASSERT_NE(shownPoet, regions.end());
        constexpr int rounding = 2;
        const PartSelection part;
        const MusicOptions& rules = music.GetEngravingRules();
        EXPECT_GE(shownTitle->left, rules.GetPageLMargin(part) - rounding);
        EXPECT_LE(shownTitle->right, rules.GetPageW(part) - rules.GetPageRMargin(part) + rounding);
        // A negative lift is a move downwards: the second title is wide enough to push the
        // composer down, while the third, though longer, is set smaller and leaves the composer in
        // place.
        EXPECT_EQ(shownComposer->lift < 0, each.pushesComposer);
        EXPECT_EQ(shownPoet->lift, shownComposer->lift); // one line
    }
}

// Whatever is written there, and wherever their styles put them.
TEST(PageTexts, TextsAtTheHeadOfAPageStandClearOfEachOther) {
    const String longName =
        u"A Poet or a Composer whose Name goes on beyond the Middle of the Page";
    const struct {
        const WChar* title;
        String composer;
        String poet;
    } cases[] = {
        {u"Variations and Fugue on a Theme\\n\\by George Frideric Handel", u"Brahms", u"Anon."},
        {u"Song", longName, longName},
        {u"A Title\\n\\of Three\\n\\Lines", longName, longName},
    };
    for (const auto& each : cases) {
        ScoreSketch sketch;
        sketch.Write(0, 1, 1, "c5/1");
        // A failure prints the positions in this list: "4 on 2" means that the poet's name covers
        // the first composer text.
        const std::vector<const Item*> texts = {
            &AddText(sketch.music, 1, StyleIds::TextSystemPageAlignedTitle, each.title),
            &AddText(sketch.music, 1, StyleIds::TextSystemPageAlignedSubtitle, u"For Piano"),
            &AddText(sketch.music, 1, StyleIds::TextSystemPageAlignedComposer, each.composer),
            &AddText(sketch.music, 1, StyleIds::TextSystemPageAlignedComposer, u"arr. Nobody"),
            &AddText(sketch.music, 1, StyleIds::TextSystemPageAlignedLyricist, each.poet)};
        DrawnRegionList regions;
        Draw(sketch.music, TextPage(), regions);
        std::vector<DrawnRegion> shown;
        for (const Item* const text : texts)
            shown.push_back(*std::ranges::find(regions, text, &DrawnRegion::item));
        for (size_t i = 0; i < shown.size(); ++i)
            for (size_t k = 0; k < i; ++k) {
                const DrawnRegion& a = shown[i];
                const DrawnRegion& b = shown[k];
                const bool isBeside = a.left >= b.right || b.left >= a.right;
                // Height that both boxes share; a gap between them gives a negative number. Boxes
                // from 100 to 200 and from 160 to 300 share 40, which is under the 48 allowed
                // below and passes. The inner minima and maxima make this independent of which
                // edge is called top.
                const int overlap = std::min(std::max(a.top, a.bottom), std::max(b.top, b.bottom)) -
                                    std::max(std::min(a.top, a.bottom), std::min(b.top, b.bottom));
                constexpr int leading = 48; // that fonts have below their letters
                EXPECT_TRUE(isBeside || overlap < leading)
                    << &each - cases << ": " << i << " on " << k;
            }
    }
}

// Moves the default position of the subtitle's style and draws the same two items again: the
// subtitle must come out at nearly the same height, whatever its style says.
TEST(PageTexts, SubtitlesOfOldStylesStandBelowTheTitle) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/1");
    Music& music = sketch.music;
    const Item& subtitle =
        AddText(music, 1, StyleIds::TextSystemPageAlignedSubtitle, u"For Two Voices");
    const Item& title = AddText(music, 1, StyleIds::TextSystemPageAlignedTitle, u"A Song");
    TextStyle& style =
        *music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemPageAlignedSubtitle);
    const auto getSubtitleTop = [&] {
        DrawnRegionList regions;
        Draw(music, TextPage(), regions);
        EXPECT_TRUE(std::ranges::find(regions, &title, &DrawnRegion::item) != regions.end());
        return std::ranges::find(regions, &subtitle, &DrawnRegion::item)->top;
    };
    const int usual = getSubtitleTop();
    EditableTypeOptions place = style.GetDefaultPosition();
    constexpr int higher = 80;
    place.DefaultDy = static_cast<int16_t>(place.DefaultDy - higher);
    style.SetDefaultPosition(place);
    // Less than the 80 units of the change, so a subtitle that simply followed its style would
    // fail.
    constexpr int rounding = 30;
    EXPECT_NEAR(getSubtitleTop(), usual, rounding);
}

TEST(PageTexts, CopyrightLinesOfSongsOnAPageStandOneAboveTheOther) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/1");
    sketch.Write(0, 2, 1, "c5/1");
    const auto add = [&](int bar, const String& words) {
        return &AddText(sketch.music, bar, StyleIds::TextSystemPageAlignedCopyright, words);
    };
    const Item* const first = add(1, u"Copyright by the school");
    const Item* const second = add(2, u"Copying is allowed");
    TextPage page;
    page.lastBar = 2;
    // Returns a copy, since the list of regions ends with the call.
    const auto find = [&](const Item* line) {
        DrawnRegionList regions;
        Draw(sketch.music, page, regions);
        return *std::ranges::find(regions, line, &DrawnRegion::item);
    };
    // The line of the later bar keeps the usual place, and that of the earlier one is raised above
    // it.
    EXPECT_EQ(find(second).lift, 0);
    EXPECT_GT(find(first).lift, 0);
    // Added to the second bar but worded like the first line, it has to land at the height of that
    // line instead of opening a third one.
    const Item* const repeated = add(2, u"Copyright by the school");
    EXPECT_EQ(find(repeated).lift, find(first).lift) << "the same words are one line";
}

TEST(PageTexts, ALongNameOfAPartStandsAboveTheTitle) {
    for (const String& name : {u"Flute"_s, u"Contrabass Clarinet, from the Distance"_s}) {
        ScoreSketch sketch;
        sketch.Write(0, 1, 1, "c5/1");
        const Item& part =
            AddText(sketch.music, 1, StyleIds::TextSystemPageAlignedInstrnametopleft, name);
        AddText(sketch.music, 1, StyleIds::TextSystemPageAlignedTitle, u"A Song of the Sea");
        DrawnRegionList regions;
        Draw(sketch.music, TextPage(), regions);
        const auto shown = std::ranges::find(regions, &part, &DrawnRegion::item);
        ASSERT_NE(shown, regions.end());
        // The lift is above zero for the long name and not for "Flute", which has room beside the
        // title.
        EXPECT_EQ(shown->lift > 0, name != u"Flute");
    }
}

TEST(PageTexts, TheNameOfAPartDoesNotCoverTheRunningHeader) {
    ScoreSketch sketch;
    sketch.AddBars(8);
    const Item& name =
        AddText(sketch.music, 1, StyleIds::TextSystemPageAlignedHeaderNotp1, u"Upper Bells");
    const Item& header = AddText(sketch.music, 1, StyleIds::TextSystemPageAlignedHeader, u"Songs");
    DrawnRegionList regions;
    // Both texts hang on bar 1, which isn't on this page; they appear because running headers
    // carry on to later pages.
    Draw(sketch.music, {.number = 2, .firstBar = 5, .lastBar = 8}, regions);
    const auto shownHeader = std::ranges::find(regions, &header, &DrawnRegion::item);
    const auto shownName = std::ranges::find(regions, &name, &DrawnRegion::item);
    ASSERT_TRUE(shownHeader != regions.end() && shownName != regions.end());
    // The lower edge of the name must not lie below the upper edge of the header, so the name
    // stands above it without any overlap.
    EXPECT_GE(std::min(shownName->top, shownName->bottom),
              std::max(shownHeader->top, shownHeader->bottom));
}

// A text that only parts show doesn't end the running header of the score.
TEST(PageTexts, AChangedHeaderIsDrawnAgainOnAllPages) {
    ScoreSketch sketch;
    sketch.AddBars(8);
    auto& header = static_cast<SystemTextItem&>(
        AddText(sketch.music, 1, StyleIds::TextSystemPageAlignedHeader, u"Songs"));
    // The cases share one header and run in this order, so each change works on the outcome of
    // those before it.
    const std::function<void(const BarEditContext&)> cases[] = {
        [&](const auto& edit) { header.GetStyledString().SetTextUndoable(u"Airs", edit); },
        [&](const auto& edit) { header.SetColour(0xFF, edit); },
        [&](const auto& edit) { header.SetDx(40, edit); },
        [&](const auto& edit) { header.SetDy(40, edit); },
        [&](const auto& edit) { header.Hide(edit); },
    };
    for (const auto& change : cases) {
        const EditContext edit;
        change(BarEditContext(edit, 1));
        // The edit is made in bar 1, but the text shows on the pages that follow, so the change
        // has to reach up to the last bar.
        EXPECT_EQ(edit.Changes().LastChanged(), int{ChangedBars::kLastBar});
    }
}

TEST(PageTexts, HeadersGoOnUntilAnotherOneIsSeen) {
    // Page 2 begins with bar 5, where the second header is. Draw paints the full score, which
    // doesn't show a text for parts only, so the first header goes on; a visible one ends it.
    const struct {
        ItemVisibility later;
        bool goesOn;
    } cases[] = {{ItemVisibility::PartsOnly, true}, {ItemVisibility::Shown, false}};
    for (const auto& each : cases) {
        ScoreSketch sketch;
        sketch.AddBars(8);
        const Item& header =
            AddText(sketch.music, 1, StyleIds::TextSystemPageAlignedHeader, u"Songs");
        AddText(sketch.music, 5, StyleIds::TextSystemPageAlignedHeader, u"Voice")
            .SetVisibility(each.later, BarEditContext(EditContext(), 5));
        DrawnRegionList regions;
        Draw(sketch.music, {.number = 2, .firstBar = 5, .lastBar = 8}, regions);
        EXPECT_EQ(std::ranges::find(regions, &header, &DrawnRegion::item) != regions.end(),
                  each.goesOn);
    }
}

} // namespace
