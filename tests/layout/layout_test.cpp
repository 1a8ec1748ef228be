/*
 * Lays out small scores built in memory and checks where bars, lines and staves come to stand, and
 * what is drawn there. LayoutFixture holds the music, the options and the source that joins them;
 * a Page made from it writes the horizontal positions into the music's bars. BarX and BarEndX read
 * them there, so they tell the result of the latest layout. Ends of systems and pages are
 * exclusive, one past the last bar, and y grows upwards. Drawing is checked by painting the page
 * and searching the regions or the ink that it leaves.
 */
#include "layout/measured_lines.h"
#include "layout/page.h"
#include "layout/page_painter.h"
#include "layout/place_finder.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/item_placer.h"
#include "score/edits/pick_up_bar.h"
#include "score/edits/respacer.h"
#include "score/engraving/stave_outline.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/symbol_list.h"
#include "score/lines/system_line.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/painting/ink.h"
#include "score/painting/music_painter.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"
#include "score/text/footnotes.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/drawing.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>

namespace {

// A stave of empty 4/4 bars on A4 paper.
struct LayoutFixture {
    explicit LayoutFixture(int bars) { BuildEmptyScore(music, 1, bars); }

    Page LayOut(int firstBar = 1) { return Page(source, firstBar, 1); }
    int BarX(int bar) const { return music.GetScoreBar(bar).GetLayout(kFullScore).x; }
    // The last entry may lie beyond the barline: where the next bar begins with a key, the room
    // for that key comes after BarEnd.
    int BarEndX(int bar) const {
        const SpacingList& entries = music.GetScoreBar(bar).GetSpacings(kFullScore);
        return entries[entries.Count() - 1].GetX();
    }

