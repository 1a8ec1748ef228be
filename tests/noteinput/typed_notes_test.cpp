/*
 * Enters music by keys, clicks and commands and compares the bars with a short text, in which 256
 * q D5~ is a quarter at position 256 that is tied onwards, r a rest and v2 the second voice. N
 * starts or ends note input, the digits 4 to 7 choose values from an eighth to a whole note, and a
 * letter enters a note and moves the caret behind it, so the order of the keys matters. On
 * tablatures digits are frets, and values are chosen by commands. Tests that change the music
 * directly do so before the keys that depend on it.
 */
#include "commands/command.h"
#include "core/resources/res_id.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "layout/page.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/songs.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/text/system_text_item.h"
#include "texts/application.h"
#include "texts/editing.h"
#include "texts/score_commands.h"
#include "view/commands/score_view_commands.h"
#include "view/editing_fixture.h"
#include "view/focus/navigation_policies.h"

namespace {

class TypedNotesTest : public EditingTest {
protected:
    // Makes the item the whole selection. It must already stand in a bar, which also tells its
    // stave.
    void Select(Item& item) {
        auto& bar = *item.GetBar();
        music.GetSelectionList().SelectItem(bar.GetStave(), bar, item, 0, EditContext());
    }
    // At bar 2.
    void BeginSecondSong() {
        // The end of a section in bar 1 and a title in bar 2 together make bar 2 the start of
        // another song.
        music.GetScoreBar(1).SetSectionEnd(true, EditContext());
        const auto& styles = music.GetHouseStyle().TextStyles();
        music.GetSystemStave().GetBarAt(2)->AddItem(std::make_shared<SystemTextItem>(
            0, StyledString(u"Beta", styles.Find(StyleIds::TextSystemPageAlignedTitle))));
    }
    // The last letter of `before` begins it.
    void TypeTriplet(const char* before, const char* others) {
        // Ctrl+3 turns the note just typed into the first of a tuplet, and the other letters fill
        // the rest. With eighths, three notes share 256 units and stand at 0, 85 and 170.
        Type(before);
        Key('3' | KeyCode::kCtrl);
        Type(others);
    }
};

TEST_F(TypedNotesTest, ClicksEnterNotesAndChords) {
    owner.SetInputMode(Caret::NoteInput, EditContext());
    owner.SelectDefaultTool(EditContext());
    // On a usual stave the last argument of PointAt counts steps from the middle line: 0 is B4, 2
    // is D5 and -4 is E4.
    Click(PointAt(1, 512, 0));
    EXPECT_EQ("0 h r  512 q B4  768 q r", Bar(1));
    SavePicture("clicked");
    Click(PointAt(1, 512, 2));
    EXPECT_EQ("0 h r  512 q B4 D5  768 q r", Bar(1));
    Key('Z' | KeyCode::kCtrl);
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("0 BarRest", Bar(1));
    Key('7');
    Click(PointOnRestOfBar(2)); // a note in place of the rest, not from the middle of the bar
    // A whole note that began in the middle would be cut by the barline and go on in bar 3.
    EXPECT_EQ(0u, Bar(2).find("0 w "));
    EXPECT_EQ("0 BarRest", Bar(3));
}

TEST_F(TypedNotesTest, ClickedNotesJoinWhatSounds) {
    owner.viewOptions.autoVoicesInMouseInput = true;
    Click(PointAt(1, 512, 0));
    Type("N6C");
    Key('5');
    Click(PointAt(1, 256, 6));
    Click(PointAt(1, 256, -4)); // the other voice has a note there now
    // The half C5 still sounds at 256, so the clicked quarter goes into voice 2 instead of cutting
    // it. The second click finds that chord and joins it.
    EXPECT_EQ("0 h C5  v2 0 q r  v2 256 q E4 A5  512 h r  v2 512 h r", Bar(1));

    owner.viewOptions.autoVoicesInMouseInput = false;
    music.GetStaveAt(0).SetInitialStaveType(
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")));
    Key(VK_ESCAPE);
    Click(PointAt(3, 512, 0));
    Type("N");
    DoViewCommand(*view, Command::Voice1);
    DoViewCommand(*view, Command::Minim);
    Type("3");
    DoViewCommand(*view, Command::Crotchet);
    Click(PointAt(3, 256, 3));
    // The click is on another string, so the half G2 goes on: it is split into two tied quarters,
    // and the second takes G3 in.
    EXPECT_EQ("0 q G2~  256 q G2 G3  512 h r", Bar(3)) << "the chord goes on";

    Key(VK_ESCAPE);
    Click(PointAt(2, 512, 0));
    Type("N");
    DoViewCommand(*view, Command::Semibreve);
    Type("3");
    DoViewCommand(*view, Command::Crotchet);
    Click(PointAt(2, 256, 3));
    // Here the open G3 is on the string that plays Bb3 with fret 3. A string has one sound at a
    // time, so the first note ends at 256.
    EXPECT_EQ("0 q Bb3  256 q G3  512 h r", Bar(2)) << "the string sounds no more";
}

TEST_F(TypedNotesTest, TypedLettersFillBars) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFGABC");
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
    EXPECT_EQ("0 q G5  256 q A5  512 q B5  768 q C6", Bar(2));
    SavePicture("typed");
    // Every letter is a step of its own, while choosing the value is none, so eight undos empty
    // both bars.
    for (int i = 0; i < 8; ++i)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("0 BarRest", Bar(1));
    EXPECT_EQ("0 BarRest", Bar(2));
    for (int i = 0; i < 8; ++i)
        Key('Y' | KeyCode::kCtrl);
    EXPECT_EQ("0 q G5  256 q A5  512 q B5  768 q C6", Bar(2));
}

TEST_F(TypedNotesTest, MusicIsTypedOnInBarsOfTheTimeInForce) {
    music.GetSystemStave().GetBarAt(1)->AddItem(std::make_shared<TimeSignature>(4, 4));
    // Adds one bar of 256 units behind the eight of the fixture.
    ASSERT_TRUE(music.AddBars(9, 1, 256, EditContext())); // an upbeat's counterpart
    music.GetSelectionList().SelectRange(SelectionRange(0, 9, kBarStart, 0, 9, kBarEnd),
                                         EditContext());
    // The first quarter fills the short bar. The bars that are added for the other five take their
    // length from the 4/4 in force and not from the bar before them.
    Type("N5CDEFGA");
    EXPECT_EQ("0 q C5", Bar(9));
    EXPECT_EQ("0 q D5  256 q E5  512 q F5  768 q G5", Bar(10));
    EXPECT_EQ("0 q A5  256 q r  512 h r", Bar(11));
}

// Songs of one bar each.
TEST_F(TypedNotesTest, MusicGoesOnInItsSong) {
    BeginSecondSong();
    Click(PointAt(2, 512, 0));
    Type("N7CN");
    // Counted once the next song has its whole note, so that undoing a case leaves that note
    // alone.
    const int steps = CountSteps();
    // In the second case the whole G starts at 768. A quarter of it fits into bar 1, and the other
    // 768 units become a dotted half in bar 2. In the third, R repeats the B over the barline.
    const std::pair<const char*, const char*> cases[] = {
        {"N6ABC", "0 h A4  512 h B4  0 h C5  512 h r"},
        {"N5ABA7G", "0 q A4  256 q B4  512 q A4  768 q G4~  0 h. G4  768 q r"},
        {"N6ABR", "0 h A4  512 h B4  0 h B4  512 h r"},
    };
    for (const auto& [keys, written] : cases) {
        Key(VK_ESCAPE);
        Click(PointAt(1, 512, 0));
        Type(keys);
        EXPECT_EQ(written, Bar(1) + "  " + Bar(2));
        // A bar was put in for the notes that didn't fit, so the next song moved from bar 2 to bar
        // 3 instead of being overwritten.
        EXPECT_EQ("0 w C5", Bar(3));
        EXPECT_TRUE(BeginsSong(music, 3)) << keys;
        EXPECT_FALSE(BeginsSong(music, 2)) << keys;
        Key(VK_ESCAPE);
        Key(VK_ESCAPE);
        while (CountSteps() > steps)
            Key('Z' | KeyCode::kCtrl);
    }
    // Repeating a bar needs room as well: the copy gets a new bar before the next song.
    music.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd),
                                         EditContext());
    Type("R");
    EXPECT_EQ("0 BarRest", Bar(2));
    EXPECT_EQ("0 w C5", Bar(3));
}

