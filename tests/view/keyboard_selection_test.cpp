// Keys that select something else.
#include "commands/command.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_id.h"
#include "score/lyrics/lyric_item.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_units.h"
#include "score/text/text_item.h"
#include "view/commands/score_view_commands.h"
#include "view/editing_fixture.h"

namespace {

// Notes on the outer staves; the one between them is hidden.
class KeyboardSelectionTest : public EditingTest {
protected:
    // Stave 1 gets no notes, so HideEmptyStaves can hide it. Everything is selected for that
    // command and nothing afterwards, so each test starts without a selection.
    KeyboardSelectionTest() : EditingTest(3, 4) {
        for (const int stave : {0, 2}) {
            // The click is at the middle of the empty bar, yet input starts at its beginning: the
            // four quarters land at 0, 256, 512 and 768, the positions that the tests use.
            Click(PointAt(1, 512, 0, stave));
            Type("N5CDEFN");
            Key(VK_ESCAPE);
        }
        Do(Command::SelectAll);
        Do(Command::HideEmptyStaves);
        Do(Command::SelectNone);
        Paint();
    }
    void Do(int command) { DoViewCommand(*view, command); }
    const SelectionRange& Passage() { return music.GetSelectionList().GetRange(); }
    // Selects a note or rest of bar 1 in whichever voice has it. One must be found at the
    // position. The edit ends with the method, before a test runs its command.
    void SelectNote(int stave, int position) {
        const ScopedEdit edit(music, String());
        Stave& on = music.GetStaveAt(stave);
        Item* const note =
            on.GetBarAt(1)->FindNoteRestAt(static_cast<int16_t>(position), kAllVoices);
        music.GetSelectionList().SelectItem(on, *on.GetBarAt(1), *note, 0, edit);
    }
};

TEST_F(KeyboardSelectionTest, GoesToStavesThatShow) {
    SelectNote(0, 256);
    Do(Command::NoteBelowInChord);
    EXPECT_EQ(music.GetSelectionList().GetFirst(view->GetPart())->GetStaveNumber(music), 2);

    SelectNote(0, 256);
    Do(Command::ExtendSelectionDownAStave);
    EXPECT_EQ(Passage().FilteredStaves(music, view->GetPart()).Last(), 2);
    EXPECT_TRUE(Passage().ContainsPosition(1, 256));
    EXPECT_FALSE(Passage().ContainsPosition(1, 512)); // the notes that come next
}

TEST_F(KeyboardSelectionTest, PassagesEndWithTheirLastNote) {
    SelectNote(0, 0);
    // The passage takes in the quarter at 256, which ends where 512 begins, so its last position
    // is 511.
    Do(Command::ExtendSelectionRight);
    EXPECT_EQ(Passage().GetEndSr(), 511);
    // Two more steps take in the quarters at 512 and 768. Bar 1 is then full, so growing by a bar
    // must reach bar 2.
    Do(Command::ExtendSelectionRight);
    Do(Command::ExtendSelectionRight);
    Do(Command::ExtendSelectionRightByABar); // the first one is complete
    EXPECT_EQ(Passage().GetEndBar(), 2);
}

TEST_F(KeyboardSelectionTest, SignsGoAlongWithNotesBySteps) {
    Stave& stave = music.GetStaveAt(0);
    class Bar& bar = *stave.GetBarAt(1);
    const auto word = std::make_shared<Text>(
        int16_t{0}, StyledString(u"dolce", music.GetHouseStyle().TextStyles().Find(
                                               StyleIds::TextStaffExpression)));
    bar.AddItem(word);
    const int before = word->GetDy(PartSelection());
    {
        const ScopedEdit edit(music, String());
        music.GetSelectionList().SelectItem(stave, bar, *word, 0, edit);
        music.GetSelectionList().AddItem(stave, bar, *bar.FindNoteRestAt(256, 1), 0, edit);
    }
    Do(Command::MoveUp);
    // The search text is six characters long, so adding 6 leads to the letter of the pitch: D has
    // become E.
    EXPECT_EQ("E", BarText(bar).substr(BarText(bar).find("256 q ") + 6, 1)) << BarText(bar);
    const int moved = word->GetDy(PartSelection());
    // One step on a stave is half a space, so the word rises as far as the note does.
    EXPECT_EQ(moved, before + kHalfSpace);
    Do(Command::MoveUpALot); // octaves are for notes
    EXPECT_NE(std::string::npos, BarText(bar).find("256 q E6")) << BarText(bar);
    EXPECT_EQ(word->GetDy(PartSelection()), moved);
}

TEST_F(KeyboardSelectionTest, NothingIsSelectedByArrowsAlone) {
    Do(Command::SelectNone);
    Do(Command::MoveOrSelectRight);
    Do(Command::MoveOrSelectLeft);
    EXPECT_TRUE(music.GetSelectionList().IsEmpty());
    Do(Command::NextObject);
    EXPECT_FALSE(music.GetSelectionList().IsEmpty());
}

TEST_F(KeyboardSelectionTest, APassageGrowsToTheNextNoteThatBegins) {
    class Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    BarEditor editor(bar, music.GetMeter(1), EditContext());
    // A copy of the first note in voice 2 (voices are bits, so 2 means that voice alone), four
    // quarters long. It sounds through the bar while the notes of voice 1 go on beginning.
    auto held = std::make_shared<NoteRest>(*bar.FindNoteRestAt(0, 1));
    held->StoreVoices(2);
    held->StoreDuration(4 * kQuarterNote);
    ASSERT_TRUE(editor.InsertNoteRest(held));
    {
        const ScopedEdit edit(music, String());
        music.GetSelectionList().SelectItem(music.GetStaveAt(0), bar, *held, 0, edit);
    }
    Do(Command::ExtendSelectionRight); // while the selected one still sounds
    // Going on from the end of the held note would lead to bar 2. The next note to begin is the
    // quarter at 256, which ends at 511.
    EXPECT_EQ(Passage().GetEndSr(), 511);
}

TEST_F(KeyboardSelectionTest, PassagesTakeTheRestOfABarWhole) {
    SelectNote(0, 768);
    // The quarter at 768 is the last one of bar 1, and no notes were typed into bar 2. That bar is
    // taken up to kBarEnd, not to a counted position.
    Do(Command::ExtendSelectionRight);
    EXPECT_EQ(Passage().GetEndBar(), 2);
    EXPECT_EQ(Passage().GetEndSr(), kBarEnd);
}

TEST_F(KeyboardSelectionTest, StepsThroughTheNotesOfAChordFirst) {
    Click(PointAt(1, 0, 1));
    Key('E' | KeyCode::kShift);
    SelectNote(0, 0);
    // Gives the position of the selected chord and the lowest number among its selected notes,
    // since NextBit(0) looks for a set bit from 0 upwards.
    const auto selected = [&] {
        const Selection& entry = *music.GetSelectionList().GetFirst(view->GetPart());
        return std::pair<int, int>(entry.GetItem()->Position(), entry.GetMask().NextBit(0));
    };
    // The chord at 0 has two notes by now: the selection goes from note 0 to note 1 before it
    // moves on to position 256.
    Do(Command::NextNoteOrObject);
    EXPECT_EQ(selected(), std::pair(0, 1));
    Do(Command::NextNoteOrObject);
    EXPECT_EQ(selected(), std::pair(256, 0));
}

TEST_F(KeyboardSelectionTest, GraceNotesAreStopsInTheOrderOfThePage) {
    class Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    constexpr int c5 = 42;
    for (const int step : {c5 + 2, c5 + 3}) {
        auto grace = std::make_shared<NoteRest>(256, 1, 128);
        grace->BuildNotes().Insert(Note(step, NaturalPitch(step)));
        grace->SetGraceNote(true, BarEditContext(EditContext(), 1));
        BarEditor(bar, music.GetMeter(1), EditContext()).InsertNoteRest(std::move(grace));
    }
    // The loops below rely on this order: both grace notes share position 256 with the D5 and come
    // before it, as they were inserted.
    ASSERT_EQ("0 q C5  256 grace e E5  256 grace e F5  256 q D5  512 q E5  768 q F5", Bar(1));
    SelectNote(0, 0);
    std::vector<const Item*> notes;
    for (const Item* const item : bar.Items())
        notes.push_back(item);
    const auto getSelected = [&] {
        return music.GetSelectionList().GetFirst(view->GetPart())->GetItem();
    };
    for (size_t i = 1; i < notes.size(); ++i) {
        Key(VK_RIGHT | KeyCode::kExtended);
        EXPECT_EQ(getSelected(), notes[i]) << i;
    }
    // The last note is selected already. The index is lowered before the body runs, so with six
    // notes it goes from 4 down to 0, and the body never sees it wrap around.
    for (size_t i = notes.size() - 1; i-- > 0;) {
        Key(VK_LEFT | KeyCode::kExtended);
        EXPECT_EQ(getSelected(), notes[i]) << i;
    }
}

// A syllable by its words, not by its hyphen; a hairpin with both ends, so that it stays level.
TEST_F(KeyboardSelectionTest, SignsAreSelectedWhole) {
    SelectNote(0, 0);
    Do(Command::FirstLineStyle + 1);
    SelectNote(0, 0);
    Do(Command::FirstTextStyle + 3);
    Drive({"text la"});
    Key(VK_ESCAPE);
    Key(VK_ESCAPE);
    SelectNote(0, 0);
    int signs = 0;
    for (int i = 0; i < 2; ++i) {
        Do(Command::PreviousObject);
        const Selection& entry = *music.GetSelectionList().GetFirst(view->GetPart());
        const Item& item = *entry.GetItem();
        if (item.TypeId() == TypeCode::LyricItem) {
            EXPECT_EQ(entry.GetMask(), BitMask192(LyricItem::kTextPart));
            ++signs;
        } else if (const auto* const hairpin = As<Line>(item)) {
            // The lean is the height of the right end less that of the left. If the arrow moved
            // one end alone, it would change.
            const int lean = hairpin->GetRhDy(PartSelection()) - hairpin->GetDy(PartSelection());
            Key(VK_UP | KeyCode::kExtended);
            EXPECT_EQ(lean, hairpin->GetRhDy(PartSelection()) - hairpin->GetDy(PartSelection()));
            ++signs;
        }
    }
    EXPECT_EQ(signs, 2) << Bar(1);
}

TEST_F(KeyboardSelectionTest, NothingComesBeforeTheFirstNote) {
    SelectNote(0, 256);
    Do(Command::CaretABarLeft);
    EXPECT_EQ(music.GetSelectionList().GetFirst(view->GetPart())->GetItem()->Position(), 0);
    const int sounded = owner.soundedChords;
    Do(Command::CaretABarLeft);
    EXPECT_EQ(owner.soundedChords, sounded);
}

TEST_F(KeyboardSelectionTest, AnotherStaveEndsNoteInput) {
    SelectNote(0, 256);
    Key('N');
    Do(Command::NoteBelowInChord);
    EXPECT_EQ(Caret::None, owner.GetInputMode());
}

// Nobody is asked whether the bars shall go too.
TEST_F(KeyboardSelectionTest, PartsOfBarsLoseWhatIsInThem) {
    SelectNote(0, 256);
    // From one selected note this takes in the same stretch on the other staves, not the whole
    // bar: after the deletion the quarters at 256 are rests on staves 0 and 2, and their
    // neighbours stay.
    Do(Command::SelectBar);
    Do(Command::Delete);
    EXPECT_EQ(Bar(1), "0 q C5  256 q r  512 q E5  768 q F5");
    EXPECT_EQ(Bar(1, 2), "0 q C3  256 q r  512 q E3  768 q F3");
}

// Ctrl+click leaves out what lies between.
TEST_F(KeyboardSelectionTest, StavesBetweenKeepTheirMusic) {
    Click(PointAt(2, 512, 0, 0));
    Type("N5CCCCN");
    Key(VK_ESCAPE);
    {
        const ScopedEdit edit(music, String());
        BarEditor(*music.GetStaveAt(1).GetBarAt(2), music.GetMeter(2), edit)
            .InsertNoteRest(std::make_shared<NoteRest>());
        // The range begins as stave 0 alone and then gets stave 2 added, so stave 1 is not part of
        // it.
        SelectionRange outer(0, 2, kBarStart, 0, 2, kBarEnd);
        outer.AddStave(2, false);
        music.GetSelectionList().SelectRange(outer, edit);
    }
    const std::string between = Bar(2, 1);
    Do(Command::Delete);
    EXPECT_EQ(Bar(2, 0), Bar(3, 0));
    EXPECT_EQ(Bar(2, 1), between);
}

TEST_F(KeyboardSelectionTest, PassagesLeaveOutStavesThatAreOutOfFocus) {
    {
        const ScopedEdit edit(music, String());
        SelectionRange outer(0, 1, kBarStart, 0, 1, kBarEnd);
        outer.AddStave(2, false);
        music.GetSelectionList().SelectRange(outer, edit);
    }
    Do(Command::FocusOnStaves);
    SelectNote(0, 0);
    Do(Command::ExtendSelectionDownAStave);
    // Staves() is read here and not the filtered set as in GoesToStavesThatShow, so stave 1 must
    // be missing from the passage itself.
    EXPECT_TRUE(Passage().Staves().Contains(2));
    EXPECT_FALSE(Passage().Staves().Contains(1));
}

} // namespace