    // Music and options stand before source, which is initialised from them. It sees later changes
    // to both, so a test can alter them and call LayOut again.
    Music music;
    ScoreOptions options;
    LayoutSource source{music, options, PartSelection()};
};

TEST(Layout, EmptyBarsShareTheSystem) {
    LayoutFixture score(8);
    const Page page = score.LayOut();
    ASSERT_EQ(page.GetSystemCount(), 1);
    // All bars are equally wide: (3639 - 345) / 8 is 411.75, and each start is rounded by itself,
    // 756.75 to 757 and 1168.5 to 1169.
    EXPECT_EQ(score.BarX(1), 345);
    EXPECT_EQ(score.BarX(2), 757);
    EXPECT_EQ(score.BarX(3), 1169);
    EXPECT_EQ(score.BarEndX(8), 3639);
}

// However many times there are in the line.
TEST(Layout, KeysKeepTheirDistanceFromTheBarline) {
    LayoutFixture score(5);
    ItemPlacer placer(score.music, EditContext());
    Stave& stave = score.music.GetStaveAt(0);
    for (const int bar : {1, 2, 3})
        placer.Add(stave, bar, std::make_shared<TimeSignature>(4, 4));
    placer.Add(stave, 5, std::make_shared<KeySignature>(4));
    // The spacing of all five bars is set anew now that the times and the key are in.
    Respacer(score.music, EditContext()).ResetRange({1, kBarStart}, {5, kBarEnd});
    const Page page = score.LayOut();
    ASSERT_EQ(page.GetSystemCount(), 1);
    const SpacingList& entries = score.music.GetScoreBar(4).GetSpacings(kFullScore);
    const Spacing& end = entries[entries.Count() - 1];
    EXPECT_GT(end.GetGapBefore(), 0);
    // The line is stretched to its full width, but the distance from the barline to the key must
    // be exactly the gap, with no share of the stretching.
    EXPECT_EQ(end.GetX() - entries.BarEnd().GetX(), end.GetGapBefore());
}

// The notes alone move closer together.
TEST(Layout, KeysKeepTheirDistanceFromTheBarlineInALineThatIsTooFull) {
    LayoutFixture score(2);
    ItemPlacer(score.music, EditContext())
        .Add(score.music.GetStaveAt(0), 2, std::make_shared<KeySignature>(4));
    Respacer(score.music, EditContext()).ResetRange({1, kBarStart}, {2, kBarEnd});
    // A reference into the music: after the layout the same entries hold the new positions.
    SpacingList& entries = score.music.GetScoreBar(1).LayoutSpacings(kFullScore);
    constexpr int tooWide = 6000;
    // More than a whole line, which ends near 3639, so the layout has to press the bar together.
    entries.BarEnd().SetGapBefore(tooWide);
    const Page page = score.LayOut();
    const Spacing& end = entries[entries.Count() - 1];
    ASSERT_GT(end.GetGapBefore(), 0);
    EXPECT_LT(entries.BarEnd().GetX(), tooWide);
    // The barline has moved left, yet the gap after it keeps its size, give or take one unit of
    // rounding.
    EXPECT_NEAR(end.GetX() - entries.BarEnd().GetX(), end.GetGapBefore(), 1);
}

TEST(Layout, TheLastSystemSharesItsBarsWithTheOneBefore) {
    LayoutFixture score(9);
    const Page page = score.LayOut();
    ASSERT_EQ(page.GetSystemCount(), 2);
    // Eight bars and a single one would fit as well. Shared, the lines take bars 1 to 5 and 6 to
    // 9.
    EXPECT_EQ(page.GetSystem(0).GetEndBar(), 6);
    EXPECT_EQ(page.GetSystem(1).GetEndBar(), 10);
}

// Eight bars fit into a line.
TEST(Layout, TheLastLineSharesItsBarsWithTheFullOneBeforeIt) {
    LayoutFixture score(17);
    const Page page = score.LayOut();
    ASSERT_EQ(page.GetSystemCount(), 3);
    // The first line stays full with bars 1 to 8. The other nine are shared by the last two lines,
    // five and four.
    EXPECT_EQ(page.GetSystem(0).GetEndBar(), 9);
    EXPECT_EQ(page.GetSystem(1).GetEndBar(), 14);
}

// Long names make the first line narrow, and not the others: eight bars fit into those.
TEST(Layout, LinesShareTheirBarsByTheirOwnWidths) {
    constexpr int longNames = 1000;
    LayoutFixture score(13);
    MusicOptions& rules = score.music.GetEngravingRules();
    rules.SetStaffLeftMarginFullNames(longNames, EditContext());
    const Page page = score.LayOut();
    ASSERT_EQ(page.GetSystemCount(), 2);
    // Five bars stand beside the long names, and the remaining eight fill the second line. Sharing
    // by number alone would make it seven and six.
    EXPECT_EQ(page.GetSystem(0).GetEndBar(), 6);
}

// Lines that keep themselves apart are measured before the last ones share their bars.
TEST(Layout, LinesShareTheirBarsAlikeWhereTheyKeepThemselvesApart) {
    LayoutFixture score(16);
    for (int bar = 1; bar <= 16; ++bar) {
        Bar& filled = *score.music.GetStaveAt(0).GetBarAt(bar);
        // The rest of the empty bar goes first, or it would stand there together with the chords.
        filled.DeleteItemNoUndo(*filled.FindItem(TypeCode::BarRest, 0, 0));
        // The products and remainders are worked out before the shift, which is 0 to 3. Bar 2 has
        // 8 % 11 % 4 = 0 and keeps whole notes, bar 6 has 216 % 11 % 4 = 3 and gets eighths. So
        // the bars differ in width, but alike in each run.
        const auto value = static_cast<int16_t>(kWholeNote >> bar * bar * bar % 11 % 4);
        for (int16_t position = 0; position < kWholeNote; position += value)
            filled.AddItem(MakeChord(position, {37}, value));
    }
    ItemPlacer(score.music, EditContext())
        .Add(score.music.GetStaveAt(0), 1, std::make_shared<KeySignature>(4));
    Respacer(score.music, EditContext()).ResetRange({1, kBarStart}, {16, kBarEnd});
    for (int width = 120; width < 300; width += 10) {
        score.music.GetEngravingRules().SetPageWmm(static_cast<float>(width), EditContext());
        std::vector<int> ends[2];
        // The flag serves as index, too: ends[0] is without automatic breaks, ends[1] with them.
        for (const bool isApart : {false, true}) {
            score.options.SetUseAutoSystemBreaks(isApart, EditContext());
            // Starts after the bar that has the key, so the lines begin with a key already in
            // force.
            const Page page = score.LayOut(2);
            for (int i = 0; i < page.GetSystemCount(); ++i)
                ends[isApart].push_back(page.GetSystem(i).GetEndBar());
        }
        EXPECT_EQ(ends[0], ends[1]) << width << " mm";
    }
}

TEST(Layout, EventsBeginSystemsThatFollowHalfALineAtLeast) {
    const auto addTempo = [](Music& music, int bar) {
        // In the middle of the bar; the system must begin with the whole bar all the same.
        constexpr int16_t inTheBar = 512;
        music.GetSystemStave().GetBarAt(bar)->AddItem(std::make_shared<SystemTextItem>(
            inTheBar, StyledString(u"Allegro", music.GetHouseStyle().TextStyles().Find(
                                                   StyleIds::TextSystemTempo))));
    };
    const auto addMark = [](Music& music, int bar) {
        music.GetSystemStave().GetBarAt(bar)->AddItem(std::make_shared<RehearsalMark>(0, 1, false));
    };
    const struct {
        int bar;
        int endOfFirst;
    } cases[] = {{9, 9}, {6, 6}, {3, 9}};
    for (const auto& [bar, endOfFirst] : cases)
        for (const bool isTempo : {false, true}) {
            // With nine bars the lines would otherwise be shared after bar 5, so the event has to
            // win over that.
            LayoutFixture score(bar == 9 ? 9 : 24);
            score.options.SetUseAutoSystemBreaks(true, EditContext());
            isTempo ? addTempo(score.music, bar) : addMark(score.music, bar);
            EXPECT_EQ(score.LayOut().GetSystem(0).GetEndBar(), endOfFirst) << bar;
        }
}

TEST(Layout, BarsThatShareARepeatSignStayOnOneLine) {
    constexpr int16_t twoBars = 7;
    constexpr int firstSign = 3;
    LayoutFixture score(9);
    Stave& stave = score.music.GetStaveAt(0);
    // Without the signs the break comes between bars 5 and 6, which are about to become a pair.
    ASSERT_EQ(score.LayOut().GetSystem(0).GetEndBar(), 6);
    // The signs cover the pairs 3 and 4, 5 and 6, 7 and 8.
    for (int bar = firstSign; bar < 9; ++bar)
        static_cast<BarRest*>(stave.GetBarAt(bar)->FindItem(TypeCode::BarRest, 0, 0))
            ->SetSymbol(twoBars, BarEditContext(EditContext(), bar));
    const Page page = score.LayOut();
    ASSERT_EQ(page.GetSystemCount(), 2);
    // A break before bar 5 or 7 leaves an even number of bars since the first sign. A break before
    // bar 6 would leave 3 and split a pair.
    EXPECT_EQ((page.GetSystem(0).GetEndBar() - firstSign) % 2, 0);
}

TEST(Layout, SystemsFillThePage) {
    LayoutFixture score(88);
    const Page page = score.LayOut();
    // 88 bars make 11 lines of eight, spread from the top to the bottom of the page. Other tests
    // build on these numbers: bar 86 is in the last line, and 458 is the lowest stave.
    ASSERT_EQ(page.GetSystemCount(), 11);
    EXPECT_EQ(page.GetSystem(0).GetStaves().front().y, 4837);
    EXPECT_EQ(page.GetSystem(10).GetStaves().front().y, 458);
    EXPECT_EQ(page.GetEndBar(), 89);
}

TEST(Layout, TheLastSystemStandsAboveTheFootnotes) {
    LayoutFixture score(104);
    TextStyle* const style =
        score.music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffFootnote);
    for (const int bar : {3, 60})
        score.music.GetStaveAt(0).GetBarAt(bar)->AddItem(
            std::make_shared<Text>(0, StyledString(u"* In the first edition a quaver", style)));
    // The height is asked for all 104 bars, so it counts both footnotes, and must be more than two
    // lines of their text.
    const int height = GetFootnoteHeight(score.music, PartSelection(), 1, 104);
    EXPECT_GT(height, 2 * style->GetScaledSize());
    const Page page = score.LayOut();
    const int lowest = page.GetSystem(page.GetSystemCount() - 1).GetStaves().back().y;
    EXPECT_GE(lowest, 458 + height); // where it stands without any
    // Without footnotes the page takes 88 bars. The room for the notes has to cost at least one of
    // its lines.
    EXPECT_LT(page.GetEndBar(), 89);
}