TEST_F(TypedNotesTest, PickedNotesGoOnInTheirSong) {
    Click(PointAt(1, 512, 0));
    Type("N6AB7C");
    Key(VK_ESCAPE);
    BeginSecondSong();
    // Picks the two notes one by one instead of as a range, since lists of single items are
    // repeated and pasted too.
    const auto pickAll = [&] {
        music.GetSelectionList().Clear(EditContext());
        auto& bar = *music.GetStaveAt(0).GetBarAt(1);
        for (const int16_t position : {0, 512})
            music.GetSelectionList().AddItem(bar.GetStave(), bar, *bar.FindNoteRestAt(position, 1),
                                             NoteRestPart::Notes, EditContext());
    };
    pickAll();
    Type("R");
    EXPECT_EQ("0 h A4  512 h B4", Bar(2));
    EXPECT_EQ("0 w C5", Bar(3));
    Key('Z' | KeyCode::kCtrl);

    pickAll();
    Key('C' | KeyCode::kCtrl);
    // Pasting starts at the second half, so A4 replaces B4 in bar 1 and the copied B4 needs a new
    // bar.
    Select(*music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(512, 1));
    Key('V' | KeyCode::kCtrl);
    EXPECT_EQ("0 h A4  512 h A4", Bar(1));
    EXPECT_EQ("0 h B4  512 h r", Bar(2));
    EXPECT_EQ("0 w C5", Bar(3));

    ClefStyle* const bass = music.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass);
    // A clef at the end of bar 2 applies to what follows it, so repeating it must not push the
    // next song further on.
    Select(*music.GetStaveAt(0).GetBarAt(2)->AddItem(std::make_shared<Clef>(bass, kBarEnd)));
    Type("R");
    EXPECT_TRUE(BeginsSong(music, 3)) << "the clef is that of the next song";
}

