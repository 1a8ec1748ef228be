/*
 * Tests how one bar keeps its horizontal gaps, breaks and layout values, for the full score and
 * for parts with values of their own. An edit context says which part a change is for, and the
 * tests read the outcome back by part number. Gaps are compared as whole lists, undo by stepping
 * through the history, and storage by writing a bar to memory and reading it into an empty one.
 */
#include "score/bars/bar_spacing.h"
#include "score/housestyle/spacing_table.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

std::vector<std::pair<int, int>> GapsOf(const SpacingList& list) {
    std::vector<std::pair<int, int>> gaps;
    for (const Spacing& entry : list)
        gaps.emplace_back(entry.GetPosition(), entry.GetGapBefore());
    return gaps;
}
using Gaps = std::vector<std::pair<int, int>>;
// Without notes, the entry at the bar's length holds the whole gap of 384.
const Gaps kEmptyBar = {{-1, 0}, {1024, 384}, {kBarEnd, 0}};

TEST(BarSpacing, PositionsComeAndGo) {
    const SpacingTable table;
    const PartEditContext edit(EditContext(), {kFullScore});
    BarSpacing bar(1, 1024);
    EXPECT_EQ(GapsOf(bar.GetSpacings(kFullScore)), kEmptyBar);

    const int quarters[] = {0, 256, 512, 768};
    for (int position : quarters)
        bar.AddPosition(position, edit, table);
    // A note's space is stored as the gap before the entry that follows it: the space from 0 to
    // 256 becomes the 132 at 256, and that of the last crotchet the 132 at 1024, in place of 384.
    for (int position : quarters)
        bar.ApplyNoteSpace(position, position + 256, 0, edit, table);
    EXPECT_EQ(
        GapsOf(bar.GetSpacings(kFullScore)),
        (Gaps{{-1, 0}, {0, 48}, {256, 132}, {512, 132}, {768, 132}, {1024, 132}, {kBarEnd, 0}}));

    // Positions are counted: 256 has now been added twice, so one removal must leave its entry.
    // The loop below takes away the last use of each position.
    bar.AddPosition(256, edit, table);
    bar.RemovePosition(256, edit, table);
    EXPECT_TRUE(bar.GetSpacings(kFullScore).FindAt(256));
    for (int position : quarters)
        bar.RemovePosition(position, edit, table);
    EXPECT_EQ(GapsOf(bar.GetSpacings(kFullScore)), kEmptyBar);
}

TEST(BarSpacing, SolidWidthsShrinkWithTheirGap) {
    Spacing entry(100, 256, 1, SpaceKind::Note);
    entry.SetSolidAtStart(30);
    entry.SetSolidAtEnd(30);
    // The gap shrinks from 100 to 40 and the solid widths in proportion: 30 * 40 / 100 = 12.
    entry.SetGapBefore(40);
    EXPECT_EQ(entry.GetSolidAtStart(), 12);
    EXPECT_EQ(entry.GetSolidAtEnd(), 12);
    entry.SetGapBefore(0);
    EXPECT_EQ(entry.GetGapBefore(), 1);
}

TEST(BarSpacing, PlacesBetweenEntriesAreInterpolated) {
    SpacingList list(1024, 384);
    // The entry for position 0 goes between those at -1 and 1024, so indices 1, 2 and 3 are
    // positions 0, 1024 and kBarEnd.
    list.Insert(1, Spacing(48, 0, 1, SpaceKind::Note));
    list[1].SetX(100);
    list[2].SetX(300);
    list[3].SetX(320);
    // 512 is halfway from 0 to 1024, so x is 100 + (300 - 100) / 2 = 200.
    EXPECT_EQ(list.GetX(512, false), 200);
    EXPECT_EQ(list.GetX(2000, false), 320);
}

TEST(BarSpacing, ASuppressedBreakIsBackWhenItsReplacementIsUndone) {
    Music music;
    BuildEmptyScore(music, 1, 2);
    BarSpacing& bar = music.GetScoreBar(1);
    bar.SetSuppressAutoLayout(true, EditContext());
    {
        // Setting a break lifts the suppression, so the undo step must hold both values, or Undo
        // would leave the bar unsuppressed.
        const ScopedEdit edit(music, u"Break");
        bar.SetBreakType(BarBreak::EndOfPage, edit);
        EXPECT_FALSE(bar.SuppressesAutoLayout(kFullScore));
    }
    music.GetHistory().Undo();
    EXPECT_TRUE(bar.SuppressesAutoLayout(kFullScore));
    music.GetHistory().Redo();
    EXPECT_FALSE(bar.SuppressesAutoLayout(kFullScore));
}

