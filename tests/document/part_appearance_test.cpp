/*
 * Checks how the look of a part is read from a score, compared, merged and applied to it. The
 * fixture has two staves and eight bars; tests add parts, read a PartAppearance, change some
 * fields and apply it. Given the look from before as well, ApplyToScore writes just the
 * differences. Edits made with a plain EditContext() stay out of the undo history, so Undo reaches
 * the last ScopedEdit.
 */
#include "document/part_appearance.h"

#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "document/score.h"
#include "layout/page.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/item_placer.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/signatures/key_signature.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

class PartLook : public testing::Test {
protected:
    PartLook() { BuildEmptyScore(music, 2, 8); }
    // Each part made here has a single stave. The id returned is what rules and looks are asked
    // by.
    int32_t AddPart(int stave) {
        return music.GetParts().Add({&music.GetStaveAt(stave)}, EditContext());
    }
    PartAppearance Read(int32_t part) const { return PartAppearance::ReadFromScore(score, part); }

    Score score;
    Music& music = score.GetMusic();
};

TEST_F(PartLook, NewPartsHaveTheLookThatTheScoreKeeps) {
    music.GetEngravingRules().SetStaveHeightmm(5, EditContext());
    const int32_t other = AddPart(0);
    // Until the score keeps a default look, a new part has that of a freshly made PartAppearance.
    EXPECT_TRUE(Read(other).Equals(PartAppearance()));
    // Set for the first part alone: the part added below follows the default look of the score,
    // not its neighbour.
    music.GetEngravingRules().SetCentreBarNumbers(true, EditContext(PartSelection(other), nullptr));

    PartAppearance look;
    look.Landscape = true;
    look.StaveHeightmm = 6;
    look.BarNumberFreq = 1;
    look.UseScoreSystemBreaksInPart = true;
    look.ShowPartNameOnSubsequentPages = false;
    look.TimeCodeDisplay = 2;
    look.TimeSignatureStyle = 1;
    score.SetDefaultPartAppearance(look, EditContext());
    const int32_t part = AddPart(1);
    EXPECT_TRUE(Read(part).Equals(look));
    // Landscape puts the long side of the A4 page, 297 mm, across.
    EXPECT_EQ(music.GetEngravingRules().GetPageWmm(part), 297);
    // The 6 mm of the default look are for parts; the full score keeps its 5.
    EXPECT_EQ(music.GetEngravingRules().GetStaveHeightmm(kFullScore), 5);
}

// The next bars have it.
TEST_F(PartLook, OfAScoreWithoutBarsIsKept) {
    const int32_t part = AddPart(0);
    // This indent belongs to the part and is set on bar 1, which the next line deletes. Reading
    // the look must still find 60.
    music.GetScoreBar(1).SetLhsIndent(60, EditContext(part));
    music.DeleteBars(1, music.GetNumBars(), EditContext());
    PartAppearance look = Read(part);
    EXPECT_EQ(look.LhsIndentOfFirstBar, 60);
    look.GapAboveFirstSystem = 700;
    {
        const ScopedEdit edit(music, u"Look", part);
        // No earlier look is passed, so the whole look is applied, although there is no bar to
        // take the gap.
        look.ApplyToScore(score, edit);
    }
    EXPECT_EQ(Read(part).GapAboveFirstSystem, 700);
    EXPECT_NE(Read(kFullScore).GapAboveFirstSystem, 700);
    music.AddBars(1, 2, kWholeNote, EditContext());
    EXPECT_EQ(Read(part).GapAboveFirstSystem, 700);
    // The bars were added outside the history, so they are removed by hand first. Undo then meets
    // the score as the "Look" edit left it.
    music.DeleteBars(1, 2, EditContext());
    music.GetHistory().Undo();
    EXPECT_NE(Read(part).GapAboveFirstSystem, 700);
}

TEST_F(PartLook, ChangesOnlyWhatIsNew) {
    const int32_t part = AddPart(0);
    MusicOptions& rules = music.GetEngravingRules();
    // A value the part has of its own; applying a look that does not change it must leave it
    // alone.
    rules.SetTimeSignatureTextStyle(StyleId(u"text.system.user.0000001"),
                                    EditContext(PartSelection(part), nullptr));
    const PartAppearance before = Read(part);
    PartAppearance look = before;
    look.MultiRestStyle = 2;
    {
        const ScopedEdit edit(music, u"Look");
        // The two looks differ in MultiRestStyle alone, so nothing else is written and the text
        // style set above survives.
        look.ApplyToScore(score, EditContext(PartSelection(part), edit), &before);
    }
    EXPECT_EQ(rules.GetMultiRestStyle(part), 2);
    EXPECT_EQ(rules.GetMultiRestStyle(kFullScore), 0);
    EXPECT_EQ(rules.GetTimeSignatureTextStyle(part), StyleId(u"text.system.user.0000001"));
    music.GetHistory().Undo();
    EXPECT_TRUE(Read(part).Equals(before));
}