TEST_F(TypedNotesTest, FretsGoOnInTheirSong) {
    music.GetStaveAt(0).SetInitialStaveType(
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")));
    BeginSecondSong();
    Click(PointAt(1, 512, 0));
    Type("N");
    DoViewCommand(*view, Command::Minim);
    Type("3");
    Key(VK_RIGHT | KeyCode::kExtended);
    DoViewCommand(*view, Command::Semibreve);
    Type("3");
    // The whole note starts at 512: half of it stays in bar 1, and the tied other half goes into a
    // bar that is added for it.
    EXPECT_EQ("0 h G2  512 h G2~  0 h G2  512 h r", Bar(1) + "  " + Bar(2));
    EXPECT_TRUE(BeginsSong(music, 3));
}

TEST_F(TypedNotesTest, SignsAndWordsBehindTheLastNoteStayInItsSong) {
    Click(PointAt(1, 512, 0));
    Type("N7CC");
    Key(VK_ESCAPE);
    BeginSecondSong();
    const std::string next = Bar(2);
    const auto selectLast = [&] { Select(*music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(0, 1)); };
    selectLast();
    Key('L' | KeyCode::kCtrl);
    // The space leaves the last note of the song. Bar 2 already belongs to the next song and must
    // read as before.
    Drive({"text la", "key space", "text la", "key escape"});
    EXPECT_EQ(next, Bar(2));

    selectLast();
    DoViewCommand(*view, Command::StartRepeat);
    // A repeat that starts behind the last note needs a bar of its own song to stand in, so one is
    // added and the next song now begins in bar 3.
    EXPECT_TRUE(BeginsSong(music, 3));
    EXPECT_TRUE(music.GetSystemStave().GetBarAt(2)->FindItem(TypeCode::SpecialBarline, kBarStart,
                                                             kBarStart));
    EXPECT_EQ(next, Bar(3));
}

// A melody goes on behind a new clef, unless that would leave it far from the stave.
TEST_F(TypedNotesTest, TypedNotesKeepToANewClef) {
    const std::pair<int, StyleId> clefs[] = {
        {2, StyleIds::ClefBass}, {3, StyleIds::ClefTreble}, {4, StyleIds::ClefBass}};
    for (const auto& [bar, clef] : clefs)
        music.GetStaveAt(0).GetBarAt(bar)->AddItem(
            std::make_shared<Clef>(music.GetHouseStyle().ClefStyles().Find(clef), 0));
    // The clefs were added directly to the bars, so the states of the stave are invalidated from
    // the first bar on before any note depends on them.
    music.GetStaveAt(0).InvalidateStates(1);
    Click(PointAt(1, 512, 0));
    Type("N5BAGEDCBCDFAGFE");
    EXPECT_EQ("0 q B4  256 q A4  512 q G4  768 q E4", Bar(1));
    EXPECT_EQ("0 Clef  0 q D4  256 q C4  512 q B3  768 q C4", Bar(2));
    // After C4 the D stays close by as D4, and the line goes on under the treble clef.
    EXPECT_EQ("0 Clef  0 q D4  256 q F4  512 q A4  768 q G4", Bar(3));
    // The nearest F to G4 would be F4, but that is far above a stave with a bass clef, so F3 is
    // taken. The D4 of bar 2 was near enough to stay.
    EXPECT_EQ("0 Clef  0 q F3  256 q E3  512 h r", Bar(4));
}

// A hand that reached into the other one's stave comes back to its own.
TEST_F(TypedNotesTest, TypedNotesComeBackFromTheOtherHand) {
    const auto piano = ReadTreeNodeFromString(
        u"Instrument \"Piano\" {NumStaves \"2\" OtherClef \"clef.bass\"}");
    // The piano stands behind stave 0, so its hands are staves 1 and 2, the latter with a bass
    // clef.
    music.GetInstruments().Create(DefaultInstrument(*piano), 1, EditContext());
    view->Refresh();
    Select(*music.GetStaveAt(2).GetBarAt(1)->FindItem(TypeCode::BarRest, 0, 0));
    Type("N5CEGCEGBD");
    // Moves the last note, D5, to the upper stave. The next C would be C5 if it followed that
    // note, but it comes out as C3 in the lower stave.
    DoViewCommand(*view, Command::MoveToStaveAbove);
    Type("CE");
    EXPECT_EQ("0 q E4  256 q G4  512 q B4  768 q D5", Bar(2, 2));
    EXPECT_EQ("0 q C3  256 q E3  512 h r", Bar(3, 2));
}

TEST_F(TypedNotesTest, ChordsAreHeldOverTheBarline) {
    Click(PointAt(1, 512, 0));
    Type("N5CCC6C");
    // The half at 768 was cut into two tied quarters. A note that is added to the chord has to
    // reach both pieces, ties included.
    Key('E' | KeyCode::kShift);
    Key('G' | KeyCode::kShift);
    EXPECT_EQ("0 q C5  256 q C5  512 q C5  768 q C5~ E5~ G5~", Bar(1));
    EXPECT_EQ("0 q C5 E5 G5  256 q r  512 h r", Bar(2));
}

TEST_F(TypedNotesTest, TheKeypadSetsWhatIsTypedNext) {
    Click(PointAt(1, 512, 0));
    Type("N5C");
    // The flat counts for one note: the E becomes flat, and the G after it doesn't.
    Key(VK_OEM_MINUS);
    Key('E' | KeyCode::kShift);
    Key('G' | KeyCode::kShift);
    Key(VK_OEM_PERIOD); // dotted
    Type("D4");         // which takes the dot away
    Key(VK_OEM_MINUS);  // flat
    // The dotted D lasts 384 units, from 256 to 640. Eighths follow without a dot: Eb at 640, the
    // rest at 768 and a natural C at 896.
    Type("E0C");
    EXPECT_EQ("0 q C5 Eb5 G5  256 q. D5  640 e Eb5  768 e r  896 e C5", Bar(1));
    Type("5D");
    // The tie is set on the D that was just typed, and the next D becomes its other end.
    Key('T');
    Type("D");
    EXPECT_EQ("0 q D5~  256 q D5  512 h r", Bar(2));
    SavePicture("keypad");
}

// Or the next letters would go to the start of the score.
TEST_F(TypedNotesTest, TypingGoesOnWhereARestWasDeleted) {
    Click(PointAt(3, 512, 0));
    Type("N5CDEFN");
    Key(VK_ESCAPE);
    Click(PointAt(3, 512, 3));
    // The first Delete turns the E into a rest, the second hides that rest. Its place must still
    // be known when input begins again.
    Key(VK_DELETE | KeyCode::kExtended);
    Key(VK_DELETE | KeyCode::kExtended);
    EXPECT_EQ("0 q C5  256 q D5  512 q r  768 q F5", Bar(3)) << "the rest is hidden";
    Type("N5A");
    EXPECT_EQ("0 q C5  256 q D5  512 q A4  768 q F5", Bar(3));
    EXPECT_EQ("0 BarRest", Bar(1));

    Key('N');
    Click(PointOnRestOfBar(5));
    // Taking away the bar rest leaves the bar with nothing to select, yet the next letter has to
    // land in bar 5.
    Key(VK_DELETE | KeyCode::kExtended);
    EXPECT_EQ("", Bar(5));
    Type("A");
    EXPECT_EQ("0 q A5  256 q r  512 h r", Bar(5));
}

TEST_F(TypedNotesTest, DeletingOnLeavesTheOtherVoiceAlone) {
    Click(PointAt(1, 512, 0));
    Type("N6CD");
    DoViewCommand(*view, Command::Voice2);
    // The half is still in force, so the click enters a half C4 in voice 2. F and G follow as
    // quarters.
    Click(PointAt(1, 0, -6));
    Type("5FG");
    Key(VK_ESCAPE);
    Key(VK_ESCAPE);
    ASSERT_EQ("0 h C5  v2 0 h C4  512 h D5  v2 512 q F4  v2 768 q G4", Bar(1));
    Select(*music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(0, 1));
    // The first Delete makes a rest of C5. The others must neither go on to voice 2 nor complain.
    for (int i = 0; i < 4; ++i)
        Key(VK_DELETE | KeyCode::kExtended);
    EXPECT_EQ("0 h r  v2 0 h C4  512 h D5  v2 512 q F4  v2 768 q G4", Bar(1));
    EXPECT_EQ(String(), owner.lastMessage);
    SavePicture("place");
    Type("E");
    // The quarter takes the first half of the place of the rest, and a quarter rest fills up to
    // D5.
    EXPECT_EQ("0 q E5  v2 0 h C4  256 q r  512 h D5  v2 512 q F4  v2 768 q G4", Bar(1));
}

TEST_F(TypedNotesTest, WhatTookThePlaceOfATupletTakesNotesFromItsStart) {
    for (const bool isTyping : {false, true}) {
        Click(PointAt(1, 512, 0));
        TypeTriplet("N5C4D", "EFG");
        Key(VK_ESCAPE);
        // Two Deletes for each member: the note becomes a rest, then the rest goes. When the last
        // one is gone, so is the tuplet, and A has to start at 256, not at 426 where the last
        // member stood.
        for (const int at : {256, 341, 426}) {
            Select(*music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(static_cast<int16_t>(at), 1));
            if (isTyping && at == 426) Type("N");
            Key(VK_DELETE | KeyCode::kExtended);
            Key(VK_DELETE | KeyCode::kExtended);
        }
        Type("A");
        // When input was begun at the last member, the eighth is in force and a rest fills up to
        // 512. Otherwise the A gets the whole quarter that the tuplet had filled.
        const std::string note = isTyping ? "256 e A4  384 e r" : "256 q A4";
        EXPECT_EQ("0 q C5  " + note + "  512 e G5  640 e r  768 q r", Bar(1));
        Key(VK_ESCAPE);
        // The second pass needs the empty bar again.
        while (CountSteps() > 0)
            Key('Z' | KeyCode::kCtrl);
    }
}

TEST_F(TypedNotesTest, AnotherVoiceBeginsWithTheTuplet) {
    Click(PointAt(1, 512, 0));
    TypeTriplet("N4C", "D");
    // The caret stands at 170, inside the tuplet. Voice 2 has no such tuplet, so its quarter
    // starts where the tuplet does, at 0.
    DoViewCommand(*view, Command::Voice2);
    Type("5E");
    EXPECT_EQ("0 Tuplet  0 e C5  v2 0 q E5  85 e D5  170 e r  256 q r  v2 256 q r  512 h r  "
              "v2 512 h r",
              Bar(1));
    // A rest for the whole bar takes the tuplet away.
    DoViewCommand(*view, Command::Voice1);
    DoViewCommand(*view, Command::BarRest);
    Type("C");
    // Voice 2 keeps its notes, and the C that was typed after the bar rest no longer lands in this
    // bar.
    EXPECT_EQ("0 BarRest  v2 0 q E5  v2 256 q r  v2 512 h r", Bar(1));
}

TEST_F(TypedNotesTest, ClickedNotesEndWithTheirTuplet) {
    Click(PointAt(1, 512, 0));
    TypeTriplet("N4C", "DE");
    Key(VK_ESCAPE);
    Key(VK_ESCAPE);
    Type("N6");
    // A half is chosen, but the third member has just the time up to 256, so the B4 becomes an
    // eighth of the triplet.
    Click(PointAt(1, 170, 0));
    EXPECT_EQ("0 Tuplet  0 e C5  85 e D5  170 e B4  256 q r  512 h r", Bar(1));
}

TEST_F(TypedNotesTest, LettersGoToTheFirstSelectedNoteOrRest) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFN");
    Key(VK_ESCAPE);
    Select(*music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(256, 1));
    Key(VK_DELETE | KeyCode::kExtended);
    Key('A' | KeyCode::kShift); // a rest is no chord
    EXPECT_EQ("0 q C5  256 q r  512 q E5  768 q F5", Bar(1));
    // With Ctrl the F5 joins the selection. The letter goes to the rest at 256 all the same, as it
    // comes first.
    Click(PointAt(1, 768, 4), kLeftButton, KeyCode(KeyCode::kCtrl));
    ASSERT_EQ(2, music.GetSelectionList().GetNumEntries());
    Type("A");
    EXPECT_EQ("0 q C5  256 q A4  512 q E5  768 q F5", Bar(1));
}