TEST(BarSpacing, PartsFollowTheScoresBreaks) {
    MusicOptions rules;
    const EditContext score;
    const EditContext part(PartSelection(3), score);
    BarSpacing bar(2, 1024, {kFullScore, 3});
    bar.SetBreakType(BarBreak::EndOfPage, score);
    rules.SetUseScorePageBreaksInPart(false, part);
    EXPECT_EQ(bar.GetBreakType(3, rules), BarBreak::None);
    rules.SetUseScorePageBreaksInPart(true, part);
    rules.SetPageBreaksBecomeSystemBreaksInPart(true, part);
    EXPECT_EQ(bar.GetBreakType(3, rules), BarBreak::EndOfSystemOrPage);
    EXPECT_EQ(bar.GetBreakKind(3, rules), BreakKind::ScoreSystem);
    bar.SetSuppressAutoLayout(true, part);
    EXPECT_EQ(bar.GetBreakType(3, rules), BarBreak::None);
    // A part without values of its own sees what the score has.
    EXPECT_EQ(bar.GetBreakType(4, rules), BarBreak::EndOfPage);

    // A break set in the part replaces the one from the score and lifts the part's suppression,
    // while the score keeps its own.
    bar.SetBreakType(BarBreak::MiddleOfSystem, part);
    EXPECT_EQ(bar.GetBreakType(3, rules), BarBreak::MiddleOfSystem);
    EXPECT_FALSE(bar.SuppressesAutoLayout(3));
    EXPECT_EQ(bar.GetOwnBreak(kFullScore), BarBreak::EndOfPage);
}

TEST(BarSpacing, EditsCanBeUndone) {
    Music music;
    music.AddBars(1, 2, 1024, EditContext());
    BarSpacing& bar = music.GetScoreBar(2);
    {
        ScopedEdit edit(music, u"Test");
        bar.SetLhsIndent(64, edit);
        bar.SetEndsMultirest(true, edit);
        bar.SetDrawsAtSystemStart(SystemStart::Clef, false, edit);
        // BarEnd() is the entry at the bar's length, with its 384, not the one at kBarEnd.
        bar.ChangeSpacings(edit, [](SpacingList& list) { list.BarEnd().SetGapBefore(500); });
    }
    // The passes see the one step done, undone and done again, since the last line of each moves
    // the history for the next.
    for (bool done : {true, false, true}) {
        EXPECT_EQ(bar.GetLhsIndent(kFullScore), done ? 64 : 0);
        EXPECT_EQ(bar.EndsMultirest(kFullScore), done);
        EXPECT_EQ(bar.DrawsAtSystemStart(SystemStart::Clef, kFullScore), !done);
        EXPECT_EQ(bar.GetSpacings(kFullScore).BarEnd().GetGapBefore(), done ? 500 : 384);
        done ? music.GetHistory().Undo() : music.GetHistory().Redo();
    }
}

// What a bar holds, as text.
std::string Stored(const BarSpacing& bar, int saveKind = kCurrentSaveKind) {
    ScoreOutForm form;
    form.saveKind = saveKind;
    ScoreOutMemory out(form);
    out.WriteRecord(bar);
    const std::vector<uint8_t> bytes = out.Finish();
    return {bytes.begin(), bytes.end()};
}

TEST(BarSpacing, IsStoredWithItsParts) {
    const EditContext score;
    const EditContext part(PartSelection(3), score);
    BarSpacing bar(2, 768, {kFullScore, 3});
    bar.AddPosition(0, PartEditContext(score, {kFullScore, 3}), SpacingTable());
    bar.SetBreakType(BarBreak::EndOfPage, part);
    bar.SetRhsIndent(32, part);
    bar.SetBarNumDy(-200, score);
    bar.SetDrawsAtSystemStart(SystemStart::TimeSig, false, part);
    for (int saveKind = 1; saveKind <= kCurrentSaveKind; ++saveKind) {
        const std::string stored = Stored(bar, saveKind);
        ScoreInStream in(std::vector<uint8_t>(stored.begin(), stored.end()));
        BarSpacing read(bar.BarNum(), 0);
        in.BeginObject(read.TypeId());
        read.Read(in);
        EXPECT_EQ(read.GetBarLength(), 768);
        // Kind 1 loses the -200 and kinds 2 and 3 bring it back as -96, so just the current kind
        // is asked for the same bytes when written again.
        EXPECT_EQ(read.GetBarNumDy(kFullScore), saveKind == 1 ? 0 : saveKind < 4 ? -96 : -200);
        EXPECT_TRUE(saveKind < kCurrentSaveKind || Stored(read) == stored);
    }
}

} // namespace
