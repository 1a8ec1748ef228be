/*
 * Checks the rules of a score and of its parts: starting values, limits, overrides and undo.
 * Change runs setters in a fresh transaction and hands it over as a step; Undo plays such a step
 * back and answers the one that restores it. Page sizes are set in millimetres and read in units,
 * 128 to a stave height, so the same paper has more units when the stave is smaller.
 */
#include "score/options/music_options.h"

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/undo/transaction.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// Runs edits as steps that can be undone and redone.
class MusicOptionsTest : public testing::Test {
protected:
    template <typename Edit>
    std::unique_ptr<Transaction> Change(int32_t part, Edit edit) {
        auto step = std::make_unique<Transaction>(String(u"Edit"));
        // The context points to the step without owning it, so the step has to outlive it. A test
        // that drops the result keeps the change but can no longer undo it.
        const EditContext context(part, step.get());
        edit(context);
        return step;
    }
    // Answers the step that undoes the undo.
    std::unique_ptr<Transaction> Undo(std::unique_ptr<Transaction> step) {
        // The full score is passed even for a step made in a part: the step knows whose values it
        // holds.
        return Change(kFullScore, [&](const EditContext& context) { step->Undo(context); });
    }

    MusicOptions rules;
};

TEST_F(MusicOptionsTest, StartsWithTheOrdinaryPageAndSizes) {
    EXPECT_EQ(rules.GetPageW(kFullScore), 3840);
    EXPECT_EQ(rules.GetPageH(kFullScore), 5431);
    EXPECT_EQ(rules.GetShowBarRestsPlus(), 7);
    // The index is a sum: 1 for a small stave, 2 for a cue note, 4 for a grace note; 8192 is full
    // size. With 75, 75 and 60 percent, index 7 gives 8192 x 0.75 x 0.75 x 0.6 = 2764.8, rounded
    // to 2765.
    const int32_t factors[] = {8192, 6144, 6144, 4608, 4915, 3686, 3686, 2765};
    for (int i = 0; i < 8; ++i)
        EXPECT_EQ(rules.GetScaleFactor(kFullScore, i), factors[i]) << i;
    EXPECT_EQ(rules.GetDefaultPosition(TypeCode::Graphic).DefaultDy, 192);
}

TEST_F(MusicOptionsTest, SettersRecordAndAskForWhatTheScoreHasToDo) {
    auto step = Change(kFullScore, [&](const EditContext& edit) {
        rules.SetNoteDotGap(16, edit);
        EXPECT_EQ(edit.GetActionCount(), 0) << "nothing changed";
        rules.SetNoteDotGap(20, edit);
        EXPECT_EQ(edit.Changes().FirstChanged(), 0);
        EXPECT_FALSE(edit.Changes().OptionsChanged());
        rules.SetFretnumStr(u"th", edit);
        // 300.5 is held at 255 and NaN becomes 1. Both still count as changes, which makes four
        // with the dot gap and the string.
        rules.SetBeamMaxGradientFloat(300.5f, edit);
        rules.SetBeamMaxGradientUpTo8veFloat(NAN, edit);
        EXPECT_EQ(edit.GetActionCount(), 4);
    });
    EXPECT_EQ(rules.GetBeamMaxGradient(), 255);
    EXPECT_EQ(rules.GetBeamMaxGradientUpTo8veFloat(), 1);

    auto redo = Undo(std::move(step));
    EXPECT_EQ(rules.GetNoteDotGap(), 16);
    EXPECT_EQ(rules.GetFretnumStr(), u"fr"_s);
    EXPECT_EQ(rules.GetBeamMaxGradient(), 6);

    Undo(std::move(redo));
    EXPECT_EQ(rules.GetNoteDotGap(), 20);
    EXPECT_EQ(rules.GetFretnumStr(), u"th"_s);
}

TEST_F(MusicOptionsTest, UndoneValueOfAPartFollowsTheScoreAgain) {
    auto inPart = Change(7, [&](const EditContext& edit) { rules.SetBarNumberFreq(5, edit); });
    auto inScore =
        Change(kFullScore, [&](const EditContext& edit) { rules.SetBarNumberFreq(2, edit); });
    EXPECT_EQ(rules.GetBarNumberFreq(7), 5);

    auto redoScore = Undo(std::move(inScore));
    auto redoPart = Undo(std::move(inPart));
    // The score is back at its starting value of 3, and the part reads it again since its own 5 is
    // gone.
    EXPECT_EQ(rules.GetBarNumberFreq(7), 3);
    Undo(std::move(redoPart));
    Undo(std::move(redoScore));
    EXPECT_EQ(rules.GetBarNumberFreq(7), 5);
    EXPECT_EQ(rules.GetBarNumberFreq(3), 2);
}