TEST_F(TypedNotesTest, ChordsAreNotPastedIntoTheMiddleOfATuplet) {
    Click(PointAt(1, 512, 0));
    TypeTriplet("N4C", "DE5FN");
    Key(VK_ESCAPE);
    const std::string before = Bar(1);
    const auto paste = [&](int from, int to) {
        // The word class is needed, because the fixture has a function named Bar that hides the
        // type.
        class Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
        Select(*bar.FindNoteRestAt(static_cast<int16_t>(from), 1));
        DoViewCommand(*view, Command::Copy);
        Select(*bar.FindNoteRestAt(static_cast<int16_t>(to), 1));
        DoViewCommand(*view, Command::Paste);
        return Bar(1);
    };
    // Neither a quarter from outside nor a member of the same tuplet can be pasted at the second
    // member. At the start of the tuplet, pasting does change the bar.
    EXPECT_EQ(before, paste(256, 85));
    EXPECT_EQ(before, paste(0, 85));
    EXPECT_NE(before, paste(85, 0));
}

// With nothing selected, note values begin it in the bar that is seen first, else the view goes to
// the start of the music.
TEST_F(TypedNotesTest, NoteInputBeginsWithTheFirstNoteOfABar) {
    Click(PointAt(1, 512, 0));
    TypeTriplet("N4C", "DE");
    Key(VK_ESCAPE);
    Key(VK_ESCAPE);
    music.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd),
                                         EditContext());
    Type("N");
    // Up shows which note is selected: C5 alone became D5, so input began with the first member
    // and not with the whole tuplet.
    Key(VK_UP | KeyCode::kExtended);
    EXPECT_EQ("0 Tuplet  0 e D5  85 e D5  170 e E5  256 q r  512 h r", Bar(1));
}

TEST_F(TypedNotesTest, NoteInputBeginsInSight) {
    const auto isSeen = [&](int bar) {
        return view->GetViewTransform().visible.Contains(view->GetGeometry().GetBarRect(0, bar));
    };
    view->ApplyFocusPolicy(std::make_unique<PageShiftNavigationFocusPolicy>(0.0F, -4.0F));
    Key(VK_ESCAPE);
    // The view was shifted away, so the key has to bring bar 1 into sight as well as put the caret
    // there.
    Key('5');
    EXPECT_EQ(1, owner.GetCaret().bar);
    EXPECT_TRUE(isSeen(1));
    Key('N');
    {
        // The edit ends with its block, before the pages are counted and the view moves on.
        const ScopedEdit edit(music, u"Bars");
        music.AddBars(9, 150, kWholeNote, edit);
    }
    const int last = view->GetGeometry().GetPageCount() - 1;
    ASSERT_GT(last, 0);
    view->GoToPage(last);
    // Half of the last page is shifted out of sight, so that the first bar of the page differs
    // from the first bar that is seen.
    view->ApplyFocusPolicy(std::make_unique<PageShiftNavigationFocusPolicy>(0.0F, -0.5F));
    const ScoreRect seen = view->GetViewTransform().visible;
    // The caret goes to a bar in sight, so the view must stay exactly where it is.
    Key('5');
    EXPECT_EQ(seen, view->GetViewTransform().visible);
    EXPECT_TRUE(isSeen(owner.GetCaret().bar));
    EXPECT_FALSE(isSeen(view->GetPage(last)->GetFirstBar()));

    // The first N ends input, the second begins it anew. No bar in sight is preferred this time:
    // it starts at bar 1.
    Type("NN"); // from the start
    EXPECT_EQ(1, owner.GetCaret().bar);
    EXPECT_TRUE(isSeen(1));
}

