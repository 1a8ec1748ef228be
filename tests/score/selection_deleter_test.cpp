/*
 * Checks what is left in a bar after notes or whole passages are deleted, and which note a height
 * on a stave stands for. The fixture writes the same four beats into four bars of two staves, and
 * the tests compare bars by the text that BarText makes of them. Positions count 256 to the
 * quarter note.
 */
#include "score/edits/selection_deleter.h"

#include "score/edits/note_entry.h"
#include "score/note_at_height.h"
#include "score/selection/music_selection_list.h"
#include "score/stave_state.h"
#include "score/undo/edit_history.h"
#include "support/score_sketch.h"
#include "support/score_text.h"

#include <gtest/gtest.h>

namespace {

class SelectionDeleterTest : public testing::Test {
protected:
    SelectionDeleterTest() : sketch(2) {
        for (int bar = 1; bar <= 4; ++bar)
            for (int stave = 0; stave < 2; ++stave)
                sketch.Write(stave, bar, 1, "c5/4 e5+g5/4 r/4 c5/4");
    }
    Bar& BarAt(int stave, int bar) { return *music.GetStaveAt(stave).GetBarAt(bar); }
    std::string Text(int stave, int bar) { return BarText(BarAt(stave, bar)); }
    // The edit ends with this method, so each call is one undo step. The range has to be selected
    // first, because the deleter works on the selection.
    void DeletePassage(const SelectionRange& range, SelectionDeleter::What what) {
        const ScopedEdit edit(music, u"Delete");
        selection.SelectRange(range, edit);
        SelectionDeleter(music, edit).DeletePassage(what);
    }

    // The order of these members matters: music refers into sketch, and selection is asked from
    // music, so sketch must be built before both.
    ScoreSketch sketch;
    Music& music = sketch.music;
    MusicSelectionList& selection = music.GetSelectionList();
    const std::string full = "0 q C5  256 q E5 G5  512 q r  768 q C5";
};

TEST_F(SelectionDeleterTest, SelectedNotesGoAndLeaveRests) {
    {
        const ScopedEdit edit(music, u"Delete");
        Bar& bar = BarAt(0, 1);
        selection.AddItem(music.GetStaveAt(0), bar, *bar.Items().At(0), 0, edit);
        // The last number picks a note of the chord: 1 is the G5 above E5, so E5 stays.
        selection.AddItem(music.GetStaveAt(0), bar, *bar.Items().At(1), 1, edit);
        SelectionDeleter(music, edit).DeleteObjects();
    }
    EXPECT_EQ("0 q r  256 q E5  512 q r  768 q C5", Text(0, 1));
    EXPECT_EQ(2, selection.GetNumEntries()) << "the chords stay selected";
    music.GetHistory().Undo();
    EXPECT_EQ(full, Text(0, 1));
}

TEST_F(SelectionDeleterTest, PassagesLoseTheirContentOrTheirBars) {
    // From the middle of bar 1 to beat 2 of bar 3. The chord at 256 is still inside, so the first
    // half of bar 3 becomes one rest.
    DeletePassage({0, 1, 512, 0, 3, 256}, SelectionDeleter::What::Content);
    EXPECT_EQ("0 q C5  256 q E5 G5  512 h r", Text(0, 1));
    EXPECT_EQ("0 BarRest", Text(0, 2));
    EXPECT_EQ("0 h r  512 q r  768 q C5", Text(0, 3));
    EXPECT_EQ(full, Text(1, 2)) << "another stave";

    // Stave -1 takes the system in as well. Bars 2 and 3 go, and the old bar 4 moves up to be bar
    // 2.
    DeletePassage({-1, 2, kBarStart, 1, 3, kBarEnd}, SelectionDeleter::What::WithBars);
    EXPECT_EQ(2, music.GetNumBars());
    EXPECT_EQ(full, Text(0, 2));
    music.GetHistory().Undo();
    music.GetHistory().Undo();
    EXPECT_EQ(4, music.GetNumBars());
    EXPECT_EQ(full, Text(0, 3));
}

TEST_F(SelectionDeleterTest, HeightsOnAStaveAreNotesInTheKeyOrAsSpelled) {
    sketch.SetKey(1);
    const Stave& stave = music.GetStaveAt(0);
    const StaveState state = stave.GetPartStateAtBar(PartSelection(), 2);
    EXPECT_EQ(u"B4", NoteAtHeight(state, 5)->PitchText(true));
    // A step on the stave is 16 high: 64 is four steps above B4, which makes F5, and the key
    // sharpens it. The 5 above is less than half a step and still means B4.
    EXPECT_EQ(u"F#5", NoteAtHeight(state, 64)->PitchText(true)) << "the top line, in G major";
    EXPECT_FALSE(NoteAtHeight(state, 2000));

    NoteRest flat(0, 1, kWholeNote);
    // Pitches count two to a semitone, so taking off 2 turns D into D flat.
    flat.BuildNotes().Insert(Note(43, NaturalPitch(43) - 2)); // D flat, which the key does not know
    const ScopedEdit edit(music, u"Enter");
    NoteEntry(music, music.GetStaveAt(0), edit, NoteEntry::Spelling::AsGiven)
        .InsertNoteRest(flat, music.GetBarStartPosition(2));
    EXPECT_EQ("0 w Db5", Text(0, 2));
}

} // namespace
