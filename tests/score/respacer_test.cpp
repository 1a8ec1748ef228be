/*
 * Builds small scores, lets them be spaced, and checks the room that notes, signs and texts get.
 * Many tests write a bar in a short text notation, call Respace or UpdateSpacing, and then read
 * the bar's spacing list, as single gaps or as a sum between two positions; others read the
 * sideways offset of an item. Where an edit runs in a ScopedEdit, the gaps are read after that
 * scope has closed, with no call to Respace, so the edit itself has to bring the spacing up to
 * date. Positions count 256 to a quarter note, so a bar of four quarters runs from 0 to 1024.
 */
#include "score/edits/item_placer.h"
#include "score/edits/note_entry.h"
#include "score/engraving/shown_rhythm.h"
#include "score/housestyle/style_edits.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/score_sketch.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

// Keeps the order of the spacing list, so an index here is also an index into that list. With four
// quarters, entry 0 is the opening edge, 1 to 4 are the notes at 0, 256, 512 and 768, 5 is the end
// at 1024 and 6 the closing edge, whose gap holds signs that stand before the barline.
std::vector<int> GetGaps(const Music& music, int bar) {
    std::vector<int> gaps;
    for (const Spacing& entry : music.GetScoreBar(bar).GetSpacings(kFullScore))
        gaps.push_back(entry.GetGapBefore());
    return gaps;
}

TEST(RespacerTest, GapsFollowTheNotesAndUndo) {
    Music music;
    BuildEmptyScore(music, 1, 2);
    // A bar without notes has three entries, and its whole width is in the middle one.
    const std::vector<int> empty = {0, 384, 0};
    EXPECT_EQ(empty, GetGaps(music, 1));
    for (int position = 0; position < 1024; position += 256) {
        ScopedEdit edit(music, u"Enter a note");
        NoteEntry(music, music.GetStaveAt(0), edit).InsertNoteRest(*MakeChord(0, {42}), position);
    }
    // Four notes add four entries: 48 before the first one, then 132 for each quarter, the last of
    // these reaching to the end of the bar. The width grows from 384 to 48 + 4 * 132 = 576.
    EXPECT_EQ((std::vector<int>{0, 48, 132, 132, 132, 132, 0}), GetGaps(music, 1));
    EXPECT_EQ(empty, GetGaps(music, 2));
    // Each note was an edit of its own, so one Undo would not empty the bar.
    while (music.GetHistory().UndoSteps().GetCount() > 0)
        music.GetHistory().Undo();
    EXPECT_EQ(empty, GetGaps(music, 1));
}

TEST(RespacerTest, RepeatsThatBeginASystemStandClearOfItsKey) {
    Music music;
    BuildEmptyScore(music, 1, 3);
    {
        ScopedEdit edit(music, u"Add a barline");
        ItemPlacer(music, edit)
            .Add(music.GetStaveAt(0), 2,
                 std::make_shared<SpecialBarline>(BarlineType::StartRepeat, kBarStart));
    }
    constexpr int twoThickLines = 32;
    // The extra room is a value beside the ordinary gaps and can be read although no system break
    // has been set. It belongs to the bar with the repeat; the next bar has none.
    EXPECT_EQ(music.GetScoreBar(2).GetExtraGapAtStartOfSystem(kFullScore), twoThickLines);
    EXPECT_EQ(music.GetScoreBar(3).GetExtraGapAtStartOfSystem(kFullScore), 0);
    music.GetHistory().Undo();
    EXPECT_EQ(music.GetScoreBar(2).GetExtraGapAtStartOfSystem(kFullScore), 0);
}

// Widens four gaps by hand, resets two of them, and expects the other two to stay wide.
TEST(RespacerTest, AResetLeavesWhatStandsOutsideThePassage) {
    const EditContext edit;
    ScoreSketch sketch(1);
    Bar& bar = sketch.Write(0, 1, 1, "c5/4 r/4 c5/4 c5/4");
    sketch.Respace();
    const std::vector<int> before = GetGaps(sketch.music, 1);
    sketch.music.GetScoreBar(1).ChangeSpacings(edit, [](SpacingList& list) {
        // Leaves out the opening edge, the gap before the first note and the closing edge, so the
        // columns at 256, 512, 768 and 1024 become 50 wider.
        for (int i = 2; i < list.Count() - 1; ++i)
            list[i].SetGapBefore(list[i].GetGapBefore() + 50);
    });
    NoteRest& rest = *bar.FindNoteRestAt(256, 1);
    rest.SetDx(40, bar.Context(edit));
    // Both ends of the range count: entries 2 and 3, at 256 and 512, go back to their computed
    // gaps.
    Respacer(sketch.music, edit).ResetRange({1, 256}, {1, 512});
    std::vector<int> expected = before;
    // Entries 4 and 5, at 768 and 1024, lie behind the range and keep their 50.
    expected[4] += 50;
    expected[5] += 50;
    EXPECT_EQ(expected, GetGaps(sketch.music, 1));
    // A reset also takes back the sideways move of an item within the range.
    EXPECT_EQ(rest.GetDx(edit), 0);
}