// A D has no other usual name.
TEST_F(TypedNotesTest, RespellingNeverAsksForTheNoteThatIsSelected) {
    Click(PointAt(1, 512, 0));
    Type("N5DN");
    ASSERT_TRUE(music.GetSelectionList().ContainsType(PartSelection(), TypeCode::NoteRest));
    owner.lastMessage = String();
    DoViewCommand(*view, Command::ResetNotesOrText);
    EXPECT_EQ(String(), owner.lastMessage);
}

// The music behind them is not what the user means.
TEST_F(TypedNotesTest, SelectedSignsAndWordsTakeNoNotes) {
    Click(PointAt(2, 512, 0));
    Type("N5CDEFN");
    const std::string before = Bar(2);
    // One sign of the whole system and one line, each put into bar 1 while the notes stand in bar
    // 2.
    for (const int command : {Command::RehearsalMark, Command::FirstLineStyle}) {
        Click(PointAt(1, 512, 0));
        DoViewCommand(*view, command);
        const std::string bar = Bar(1);
        owner.lastMessage = String();
        Type("A");
        EXPECT_EQ(ResId(Texts::SelectNoteOrStartInput).GetString(), owner.lastMessage);
        // Held for 200 ms, this would count as a played note. It must be turned down like the
        // letter, without starting input.
        owner.Press(0, 60);
        owner.Release(200, 60);
        EXPECT_EQ(bar, Bar(1));
        EXPECT_EQ(before, Bar(2));
        EXPECT_EQ(Caret::None, owner.GetInputMode());
    }
}

TEST_F(TypedNotesTest, OnATablatureTheCaretMayGoFromNoteToNote) {
    // The loop doesn't stop at the first match, so the last tablature of the style remains set.
    for (const auto& type : music.GetHouseStyle().StaveTypes())
        if (type->IsTab()) music.GetStaveAt(0).SetInitialStaveType(type.get());
    owner.SetInputMode(Caret::NoteInput, EditContext());
    const auto moveRight = [&] {
        Caret caret = owner.GetCaret();
        caret.bar = 1;
        caret.position = 0;
        owner.SetCaret(caret, EditContext());
        CaretMover(*view).Move(CaretMover::Step::Right, false, EditContext());
        return std::pair<int, int>(owner.GetCaret().bar, owner.GetCaret().position);
    };
    // With snapping, a step is the chosen quarter. Without it the caret goes to the next note or
    // rest, and as bar 1 holds a single rest, that is bar 2.
    EXPECT_EQ(moveRight(), std::pair(1, 256));
    owner.viewOptions.snapsTabInput = false;
    EXPECT_EQ(moveRight(), std::pair(2, 0));
}

