#include "score/note_at_height.h"

#include "score/edits/note_entry.h"
#include "score/stave_state.h"
#include "support/print_text.h"
#include "support/score_sketch.h"
#include "support/score_text.h"

#include <gtest/gtest.h>

TEST(NoteAtHeight, IsInTheKey) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "r/1");
    sketch.SetKey(1);
    const StaveState state = sketch.music.GetStaveAt(0).GetPartStateAtBar(PartSelection(), 1);
    EXPECT_EQ(u"B4", NoteAtHeight(state, 5)->PitchText(true));
    EXPECT_EQ(u"F#5", NoteAtHeight(state, 64)->PitchText(true)) << "the top line";
    EXPECT_FALSE(NoteAtHeight(state, 2000));
}

TEST(NoteEntry, KeepsTheSpellingOfTypedNotes) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "r/1");
    constexpr int d5 = 43;
    NoteRest flat(0, 1, kWholeNote);
    flat.BuildNotes().Insert(Note(d5, NaturalPitch(d5) - 2));
    Stave& stave = sketch.music.GetStaveAt(0);
    const EditContext edit;
    NoteEntry(sketch.music, stave, edit, NoteEntry::Spelling::AsGiven).InsertNoteRest(flat, 0);
    EXPECT_EQ("0 w Db5", BarText(*stave.GetBarAt(1)));
    NoteEntry(sketch.music, stave, edit).InsertNoteRest(flat, 0);
    EXPECT_EQ("0 w C#5", BarText(*stave.GetBarAt(1)));
}