// Dotted crotchet, quaver and two crotchets over eight quavers, in either order; then as a reset
// has it.
TEST(RespacerTest, TheOrderOfEditsLeavesNoTrace) {
    // Spaces the bar after each stave is written, so the second stave meets columns that already
    // exist. The result must be the same whichever stave came first.
    const auto write = [](std::vector<int> staves) {
        ScoreSketch sketch(2);
        sketch.AddBars(1);
        for (int stave : staves) {
            sketch.Write(stave, 1, 1,
                         stave == 0 ? "c5/4. c5/8 c5/4 c5/4"
                                    : "c4/8 c4/8 c4/8 c4/8 c4/8 c4/8 c4/8 c4/8");
            sketch.UpdateSpacing(1);
        }
        // The deduced return type is a value and no reference, so the list is copied before the
        // sketch that owns it goes away.
        return sketch.music.GetScoreBar(1).GetSpacings(kFullScore);
    };
    EXPECT_EQ(write({0, 1}), write({1, 0}));

    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/4 c5/4 c5/4 c5/4");
    sketch.Respace();
    const EditContext edit;
    BarSpacing& bar = sketch.music.GetScoreBar(1);
    // Entry 2 is the gap before the quarter at 256.
    bar.ChangeSpacings(edit, [](SpacingList& list) { list[2].SetGapBefore(200); });
    // The second voice brings a new column at 384. It comes after entry 2, so that index still
    // means the column at 256 below.
    sketch.Write(0, 1, 2, "r/4 a4/8 a4/8 r/2");
    sketch.UpdateSpacing(1);
    EXPECT_EQ(bar.GetSpacings(kFullScore)[2].GetGapBefore(), 200) << "widened by hand";
}

TEST(RespacerTest, StavesThatGoTakeTheirColumnsAlong) {
    ScoreSketch sketch(2);
    sketch.Write(0, 1, 1, "c5/1");
    sketch.Respace();
    const std::vector<int> alone = GetGaps(sketch.music, 1);
    sketch.Write(1, 1, 1, "c5/4 c5/4 c5/4 c5/4");
    sketch.Respace();
    const std::vector<int> together = GetGaps(sketch.music, 1);
    // If the second stave had not changed the gaps, the comparison after its removal would prove
    // nothing.
    ASSERT_NE(together, alone);
    // The ScopedEdit is a temporary that ends with this statement, so the bar is up to date when
    // the next line reads it. The columns at 256, 512 and 768 belonged to the removed stave alone
    // and have to go.
    sketch.music.RemoveStave(sketch.music.GetStaveAt(1), ScopedEdit(sketch.music, u"Delete"));
    EXPECT_EQ(GetGaps(sketch.music, 1), alone);
    sketch.music.GetHistory().Undo();
    EXPECT_EQ(GetGaps(sketch.music, 1), together);
}

// Compares the width of the same four quarters over two lower voices. The b4 is a second below c5,
// so the heads cannot share a place; the a4 is a third below, so they can.
TEST(RespacerTest, CollidingVoicesHaveRoom) {
    const auto widthOf = [](const char* lower) {
        ScoreSketch sketch;
        sketch.Write(0, 1, 1, "c5/4 c5/4 c5/4 c5/4");
        sketch.Write(0, 1, 2, lower);
        sketch.Respace();
        return SumGaps(sketch.music.GetScoreBar(1).GetSpacings(kFullScore), 0, 1024);
    };
    // Asks for more than 32 extra in each of the four columns.
    EXPECT_GT(widthOf("b4/4 b4/4 b4/4 b4/4"), widthOf("a4/4 a4/4 a4/4 a4/4") + 4 * 32);
}

TEST(RespacerTest, CuesTakeNoRoomWhereTheyAreHidden) {
    // The first stave has one whole note at 0 and the second eight eighths, which all become cues
    // of the given visibility and size. Columns behind position 0 can therefore come from the
    // second stave alone.
    const auto space = [](ItemVisibility cue, bool isSmall = true) {
        ScoreSketch sketch(2);
        sketch.Write(0, 1, 1, "c5/1");
        sketch.Write(1, 1, 1, "c5/8 c5/8 c5/8 c5/8 c5/8 c5/8 c5/8 c5/8");
        Bar& bar = *sketch.music.GetStaveAt(1).GetBarAt(1);
        for (Item* const item : bar.Items()) {
            item->SetVisibility(cue, bar.Context(EditContext()));
            // The bar was written with plain notes and nothing else, which is what makes the cast
            // valid.
            static_cast<NoteRest*>(item)->SetCueNoteSize(isSmall, bar.Context(EditContext()));
        }
        sketch.Respace();
        return sketch.music.GetScoreBar(1).GetSpacings(kFullScore);
    };
    // Small notes that show in parts only leave the score with the opening edge, the column at 0,
    // the end at 1024 and the closing edge.
    EXPECT_EQ(space(ItemVisibility::PartsOnly).Count(), 4) << "the edges of the bar and one note";
    // Hidden notes keep their columns, unlike cues for the parts. The same holds below for notes
    // of full size, even when they show in parts only.
    EXPECT_EQ(space(ItemVisibility::Hidden).Count(), space(ItemVisibility::Shown).Count());
    EXPECT_EQ(space(ItemVisibility::PartsOnly, false).Count(), space(ItemVisibility::Shown).Count())
        << "answers that the question leaves room for";
}