TEST(Layout, VersesUnderTheLastSystemKeepOutOfTheMargin) {
    LayoutFixture score(88);
    TextStyle* const verse =
        score.music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse5);
    constexpr int16_t depth = -400;
    // Bar 86 belongs to the last of the 11 systems, and a negative depth is below the stave.
    score.music.GetStaveAt(0).GetBarAt(86)->AddItem(
        std::make_shared<LyricItem>(0, StyledString(u"snow", verse), 0, nullptr, depth));
    const Page page = score.LayOut();
    const System& last = page.GetSystem(page.GetSystemCount() - 1);
    // A copy, moved to the height where the stave stands on the page; the room of the system
    // itself stays as it is.
    StaveOutline outline = last.GetRoom().bottom;
    outline.MoveTo(last.GetStaves().back().y);
    const int lowest = outline.FindBottom(last.GetLeftX(), last.GetRightX());
    // Makes sure that the verse is in the outline at all: it reaches at least 200 below the stave.
    // Otherwise the check of the margin would prove nothing.
    EXPECT_LT(lowest, outline.GetStaveBottom() + depth / 2);
    EXPECT_GE(lowest, score.music.GetEngravingRules().GetPageBMargin(PartSelection()));
    // The systems make room by moving up; none of the 88 bars leaves the page.
    EXPECT_EQ(page.GetEndBar(), 89);
}

TEST(Layout, DynamicsUnderTheLastSystemMoveNoLines) {
    LayoutFixture score(88);
    const auto getLowest = [&] {
        const Page page = score.LayOut();
        return page.GetSystem(page.GetSystemCount() - 1).GetStaves().back().y;
    };
    const int usual = getLowest();
    const StyledString forte(
        u"f", score.music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffExpression));
    // As deep and in the same bar as the verse of the test above, yet a text of this kind takes no
    // room from the margin.
    score.music.GetStaveAt(0).GetBarAt(86)->AddItem(
        std::make_shared<Text>(0, forte, kAllVoices, int16_t{0}, int16_t{-400}));
    EXPECT_EQ(getLowest(), usual);
}

// Dialogues stand there between two numbers, for all players.
TEST(Layout, LongTextsOverTheFirstSystemKeepOutOfTheMargin) {
    for (const bool isForAll : {false, true}) {
        LayoutFixture score(8);
        // Taken before the text is added, as the place to compare with.
        const int usual = score.LayOut().GetSystem(0).GetStaves().front().y;
        const auto words = [&](const StyleId& style) {
            return StyledString(u"Breathe\\n\\and begin",
                                score.music.GetHouseStyle().TextStyles().Find(style));
        };
        constexpr int16_t height = 600;
        if (isForAll)
            score.music.GetSystemStave().GetBarAt(2)->AddItem(std::make_shared<SystemTextItem>(
                int16_t{0}, words(StyleIds::TextSystemTempo), int16_t{0}, height));
        else
            score.music.GetStaveAt(0).GetBarAt(2)->AddItem(std::make_shared<Text>(
                0, words(StyleIds::TextStaffPlain), kAllVoices, int16_t{0}, height));
        const Page page = score.LayOut();
        const System& first = page.GetSystem(0);
        // The stave has moved down, as y grows upwards.
        EXPECT_LT(first.GetStaves().front().y, usual);
        StaveOutline outline = first.GetRoom().top;
        outline.MoveTo(first.GetStaves().front().y);
        const int top = outline.FindTop(first.GetLeftX(), first.GetRightX());
        const MusicOptions& rules = score.music.GetEngravingRules();
        // The margin is measured from the upper edge, so its lower limit is the page's height less
        // the margin.
        EXPECT_LE(top, rules.GetPageH(PartSelection()) - rules.GetPageTMargin(PartSelection()));
    }
}