TEST_F(MusicOptionsTest, PartsHoldSomeRulesForThemselves) {
    Change(4, [&](const EditContext& edit) {
        rules.SetOmitClefsInPart(false, edit);
        rules.SetTransposingScore(false, edit);
    });
    EXPECT_FALSE(rules.GetTransposingScore(kFullScore)) << "a part without a value of its own";

    // Until now the part's edit changed the score's value. From here on the part has its own, and
    // its edits leave the score alone.
    rules.MakeOverridesForPart(4);
    auto step = Change(4, [&](const EditContext& edit) {
        rules.SetTransposingScore(true, edit);
        rules.SetOmitClefsInPart(true, edit);
    });
    EXPECT_TRUE(rules.GetTransposingScore(4));
    EXPECT_FALSE(rules.GetTransposingScore(kFullScore));
    Undo(std::move(step));
    EXPECT_FALSE(rules.GetTransposingScore(4));

    Change(kFullScore, [&](const EditContext& edit) {
        rules.SetOmitClefsInPart(true, edit);
        EXPECT_EQ(edit.GetActionCount(), 0) << "a rule for parts alone";
    });
}

TEST_F(MusicOptionsTest, PageFollowsTheStaveSizeOfItsPart) {
    rules.MakeOverridesForPart(2);
    auto step = Change(2, [&](const EditContext& edit) {
        rules.SetStaveHeightmm(5.5f, edit);
        EXPECT_EQ(edit.GetActionCount(), 1);
    });
    // 210 mm x 128 / 5.5 = 4887.3, where a stave of 7 mm gives 3840. The paper itself stays the
    // same, so one action is enough.
    EXPECT_EQ(rules.GetPageW(2), 4887);
    EXPECT_EQ(rules.GetPageW(kFullScore), 3840);
    Undo(std::move(step));
    EXPECT_EQ(rules.GetPageW(2), 3840);
    EXPECT_EQ(rules.GetPageLMargin(2), 201);

    Change(2, [&](const EditContext& edit) {
        rules.SetStaveHeightmm(0, edit);
        rules.SetPageWmm(1e9f, edit);
    });
    // The height of 0 has no effect, and the width is held at the largest 16-bit value.
    EXPECT_EQ(rules.GetStaveHeightmm(2), 7);
    EXPECT_EQ(rules.GetPageW(2), 32767);
}

TEST_F(MusicOptionsTest, MarginsOfAPartFollowTheScoreUntilItHasItsOwn) {
    rules.MakeOverridesForPart(2);
    auto step = Change(2, [&](const EditContext& edit) { rules.SetStaveHeightmm(5.5f, edit); });
    Change(kFullScore, [&](const EditContext& edit) { rules.SetPageLMarginmm(22, edit); });
    // The margin in millimetres still comes from the score but is converted with the part's stave
    // height: 22 x 128 / 5.5 = 512. At 7 mm, a margin of 11 gives 201.
    EXPECT_EQ(rules.GetPageLMargin(2), 512);
    Undo(std::move(step));
    Change(kFullScore, [&](const EditContext& edit) { rules.SetPageLMarginmm(11, edit); });
    EXPECT_EQ(rules.GetPageLMarginmm(2), 11);
    EXPECT_EQ(rules.GetPageLMargin(2), 201);
}

TEST_F(MusicOptionsTest, ScalesOfAPartGiveItItsOwnFactors) {
    auto step = Change(4, [&](const EditContext& edit) { rules.SetSmallStaveScale(50, edit); });
    const int32_t factors[] = {8192, 4096, 6144, 3072, 4915, 2458, 3686, 1843};
    for (int i = 0; i < 8; ++i)
        EXPECT_EQ(rules.GetScaleFactor(4, i), factors[i]) << i;
    EXPECT_EQ(rules.GetScaleFactor(kFullScore, 1), 6144);
    Change(kFullScore, [&](const EditContext& edit) { rules.SetCueNoteScale(100, edit); });
    EXPECT_EQ(rules.GetScaleFactor(4, 2), 8192) << "the part shares it";
    Change(4, [&](const EditContext& edit) { rules.SetGraceNoteScale(50, edit); });
    // Undoes the stave scale alone, though the grace note scale was set after it.
    Undo(std::move(step));
    EXPECT_EQ(rules.GetScaleFactor(4, 1), 6144);
    EXPECT_EQ(rules.GetScaleFactor(4, 4), 4096) << "its other scales stay";
}

TEST(PageGeometry, FitsWhenFiveStavesStandInsideItsMargins) {
    // 57 is just wide enough: 11 on the left, 35 for five staves of 7, and 11 for the other side.
    // The stave height has a limit of its own between 1 and 1.2. NaN compares false with any
    // limit, so a check that merely refuses what is too small would let it through.
    const struct {
        float width;
        float left;
        float staveHeight;
        bool fits;
    } cases[] = {
        {210, 11, 7, true},    {57, 11, 7, true},   {56.9f, 11, 7, false}, {210, 11, 1, false},
        {210, 11, 1.2f, true}, {210, -1, 7, false}, {210, 11, 0, false},   {210, 11, NAN, false},
    };
    for (const auto& c : cases) {
        PageGeometry page;
        page.width = c.width;
        page.left = c.left;
        EXPECT_EQ(page.Fits(c.staveHeight), c.fits)
            << c.width << " " << c.left << " " << c.staveHeight;
    }
    // 34.9 x 128 / 7 = 638.2 and -128 / 7 = -18.3; negative lengths keep their sign.
    EXPECT_EQ(MmToUnits(34.9f, 7), 638);
    EXPECT_EQ(MmToUnits(-1, 7), -18);
}

} // namespace