// Two eighths become cues for the part, so the score needs a rest in their place, and the spacing
// has to follow that rest and not the cues.
TEST(RespacerTest, TheScoreRestsWhereAPlayerHasACueBesideHisNotes) {
    ScoreSketch sketch;
    const Bar& bar = sketch.Write(0, 1, 1, "c5/8 c5/8 d5/4 e5/2");
    for (const int16_t position : {0, 128}) {
        NoteRest& cue = *bar.FindNoteRestAt(position, 1);
        cue.SetVisibility(ItemVisibility::PartsOnly, bar.Context(EditContext()));
        cue.SetCueNoteSize(true, bar.Context(EditContext()));
    }
    const auto rests = GetRestsBehindCues(bar, PartSelection());
    ASSERT_EQ(rests.size(), 1u);
    // The eighths at 0 and 128 are joined into one quarter rest that lasts until 256.
    EXPECT_EQ(rests[0].position, 0);
    EXPECT_EQ(rests[0].value.Duration(), kQuarterNote);
    sketch.Respace();
    const SpacingList& list = sketch.music.GetScoreBar(1).GetSpacings(kFullScore);
    EXPECT_TRUE(list.FindAt(0));
    // No column is left at 128, because the joined rest sounds through it.
    EXPECT_FALSE(list.FindAt(128));
}

TEST(RespacerTest, RestsBehindACueKeepToItsTuplet) {
    ScoreSketch sketch;
    // Turns the first notes of the bar, as many as asked for, into small notes for the parts, and
    // lists the rests behind them as "start-end:written value".
    const auto findRests = [&](size_t cues) {
        const Bar& bar = sketch.Write(0, 1, 1, "{3:2 c5/8 d5/8 e5/8 } c5/4 c5/2");
        for (Item* const item : bar.Items())
            if (auto* const cue = As<NoteRest>(item); cue && cues > 0) {
                cue->SetVisibility(ItemVisibility::PartsOnly, bar.Context(EditContext()));
                cue->SetCueNoteSize(true, bar.Context(EditContext()));
                // Counts down to 0, after which the remaining notes of the bar stay as they are.
                --cues;
            }
        std::string rests;
        for (const RestBehindCue& rest : GetRestsBehindCues(bar, PartSelection()))
            rests += std::to_string(rest.position) + "-" + std::to_string(rest.end) + ":" +
                     std::to_string(rest.value.Duration()) + " ";
        return rests;
    };
    // A third of 256 is 85.33, so the places are 85 and 170 in whole numbers. The last note of the
    // triplet still shows, so both rests stay inside it with the written value of an eighth, 128.
    EXPECT_EQ(findRests(2), "0-85:128 85-170:128 ");
    // With all three notes gone from the score one plain quarter rest can fill the time, and no
    // tuplet is needed.
    EXPECT_EQ(findRests(3), "0-256:256 ") << "without its tuplet";
}

// Over crotchets, and over one long note.
TEST(RespacerTest, ColumnsOfInterlockedRhythmsShareTheRoomByTheirTime) {
    ScoreSketch sketch(2);
    sketch.Write(0, 1, 1, "{4:3 c5/8 c5/8 c5/8 c5/8 } c5/8 c5/2");
    sketch.Write(1, 1, 1, "c5/16 c5/16 c5/16 c5/16 c5/8 c5/8 c5/2");
    sketch.Respace();
    const SpacingList& list = sketch.music.GetScoreBar(1).GetSpacings(kFullScore);
    // Four eighths in the time of three last 384 together, 96 each, so the last one begins at 3 *
    // 96 = 288.
    const int lastOfFour = 288;
    // In the other stave four sixteenths of 64 end at 256, where an eighth begins that lasts until
    // 384. The column at 288 thus falls inside that eighth.
    const int eighth = 256;
    const int next = 384;
    // From 256 to 288 there are 32, from there to 384 there are 96, a ratio of 1 to 3. The
    // tolerance of 8 leaves room for gaps in whole numbers.
    EXPECT_NEAR(SumGaps(list, eighth, lastOfFour) * 3, SumGaps(list, lastOfFour, next), 8);
}