// Its staves would take half of the height that is left.
TEST(Layout, ADuetAmongSingleStavesStaysTogether) {
    Music music;
    BuildEmptyScore(music, 2, 48);
    // The second stave is hidden everywhere but in bar 20, so just the system with that bar has
    // two staves.
    for (int bar = 1; bar <= 48; ++bar)
        if (bar != 20)
            music.GetStaveAt(1).GetBarAt(bar)->SetMakesStaveVisible(false, EditContext());
    const ScoreOptions options;
    const Page page({music, options, PartSelection()}, 1, 1);
    ASSERT_GT(page.GetSystemCount(), 4);
    for (int i = 1; i < page.GetSystemCount(); ++i) {
        const auto& staves = page.GetSystem(i).GetStaves();
        // From the lowest stave of the system above to the top stave of this one. The first system
        // has none above it, so the loop begins with the second.
        const int fromAbove = page.GetSystem(i - 1).GetStaves().back().y - staves.front().y;
        if (staves.size() < 2) continue;
        // The two staves must stand closer to each other than to the system above, or they would
        // look like two systems.
        EXPECT_LT(staves[0].y - staves[1].y, fromAbove);
    }
}

TEST(Layout, StavesOfAnOverfullPageKeepTheRoomThatTheirSignsNeed) {
    Music music;
    BuildEmptyScore(music, 3, 4);
    constexpr int16_t gap = 2600;
    constexpr int16_t belowUpper = -2400;
    // Two gaps of 2600 ask for 5200, while the outer staves of a full page stand 4837 - 458 = 4379
    // apart. So both gaps have to shrink.
    for (const int stave : {0, 1})
        music.GetStaveAt(stave).GetBarAt(1)->SetGapBelowStave(gap, EditContext());
    const auto layOut = [&] {
        const ScoreOptions options;
        const Page page({music, options, PartSelection()}, 1, 1);
        const std::vector<StaveLayout> staves = page.GetSystem(0).GetStaves();
        return std::array{staves[0].y - staves[1].y, staves[1].y - staves[2].y};
    };
    const auto [first, second] = layOut();
    EXPECT_NEAR(first, second, 1);
    // The line that is added next lies 2400 below the upper stave; this makes sure that the
    // shrunken gap is too small for it.
    ASSERT_LT(first, -belowUpper);

    LineStyle* const style = music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffPlain);
    music.GetStaveAt(0).GetBarAt(2)->AddItem(
        std::make_shared<Line>(0, 1, 512, style, int16_t{0}, belowUpper, int16_t{0}, belowUpper));
    const auto [upper, lower] = layOut();
    EXPECT_GT(upper, -belowUpper);
    // What the upper gap gains, the lower one gives up: the sum stays the same, within rounding.
    EXPECT_NEAR(upper + lower, first + second, 1);
}

TEST(Layout, ATimeOfOneStaveIsAnnouncedAtTheEndOfTheLineBefore) {
    LayoutFixture score(16);
    ASSERT_EQ(score.LayOut().GetSystem(0).GetEndBar(), 9);
    // Has to be read now, since the next layout overwrites it.
    const int before = score.BarEndX(8);
    TextStyle* const style =
        score.music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTimesigOnestaffonly);
    const StyledString words(TimeSignature::MakeStackedText(u"6", u"8"), style);
    // A text in the style for times of one stave, at the start of bar 9, which begins the second
    // line.
    score.music.GetStaveAt(0).GetBarAt(9)->AddItem(std::make_shared<Text>(kBarStart, words));
    ASSERT_EQ(score.LayOut().GetSystem(0).GetEndBar(), 9);
    // The line still holds eight bars, but its last bar ends further left, by more than the width
    // of the text, which is announced there.
    EXPECT_LT(score.BarEndX(8), before - words.Measure(PartSelection()).width);
}

TEST(Layout, TimesOfAllStavesStandInOneColumnBeforeARepeat) {
    Music music;
    BuildEmptyScore(music, 2, 4);
    TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTimesigOnestaffonly);
    const StyledString words(TimeSignature::MakeStackedText(u"6", u"8"), style);
    Item* time = nullptr;
    Item* own = nullptr;
    {
        // Lives in a block of its own, so the edit is over before the music is laid out and
        // painted.
        const ScopedEdit edit(music, u"Write");
        ItemPlacer placer(music, edit);
        Stave& stave = music.GetStaveAt(0);
        // The returned pointers are kept to find the drawn regions of the same items later.
        time = placer.Add(stave, 1, std::make_shared<TimeSignature>(3, 4));
        own = placer.Add(stave, 1, std::make_shared<Text>(kBarStart, words));
        placer.Add(stave, 1, std::make_shared<SpecialBarline>(BarlineType::StartRepeat, kBarStart));
    }
    const ScoreOptions options;
    const Page page({music, options, PartSelection()}, 1, 1);
    MusicPainter painter{PartSelection(), PrintPainting};
    DrawnRegionList regions;
    const Drawing drawing(painter, music, regions, 16);
    PagePainter(page, painter).Draw();
    // Answers 0 for an item that was not drawn, so the check for more than 0 also proves that the
    // time was painted.
    const auto getMiddle = [&](const Item* item) {
        const auto drawn = std::ranges::find(regions, item, &DrawnRegion::item);
        return drawn == regions.end() ? 0 : (drawn->left + drawn->right) / 2;
    };
    ASSERT_GT(getMiddle(time), 0);
    EXPECT_NEAR(getMiddle(own), getMiddle(time), 4);
}

