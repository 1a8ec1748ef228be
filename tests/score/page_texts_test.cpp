#include "score/text/page_texts.h"

#include "graphics/memory_surface.h"
#include "score/options/music_options.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/system_stave.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

TEST(PageTexts, TitlesFitBetweenTheMarginsAndAboveTheirComposers) {
    constexpr int pixels = 500;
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
        const auto add = [&](const StyleId& style, const String& words) -> const Item& {
            return *music.GetSystemStave().GetBarAt(1)->AddItem(std::make_shared<SystemTextItem>(
                0, StyledString(words, music.GetHouseStyle().TextStyles().Find(style))));
        };
        const Item& composer =
            add(StyleIds::TextSystemPageAlignedComposer, u"Wolfgang Amadeus Composer-Longname");
        const Item& title = add(StyleIds::TextSystemPageAlignedTitle, each.title);

        MemorySurface surface(pixels, pixels);
        MusicPainter painter{PartSelection(), ScreenPainting};
        painter.SetSurface(&surface);
        painter.AttachMusic(&music);
        const MusicOptions& rules = *painter.GetEngravingRules();
        const PartSelection part;
        painter.SetViewport(pixels, pixels, rules.GetPageW(part), rules.GetPageH(part));
        DrawnRegionList regions;
        painter.SetRegionList(&regions);
        DrawPageTexts(music, TextPage(), painter);
        painter.SetSurface(nullptr);

        const auto shownTitle = std::ranges::find(regions, &title, &DrawnRegion::item);
        const auto shownComposer = std::ranges::find(regions, &composer, &DrawnRegion::item);
        ASSERT_TRUE(shownTitle != regions.end() && shownComposer != regions.end());
        constexpr int rounding = 2;
        EXPECT_GE(shownTitle->left, rules.GetPageLMargin(part) - rounding);
        EXPECT_LE(shownTitle->right, rules.GetPageW(part) - rules.GetPageRMargin(part) + rounding);
        EXPECT_EQ(shownComposer->lift < 0, each.pushesComposer);
    }
}

} // namespace