TEST(RespacerTest, ChordSymbolsStandClearOfEachOther) {
    const struct {
        const char* notes;
        int second;
        const StyleId& style;
    } cases[] = {
        {"c5/4 c5/4 c5/4 c5/4", 256, StyleIds::TextStaffSpaceChordsymbol},
        {"c5/1", 512, StyleIds::TextStaffSpaceChordsymbol},
        {"c5/4 c5/4 c5/4 c5/4", 256, StyleIds::TextStaffSpaceRomannumerals},
    };
    // Puts the same long chord name at 0 and at a second position, over quarters and over one
    // whole note, and expects the first name to end before the second begins.
    for (const auto& [notes, second, id] : cases) {
        ScoreSketch sketch;
        sketch.Write(0, 1, 1, notes);
        TextStyle* const style = sketch.music.GetHouseStyle().TextStyles().Find(id);
        const StyledString name(u"F#m7(b5)", style);
        Bar& bar = *sketch.music.GetStaveAt(0).GetBarAt(1);
        bar.AddItem(std::make_shared<Text>(int16_t{0}, name));
        bar.AddItem(std::make_shared<Text>(static_cast<int16_t>(second), name));
        sketch.Respace();
        const SpacingList& list = sketch.music.GetScoreBar(1).GetSpacings(kFullScore);
        // With quarters the second name has a note's column at 256 to measure to. Over the whole
        // note it stands at 512 where no note begins, so the room of the full bar is taken
        // instead.
        const int end = second == 256 ? 256 : 1024;
        // Takes the share of the room that lies before the second name: all of it for 256 of 256,
        // half of it for 512 of 1024.
        EXPECT_GT(SumGaps(list, 0, end) * second / end, name.Measure(PartSelection()).width);
    }
}

// The dotted barline at 256 falls in the middle of the first half note. The room from one half
// note to the next must not shrink because a sign stands between them.
TEST(RespacerTest, SignsBetweenNotesTakeNoRoomAway) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/2 c5/2");
    sketch.music.GetSystemStave().GetBarAt(1)->AddItem(
        std::make_shared<SpecialBarline>(BarlineType::Dotted, 256));
    sketch.Respace();
    EXPECT_GE(SumGaps(sketch.music.GetScoreBar(1).GetSpacings(kFullScore), 0, 512), 200);
}

// Between a dotted crotchet and a quaver of the other stave, which take 166 and 96.
TEST(RespacerTest, AKeyWithoutANoteTakesNoMoreRoomThanItNeeds) {
    ScoreSketch sketch(2);
    sketch.Write(1, 1, 1, "c5/2 c5/4. c5/8");
    Bar& bar = sketch.Write(0, 1, 1, "c5/2 c5/2");
    // At 768 no note begins in either stave: the first has a half note from 512, the second a
    // dotted quarter from 512 to 896.
    bar.AddItem(std::make_shared<KeySignature>(7, true, int16_t{768}));
    sketch.Respace();
    // Covers the second half of the bar. The notes alone take 166 + 96 = 262 there, and the key
    // must add to that, but less than 158, so it has to use part of the room that is already
    // there.
    const int room = SumGaps(sketch.music.GetScoreBar(1).GetSpacings(kFullScore), 512, 1024);
    EXPECT_GT(room, 166 + 96);
    EXPECT_LT(room, 420);
}

// Seven sharps on the third beat, where no note begins.
TEST(RespacerTest, SignsWithoutANoteStandClearOfRestsAndBarlines) {
    for (const char* const notes : {"c5/1", ""}) {
        ScoreSketch sketch;
        sketch.AddBars(1);
        Bar& bar = *sketch.music.GetStaveAt(0).GetBarAt(1);
        if (notes[0]) sketch.Write(0, 1, 1, notes);
        const Item& key = *bar.AddItem(std::make_shared<KeySignature>(7, true, int16_t{512}), true);
        // The key was put into the bar directly and not through an ItemPlacer, so the test itself
        // drops the states of the stave from bar 1 on before anything reads them.
        sketch.music.GetStaveAt(0).InvalidateStates(1);
        sketch.Respace();
        const SpacingList& list = sketch.music.GetScoreBar(1).GetSpacings(kFullScore);
        // What a key draws, and so its extent, depends on what is in force just before it.
        StaveState state = sketch.music.GetStaveAt(0).GetPartStateBefore(PartSelection(), 1, key);
        int16_t left = 0;
        int16_t right = 0;
        key.GetExtent(PartSelection(), state, left, right);
        // The extent counts from the item's own place, so offset plus right is the right edge of
        // the key, which has to end before the barline.
        EXPECT_GT(SumGaps(list, 512, 1024), key.GetDx(PartSelection()) + right);
        constexpr int widthOfRest = 48;
        // The left edge of the key, measured from the start of the bar, has to leave more than the
        // width of a rest.
        EXPECT_GT(SumGaps(list, kBarStart, 512) + key.GetDx(PartSelection()) + left, widthOfRest);
    }
}