TEST(Layout, AMultirestHasItsBarlineAtItsEnd) {
    LayoutFixture score(16);
    score.options.SetShowMultiRests(true, EditContext());
    const Page page = score.LayOut();
    // All 16 empty bars become a single step, and the barline of bar 16 stands at the right edge
    // of the system.
    ASSERT_EQ(page.GetSystem(0).GetSteps().size(), 1u);
    const SpacingList& last = score.music.GetScoreBar(16).GetSpacings(kFullScore);
    EXPECT_EQ(last.BarEnd().GetX(), page.GetSystem(0).GetRightX());
}

// Writes down the last bar of each step, with a blank after each one. "2 8 " means one step for
// bars 1 and 2 and another for bars 3 to 8.
std::string GetStepEnds(const System& system) {
    std::string ends;
    for (const SystemStep& step : system.GetSteps())
        ends += std::to_string(step.lastBar) + " ";
    return ends;
}

TEST(Layout, PausesAndUpbeatsAreCountedInNoMultirest) {
    LayoutFixture score(8);
    score.options.SetShowMultiRests(true, EditContext());
    Music& music = score.music;
    Item* const time = ItemPlacer(music, EditContext())
                           .Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(4, 4));
    ASSERT_TRUE(InsertPickUpBar(music, 1, *time, kQuarterNote, EditContext()));
    // The upbeat has become bar 1, so this counts it, and the score now has nine bars.
    music.GetScoreBar(5).SetPauseType(1, EditContext());
    // The upbeat stands alone, then come bars 2 to 4, the bar with the pause by itself, and bars 6
    // to 9.
    EXPECT_EQ(GetStepEnds(score.LayOut().GetSystem(0)), "1 4 5 9 ");

    score.options.SetUseTacetMultiRests(true, EditContext());
    // The final barline closes the movement at bar 9. As nobody plays until then, one step takes
    // all bars, past upbeat and pause.
    music.GetSystemStave().GetBarAt(9)->AddItem(
        std::make_shared<SpecialBarline>(BarlineType::Final));
    EXPECT_EQ(GetStepEnds(score.LayOut().GetSystem(0)), "9 ") << "a silent movement has all bars";
}

// They are read there all the same.
TEST(Layout, NotesOfAStaveThatThePartLacksInterruptItsMultirest) {
    Music music;
    BuildEmptyScore(music, 2, 4);
    for (const auto& stave : music.Staves())
        stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
    const EditContext edit;
    // The part has the upper stave alone; the chord is written into the lower one and shown on the
    // stave above.
    const PartSelection part(music.GetParts().Add({&music.GetStaveAt(0)}, edit));
    Bar& bar = *music.GetStaveAt(1).GetBarAt(2);
    const std::shared_ptr<NoteRest> chord = MakeChord(0, {37});
    bar.AddItem(chord);
    constexpr uint8_t above = 3;
    chord->SetCrossStaveType(above, bar.Context(edit));
    // The chord was changed behind the spacing's back, so bar 2 is worked out again.
    Respacer(music, edit).UpdateBar(2);
    ScoreOptions options;
    options.SetShowMultiRests(true, EditContext(part, edit));
    const LayoutSource source{music, options, part};
    // Bar 2 stands by itself because of the chord, although the part's own stave is silent there.
    EXPECT_EQ(GetStepEnds(Page(source, 1, 1).GetSystem(0)), "1 2 4 ");
}

// As files of other programs have them, the upbeat and the last bar hold rests of notes.
TEST(Layout, ASilentMovementMayBeginAndEndWithShortBars) {
    LayoutFixture score(8);
    Music& music = score.music;
    score.options.SetShowMultiRests(true, EditContext());
    score.options.SetUseTacetMultiRests(true, EditContext());
    Item* const time = ItemPlacer(music, EditContext())
                           .Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(4, 4));
    ASSERT_TRUE(InsertPickUpBar(music, 1, *time, kQuarterNote, EditContext()));
    music.GetSystemStave().GetBarAt(9)->AddItem(
        std::make_shared<SpecialBarline>(BarlineType::Final));
    const auto write = [&](int bar, const std::shared_ptr<NoteRest>& chord) {
        music.GetStaveAt(0).GetBarAt(bar)->AddItem(chord);
        Respacer(music, EditContext()).ResetRange({bar, kBarStart}, {bar, kBarEnd});
    };
    // A chord without notes is a rest.
    write(1, MakeChord(0, {}));
    write(9, MakeChord(0, {}));
    // The last bar holds an item and does not count as empty, so the silence has to be found in
    // another way.
    ASSERT_FALSE(music.GetScoreBar(9).IsEmpty(kFullScore));
    EXPECT_EQ(GetStepEnds(score.LayOut().GetSystem(0)), "9 ");
    // One real note in the last bar, and the movement is no longer silent: upbeat, bars 2 to 8,
    // and bar 9.
    write(9, MakeChord(512, {37}));
    EXPECT_EQ(GetStepEnds(score.LayOut().GetSystem(0)), "1 8 9 ") << "an upbeat stands alone";
}

