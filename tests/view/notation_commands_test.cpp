// Commands that change how notes are written, what is selected, and the staves.
#include "commands/command.h"
#include "core/settings/configuration_file.h"
#include "score/bars/bar_editor.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument_list.h"
#include "score/lines/line_kinds.h"
#include "score/lyrics/lyric_item.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/signatures/clef.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "score/text/text_item.h"
#include "support/program_folder.h"
#include "support/test_score.h"
#include "view/commands/score_view_commands.h"
#include "view/editing_fixture.h"

namespace {

class NotationCommandsTest : public EditingTest {
protected:
    void Do(int command) { DoViewCommand(*view, command); }
    void SelectBars(int first, int last, int stave = 0) {
        const ScopedEdit edit(music, String());
        music.GetSelectionList().SelectRange(
            SelectionRange(stave, first, kBarStart, stave, last, kBarEnd), edit);
    }
    // Clears the selection first, so that two dumps differ by the music and not by what is
    // selected. Whoever needs a selection after a dump has to select again.
    std::string Dump() {
        {
            const ScopedEdit edit(music, String());
            music.GetSelectionList().Clear(edit);
        }
        return DumpScore(music);
    }
    // As the second stave.
    void AddInstrument() {
        // The list is shared by the whole program, so it is read once and later tests find it
        // filled.
        if (GetDefaultInstruments().Count() == 0) {
            const std::string path = ProgramFile("../../../resources/trees/142-instruments.tree");
            LoadDefaultInstruments(ReadConfigurationFile(String::FromUtf8(path.c_str())).get());
        }
        const ScopedEdit edit(music, String());
        music.GetInstruments().Create(GetDefaultInstruments().At(0), 1, edit);
    }
    // Hands each note and rest of one bar on the first stave to the change, within a single edit.
    // Other items are passed over by their type, which makes the cast valid. The change must not
    // add or remove items, as the loop is walking the bar's list.
    template <typename Change>
    void ChangeNotes(int bar, Change change) {
        const ScopedEdit edit(music, String());
        for (Item* item : music.GetStaveAt(0).GetBarAt(bar)->Items())
            if (item->TypeId() == TypeCode::NoteRest)
                change(static_cast<NoteRest&>(*item), item->GetBar()->Context(edit));
    }
    void TypeNotes(const char* keys) {
        Click(PointAt(1, 512, 0));
        Type("N");
        Type(keys);
        Type("N");
        Key(VK_ESCAPE);
    }
};

TEST_F(NotationCommandsTest, NotesAreWrittenAsByThemselvesAgain) {
    TypeNotes("4CDEFGABC");
    const std::string before = Dump();
    // Rests get the beam, stem and articulation settings as well, but only notes have a stem to
    // lengthen.
    ChangeNotes(1, [](NoteRest& note, const BarEditContext& context) {
        note.SetBeam(BeamSetting::None, context);
        note.SetFlipStem(true, context);
        note.SetArtic(2, context);
        if (note.HasNotes()) note.SetDy(-40, context); // a longer stem
    });
    SelectBars(1, 1);
    Do(Command::ResetBeamGroups);
    Do(Command::ClearArticulations);
    // The two commands bring back beams and articulations, while the flipped and longer stems
    // remain. ResetStemsAndBeams has to restore those, once the bar is selected again, because
    // Dump cleared the selection.
    EXPECT_NE(Dump(), before);
    SelectBars(1, 1);
    Do(Command::ResetStemsAndBeams);
    EXPECT_EQ(Dump(), before);
}

TEST_F(NotationCommandsTest, NotesStayOnAStaveWithoutAnother) {
    TypeNotes("CDEF");
    SelectBars(1, 1);
    // None of these commands has anything to do here, as there is no other stave and the notes are
    // on their own one. A step that changes nothing would show in the count.
    const int steps = CountSteps();
    for (const int command : {Command::MoveToStaveAbove, Command::MoveToStaveBelow})
        Do(command);
    Do(Command::MoveToOriginalStave); // where they are
    Do(Command::ShowInAll);
    EXPECT_EQ(steps, CountSteps());
}

TEST_F(NotationCommandsTest, PlayersTakeTheirNotes) {
    TypeNotes("5C");
    {
        const ScopedEdit edit(music, String());
        ::Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
        auto& chord = static_cast<NoteRest&>(*bar.FindNoteRestItem(0, 1));
        chord.AddNote(Note(37, NaturalPitch(37)), bar.Context(edit));
        chord.AddNote(Note(39, NaturalPitch(39)), bar.Context(edit));
    }
    // Selects the bar anew, since a filter narrows the selection, and gives one mark for each of
    // the chord's three notes, numbered from the bottom. If the chord is no longer selected there
    // are no marks. More than one entry left means that rests are selected too.
    const auto notesAfter = [&](int filter) {
        SelectBars(1, 1);
        Do(filter);
        const Item* const chord = music.GetStaveAt(0).GetBarAt(1)->FindNoteRestItem(0, 1);
        const Selection* const entry = music.GetSelectionList().FindEntry(PartSelection(), *chord);
        std::string notes;
        for (int i = 0; entry && i < 3; ++i)
            notes += entry->GetMask().Test(i) ? '*' : '-';
        return notes + (music.GetSelectionList().GetNumEntries() > 1 ? " rests" : "");
    };
    // Two players share three notes: the first takes the upper two, the second the lowest.
    EXPECT_EQ(notesAfter(Command::FilterPlayers1Of2), "-** rests");
    EXPECT_EQ(notesAfter(Command::FilterPlayers2Of2), "*-- rests");
    EXPECT_EQ(notesAfter(Command::FilterTopNotes), "--* rests");
    EXPECT_EQ(notesAfter(Command::FilterSecondNotes), "-*- rests");
    // Unlike FilterTopNotes, this one drops the rests.
    EXPECT_EQ(notesAfter(Command::FilterTopNotesOfChords), "--*");
    EXPECT_EQ(notesAfter(Command::FilterRests), " rests");
}

TEST_F(NotationCommandsTest, AnOssiaShowsAlongThePassageAlone) {
    AddInstrument();
    const std::string before = Dump();
    SelectBars(3, 4, 1);
    Do(Command::OssiaAbove);
    ASSERT_EQ(music.GetNumStaves(), 3);
    // Gives one digit for each bar from 1 to 6, read at the middle of the bar.
    const auto linesOf = [&](int stave) {
        std::string lines;
        for (int bar = 1; bar <= 6; ++bar)
            lines += std::to_string(
                music.GetStaveAt(stave).GetStaveTypeAt(bar, 512, PartSelection())->StaveLines);
        return lines;
    };
    // The ossia takes number 1 and pushes its stave to number 2. It has five lines in bars 3 and 4
    // and none in the others.
    EXPECT_EQ(linesOf(1), "005500");
    EXPECT_EQ(linesOf(2), "555555");
    SavePicture("ossia");
    Do(Command::Undo);
    EXPECT_EQ(Dump(), before);
}

// Whoever changes clef and instrument before it reads both staves alike, and a part makes the same.
TEST_F(NotationCommandsTest, AnOssiaIsReadAsItsStave) {
    AddInstrument();
    int32_t part = kFullScore;
    {
        const ScopedEdit edit(music, String());
        Stave& stave = music.GetStaveAt(1);
        ItemPlacer placer(music, edit);
        // Clef and transposition change in bar 2, before the passage in bars 3 and 4, so the new
        // stave has to take over both from the one it belongs to.
        placer.Add(
            stave, 2,
            std::make_shared<Clef>(music.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass)));
        placer.Add(
            stave, 2,
            std::make_shared<Transposition>(TransposingInterval{-2, -6}, TransposingInterval{}));
        part = music.GetParts().Add({&stave}, edit);
        music.AddBars(9, 1, kQuarterNote, edit);
    }
    std::string inScore;
    // The full score comes first because it sets the text that the part is compared with.
    for (const int32_t shown : {kFullScore, part}) {
        view->ShowPart(PartSelection(shown));
        SelectBars(3, 4, 1);
        Do(Command::OssiaAbove);
        ASSERT_EQ(music.GetNumStaves(), 3);
        const auto stateOf = [&](int stave) {
            return music.GetStaveAt(stave).GetPartStateAtBar(PartSelection(), 3, 0);
        };
        // Bar 9 lies outside the passage, where the new stave does not show, so no rest may be put
        // there.
        EXPECT_FALSE(music.GetStaveAt(1).GetBarAt(9)->FindNoteRestItem(0, kAllVoices))
            << "a rest without a stave";
        EXPECT_EQ(stateOf(1).GetClefStyle(), stateOf(2).GetClefStyle());
        EXPECT_EQ(stateOf(1).GetTranspositionChromatic(true), -6);
        const std::string made = Dump();
        if (shown == kFullScore) inScore = made;
        EXPECT_EQ(made, inScore);
        // Undoing until the ossia is gone lets the part start from the same two staves.
        while (music.GetNumStaves() > 2)
            Do(Command::Undo);
    }
}

