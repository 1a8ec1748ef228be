#include "score/edits/selection_editor.h"

#include "score/bar_editor.h"
#include "score/edits/item_placer.h"
#include "score/edits/note_entry.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/time_signature.h"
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
    std::string SystemText(int bar) { return BarText(*music.GetSystemStave().GetBarAt(bar)); }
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

class ItemPlacerTest : public SelectionEditorTest {
protected:
    Item* Add(int bar, std::shared_ptr<Item> item) {
        ScopedEdit edit(music, u"Create");
        return ItemPlacer(music, edit).Add(music.GetStaveAt(0), bar, std::move(item));
    }
    void Remove(Item& item) {
        ScopedEdit edit(music, u"Delete");
        ItemPlacer(music, edit).Remove(item);
    }
};

TEST_F(ItemPlacerTest, AClefStandsBeforeTheBarline) {
    Add(2, std::make_shared<Clef>());
    EXPECT_EQ("0 BarRest  " + std::to_string(kBarEnd) + " Clef", Text(1));
    EXPECT_EQ("0 BarRest", Text(2));
}

TEST_F(ItemPlacerTest, AKeyReachesAllStaves) {
    Item* key = Add(2, std::make_shared<KeySignature>());
    const std::string sign = std::to_string(kBarEnd) + " KeySignature";
    EXPECT_EQ("0 BarRest  " + sign, Text(1));
    EXPECT_EQ("0 BarRest  " + sign, Text(1, 1));
    EXPECT_EQ(sign, SystemText(1));
    Remove(*key);
    EXPECT_EQ("0 BarRest", Text(1));
    EXPECT_EQ("0 BarRest", Text(1, 1));
    EXPECT_EQ("", SystemText(1));
}

TEST_F(ItemPlacerTest, ANewTimeChangesEmptyBarsAfterIt) {
    Enter(3, {MakeChord(0, {42}, 1024)});
    const std::string before = DumpScore(music);
    Item* time = Add(2, std::make_shared<TimeSignature>(3, 4));
    const auto lengths = [&] {
        std::vector<int> all;
        for (int i = 1; i <= music.GetNumBars(); ++i)
            all.push_back(music.GetScoreBar(i).GetBarLength());
        return all;
    };
    EXPECT_EQ((std::vector<int>{1024, 768, 1024, 768}), lengths());
    EXPECT_EQ(1024 + 768 + 1024, music.GetScoreBar(4).GetStartPosition());
    Remove(*time);
    EXPECT_EQ((std::vector<int>{1024, 1024, 1024, 1024}), lengths());
    music.GetHistory().Undo();
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));
}

} // namespace
