/*
 * Enters, pastes and transposes notes on a tablature stave and reads back the string and fret that
 * each one got. The fixture sets stave 0 to guitar tablature and writes its models on stave 1,
 * from where tests copy them by selection, CopySelection and Paster. Frets turns a bar of stave 0
 * into text such as "D3 G0", against which the expected fingering is compared. Pitches are given
 * two to a semitone, so 128 is E 4 and 134 is G 4.
 */
#include "score/bars/bar_editor.h"
#include "score/clipboard/paster.h"
#include "score/edits/note_entry.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/slur.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// The first stave is tablature; the second shows a slur from F to G, a bend from E to F sharp and
// the first two notes once more, on their own.
class JoinedStringsTest : public testing::Test {
protected:
    JoinedStringsTest() {
        BuildEmptyScore(music, 2, 2);
        const StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
        music.GetStaveAt(0).SetInitialStaveType(types.Find(StyleId(u"stafftype.tab.6.guitar")));
        const ScopedEdit edit(music, u"Notes");
        Bar& bar = *music.GetStaveAt(1).GetBarAt(1);
        int16_t position = 0;
        // Six quavers of 128 fill the first 768 of the bar. The last two repeat the first two
        // without a slur, to show what the slur changes.
        for (const int pitch : {106, 110, 128, 132, 106, 110}) {
            auto chord = std::make_shared<NoteRest>(position, uint8_t{1}, 128);
            chord->BuildNotes().Insert(Note::FromPitch(pitch));
            BarEditor(bar, music.GetMeter(1), edit).InsertNoteRest(chord);
            position = static_cast<int16_t>(position + 128);
        }
        // Reaches from one quaver to the next, 128 later. The last argument tells a bend from a
        // slur.
        const auto join = [&](int16_t from, bool isBend) {
            bar.AddItem(std::make_shared<Slur>(from, uint8_t{1}, 128, nullptr, 0, 0, 0, 0,
                                               Slur::Magnetic::Yes, 0, 0, isBend));
        };
        join(0, false);
        join(256, true);
    }

    // Takes the first note of each chord. It must have a string, since its number is the index
    // into both the tuning and the letters, lowest string first.
    std::string Frets(int bar) const {
        const Stave& stave = music.GetStaveAt(0);
        std::string text;
        for (const Item* item : stave.GetBarAt(bar)->Items()) {
            if (item->TypeId() != TypeCode::NoteRest) continue;
            const auto& chord = static_cast<const NoteRest&>(*item);
            if (!chord.HasNotes()) continue;
            const Note& note = chord.Notes()[0];
            const StaveType::Tuning& tuning = *stave.GetInitialStaveType()->GetTuning();
            // G 4 on the top string lies 6 above the open E 4 in these units, and 6 / 2 gives fret
            // 3: "e3".
            const int open = tuning[static_cast<size_t>(note.StringNum())];
            text += "EADGBe"[note.StringNum()] + std::to_string((note.Chrom2() - open) / 2) + " ";
        }
        return text;
    }

    Music music;
};

// B 3 and E 4 are open strings, and G 4 lies on the higher one.
TEST_F(JoinedStringsTest, NotesOfTwoVoicesThatAreEnteredHaveAStringEach) {
    const auto enter = [&](uint8_t voice, int pitch) {
        const ScopedEdit edit(music, u"Notes");
        auto chord = std::make_shared<NoteRest>(int16_t{0}, voice, 512);
        chord->BuildNotes().Insert(Note::FromPitch(pitch));
        NoteEntry(music, music.GetStaveAt(0), edit).InsertNoteRest(*chord, 0);
    };
    enter(1, 134);
    EXPECT_EQ(Frets(1), "e3 ");
    // E 4 would be the open top string, but the G of voice 1 holds that one, so it goes to the
    // fifth fret of the B string.
    enter(2, 128);
    EXPECT_EQ(Frets(1), "e3 B5 ");
}