// The sum from the bar's opening edge to position 0 is the room before the first note. It has to
// be the same with and without a rest for the whole bar, here in a bar that also has a clef at
// 512.
TEST(RespacerTest, ABarRestOverNotesTakesNoRoomBeforeThem) {
    const auto findStart = [](bool hasRest) {
        ScoreSketch sketch;
        Bar& bar = sketch.Write(0, 1, 2, "c4/4 c4/4 c4/2");
        if (hasRest) bar.AddItem(std::make_shared<BarRest>(bar.GetLength()));
        bar.AddItem(std::make_shared<Clef>(sketch.FindClef(StyleIds::ClefBass), int16_t{512}));
        sketch.Respace();
        return SumGaps(sketch.music.GetScoreBar(1).GetSpacings(kFullScore), kBarStart, 0);
    };
    EXPECT_EQ(findStart(true), findStart(false));
}

// The beam's stems point up: the second stands right of them, and the sharp behind it needs room.
TEST(RespacerTest, ABeamThatGoesOnBehindAClefTurnsSeconds) {
    const auto measure = [](const char* chord) {
        ScoreSketch sketch;
        const std::string notes = std::string("c4/8= c4/8- c4/8- ") + chord + "- c5/2";
        Bar& bar = sketch.Write(0, 1, 1, notes);
        bar.AddItem(std::make_shared<Clef>(sketch.FindClef(StyleIds::ClefBass), int16_t{384}));
        sketch.music.GetStaveAt(0).InvalidateStates(1);
        // The fourth eighth, at 384, is the one that the clef stands before; its right extent
        // tells whether a head was turned to the other side of the stem.
        const NoteRest& second = *bar.FindNoteRestAt(384, 1);
        StaveState state =
            sketch.music.GetStaveAt(0).GetPartStateBefore(PartSelection(), 1, second);
        int16_t left = 0;
        int16_t right = 0;
        second.GetExtent(PartSelection(), state, left, right);
        return right;
    };
    constexpr int halfAHead = 20;
    // The lone e3 has its head on one side only. With f3 a second above it the chord must reach
    // more than 20 further to the right.
    EXPECT_GT(measure("e3+f3/8"), measure("e3/8") + halfAHead);
}

// Clef, key and grace note share the position 512 with the half note, so their order from left to
// right lies in their offsets alone.
TEST(RespacerTest, SignsStandBeforeGraceNotes) {
    ScoreSketch sketch;
    Bar& bar = sketch.Write(0, 1, 1, "c5/2 g:c5/8 c5/2");
    const Item& clef =
        *bar.AddItem(std::make_shared<Clef>(sketch.FindClef(StyleIds::ClefBass), int16_t{512}));
    const Item& key = *bar.AddItem(std::make_shared<KeySignature>(3, true, int16_t{512}));
    sketch.music.GetStaveAt(0).InvalidateStates(1);
    const Item& graceNote =
        **std::ranges::find_if(bar.Items(), [](const Item* item) { return IsGraceNote(*item); });
    sketch.UpdateSpacing(1);
    const PartSelection score;
    EXPECT_LT(clef.GetDx(score), key.GetDx(score));
    // Demands a distance of more than 32 between the places of key and grace note, since three
    // sharps have to fit in between.
    EXPECT_LT(key.GetDx(score) + 32, graceNote.GetDx(score));
}

TEST(RespacerTest, GraceNotesMakeRoomForEachOtherAfterAnEdit) {
    ScoreSketch sketch;
    Bar& bar = sketch.Write(0, 1, 1, "c5/2 g:d5/16 g:e5/16 c#5+e#5/2");
    std::vector<NoteRest*> graceNotes;
    for (Item* const item : bar.Items())
        if (IsGraceNote(*item)) graceNotes.push_back(static_cast<NoteRest*>(item));
    // Spaces the bar anew before it measures, so each call answers for the notes as they are at
    // that moment.
    const auto distance = [&] {
        sketch.UpdateSpacing(1);
        return graceNotes[1]->GetDx(PartSelection()) - graceNotes[0]->GetDx(PartSelection());
    };
    const int before = distance();
    bar.FindNoteRestAt(512, 1)->BuildNotes()[0] = Note(35, NaturalPitch(35));
    // Raising the natural pitch by 2 gives the second grace note a sharp, which has to fit between
    // it and the first one.
    graceNotes[1]->BuildNotes()[0] = Note(37, NaturalPitch(37) + 2);
    EXPECT_GT(distance(), before) << "the sharp needs it";
}

