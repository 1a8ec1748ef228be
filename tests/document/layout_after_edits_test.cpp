/*
 * Compares the layout a score has after many edits with the one it gets when laid out from the
 * beginning. DescribeLayout writes pages, systems and bar positions as text, and Reopen sends the
 * score through a file in memory, so that the second layout can't lean on the first. The tests at
 * the top do this with random edits and with pages shown in another order. Those below check
 * single rules for multirests, split systems and page breaks.
 */
#include "document/layout_editor.h"
#include "document/score.h"
#include "layout/page.h"
#include "score/bars/bar_spacing.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/staves/system_stave.h"
#include "score/stream/score_in_stream.h"
#include "support/random_edits.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

// Where everything stands: a line for every page, system and bar.
std::string DescribeLayout(Score& score, const PartSelection& part) {
    std::ostringstream text;
    Music& music = score.GetMusic();
    // The loop ends when GetPage returns null for the number after the last page.
    for (int i = 0; const Page* page = score.GetPages().GetPage(part, i); ++i) {
        text << "page " << i << '\n';
        for (int s = 0; s < page->GetSystemCount(); ++s) {
            const System& system = page->GetSystem(s);
            text << " system";
            for (const StaveLayout& stave : system.GetStaves())
                text << ' ' << stave.y;
            text << '\n';
            for (const SystemStep& step : system.GetSteps()) {
                const int bar = step.firstBar;
                text << "  bar " << bar << '-' << step.lastBar << ':';
                // A step of several bars is a multirest and gets a single position. A single bar
                // gets one for every 64 units: 16 of them, from 0 to 960, for a length of 1024.
                const int length = step.lastBar > bar ? 1 : music.GetBarLength(bar);
                for (int position = 0; position < length; position += 64)
                    text << ' ' << music.GetScoreBar(bar).GetXForPosition(part.part, position);
                text << '\n';
            }
        }
    }
    return text.str();
}

std::string FirstDifference(const std::string& a, const std::string& b) {
    std::istringstream linesA(a);
    std::istringstream linesB(b);
    std::string place;
    for (std::string lineA, lineB; std::getline(linesA, lineA) && std::getline(linesB, lineB);) {
        if (lineA != lineB) return place + '\n' + lineA + '\n' + lineB;
        // Bar lines begin with two blanks, "page" with none and " system" with one. The second
        // character thus tells them apart, and place holds the last page or system above the
        // difference.
        if (lineA[1] != ' ') place = lineA;
    }
    return "one is longer";
}

// Carries over just what a score file holds, so the new score has to work out its layout for
// itself.
std::unique_ptr<Score> Reopen(const Score& score) {
    ScoreOutMemory file;
    score.WriteDocument(file);
    ScoreInStream stream(file.Finish());
    return std::make_unique<Score>(stream);
}

// What an edit does not lay out anew must be as if it had been.
TEST(LayoutAfterEdits, EqualsThatOfTheReopenedScore) {
    // The number selects the series of random edits and stands in the message, so a failing series
    // can be run alone.
    for (unsigned series = 1; series <= 6; ++series) {
        Score score;
        Music& music = score.GetMusic();
        BuildEmptyScore(music, 3, 120);
        for (const auto& stave : music.Staves())
            stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
        const PartSelection part(music.GetParts().Add({&music.GetStaveAt(1)}, EditContext()));
        RandomEdits edits(music, series);
        for (int i = 0; i < 250; ++i) {
            edits.MakeOne();
            // Each pass that redoes also undoes, as 27 is a multiple of 9, so the Redo finds the
            // step that was just taken back.
            if (i % 9 == 0) music.GetHistory().Undo();
            if (i % 27 == 0) music.GetHistory().Redo();
            // Showing pages between the edits gives later edits a layout that they must keep up to
            // date. Of four passes, one shows the score, one the part and two nothing, so that
            // edits also pile up. The bars asked for run from 1 to 100.
            if (i % 4 == 0) score.GetPages().GetPageForBar(PartSelection(), 1 + i % 100);
            if (i % 4 == 1) score.GetPages().GetPageForBar(part, 1 + i % 100);
        }
        const std::unique_ptr<Score> reopened = Reopen(score);
        for (const PartSelection& each : {PartSelection(), part}) {
            const std::string shown = DescribeLayout(score, each);
            const std::string afresh = DescribeLayout(*reopened, each);
            EXPECT_TRUE(shown == afresh) << "series " << series << " part " << each.part << ": "
                                         << FirstDifference(shown, afresh);
        }
    }
}