TEST_F(TypedNotesTest, FretsAreTypedOnTheStringOfTheCaret) {
    music.GetStaveAt(0).SetInitialStaveType(
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")));
    Click(PointAt(1, 512, 0));
    Type("N3");
    Key(VK_UP | KeyCode::kExtended);
    Type("2"); // at once, yet on another string
    Key(VK_RIGHT | KeyCode::kExtended);
    // Two digits in a row make one fret: 12 on the A string is A3.
    Type("12");
    Key(VK_RIGHT | KeyCode::kExtended);
    Type("57"); // there is no such fret
    // As there is no fret 57, the 7 replaces the 5, which gives E3 on the A string.
    EXPECT_EQ("0 q G2 B2  256 q A3  512 q E3  768 q r", Bar(1));
    // The note that is typed may rise above those of the next strings.
    Key(VK_UP | KeyCode::kExtended);
    Type("0");
    Key(VK_DOWN | KeyCode::kExtended);
    Type("12");
    // The 12 is typed digit by digit. Its A3 ends up above the open D3 of the next string and must
    // still be the note that the second digit changes.
    EXPECT_EQ("0 q G2 B2  256 q A3  512 q D3 A3  768 q r", Bar(1));
    // Behind a long note, not into its middle.
    Click(PointAt(2, 0, 0));
    Type("N");
    DoViewCommand(*view, Command::Minim);
    Type("3");
    Key(VK_RIGHT | KeyCode::kExtended);
    Type("5");
    EXPECT_EQ("0 h F3  512 h G3", Bar(2));
    // Before the selected fret.
    DoViewCommand(*view, Command::GraceNote);
    // The grace note takes no time, so it stands at 512 together with the G3 that it precedes.
    Type("12");
    EXPECT_EQ("0 h F3  512 grace e D4  512 h G3", Bar(2));
    Type("ABN"); // letters are no frets
    EXPECT_EQ("0 h F3  512 grace e D4  512 h G3", Bar(2));
    EXPECT_NE(std::string::npos, Selected().find("NoteRest")) << Selected();
}

TEST_F(TypedNotesTest, AFretThatBecomesARestLeavesTheCaretBehindItOnItsString) {
    music.GetStaveAt(0).SetInitialStaveType(
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")));
    Click(PointAt(1, 512, 0));
    Type("N");
    Key(VK_UP | KeyCode::kExtended);
    Type("2");
    Key(VK_ESCAPE);
    // Forgets the caret, so that the string has to come from the note that becomes a rest.
    owner.SetCaret(Caret(), EditContext());
    Select(*music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(0, 1));
    DoViewCommand(*view, Command::Rest);
    Type("3");
    // C3 is fret 3 on the string that played B2 with fret 2, so the string was kept, and the caret
    // moved behind the rest.
    EXPECT_EQ("0 q r  256 q C3  512 h r", Bar(1));
}

TEST_F(TypedNotesTest, WithNothingSelectedRestsAreWhatIsEntered) {
    Click(PointAt(1, 512, 0));
    // With no note entered yet, 0 writes nothing but makes the next letters enter rests.
    Type("N50");
    EXPECT_EQ("0 BarRest", Bar(1));
    Type("C");
    EXPECT_EQ(256, owner.GetCaret().position);
    Type("0D0");
    // The next 0 switches back to notes, so D is written. The last 0 enters a quarter rest behind
    // it; had it done nothing, the bar would end with 512 h r.
    EXPECT_EQ("0 q r  256 q D5  512 q r  768 q r", Bar(1));
}

TEST_F(TypedNotesTest, NotesAreTypedBehindTheBarsThatWereEmptied) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFGABCN");
    const ScopedEdit edit(music, u"Select");
    music.GetSelectionList().SelectRange(SelectionRange(0, 1, 0, 0, 2, kBarEnd), edit);
    DoViewCommand(*view, Command::BarRest);
    EXPECT_EQ("0 BarRest", Bar(1));
    EXPECT_EQ("0 BarRest", Bar(2));
    // The bars are empty, but typing is meant to go on behind them and not at their start.
    EXPECT_EQ(3, owner.GetCaret().bar);
}

TEST_F(TypedNotesTest, IntervalsAndNoteheadsAreTypedByNumber) {
    Click(PointAt(1, 512, 0));
    Type("N5CN");
    DoViewCommand(*view, Command::AddUnisonAbove + 2);
    DoViewCommand(*view, Command::AddUnisonAbove + 2); // another third, not a 33rd
    EXPECT_EQ("0 q C5 E5 G5  256 q r  512 h r", Bar(1));
    DoViewCommand(*view, Command::Fret0 + 2);
    const Item& chord = *music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(0, 1);
    // Notes are counted from 0, so this is the G5 that was added last: the number was applied to
    // the whole chord.
    EXPECT_EQ(2, static_cast<const NoteRest&>(chord).Notes()[2].NoteStyle());
}

TEST_F(TypedNotesTest, RhythmsGetOtherPitches) {
    Click(PointAt(1, 512, 0));
    Type("N5C0D4E5FG");
    Key('N');
    Key(VK_ESCAPE);
    Click(PointAt(1, 0, 1));
    // From here on letters replace pitches and leave the rhythm as it is.
    DoViewCommand(*view, Command::ReinputPitches);
    SavePicture("repitch");
    const int steps = CountSteps();
    Type("GAB");
    Key('E' | KeyCode::kShift);
    // G and A go to the first and third quarter, past the rest between them. B goes to the eighth,
    // and E with Shift joins it instead of moving on to the F.
    EXPECT_EQ("0 q G4  256 q r  512 q A4  768 e B4 E5  896 e F5~", Bar(1));
    Key('Z' | KeyCode::kCtrl);
    // Four entries were made and one was undone, so each of them is a step.
    EXPECT_EQ(steps + 3, CountSteps());
    // The same command that began the new pitches ends them.
    DoViewCommand(*view, Command::ReinputPitches);
    EXPECT_EQ(Caret::None, owner.GetInputMode());
}

TEST_F(TypedNotesTest, NewPitchesKeepTiesAndPassByRests) {
    Click(PointAt(1, 512, 0));
    Type("N5C");
    Key('T');
    Type("CDEN");
    Key(VK_ESCAPE);
    const auto repitch = [&](const char* letters) {
        Select(*music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(0, 1));
        DoViewCommand(*view, Command::ReinputPitches);
        Type(letters);
        DoViewCommand(*view, Command::ReinputPitches);
    };
    repitch("GG0");
    DoViewCommand(*view, Command::BarRest);
    // One G covers both tied quarters and the second goes to 512. The 0 leaves the E5 as it was.
    EXPECT_EQ("0 q G4~  256 q G4  512 q G4  768 q E5", Bar(1));
    repitch("A");
    EXPECT_EQ("0 q A4~  256 q A4  512 q G4  768 q E5", Bar(1)) << "tied notes are one note";
    repitch("AB");
    EXPECT_EQ("0 q A4~  256 q A4  512 q B4  768 q E5", Bar(1)) << "the next letter is for the next";
}

TEST_F(TypedNotesTest, GraceNotesGetNewPitches) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEN");
    Key(VK_ESCAPE);
    constexpr int c5 = 42;
    // An eighth at position 256 in voice 1, where the D already stands. It is made a grace note
    // before it goes into the bar, so it needs no room there.
    auto grace = std::make_shared<NoteRest>(256, 1, 128);
    grace->BuildNotes().Insert(Note(c5, NaturalPitch(c5)));
    grace->SetGraceNote(true, BarEditContext(EditContext(), 1));
    BarEditor(*music.GetStaveAt(0).GetBarAt(1), music.GetMeter(1), EditContext())
        .InsertNoteRest(std::move(grace));
    Click(PointAt(1, 0, 1));
    DoViewCommand(*view, Command::ReinputPitches);
    Type("GAB");
    // The grace note gets its letter before the main note at the same position. Three letters
    // leave the last note, E5, untouched.
    EXPECT_EQ("0 q G4  256 grace e A4  256 q B4  512 q E5  768 q r", Bar(1));
}

TEST_F(TypedNotesTest, ANoteEndsWhereTheNextIsClicked) {
    owner.SetInputMode(Caret::NoteInput, EditContext());
    owner.SelectDefaultTool(EditContext());
    Key('6');
    Click(PointAt(1, 0, 0));
    auto* const first = music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(0, 1);
    // The tremolo leads from the half to the next note. It has to go when the click at 256 makes
    // the half a quarter.
    first->SetDoubleTremolos(3, BarEditContext(EditContext(), 1));
    Key('5');
    Click(PointAt(1, 256, 2));
    EXPECT_EQ("0 q B4  256 q D5  512 h r", Bar(1));
    EXPECT_EQ(music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(0, 1)->DoubleTremolos(), 0)
        << "the note that it led to is further away";
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("0 h B4  512 h r", Bar(1));
}

TEST_F(TypedNotesTest, TiedNotesShowTheirMarksOnce) {
    Click(PointAt(1, 512, 0));
    Type("N5CDE6");
    DoViewCommand(*view, Command::Accent);
    DoViewCommand(*view, Command::Fermata);
    Type("F");
    ASSERT_EQ("0 q C5  256 q D5  512 q E5  768 q F5~", Bar(1));
    ASSERT_EQ("0 q F5  256 q r  512 h r", Bar(2));
    const Stave& stave = music.GetStaveAt(0);
    constexpr int accent = 1 << 5;
    constexpr int fermata = 1 << 13;
    // The F is cut at the barline. The accent belongs to where it is struck, so the first piece
    // has it; the fermata belongs to where it ends, so the second has it.
    EXPECT_EQ(stave.GetBarAt(1)->FindNoteRestAt(768, 1)->Artic(), accent);
    EXPECT_EQ(stave.GetBarAt(2)->FindNoteRestAt(0, 1)->Artic(), fermata);
}

