#include "score/edits/note_entry.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

std::vector<int> GetGaps(const Music& music, int bar) {
    std::vector<int> gaps;
    for (const Spacing& entry : music.GetScoreBar(bar).GetSpacings(kFullScore))
        gaps.push_back(entry.GetGapBefore());
    return gaps;
}

TEST(RespacerTest, GapsFollowTheNotesAndUndo) {
    Music music;
    BuildEmptyScore(music, 1, 2);
    const std::vector<int> empty = {0, 384, 0};
    EXPECT_EQ(empty, GetGaps(music, 1));
    for (int position = 0; position < 1024; position += 256) {
        ScopedEdit edit(music, u"Enter a note");
        NoteEntry(music, music.GetStaveAt(0), edit).InsertNoteRest(*MakeChord(0, {42}), position);
    }
    EXPECT_EQ((std::vector<int>{0, 48, 132, 132, 132, 132, 0}), GetGaps(music, 1));
    EXPECT_EQ(empty, GetGaps(music, 2));
    while (music.GetHistory().UndoSteps().GetCount() > 0)
        music.GetHistory().Undo();
    EXPECT_EQ(empty, GetGaps(music, 1));
}

} // namespace