TEST(RespacerTest, GraceNotesOfTwoVoicesStandClear) {
    // Writes a grace note in each of two voices at 512 and tells whether the lower voice's one
    // stands more than the width of a small head to the left of the other.
    const auto areBeside = [](const char* upper, const char* lower) {
        ScoreSketch sketch;
        sketch.Write(0, 1, 1, std::string("e5/2 g:") + upper + "/8 e5/2");
        Bar& bar = sketch.Write(0, 1, 2, std::string("g4/2 g:") + lower + "/8 g4/2");
        sketch.UpdateSpacing(1);
        std::vector<int> places;
        for (const Item* const item : bar.Items())
            if (IsGraceNote(*item)) places.push_back(item->GetDx(PartSelection()));
        constexpr int smallHead = 24;
        // The count is checked first, so that a missing grace note gives false and no read behind
        // the end.
        return places.size() == 2 && places[1] < places[0] - smallHead;
    };
    // A second apart, the heads would overlap.
    EXPECT_TRUE(areBeside("d5", "c5"));
    // Both heads are on the same line, but only one has a sharp, so they cannot share a place.
    EXPECT_TRUE(areBeside("c#5", "c5"));
    EXPECT_TRUE(areBeside("d#5", "b#4")) << "two signs";
    // A third apart without signs, or in unison, they share one place; a third with two signs does
    // not, as the case above shows.
    EXPECT_FALSE(areBeside("d5", "b4"));
    EXPECT_FALSE(areBeside("d5", "d5"));
}

TEST(RespacerTest, ClefsAtTheEndOfABarStandBeforeItsBarline) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/1");
    sketch.Write(0, 2, 1, "c5/1");
    sketch.SetClef(0, StyleIds::ClefBass, 1, kBarEnd);
    sketch.UpdateSpacing(1);
    const Item* const clef =
        sketch.music.GetStaveAt(0).GetBarAt(1)->FindItem(TypeCode::Clef, kBarEnd, kBarEnd);
    constexpr int width = 60;
    // The offset of an item at the end of a bar counts from the barline, so a clef before it has a
    // negative one, here beyond its own width of 60.
    EXPECT_LT(clef->GetDx(PartSelection()), -width);
}

// The change of key before bar 5 has other naturals when the key before it is another one.
TEST(RespacerTest, ANewKeyMakesRoomForTheNextOne) {
    Music music;
    BuildEmptyScore(music, 1, 6);
    const auto add = [&](int bar, std::shared_ptr<Item> item) {
        const ScopedEdit edit(music, u"Add");
        return ItemPlacer(music, edit).Add(music.GetStaveAt(0), bar, std::move(item));
    };
    for (int bar = 1; bar <= 6; ++bar)
        add(bar, MakeChord(0, {42}));
    // A key for bar 5 is put at the end of bar 4, before the barline, which is why the checks
    // below read the state and the last gap of bar 4.
    Item* const next = add(5, std::make_shared<KeySignature>(2));
    // Computes the extent anew on each call, because the naturals that the key draws depend on the
    // key before it. The right edge must not pass the barline, and the last gap of the bar must be
    // wide enough for it.
    const auto expectClear = [&](const char* after) {
        StaveState state = music.GetStaveAt(0).GetPartStateBefore(PartSelection(), 4, *next);
        int16_t left = 0;
        int16_t right = 0;
        next->GetExtent(PartSelection(), state, left, right);
        EXPECT_LE(next->GetDx(PartSelection()) + right, 0) << after;
        EXPECT_GE(GetGaps(music, 4).back(), right) << after;
    };
    expectClear("two sharps");
    // Moved by hand it stays there when only notes come.
    const auto byHand = static_cast<int16_t>(next->GetDx(PartSelection()) - 20);
    next->SetDx(byHand, next->GetBar()->Context(EditContext()));
    // A new note spaces bar 4 again, which must not overwrite the offset that was set by hand.
    add(4, MakeChord(256, {42}));
    EXPECT_EQ(next->GetDx(PartSelection()), byHand);
    // Three flats from bar 2 on make the later key cancel them with three naturals, so an edit at
    // bar 2 has to space bar 4 as well.
    auto* const key = static_cast<KeySignature*>(add(2, std::make_shared<KeySignature>(-3)));
    expectClear("three naturals more");
    {
        const ScopedEdit edit(music, u"Transpose");
        // Changing the earlier key in place has to reach bar 4 in the same way.
        key->SetSharps(-6, key->GetBar()->Context(edit));
    }
    expectClear("six naturals more");
}