TEST_F(JoinedStringsTest, PastedAndTransposedNotesStayPlayable) {
    MusicSelectionList& selection = music.GetSelectionList();
    {
        const ScopedEdit edit(music, u"Paste");
        selection.SelectRange(SelectionRange(1, 1, 0, 1, 1, 1024), edit);
        // The copy must be made before the selection is cleared, as it takes what is selected.
        CopiedMusic copied;
        ASSERT_TRUE(CopySelection(music, PartSelection(), copied));
        selection.Clear(edit);
        EXPECT_TRUE(Paster(music, edit).Paste(copied, {0, 1, 0, false}).isPasted);
    }
    // The slur holds F and G on the D string, the bend holds its two notes on the B string. The
    // same F and G without a slur take the open G string.
    EXPECT_EQ(Frets(1), "D3 D5 B5 B7 D3 G0 ");
    {
        const ScopedEdit edit(music, u"Transpose");
        selection.SelectRange(SelectionRange(0, 1, 0, 0, 1, 1024), edit);
        SelectionEditor(music, edit).Transpose({.steps = -1, .quarterTones = -4});
    }
    // A whole tone lower, each fret falls by two. The open G cannot, so its F moves to the D
    // string, third fret.
    EXPECT_EQ(Frets(1), "D1 D3 B3 B5 D1 D3 ");
}

// 0 2 2 becomes 3 5 5, though open strings would do. An octave higher the hand goes elsewhere.
TEST_F(JoinedStringsTest, TransposedGripsMoveAlongTheNeck) {
    auto added = std::make_shared<NoteRest>(int16_t{0}, uint8_t{1}, 1024);
    for (const int pitch : {80, 94, 104}) {
        Note note = Note::FromPitch(pitch);
        // NoteCount is read before the note goes in, so the three notes get strings 0, 1 and 2: E,
        // A and D.
        note.SetStringNum(added->NoteCount());
        added->BuildNotes().Insert(note);
    }
    Bar& bar = *music.GetStaveAt(0).GetBarAt(2);
    const auto transpose = [&](int steps, int quarterTones) {
        const ScopedEdit edit(music, u"Transpose");
        // Goes in at the first call; the second transposes the chord that is already there.
        if (bar.FindNoteRestItem(0, kAllVoices) != added.get())
            BarEditor(bar, music.GetMeter(2), edit).InsertNoteRest(added);
        music.GetSelectionList().SelectRange(SelectionRange(0, 2, 0, 0, 2, 1024), edit);
        SelectionEditor(music, edit).Transpose({.steps = steps, .quarterTones = quarterTones});
    };
    const auto strings = [&] {
        std::string text;
        for (const Note& note : bar.FindNoteRestItem(0, kAllVoices)->Notes())
            text += "EADGBe"[note.StringNum()];
        return text;
    };
    transpose(2, 6);
    EXPECT_EQ(strings(), "EAD");
    // Twelve semitones more would ask for frets 15, 17 and 17 on the same strings.
    transpose(7, 24);
    EXPECT_NE(strings(), "EAD");
}

TEST_F(JoinedStringsTest, TheHandReachesAllVoices) {
    struct Row {
        std::vector<int> melody; // crotchets, or a semibreve
        int bass;
        const char* frets;
    };
    // The A of the first row leaves the G string to the bass and takes fret 7 of the D string. In
    // the second, D sharp lies on fret 6 of the A string, within reach of melody frets 3 to 7.
    const Row rows[] = {
        {{114}, 110, "D7 G0 "}, // both would lie best on the third string
        {{142, 138, 134, 138},
         102,
         "e7 A6 e5 e3 e5 "}, // D sharp is held, and not on the first fret
    };
    for (const Row& row : rows) {
        const ScopedEdit edit(music, u"Paste");
        Bar& bar = *music.GetStaveAt(1).GetBarAt(2);
        const auto add = [&](int position, int voice, int length, int pitch) {
            auto chord = std::make_shared<NoteRest>(static_cast<int16_t>(position),
                                                    static_cast<uint8_t>(voice), length);
            chord->BuildNotes().Insert(Note::FromPitch(pitch));
            BarEditor(bar, music.GetMeter(2), edit).InsertNoteRest(chord);
        };
        // One note gives 1024, four give 256 each, so the melody fills the bar that the bass
        // holds.
        const int length = 1024 / static_cast<int>(row.melody.size());
        for (size_t i = 0; i < row.melody.size(); ++i)
            add(static_cast<int>(i) * length, 1, length, row.melody[i]);
        add(0, 2, 1024, row.bass);
        MusicSelectionList& selection = music.GetSelectionList();
        selection.SelectRange(SelectionRange(1, 2, 0, 1, 2, 1024), edit);
        CopiedMusic copied;
        ASSERT_TRUE(CopySelection(music, PartSelection(), copied));
        selection.Clear(edit);
        // Both rows go into the same bar, where the second replaces the first.
        EXPECT_TRUE(Paster(music, edit).Paste(copied, {0, 2, 0, false}).isPasted);
        EXPECT_EQ(Frets(2), row.frets);
    }
}

} // namespace