// Drums show none.
TEST(Layout, OnlyKeysThatAreSeenEndAMultirest) {
    for (const bool showsKeys : {true, false}) {
        LayoutFixture score(16);
        score.options.SetShowMultiRests(true, EditContext());
        const StyleTable<StaveType>& types = score.music.GetHouseStyle().StaveTypes();
        // Tablature is left out, so that the two stave types differ in whether they show keys.
        const auto type = std::ranges::find_if(types, [&](const auto& each) {
            return each->KeySignatures == showsKeys && !each->IsTab();
        });
        ASSERT_NE(type, types.end());
        score.music.GetStaveAt(0).SetInitialStaveType(type->get());
        ItemPlacer(score.music, EditContext())
            .Add(score.music.GetStaveAt(0), 8, std::make_shared<KeySignature>(3));
        // The key in bar 8 ends the rest after bar 7 where it is seen. Where it is hidden, all 16
        // bars stay together.
        EXPECT_EQ(GetStepEnds(score.LayOut().GetSystem(0)), showsKeys ? "7 16 " : "16 ");
    }
}

// Drums above the others show none.
TEST(Layout, SystemsEndAtKeysThatAnyStaveShows) {
    const EditContext edit;
    Music music;
    BuildEmptyScore(music, 2, 8);
    ScoreOptions options;
    options.SetUseAutoSystemBreaks(true, edit);
    options.SetAutoSystemBreakRule(ScoreOptions::BreakAtEvents, edit);
    // No line has to be filled to some degree before an event may end it.
    options.SetMinFullSystemForAutoSystemBreaks(0, edit);
    const StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
    const auto withoutKeys = std::ranges::find_if(
        types, [](const auto& each) { return !each->KeySignatures && !each->IsTab(); });
    ASSERT_NE(withoutKeys, types.end());
    ItemPlacer(music, edit).Add(music.GetStaveAt(0), 5, std::make_shared<KeySignature>(3));
    // The second round adds to the first: then both staves have the type without keys.
    for (const int drummers : {1, 2}) {
        music.GetStaveAt(drummers - 1).SetInitialStaveType(withoutKeys->get());
        const Page page(LayoutSource{music, options, PartSelection()}, 1, 1);
        // With one drummer the other stave shows the key, and the first line ends before bar 5.
        // With two nobody shows it, and all eight bars share the line.
        EXPECT_EQ(page.GetSystem(0).GetEndBar(), drummers == 1 ? 5 : 9);
    }
}

// At the end of the one before it, there is no break.
void BeginSong(Music& music, int bar) {
    TextStyle* const title =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemPageAlignedTitle);
    music.GetSystemStave().GetBarAt(bar)->AddItem(
        std::make_shared<SystemTextItem>(0, StyledString(u"Song", title)));
    // Marks the bar before the song, so the song cannot begin with bar 1.
    music.GetScoreBar(bar - 1).SetSectionEnd(true, EditContext());
}

TEST(Layout, AFinalBarlineStandsAtTheEndOfTheLineBeforeASongInAnotherKey) {
    LayoutFixture score(8);
    Music& music = score.music;
    BeginSong(music, 5);
    const Item* barline = nullptr;
    {
        const ScopedEdit edit(music, u"Write");
        ItemPlacer placer(music, edit);
        placer.Add(music.GetStaveAt(0), 5, std::make_shared<KeySignature>(4));
        barline = placer.Add(music.GetSystemStave(), 4,
                             std::make_shared<SpecialBarline>(BarlineType::Final));
    }
    const Page page = score.LayOut();
    MusicPainter painter{PartSelection(), PrintPainting};
    DrawnRegionList regions;
    const Drawing drawing(painter, music, regions, 16);
    PagePainter(page, painter).Draw();
    const auto drawn = std::ranges::find(regions, barline, &DrawnRegion::item);
    ASSERT_NE(drawn, regions.end());
    constexpr int width = 48;
    // If the key of the next song were announced at the end of this line, the barline would stand
    // further left, before the key.
    EXPECT_NEAR(drawn->left, page.GetSystem(0).GetRightX(), width);
}

// The poet's name stands where it would be.
TEST(Layout, WarningsOfPageTurnsGoBesideWhatHangsFromTheLastNotes) {
    LayoutFixture score(104);
    score.options.SetUseAutoPageBreaks(true, EditContext());
    score.options.SetPrintBadAutoPageBreaks(true, EditContext());
    score.options.SetBadAutoPageBreaksUseSymbol(false, EditContext());
    // Rests are no reason to turn here, so the page ends at a bad place and the warning is
    // printed, as words and not as a symbol.
    score.options.SetAutoPageBreaksAtBarRests(false, EditContext());
    const auto findRightEnd = [&] {
        const Page page = score.LayOut();
        MusicPainter painter(PartSelection(), 0);
        painter.AttachMusic(&score.music);
        InkBox ink;
        const InkScope measuring(painter, &ink, InkScope::Use::Measure);
        PagePainter(page, painter).Draw();
        // How far the ink reaches beyond the right edge of the first system.
        return ink.Get().right - page.GetSystem(0).GetRightX();
    };
    const int usual = findRightEnd();
    // The warning alone already sticks out. Without this, the comparison at the end would say
    // little.
    EXPECT_GT(usual, 0);
    const int last = score.LayOut().GetEndBar() - 1;
    LineStyle* const hairpin =
        score.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffHairpinCrescendo);
    constexpr int16_t below = -150;
    // The hairpin hangs below the last bar of the page and takes the room of the warning, which
    // has to move further right.
    score.music.GetStaveAt(0).GetBarAt(last)->AddItem(
        std::make_shared<Line>(0, 1, kWholeNote, hairpin, int16_t{0}, below, int16_t{0}, below));
    EXPECT_GT(findRightEnd(), usual);
}