// The key of the next section is only seen there.
TEST(RespacerTest, NoRoomStaysBehindTheEndOfASection) {
    Music music;
    BuildEmptyScore(music, 1, 4);
    {
        const ScopedEdit edit(music, u"Key");
        ItemPlacer(music, edit).Add(music.GetStaveAt(0), 3, std::make_shared<KeySignature>(4));
    }
    EXPECT_GT(GetGaps(music, 2).back(), 0);
    // Runs a change of bar 2 in a scope of its own, which closes before the caller reads the gaps.
    const auto change = [&](auto&& edit) {
        const ScopedEdit scope(music, u"Change");
        edit(music.GetScoreBar(2), scope);
    };
    change([](BarSpacing& bar, const EditContext& edit) { bar.SetSectionEnd(true, edit); });
    EXPECT_GT(GetGaps(music, 2).back(), 0); // it is on the same system
    for (const int gap : {192, 8, 0}) {     // behind an incipit; a nudge is no gap
        change([&](BarSpacing&, const EditContext& edit) {
            music.GetScoreBar(3).SetLhsIndent(gap, edit);
        });
        // The room goes for an indent of 192 before bar 3 and comes back for 8 and 0, so a small
        // indent does not count as a break.
        EXPECT_EQ(GetGaps(music, 2).back() == 0, gap == 192);
    }
    change([](BarSpacing& bar, const EditContext& edit) {
        bar.SetBreakType(BarBreak::EndOfSystem, edit);
    });
    // With a system break behind the section end, bar 3 begins the next system and shows its key
    // there.
    EXPECT_EQ(GetGaps(music, 2).back(), 0);
    change([](BarSpacing& bar, const EditContext& edit) { bar.SetSectionEnd(false, edit); });
    // Without the section end the key is announced before the break again, and needs its room.
    EXPECT_GT(GetGaps(music, 2).back(), 0);
    // Or behind a gap.
    change([&](BarSpacing& bar, const EditContext& edit) {
        bar.SetBreakType(BarBreak::None, edit);
        music.GetScoreBar(3).SetLhsIndent(100, edit);
        bar.SetSectionEnd(true, edit);
    });
    EXPECT_EQ(GetGaps(music, 2).back(), 0);
}

// The clef moves the notes out to ledger lines, bars later.
TEST(RespacerTest, ClefsSpaceTheBarsUpToTheNextOne) {
    Music music;
    BuildEmptyScore(music, 1, 3);
    {
        ScopedEdit edit(music, u"Enter a note");
        // This position counts from the start of the score: two bars of 1024 put the chord at the
        // beginning of bar 3.
        NoteEntry(music, music.GetStaveAt(0), edit).InsertNoteRest(*MakeChord(0, {42, 44}), 2048);
    }
    // A copy, since the edit below changes the list in place of this one.
    const SpacingList before = music.GetScoreBar(3).GetSpacings(kFullScore);
    {
        ScopedEdit edit(music, u"Create a clef");
        ClefStyle* const bass = music.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass);
        ItemPlacer(music, edit).Add(music.GetStaveAt(0), 2, std::make_shared<Clef>(bass));
    }
    EXPECT_NE(before, music.GetScoreBar(3).GetSpacings(kFullScore));
}

// Of a second below a stem that goes down, the lower head stands on the left, and its sign before
// it.
TEST(RespacerTest, SignsBesideSecondsHaveRoom) {
    const auto roomBefore = [](const char* notes) {
        ScoreSketch sketch;
        sketch.Write(0, 1, 1, notes);
        sketch.Respace();
        return GetGaps(sketch.music, 1)[1];
    };
    // Both have the same flat, so the 30 are what the turned head adds to the gap before the first
    // note.
    EXPECT_GE(roomBefore("bb4+c5/2 r/2"), roomBefore("bb4/2 r/2") + 30);
}

TEST(RespacerTest, RulesAndStylesThatTakeRoomGetIt) {
    ScoreSketch sketch;
    // The bar has something for each change below to act on: flagged notes, a low c4 for the
    // ledger lines, a grace note, and lyrics under the last two quarters.
    sketch.Write(0, 1, 1, "f4/8|. c4/16| f4/4 g:a4/8 f4/4 f4/4");
    HouseStyle& house = sketch.music.GetHouseStyle();
    TextStyle* const verse = house.TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse1);
    for (const int16_t position : {512, 768})
        sketch.music.GetStaveAt(0).GetBarAt(1)->AddItem(
            std::make_shared<LyricItem>(position, StyledString(u"through", verse), 128));
    sketch.Respace();
    const auto getWidth = [&] {
        return SumGaps(sketch.music.GetScoreBar(1).GetSpacings(kFullScore), 0, 1024);
    };
    const int before = getWidth();
    MusicOptions& rules = sketch.music.GetEngravingRules();
    const std::function<void(const EditContext&)> changes[] = {
        [&](const EditContext& edit) {
            // ChangeStyle takes the style and a set of new values, so the doubled height goes into
            // a copy first.
            TextStyle values(*verse);
            values.SetScoreHeight(static_cast<int16_t>(2 * verse->GetScaledSize()));
            ChangeStyle(house.TextStyles(), *verse, values, edit);
        },
        [&](const EditContext& edit) { rules.SetGraceNoteScale(100, edit); },
        [&](const EditContext& edit) { rules.SetFlagWidth(100, edit); },
        [&](const EditContext& edit) { rules.SetSpaceBetweenLyrics(64, edit); },
        [&](const EditContext& edit) { rules.SetLegerLineProtrusion(200, edit); },
    };
    for (const auto& change : changes) {
        // The temporary edit ends with this statement, and the undo below brings the width back,
        // so each change starts from the same bar.
        change(ScopedEdit(sketch.music, u"Change"));
        EXPECT_GT(getWidth(), before);
        sketch.music.GetHistory().Undo();
        EXPECT_EQ(getWidth(), before);
    }
}