// The key behind the end of a section only needs room there while the part goes on in that line.
TEST_F(PartLook, PartsWithTheBreaksOfTheScoreAreSpacedForThem) {
    const int32_t part = AddPart(0);
    // Reads the gap before the last spacing of bar 1, where a key change in bar 2 is announced. It
    // fetches the list on each call, so it can be used before and after an edit.
    const auto getRoomForKey = [&] {
        const SpacingList& list = music.GetScoreBar(1).GetSpacings(part);
        return list[list.Count() - 1].GetGapBefore();
    };
    const PartAppearance before = Read(part);
    {
        const ScopedEdit edit(music, u"Key");
        ItemPlacer(music, edit).Add(music.GetStaveAt(0), 2, std::make_shared<KeySignature>(4));
        music.GetScoreBar(1).SetSectionEnd(true, edit);
        music.GetScoreBar(1).SetBreakType(BarBreak::EndOfSystemOrPage, edit);
    }
    // The part does not follow the breaks of the score yet, so its line runs on into bar 2 and the
    // key needs room.
    EXPECT_GT(getRoomForKey(), 0);
    PartAppearance look = before;
    look.UseScoreSystemBreaksInPart = true;
    {
        const ScopedEdit edit(music, u"Look");
        look.ApplyToScore(score, EditContext(PartSelection(part), edit), &before);
    }
    // Now the line ends after bar 1, and the room is gone without any change to the bars
    // themselves.
    EXPECT_EQ(getRoomForKey(), 0);
}

// A vocal score tells who sings what at each stave.
TEST_F(PartLook, PartsOfSeveralPlayersNameThemAtTheirStaves) {
    for (int i = 0; i < 2; ++i)
        music.GetInstruments().Create(
            DefaultInstrument(*ReadTreeNodeFromString(u"Instrument \"Solo\" {FullName \"Solo\"}")),
            i, EditContext());
    const int32_t alone = AddPart(0);
    const int32_t shared =
        music.GetParts().Add({&music.GetStaveAt(0), &music.GetStaveAt(1)}, EditContext());
    const ScoreOptions& options = score.GetScoreOptions();
    // A part with one stave needs no names; with two it has full names at the start and short ones
    // later.
    EXPECT_EQ(options.GetNameAtStart(alone), ScoreOptions::NoNames);
    EXPECT_EQ(options.GetNameAtStart(shared), ScoreOptions::FullNames);
    EXPECT_EQ(options.GetNameSubsequently(shared), ScoreOptions::ShortNames);
}

TEST_F(PartLook, TheRoomAboveTheFirstSystemIsThatWhateverSystemsHaveBetweenThem) {
    const int32_t part = AddPart(0);
    const PartSelection view(part);
    const auto getTop = [&] {
        // Asks for the page anew, as an edit may have replaced it. The y counts upwards, so more
        // room above gives a smaller value.
        return score.GetPages().GetPage(view, 0)->GetSystem(0).GetStaves().front().y;
    };
    const int top = getTop();
    const struct {
        int distance;
        int lower;
    } cases[] = {{400, 0}, {400, 32}, {100, 64}};
    // Each case adds to this first value, so the cases do not pile up.
    const int16_t room = Read(part).GapAboveFirstSystem;
    for (const auto& [distance, lower] : cases) {
        // The look is compared with that of the case before: the second case changes the room
        // alone, the third also takes the system gap from 400 to 100.
        const PartAppearance old = Read(part);
        PartAppearance look = old;
        look.DefaultSystemGap = static_cast<int16_t>(distance);
        look.GapAboveFirstSystem = static_cast<int16_t>(room + lower);
        look.ApplyToScore(score, EditContext(view, ScopedEdit(music, u"Look")), &old);
        EXPECT_EQ(Read(part).GapAboveFirstSystem, room + lower);
        // The system gap must not show here: in the third case the stave sinks by 64, not by 64
        // and some part of the 300.
        EXPECT_EQ(getTop(), top - lower) << distance;
    }
}

TEST_F(PartLook, MergesWhatAllHaveInCommon) {
    PartAppearance looks[2];
    looks[0].StaveHeightmm = 6;
    looks[0].OmitClefsInPart = looks[1].OmitClefsInPart = false;
    PartAppearance merged;
    merged.StaveHeightmm = 8;
    merged.MergeCommon(looks);
    // The two heights differ, so the merged look keeps the 8 it had. The clef setting is false in
    // both and is taken over.
    EXPECT_EQ(merged.StaveHeightmm, 8);
    EXPECT_FALSE(merged.OmitClefsInPart);
}

} // namespace