TEST_F(TypedNotesTest, TiedNotesMoveTogetherAndShareAccidentals) {
    constexpr const char* tied = "0 q C5~  256 q C5~  512 q C5  768 q r";
    // Where to click, and up to where to extend with Shift: each of the three tied notes alone,
    // then all of them. The result has to be the same, and a range must not move a note twice.
    const std::pair<int, int> selected[] = {{0, 0}, {256, 256}, {512, 512}, {0, 512}};
    Click(PointAt(1, 512, 0));
    Type("N5C");
    Key('T');
    Type("C");
    Key('T');
    Type("CN");
    Key(VK_ESCAPE);
    ASSERT_EQ(tied, Bar(1));
    for (const auto& [from, to] : selected) {
        Click(PointAt(1, from, 1));
        if (to > from) Click(PointAt(1, to, 1), kLeftButton, KeyCode(KeyCode::kShift));
        Key(VK_UP | KeyCode::kExtended);
        EXPECT_EQ("0 q D5~  256 q D5~  512 q D5  768 q r", Bar(1)) << from;
        Key(VK_DOWN | KeyCode::kExtended);
        ASSERT_EQ(tied, Bar(1));
        Key(VK_ESCAPE);
    }
    // The sharp is given to one piece at a time and must appear on all three.
    for (const int at : {0, 256, 512}) {
        Click(PointAt(1, at, 1));
        DoViewCommand(*view, Command::Sharp);
        EXPECT_EQ("0 q C#5~  256 q C#5~  512 q C#5  768 q r", Bar(1)) << at;
        Key('Z' | KeyCode::kCtrl);
        Key(VK_ESCAPE);
    }
    Click(PointAt(1, 0, 1));
    Click(PointAt(1, 512, 1), kLeftButton, KeyCode(KeyCode::kShift));
    DoViewCommand(*view, Command::Sharp);
    EXPECT_EQ("0 q C#5~  256 q C#5~  512 q C#5  768 q r", Bar(1));
    {
        const ScopedEdit edit(music, u"Select");
        class Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
        // Selects the accidental of the first piece and not the note, so Delete takes the sharps
        // from all tied pieces and keeps the notes.
        music.GetSelectionList().SelectItem(music.GetStaveAt(0), bar, *bar.FindNoteRestAt(0, 1),
                                            NoteRestPart::Accidentals, edit);
    }
    Key(VK_DELETE | KeyCode::kExtended);
    EXPECT_EQ(tied, Bar(1));
}

TEST_F(TypedNotesTest, TypedNotesFillATuplet) {
    Click(PointAt(1, 512, 0));
    TypeTriplet("N4C", "DEF");
    // The triplet ends at 256 after three notes. F is a plain eighth again, and a rest fills up to
    // the half bar.
    EXPECT_EQ("0 Tuplet  0 e C5  85 e D5  170 e E5  256 e F5  384 e r  512 h r", Bar(1));
    SavePicture("tuplet");
}

TEST_F(TypedNotesTest, ATripletEndsTheLastBar) {
    const int last = music.GetNumBars();
    Click(PointAt(last, 512, 0));
    TypeTriplet("N5CDE4F", "GA");
    // Three quarters and a triplet fill 1024 units exactly, with members at 768, 853 and 938. The
    // caret stands at the end of the last bar, and that alone must not add another.
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 Tuplet  768 e F5  853 e G5  938 e A5", Bar(last));
    EXPECT_EQ(last, music.GetNumBars());
}

TEST_F(TypedNotesTest, ATupletBeginsWithASelectedNote) {
    Click(PointAt(1, 512, 0));
    Type("N4");
    const std::string before = Bar(1);
    // No note has been entered yet, so there is nothing for the tuplet to begin with. That is no
    // error and gives no message.
    Key('3' | KeyCode::kCtrl);
    EXPECT_EQ(before, Bar(1));
    EXPECT_EQ(String(), owner.lastMessage);
}

TEST_F(TypedNotesTest, ATupletCannotBeginWithANoteThatABarlineCuts) {
    Click(PointAt(1, 512, 0));
    Type("N5CDE6F");
    // The selected F begins at 768 and goes on in bar 2. A tuplet can't cross the barline, so the
    // music stays as it is and the user is told.
    Key('3' | KeyCode::kCtrl);
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5~", Bar(1));
    EXPECT_EQ("0 q F5  256 q r  512 h r", Bar(2));
    EXPECT_EQ(ResId(Texts::NoRoomForTuplet).GetString(), owner.lastMessage);
    Key('5'); // it is meant as a quarter that is tied to the first one of the tuplet
    Key('3' | KeyCode::kCtrl);
    // Three quarters share 512 units here, so they stand at 0, 170 and 341. The first one is the F
    // that is tied over from bar 1.
    EXPECT_EQ("0 Tuplet  0 q F5  170 q r  341 q r  512 h r", Bar(2));
}

TEST_F(TypedNotesTest, BackspaceTakesBackNoteByNote) {
    Click(PointAt(2, 512, 0));
    TypeTriplet("N5CDEF4G", "A");
    // First the A becomes a rest within the triplet. With the G the triplet goes too, and the bar
    // is empty.
    const char* const before[] = {
        "0 Tuplet  0 e G5  85 e r  170 e r  256 q r  512 h r",
        "0 BarRest",
    };
    for (const char* const bar : before) {
        Key(VK_BACK);
        EXPECT_EQ(bar, Bar(3));
    }
    Key(VK_BACK);
    Key(VK_BACK);
    EXPECT_EQ("0 q C5  256 q D5  512 h r", Bar(2));
    Type("5B");
    EXPECT_EQ("0 q C5  256 q D5  512 q B4  768 q r", Bar(2)) << "typing goes on there";
    // Three presses take back B, D and C. The other two find nothing and must neither end input
    // nor add a step, as the three undos below show.
    for (int i = 0; i < 5; ++i)
        Key(VK_BACK);
    EXPECT_EQ("0 BarRest", Bar(2));
    EXPECT_EQ("0 BarRest", Bar(1));
    EXPECT_EQ(Caret::NoteInput, owner.GetInputMode());
    for (int i = 0; i < 3; ++i)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("0 q C5  256 q D5  512 q B4  768 q r", Bar(2));
}