TEST(RespacerTest, SignsOfAStaveThatBecomesLargerHaveRoom) {
    ScoreSketch sketch;
    Stave& stave = sketch.music.GetStaveAt(0);
    stave.SetSmall(true, EditContext());
    sketch.Write(0, 1, 1, "c#5/1");
    sketch.Respace();
    const int before = GetGaps(sketch.music, 1)[1];
    stave.SetSmall(false, ScopedEdit(sketch.music, u"Small stave"));
    // The sharp grows with the stave, so the gap before the first note has to grow although no
    // note was edited.
    EXPECT_GT(GetGaps(sketch.music, 1)[1], before);
}

TEST(RespacerTest, WhatIsMovedSidewaysHasRoomAtOnce) {
    ScoreSketch sketch;
    Bar& bar = sketch.Write(0, 1, 1, "c5/4 c5/4 c5/4 c5/4");
    sketch.Sing(0, 1, u"words");
    const HouseStyle& house = sketch.music.GetHouseStyle();
    bar.AddItem(std::make_shared<Text>(
        0, StyledString(u"C", house.TextStyles().Find(StyleIds::TextStaffSpaceChordsymbol))));
    sketch.SetClef(0, StyleIds::ClefBass, 1, 512);
    sketch.Respace();
    const std::vector<int> before = GetGaps(sketch.music, 1);
    // Lyric, chord symbol and note are moved to the right; the clef goes left, where it meets the
    // first half of the bar.
    const struct {
        int type;
        int16_t way;
    } cases[] = {{TypeCode::LyricItem, 1000},
                 {TypeCode::Text, 1000},
                 {TypeCode::NoteRest, 1000},
                 {TypeCode::Clef, -200}};
    for (const auto& [type, way] : cases) {
        {
            const ScopedEdit edit(sketch.music, u"Move");
            bar.FindItem(type, 0, 512)->SetDx(way, bar.Context(edit));
        }
        const std::vector<int> moved = GetGaps(sketch.music, 1);
        EXPECT_NE(moved, before) << type;
        {
            const ScopedEdit edit(sketch.music, u"Change another note");
            // Asks for the bar to be spaced again without any change to its items. The gaps must
            // come out the same, or an offset would add to them each time.
            edit.Changes().AddRespacedBar(1);
        }
        EXPECT_EQ(moved, GetGaps(sketch.music, 1)) << type;
        // One Undo has to be enough, so the respacing without a change must not have left a step
        // of its own.
        sketch.music.GetHistory().Undo();
        EXPECT_EQ(before, GetGaps(sketch.music, 1)) << type;
    }
}

TEST(RespacerTest, NotesThatChangeSpaceTheirBar) {
    ScoreSketch sketch;
    Bar& bar = sketch.Write(0, 1, 1, "f5/2. a5/4");
    sketch.Write(0, 1, 2, "d5/4 a4/4 d5/4 a4/4");
    sketch.Respace();
    const int before = GetGaps(sketch.music, 1)[2];
    auto& upper = static_cast<NoteRest&>(*bar.FindItem(TypeCode::NoteRest, 0, 0));
    {
        ScopedEdit edit(sketch.music, u"Change a pitch");
        // Three steps down from f5 is c5, just below the d5 of the second voice, so heads that
        // stood clear of each other now collide at position 0 and need room before 256.
        upper.SetNoteList(MakeChord(0, {upper.Notes()[0].Diat() - 3})->Notes(), bar.Context(edit));
    }
    EXPECT_GT(GetGaps(sketch.music, 1)[2], before) << "the voices collide";

    const auto grace = MakeChord(512, {42}, 128);
    grace->StoreGraceNote(true);
    {
        ScopedEdit edit(sketch.music, u"Enter a grace note");
        bar.InsertItem(grace, edit, false);
    }
    // Inserting the grace note has to place it at once: it shares position 512 with a note and
    // stands to its left.
    EXPECT_LT(grace->GetDx(PartSelection()), 0) << "before its note";
}

} // namespace