// Lines are measured when their page is shown: the pages before it must not miss that.
TEST(LayoutAfterEdits, IsTheSameWhicheverPageIsShownFirst) {
    Score score;
    Music& music = score.GetMusic();
    BuildEmptyScore(music, 12, 60);
    for (const auto& stave : music.Staves())
        stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
    RandomEdits edits(music, 1);
    for (int i = 0; i < 400; ++i)
        edits.MakeOne();
    const PartSelection part;
    const std::unique_ptr<Score> reopened = Reopen(score);
    // Goes from the last page to the first: with 5 pages, from 4 down to 0.
    for (int i = reopened->GetPages().GetPageCount(part); i-- > 0;)
        reopened->GetPages().GetPage(part, i);
    const std::string fromEnd = DescribeLayout(*reopened, part);
    // Opened once more, because the other score already has the layout made from its end.
    const std::string fromStart = DescribeLayout(*Reopen(score), part);
    EXPECT_TRUE(fromEnd == fromStart) << FirstDifference(fromEnd, fromStart);
}

TEST(LayoutAfterEdits, PartsSplitMultirestsWhereSomethingIsShown) {
    Score score;
    Music& music = score.GetMusic();
    BuildEmptyScore(music, 2, 12);
    const PartSelection part(music.GetParts().Add({&music.GetStaveAt(1)}, EditContext()));
    // Gives the first bar of each step in the part's first system. Empty bars join into one step,
    // so 12 of them give just 1.
    const auto firstBars = [&] {
        std::vector<int> bars;
        for (const SystemStep& step : score.GetPages().GetPage(part, 0)->GetSystem(0).GetSteps())
            bars.push_back(step.firstBar);
        return bars;
    };
    using Bars = std::vector<int>;
    ASSERT_EQ(firstBars(), Bars{1});

    Bar& bar = *music.GetStaveAt(1).GetBarAt(5);
    LineStyle* const style = music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffTuplet);
    Item* line = nullptr;
    {
        const ScopedEdit edit(music, u"Line");
        line = bar.AddItemUndoable(std::make_shared<OctavaLine>(0, 1, 256, style), edit);
    }
    // The line shows something in bar 5, which leaves the bars 1 to 4 before it and those from 6
    // on as separate rests.
    EXPECT_EQ(firstBars(), (Bars{1, 5, 6}));
    {
        const ScopedEdit edit(music, u"Longer");
        // Two bars of 1024 and 256 more: the line now ends in bar 7, so the next step begins at 8.
        static_cast<Line*>(line)->SetDuration(2 * 1024 + 256, bar.Context(edit));
    }
    EXPECT_EQ(firstBars(), (Bars{1, 5, 8}));
    {
        const ScopedEdit edit(music, u"Hide");
        line->SetVisibility(ItemVisibility::Hidden, bar.Context(edit));
    }
    // A hidden line shows nothing, so the rest is whole again; the Undo below makes the line
    // visible and splits it as before.
    EXPECT_EQ(firstBars(), Bars{1});
    music.GetHistory().Undo();
    EXPECT_EQ(firstBars(), (Bars{1, 5, 8}));
}

TEST(LayoutAfterEdits, ASplitSystemStaysOnItsLine) {
    Score score;
    BuildEmptyScore(score.GetMusic(), 1, 16);
    const auto endOfFirst = [&] {
        return score.GetPages().GetPage(PartSelection(), 0)->GetSystem(0).GetEndBar();
    };
    const int end = endOfFirst();
    {
        const ScopedEdit edit(score.GetMusic(), u"Split");
        // If the first system ends with bar 8, it is split after bar 4 and bar 5 gets the indent.
        // The end must stay at 8, as both halves share the line.
        LayoutEditor(score, edit).SplitSystem(end / 2);
    }
    EXPECT_GT(score.GetMusic().GetScoreBar(end / 2 + 1).GetLhsIndent(PartSelection().part), 0);
    EXPECT_EQ(endOfFirst(), end);
}

TEST(LayoutAfterEdits, APageMadeInAPartStillTakesTheBreaksOfTheScore) {
    Score score;
    Music& music = score.GetMusic();
    BuildEmptyScore(music, 1, 8);
    const int32_t part = music.GetParts().Add({&music.GetStaveAt(0)}, EditContext());
    // Edits with this context count for the part, while those with a plain EditContext count for
    // the score.
    const EditContext inPart{PartSelection(part), nullptr};
    music.GetEngravingRules().SetUseOtherScoreBreaksInPart(true, inPart);
    music.GetScoreBar(2).SetBreakType(BarBreak::MiddleOfSystem, EditContext());
    LayoutEditor(score, inPart).MakeIntoPage(1, 4);
    // The part gets no break of its own here, so the one that the score has in bar 2 still holds
    // for it. Just the end of the new page, bar 4, is stored in the part.
    EXPECT_EQ(music.GetScoreBar(2).GetOwnBreak(part), BarBreak::None);
    EXPECT_EQ(music.GetScoreBar(4).GetOwnBreak(part), BarBreak::EndOfPage);
}

} // namespace