TEST_F(NotationCommandsTest, SeveralStepsAreUndoneAtOnce) {
    const std::string before = Dump();
    for (int i = 0; i < 3; ++i)
        Do(Command::AddBarAtEnd);
    const std::string after = Dump();
    const int steps = CountSteps();
    // One call takes back all the steps, and the same number brings the three bars back.
    music.GetHistory().Undo(steps);
    EXPECT_EQ(Dump(), before);
    music.GetHistory().Redo(steps);
    EXPECT_EQ(Dump(), after);
}

TEST_F(NotationCommandsTest, TheKeypadIsUsedAgain) {
    TypeNotes("5CDEF");
    const auto select = [&](int position) {
        const ScopedEdit edit(music, String());
        ::Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
        music.GetSelectionList().SelectItem(bar.GetStave(), bar, *bar.FindNoteRestItem(position, 1),
                                            0, edit);
    };
    select(0);
    Do(Command::Staccato);
    select(256);
    Do(Command::ApplyKeypadAgain);
    Do(Command::ApplyKeypadAgain); // stays
    const ::Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    EXPECT_EQ(bar.FindNoteRestItem(256, 1)->Artic(), bar.FindNoteRestItem(0, 1)->Artic());
    // Two notes without any articulation would be equal too, so the mark itself is checked.
    EXPECT_NE(bar.FindNoteRestItem(256, 1)->Artic(), 0);
}

TEST_F(NotationCommandsTest, LinesJoinVoicesAndNotesMoveToThem) {
    TypeNotes("5C");
    ::Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    const auto select = [&](Item& item) {
        const ScopedEdit edit(music, String());
        music.GetSelectionList().SelectItem(bar.GetStave(), bar, item, 0, edit);
    };
    Item* marked = nullptr;
    {
        const ScopedEdit edit(music, String());
        marked = bar.AddItemUndoable(std::make_shared<HighLight>(0, uint8_t{1}, 256), edit);
    }
    select(*marked);
    // For a line the buttons switch single voices, which are bits: 1 and 2 make 3, and switching
    // off voice 1 leaves 2.
    Do(Command::Voice2Button);
    EXPECT_EQ(marked->Voices(), 3);
    Do(Command::Voice1Button);
    EXPECT_EQ(marked->Voices(), 2);
    // A note is moved instead. A rest could stand at 0 in voice 2 as well, hence the check for
    // notes.
    select(*bar.FindNoteRestItem(0, 1));
    Do(Command::Voice2Button);
    ASSERT_TRUE(bar.FindNoteRestItem(0, 2));
    EXPECT_TRUE(bar.FindNoteRestItem(0, 2)->HasNotes());
}

} // namespace
