#include "score/edits/selection_editor.h"

#include "score/bar_editor.h"
#include "score/bars/system_item_positions.h"
#include "score/edits/note_entry.h"
#include "score/lyrics/lyric_item.h"
#include "score/selection/music_selection_list.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/undo/edit_history.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

class SelectionEditorTest : public testing::Test {
protected:
    SelectionEditorTest() { BuildEmptyScore(music, 2, 4); }

    void Enter(int bar, std::initializer_list<std::shared_ptr<NoteRest>> chords) {
        for (const auto& chord : chords)
            BarEditor(Bars(bar), music.GetMeter(bar), EditContext()).InsertNoteRest(chord);
    }
    Bar& Bars(int bar, int stave = 0) { return *music.GetStaveAt(stave).GetBarAt(bar); }
    std::string Text(int bar, int stave = 0) { return BarText(Bars(bar, stave)); }
    MusicSelectionList& Selected() { return music.GetSelectionList(); }

    Music music;
};

TEST_F(SelectionEditorTest, ChordsLoseNotesOneByOne) {
    const auto chord = MakeChord(0, {35, 37, 39}, 512);
    Enter(1, {chord});
    const auto deleteNote = [&](int index) {
        ScopedEdit edit(music, u"Delete");
        Selected().SelectItem(music.GetStaveAt(0), Bars(1), *chord, NoteRestPart::Notes + index,
                              edit);
        SelectionEditor(music, edit).Delete();
    };
    deleteNote(1);
    EXPECT_EQ("0 h C4 G4  512 h r", Text(1));
    deleteNote(1);
    deleteNote(0);
    EXPECT_EQ("0 h r  512 h r", Text(1));
    music.GetHistory().Undo();
    music.GetHistory().Undo();
    music.GetHistory().Undo();
    EXPECT_EQ("0 h C4 E4 G4  512 h r", Text(1));
}

TEST_F(SelectionEditorTest, PartsOfObjectsGoAlone) {
    SystemStave& system = music.GetSystemStave();
    const auto mark = std::make_shared<RehearsalMark>(0, 1, false);
    const auto syllable = std::make_shared<LyricItem>(0, StyledString(u"la"), 512);
    system.GetBarAt(1)->AddItem(mark);
    Bars(1).AddItem(syllable);
    {
        const ScopedEdit edit(music, u"Delete");
        Selected().AddItem(system, *system.GetBarAt(1), *mark, 2, edit);
        Selected().AddItem(music.GetStaveAt(0), Bars(1), *syllable, Line::EndHandle, edit);
        SelectionEditor(music, edit).Delete();
    }
    EXPECT_TRUE(mark->GetYPositions()->IsShown(PartSelection(), 1));
    EXPECT_FALSE(mark->GetYPositions()->IsShown(PartSelection(), 2));
    EXPECT_EQ(0, syllable->GetDuration());
    EXPECT_TRUE(mark->GetBar() && syllable->GetBar());
    music.GetHistory().Undo();
    EXPECT_TRUE(mark->GetYPositions()->IsShown(PartSelection(), 2));
    EXPECT_EQ(512, syllable->GetDuration());
}

TEST_F(SelectionEditorTest, DeletedPassagesLeaveFullBars) {
    for (int bar = 1; bar <= 4; ++bar)
        Enter(bar, {MakeChord(0, {42}, 512), MakeChord(512, {43}, 512)});
    const std::string before = DumpScore(music);
    {
        ScopedEdit edit(music, u"Delete");
        Selected().SelectRange(SelectionRange(0, 1, 512, 0, 3, 256), edit);
        SelectionEditor(music, edit).Delete();
    }
    EXPECT_EQ("0 h C5  512 h r", Text(1));
    EXPECT_EQ("0 BarRest", Text(2));
    EXPECT_EQ("0 h r  512 h D5", Text(3));
    EXPECT_EQ("0 h C5  512 h D5", Text(4));
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));
}

TEST_F(SelectionEditorTest, WithTheSystemStaveWholeBarsGo) {
    Enter(3, {MakeChord(0, {42}, 1024)});
    const std::string before = DumpScore(music);
    {
        ScopedEdit edit(music, u"Delete");
        const SelectionRange range(-1, 1, kBarStart, 1, 2, kBarEnd);
        Selected().SelectRange(range, edit);
        SelectionEditor(music, edit).Delete();
    }
    EXPECT_EQ(2, music.GetNumBars());
    EXPECT_EQ("0 w C5", Text(1));
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));
}

} // namespace