TEST_F(TypedNotesTest, ARestBecomesANoteAndARestAgain) {
    Stave& stave = music.GetStaveAt(0);
    auto& bar = *stave.GetBarAt(1);
    // Splits the rest of the whole bar, so that voice 1 has an ordinary rest at 0 to work on.
    BarEditor(bar, music.GetMeter(1), EditContext()).SplitAt(512, 1);
    HouseStyle& style = music.GetHouseStyle();
    for (StaveType* const type : {style.GetDefaultStaveType(),
                                  style.StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar"))}) {
        stave.SetInitialStaveType(type);
        NoteRest& rest = *bar.FindNoteRestAt(0, 1);
        Select(rest);
        DoViewCommand(*view, Command::NoteInPlaceOfRest);
        ASSERT_EQ(1, rest.NoteCount());
        // A note on a tablature needs a string, a note on a usual stave must not have one.
        EXPECT_EQ(type->IsTab(), rest.Notes()[0].StringNum() != kNoString);
        DoViewCommand(*view, Command::NoteInPlaceOfRest);
        EXPECT_TRUE(rest.IsRest());
    }
}

TEST_F(TypedNotesTest, RepeatedNotesGoOnInAndAfterTuplets) {
    Click(PointAt(1, 512, 0));
    TypeTriplet("N4C", "RR");
    const std::string triplet = "0 Tuplet  0 e C5  85 e C5  170 e C5";
    EXPECT_EQ(triplet + "  256 q r  512 h r", Bar(1));
    Type("R5R");
    // The first R still repeats an eighth, now behind the triplet at 256. After the 5, the next
    // repeat is a quarter at 384.
    EXPECT_EQ(triplet + "  256 e C5  384 q C5  640 e r  768 q r", Bar(1));
    owner.soundedChords = 0;
    Key('R');
    // The repeated note is heard once, and not a second time because it is also selected.
    EXPECT_EQ(1, owner.soundedChords);
}

TEST_F(TypedNotesTest, BarRestsAreRepeatedAsSuch) {
    Click(PointAt(2, 512, 0));
    Type("N7CCN");
    Select(*music.GetStaveAt(0).GetBarAt(1)->FindItem(TypeCode::BarRest, 0, 0));
    // The second R goes on from the copy that the first one made, so both whole notes become bar
    // rests.
    Type("RR");
    EXPECT_EQ("0 BarRest", Bar(2));
    EXPECT_EQ("0 BarRest", Bar(3));
}

TEST_F(TypedNotesTest, ACopiedTupletBeginsWithTheNoteThatIsThere) {
    Click(PointAt(1, 512, 0));
    TypeTriplet("N4C", "DEN");
    Click(PointAt(2, 512, 0));
    Type("N5FGN");
    Select(*music.GetStaveAt(0).GetBarAt(1)->FindItem(TypeCode::Tuplet, 0, 0));
    // With Alt the copy goes where the click is. The tuplet brings its rhythm but not its notes:
    // the F5 that stood there becomes its first member, and rests fill the others.
    Click(PointAt(2, 0, 2), kLeftButton, KeyCode(KeyCode::kAlt));
    EXPECT_EQ("0 Tuplet  0 e F5  85 e r  170 e r  256 q G5  512 h r", Bar(2));
    Key('R');
    const char* const repeated =
        "0 Tuplet  0 e F5  85 e r  170 e r  256 Tuplet  256 e G5  341 e r  426 e r  512 h r";
    EXPECT_EQ(repeated, Bar(2));
}

TEST_F(TypedNotesTest, CopiesGoIntoTheBarThatIsClicked) {
    Click(PointAt(2, 512, 0));
    Type("N7DEN");
    Click(PointAt(1, 512, 0));
    Type("N5CN");
    Click(PointAt(2, 900, 1), kLeftButton, KeyCode(KeyCode::kAlt));
    // The click is close to the next barline, but the copy goes to the start of the bar that was
    // hit, and the E5 in bar 3 stays.
    EXPECT_EQ("0 q C5  256 q r  512 h r", Bar(2));
    EXPECT_EQ("0 w E5", Bar(3));
}

TEST_F(TypedNotesTest, ATupletIsNotCopiedOntoItsLike) {
    Click(PointAt(1, 512, 0));
    TypeTriplet("N4C", "DEF");
    Key('3' | KeyCode::kCtrl);
    Type("GAN");
    const std::string before = Bar(1);
    Stave& stave = music.GetStaveAt(0);
    auto& bar = *stave.GetBarAt(1);
    const auto tuplet = [&](int16_t position) {
        return bar.FindItem(TypeCode::Tuplet, position, position);
    };
    Select(*tuplet(0));
    Key('R');
    EXPECT_EQ(before, Bar(1));
    // At 256 stands a tuplet of the same kind already, so the repeat changes nothing and just
    // selects that one.
    EXPECT_TRUE(music.GetSelectionList().IsSelected(EditContext(), *tuplet(256), &stave, &bar));
}

TEST_F(TypedNotesTest, NothingIsPastedWithoutStaves) {
    Click(PointAt(1, 512, 0));
    TypeTriplet("N4C", "N");
    Stave& stave = music.GetStaveAt(0);
    auto& bar = *stave.GetBarAt(1);
    MusicSelectionList& selection = music.GetSelectionList();
    selection.SelectItem(stave, bar, *bar.FindItem(TypeCode::Tuplet, 0, 0), 0, EditContext());
    Key('C' | KeyCode::kCtrl);
    {
        const ScopedEdit edit(music, u"Remove");
        music.RemoveStave(stave, edit);
    }

    // The system stave is still there, so something can be selected although there is no place for
    // notes.
    SystemStave& shared = music.GetSystemStave();
    auto& first = *shared.GetBarAt(1);
    first.AddItem(std::make_shared<RehearsalMark>());
    Item& mark = *first.FindItem(TypeCode::RehearsalMark, 0, 0);
    selection.SelectItem(shared, first, mark, 0, EditContext());
    const int steps = CountSteps();
    Key('V' | KeyCode::kCtrl);
    EXPECT_EQ(ResId(Texts::ScoreHasNoStaves).GetString(), owner.lastMessage);
    // A paste that fails must leave the selection and the list of steps as they were.
    EXPECT_TRUE(selection.IsSelected(EditContext(), mark, &shared, &first));
    EXPECT_EQ(steps, CountSteps());
}

} // namespace