TEST(Layout, NoSeparatorStandsOverASong) {
    class MarginInk : public InkListener {
    public:
        MarginInk(int left, int top, int bottom) : left_(left), top_(top), bottom_(bottom) {}
        void AddInk(const PageRect& box) override {
            // Looks for one box that starts exactly at the left edge and lies wholly between the
            // two systems. Once found, later ink cannot undo it.
            isFound = isFound || (box.left == left_ && box.top < top_ && box.bottom > bottom_);
        }
        bool isFound = false;

    private:
        int left_, top_, bottom_;
    };
    for (const bool isSong : {false, true}) {
        Music music;
        BuildEmptyScore(music, 8, 8);
        // The break is forced, so that both rounds have two systems and differ by the song alone.
        music.GetScoreBar(4).SetBreakType(BarBreak::EndOfSystem, EditContext());
        if (isSong) BeginSong(music, 5);
        const ScoreOptions options;
        const Page page({music, options, PartSelection()}, 1, 1);
        ASSERT_EQ(page.GetSystemCount(), 2);
        MusicPainter painter(PartSelection(), PaintsSystemMarks);
        painter.AttachMusic(&music);
        const System& next = page.GetSystem(1);
        // The lower edge of the first system is the upper limit, the top of the second one the
        // lower limit.
        MarginInk ink(next.GetLeftX(), page.GetSystem(0).GetBottom(), next.GetTop());
        const InkScope measuring(painter, &ink, InkScope::Use::Measure);
        PagePainter(page, painter).Draw();
        EXPECT_EQ(ink.isFound, !isSong);
    }
}

// The first one has no final barline at its end, as after "D.C. al Fine".
TEST(Layout, ASilentSongDoesNotReachIntoTheNextOne) {
    LayoutFixture score(8);
    score.options.SetShowMultiRests(true, EditContext());
    score.options.SetUseTacetMultiRests(true, EditContext());
    score.music.GetSystemStave().GetBarAt(8)->AddItem(
        std::make_shared<SpecialBarline>(BarlineType::Final));
    BeginSong(score.music, 5);
    // The search for the final barline must stop where the section ends. Otherwise the silence
    // would run on to bar 8.
    EXPECT_EQ(GetStepEnds(score.LayOut().GetSystem(0)), "4 ");
}

TEST(Layout, PagesDontTurnAfterASilentUpbeat) {
    constexpr int staves = 12;
    Music music;
    BuildEmptyScore(music, staves, 24);
    Item* const time = ItemPlacer(music, EditContext())
                           .Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(4, 4));
    ASSERT_TRUE(InsertPickUpBar(music, 1, *time, kQuarterNote, EditContext()));
    // Counts the bars after the upbeat was inserted, so each bar but the upbeat has a note in the
    // upper stave.
    for (int bar = 2; bar <= music.GetNumBars(); ++bar)
        music.GetStaveAt(0).GetBarAt(bar)->AddItemUndoable(MakeChord(0, {37}, kWholeNote),
                                                           EditContext());
    ScoreOptions options;
    options.SetShowMultiRests(true, EditContext());
    options.SetUseAutoPageBreaks(true, EditContext());
    options.SetAutoPageBreaksAtBarRests(true, EditContext());
    // A single silent bar is enough for a turn, and the upbeat is one. It must not count, or the
    // page would end right after it.
    options.SetAutoPageBreaksMinBarRests(1, EditContext());
    const Page page({music, options, PartSelection()}, 1, 1);
    EXPECT_GT(page.GetEndBar(), 3);
}

TEST(Layout, AMultirestEndsWithALine) {
    LayoutFixture score(16);
    score.options.SetShowMultiRests(true, EditContext());
    constexpr int32_t sixBars = 6 * kWholeNote;
    SystemStave& system = score.music.GetSystemStave();
    system.GetBarAt(3)->AddItem(std::make_shared<SystemLine>(0, sixBars));
    system.GetBarAt(11)->AddItem(std::make_shared<SystemLine>(0, kQuarterNote));
    // The first line covers bars 3 to 8 and the short one bar 11. Rests end before and after each:
    // 1 to 2, 3 to 8, 9 to 10, 11, and 12 to 16.
    EXPECT_EQ(GetStepEnds(score.LayOut().GetSystem(0)), "2 8 10 11 16 ");
}

TEST(Layout, ChordsOnLaterBeatsStandOverTheirOwnBar) {
    LayoutFixture score(8);
    score.options.SetShowMultiRests(true, EditContext());
    TextStyle* const style =
        score.music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceChordsymbol);
    const auto add = [&](int bar, int position) {
        score.music.GetStaveAt(0).GetBarAt(bar)->AddItem(
            std::make_shared<Text>(position, StyledString(u"F7", style)));
    };
    add(3, 0);
    // A chord symbol at the start of bar 3 can stand over a rest that begins there, so bars 3 to 8
    // stay together.
    EXPECT_EQ(GetStepEnds(score.LayOut().GetSystem(0)), "2 8 ");
    add(3, 512);
    // The second one belongs to a later beat, which a rest of several bars does not show, so bar 3
    // stands alone.
    EXPECT_EQ(GetStepEnds(score.LayOut().GetSystem(0)), "2 3 8 ");
}

// Whoever rests there jumps, too.
TEST(Layout, AMultirestEndsWithToCoda) {
    LayoutFixture score(16);
    score.options.SetShowMultiRests(true, EditContext());
    TextStyle* const style =
        score.music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemRepeat);
    score.music.GetSystemStave().GetBarAt(5)->AddItem(
        std::make_shared<SystemTextItem>(kBarEnd, StyledString(u"To Coda", style)));
    const Page page = score.LayOut();
    ASSERT_EQ(page.GetSystem(0).GetSteps().size(), 2u);
    // The text is attached to the end of bar 5, so the rest stops after that bar.
    EXPECT_EQ(page.GetSystem(0).GetSteps()[0].lastBar, 5);
    const SymbolList& symbols = score.music.GetHouseStyle().Symbols();
    score.music.GetSystemStave().GetBarAt(9)->AddItem(std::make_shared<SystemSymbolItem>(
        &symbols.At(symbols.PositionOfName(u"to coda")), int16_t{0}));
    // The symbol at the start of bar 9 sets that bar apart: bars 6 to 8 before it, 10 to 16 after
    // it.
    EXPECT_EQ(GetStepEnds(score.LayOut().GetSystem(0)), "5 8 9 16 ");
}

TEST(PlaceFinder, FindsBarStaveAndPosition) {
    LayoutFixture score(88);
    const Page page = score.LayOut();
    const PlaceFinder finder(page);
    const int secondSystem = page.GetSystem(1).GetStaves().front().y;
    // The second bar of the system, so that the bar asked for does not begin a line.
    const int bar = page.GetSystem(1).GetFirstBar() + 1;

    // 30 to the right of the bar's start is still nearest to its first position, and 16 above the
    // stave comes back as dy.
    const auto place =
        finder.Find({.x = score.BarX(bar) + 30, .y = secondSystem + 16, .snap = Snap::Note});
    ASSERT_TRUE(place);
    EXPECT_EQ(place->bar, bar);
    EXPECT_EQ(place->position, 0);
    EXPECT_EQ(place->dy, 16);
    // In the second half of an empty bar, a barline is taken for the end.
    EXPECT_EQ(finder.Find({.x = score.BarX(bar) + 300, .y = secondSystem, .snap = Snap::Barline})
                  ->position,
              kBarEnd);
    // What begins a page belongs to the one before.
    constexpr int first = 45;
    // Writes new positions into the bars, so from here on BarX speaks of this page and no longer
    // of the first one.
    const Page next = score.LayOut(first);
    for (const Snap snap : {Snap::Barline, Snap::Clef}) {
        const auto before = PlaceFinder(next).Find({.x = score.BarX(first) + 30,
                                                    .y = next.GetSystem(0).GetStaves().front().y,
                                                    .snap = snap});
        // Bar 44 is not on this page, yet a barline or a clef at its beginning is attached to the
        // end of that bar.
        EXPECT_EQ(before->bar, first - 1);
        EXPECT_EQ(before->position, kBarEnd);
    }
}

// However much a line is stretched.
TEST(Layout, SyllablesOfNeighboursNeverTouch) {
    const WChar* const words[] = {u"when",  u"their",   u"singing", u"a",
                                  u"while", u"streams", u"round",   u"through"};
    LayoutFixture score(2);
    Music& music = score.music;
    TextStyle* const verse =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse1);
    int next = 0;
    for (int i = 1; i <= 2; ++i) {
        Bar& bar = *music.GetStaveAt(0).GetBarAt(i);
        bar.DeleteItemNoUndo(*bar.FindItem(TypeCode::BarRest, 0, 0));
        // Steps of 3 through 8 words reach all of them before one returns, and mix long and short
        // neighbours: when, a, round, their.
        for (int16_t position = 0; position < kWholeNote; position += 128, next += 3) {
            bar.AddItem(
                std::make_shared<LyricItem>(position, StyledString(words[next % 8], verse)));
            bar.AddItem(MakeChord(position, {41}, 128));
        }
    }
    Respacer(music, EditContext()).ResetRange({1, kBarStart}, {2, kBarEnd});
    MusicOptions& rules = music.GetEngravingRules();
    const PartSelection part;
    // Goes through many widths, as rounding may bring two syllables together in one and not in the
    // next.
    for (int width = 110; width < 300; width += 2) {
        rules.SetPageWmm(static_cast<float>(width), EditContext());
        const Page page = score.LayOut();
        int end = -100; // of the syllable before
        for (int i = 1; i <= 2; ++i) {
            // Nothing stands to the left of the first syllable in a line, so the end of the one
            // before is forgotten.
            if (page.FindSystemOfBar(i)->GetFirstBar() == i) end = -100;
            for (const Item* const item : music.GetStaveAt(0).GetBarAt(i)->Items()) {
                if (item->TypeId() != TypeCode::LyricItem) continue;
                const auto& syllable = static_cast<const LyricItem&>(*item);
                const int x = music.GetScoreBar(i).GetXForPosition(kFullScore, item->Position());
                // Compares the left edge of this syllable with the right edge of the last one,
                // plus the space that the rules demand between them.
                EXPECT_GT(x - syllable.GetLeftExtent(part, music),
                          end + rules.GetSpaceBetweenLyrics())
                    << width << " mm, bar " << i << " at " << item->Position();
                end = x + syllable.GetRightExtent(part, music);
            }
        }
    }
}

} // namespace
