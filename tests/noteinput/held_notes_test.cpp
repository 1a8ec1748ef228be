/*
 * Keys and commands go to the view as a user would give them, and afterwards the bars, written out
 * as text, or their items are compared with what is expected. Begin takes the score back to its
 * start and turns typing on, so that one test can run a whole table of cases. In the text a
 * quarter is 256 units and a 4/4 bar 1024, and ~ marks a tie to the next piece. In the typed
 * strings 5, 6 and 7 choose quarter, half and whole, and 0 is a rest. The usual case is 5CDE6F:
 * the half F at 768 needs 512 units but has 256 before the barline, so it becomes q F5~ and q F5
 * in the next bar.
 */
#include "commands/command.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/line.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "view/commands/score_view_commands.h"
#include "view/editing_fixture.h"

#include <functional>

namespace {

// A note that a barline cuts is written as several tied ones, and yet it is one.
class HeldNotesTest : public EditingTest {
protected:
    static constexpr uint32_t kUp = VK_UP | KeyCode::kExtended;
    static constexpr const char* kThreeNotes = "0 q C5  256 q D5  512 q E5";

    // Escape ends whatever the last case left open, and undoing until no step is left restores the
    // score, so cases can't influence each other. What was set up outside the history, as by
    // ShortenBars, outlasts this.
    void Begin() {
        Key(VK_ESCAPE);
        Key(VK_ESCAPE);
        while (CountSteps() > 0)
            Key('Z' | KeyCode::kCtrl);
        Click(PointAt(1, 512, 0));
        Key('N');
    }
    // Selects one piece of a note in voice 1 of the first stave. There must be a note or rest at
    // the position, since the result of the search is dereferenced.
    void SelectByHand(int bar, int16_t position) {
        Key(VK_ESCAPE);
        // The word class is needed because Bar is also the fixture's function that writes a bar as
        // text, and that hides the type.
        class Bar& at = *music.GetStaveAt(0).GetBarAt(bar);
        music.GetSelectionList().SelectItem(music.GetStaveAt(0), at,
                                            *at.FindNoteRestAt(position, 1), 0, EditContext());
    }
    void Do(int command) { DoViewCommand(*view, command); }
    void Letter(int command) { owner.ExecuteCommand(command, 0); }
    // 4/4 gives way to seven eighths.
    void ShortenBars() {
        // None of this is an undoable edit, so it can run before Begin and is still there after
        // it. The new length is 7 * 256 / 2 = 896 units.
        music.GetSystemStave().GetBarAt(1)->AddItem(std::make_shared<TimeSignature>(7, 8));
        const EditContext building;
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            music.GetScoreBar(bar).SetBarLength(7 * kQuarterNote / 2, building);
        Respacer(music, building).ResetRange({1, 0}, {music.GetNumBars(), kPastBarEnd});
    }
};

TEST_F(HeldNotesTest, PitchesAndSpellingAreThoseOfTheWholeNote) {
    struct Case {
        const char* name;
        std::function<void()> edit;
        const char* notes; // of both pieces
    };
    const Case cases[] = {
        {"step", [&] { Key(kUp); }, "G5"},
        {"octave", [&] { Key(kUp | KeyCode::kCtrl); }, "F6"},
        {"third", [&] { Do(Command::AddUnisonAbove + 2); }, "F5 A5"},
        {"added letter", [&] { Letter(Command::AddCToChord); }, "F5 C6"},
        {"spelling", [&] { Do(Command::ResetNotesOrText); }, "E#5"},
    };
    // Puts a ~ behind each pitch. F5 A5 has its space at 2; after the insertion the space is at 3,
    // so the search goes on at 4, else it would find the same space for ever. The last pitch has
    // no space behind it and gets its ~ at the return.
    const auto tied = [](std::string notes) {
        for (size_t at = notes.find(' '); at != std::string::npos; at = notes.find(' ', at + 2))
            notes.insert(at, "~");
        return notes + "~";
    };
    for (const Case& each : cases) {
        for (const int piece : {0, 1, 2}) { // typed just now, or one that is selected by hand
            Begin();
            Type("5CDE6F");
            // The number of the piece is also its bar: piece 1 stands at 768 in bar 1, piece 2 at
            // 0 in bar 2.
            if (piece > 0) SelectByHand(piece, piece == 1 ? 768 : 0);
            each.edit();
            EXPECT_EQ(kThreeNotes + ("  768 q " + tied(each.notes)), Bar(1))
                << each.name << ' ' << piece;
            // The last piece has the same pitches but no ~, as nothing follows that it could be
            // tied to.
            EXPECT_EQ("0 q " + std::string(each.notes) + "  256 q r  512 h r", Bar(2))
                << each.name << ' ' << piece;
        }
    }
}

// Both notes move up a fourth: the lower one comes to the old pitch of the other.
TEST_F(HeldNotesTest, NotesOfATiedChordDontTakeEachOthersPlaces) {
    Begin();
    Type("5CDE6C");
    Letter(Command::AddFToChord);
    Key(VK_ESCAPE);
    // Three steps take C5 to F5 and F5 to B5. If the pieces were moved one by one and matched by
    // pitch, the F5 that has just arrived could be taken for the one that is still to move.
    for (int i = 0; i < 3; ++i)
        Key(kUp);
    EXPECT_EQ(kThreeNotes + std::string("  768 q F5~ B5~"), Bar(1));
    EXPECT_EQ("0 q F5 B5  256 q r  512 h r", Bar(2));
}

TEST_F(HeldNotesTest, ChordsThatDifferGetOnlyTheirOwnNotes) {
    Begin();
    Type("5C");
    // Shift adds the E to the chord, and T ties both notes, but the next chord has only a C. The
    // two chords are therefore not one held note, and the F must go to the second alone.
    Key('E' | KeyCode::kShift);
    Key('T');
    Type("C");
    ASSERT_EQ("0 q C5~ E5~  256 q C5  512 h r", Bar(1));
    Letter(Command::AddFToChord);
    EXPECT_EQ("0 q C5~ E5~  256 q C5 F5  512 h r", Bar(1));
}

// A selected passage leaves the bars before it alone; what begins in it goes as a whole.
TEST_F(HeldNotesTest, PassagesTakeTheNotesThatBeginInThem) {
    Begin();
    Type("7C5DEF6G");
    Key(VK_ESCAPE);
    // This scope stays open for both calls of moveBar, as SelectRange wants an edit.
    const ScopedEdit edit(music, u"Select");
    const auto moveBar = [&](int bar) {
        music.GetSelectionList().SelectRange(SelectionRange(music, bar), edit);
        Key(kUp);
    };
    moveBar(2);
    EXPECT_EQ("0 q E5  256 q F5  512 q G5  768 q A5~", Bar(2));
    // Position 0 means that the bar begins with this text. The space after A5 also rules out a
    // tie.
    EXPECT_EQ(0u, Bar(3).find("0 q A5 "));
    // The A5 at the start of bar 3 began in bar 2, so moving bar 3 must leave both of its pieces
    // as they were.
    moveBar(3);
    EXPECT_EQ("0 q E5  256 q F5  512 q G5  768 q A5~", Bar(2));
}

TEST_F(HeldNotesTest, ALetterChangesTheWholeNoteAndTypingGoesOnBehindIt) {
    for (const bool isFirst : {true, false}) {
        Begin();
        Type("5CDE6F5GA");
        SelectByHand(isFirst ? 1 : 2, isFirst ? 768 : 0);
        // A replaces both pieces of the F, whichever was selected. The caret then stands behind
        // the whole note, at 256 in bar 2, so B replaces the G there and the old A at 512 remains.
        Type("AB");
        EXPECT_EQ(kThreeNotes + std::string("  768 q A5~"), Bar(1)) << isFirst;
        EXPECT_EQ("0 q A5  256 q B5  512 q A5  768 q r", Bar(2)) << isFirst;
    }
}

TEST_F(HeldNotesTest, NewPitchesGoFromNoteToNote) {
    for (const bool isPlayed : {false, true}) {
        Begin();
        Type("5CDE6F5A");
        SelectByHand(1, 0);
        Do(Command::ReinputPitches);
        if (isPlayed) {
            int time = 0;
            // These are the MIDI keys of A4, B4, C5, D5 and E5, the pitches that the letters below
            // give. Each is released long before the next is pressed, so that they don't make a
            // chord.
            for (const int key : {69, 71, 72, 74, 76}) {
                owner.Press(time, key);
                owner.Release(time + 100, key);
                time += 1000;
            }
        } else {
            Type("ABCDE");
        }
        // Five pitches serve five notes, though there are six pieces: D is used for both halves of
        // the old F, and E goes to the A behind it.
        EXPECT_EQ("0 q A4  256 q B4  512 q C5  768 q D5~", Bar(1)) << isPlayed;
        EXPECT_EQ("0 q D5  256 q E5  512 h r", Bar(2)) << isPlayed;
        Do(Command::ReinputPitches);
    }
}

// A slur leads to the next note, whichever piece it is asked for; other signs stay where the user
// selected a piece.
TEST_F(HeldNotesTest, SignsStandWhereTheNoteBegins) {
    // Gives start and end of the first item of this type, or -1 for both if there is none. Times
    // count on over the barline, so what begins with bar 2 starts at 1024. Anything that isn't a
    // line has 0 as its end.
    const auto find = [&](int type) -> std::pair<int, int> {
        for (int bar = 1; bar <= 2; ++bar)
            for (const Item* const item : music.GetStaveAt(0).GetBarAt(bar)->Items())
                if (item->TypeId() == type) {
                    const auto* const line = As<Line>(item);
                    return {item->GetStart(), line ? line->GetEnd() : 0};
                }
        return {-1, -1};
    };
    constexpr int begin = 768;
    constexpr int barline = 1024;
    constexpr int end = 1280;
    struct Case {
        int command;
        int type;
        std::pair<int, int> typed, first, last;
    };
    // The slur spans the whole note from either piece. The crescendo and the trill cover just the
    // selected piece, 768 to 1024 or 1024 to 1280, and the whole note when it was just typed.
    const Case cases[] = {
        {Command::FirstLineStyle, TypeCode::Slur, {begin, end}, {begin, end}, {begin, end}},
        {Command::FirstLineStyle + 1,
         TypeCode::CrescendoLine,
         {begin, end},
         {begin, barline},
         {barline, end}},
        {Command::FirstLineStyle + 2,
         TypeCode::Trill,
         {begin, end},
         {begin, barline},
         {barline, end}},
        {Command::FirstTextStyle, TypeCode::Text, {begin, 0}, {begin, 0}, {barline, 0}},
    };
    for (const Case& each : cases) {
        for (int piece = 0; piece < 3; ++piece) {
            Begin();
            Type("5CDE6F5G");
            // The G is typed and taken back, so the F is once more the last note typed, with
            // nothing but rests behind it.
            Key(VK_BACK);
            SCOPED_TRACE(std::to_string(each.type) + " at piece " + std::to_string(piece));
            if (piece > 0) SelectByHand(piece, piece == 1 ? 768 : 0);
            Do(each.command);
            if (each.type == TypeCode::Text) {
                Drive({"text p"});
                Key(VK_ESCAPE);
            }
            EXPECT_EQ(piece == 0   ? each.typed
                      : piece == 1 ? each.first
                                   : each.last,
                      find(each.type));
        }
    }
}

TEST_F(HeldNotesTest, AReminderIsPrintedOnce) {
    Begin();
    Type("5CDE6");
    Do(Command::Natural);
    Type("F");
    const auto getStyle = [&](int bar, int16_t position) {
        return music.GetStaveAt(0)
            .GetBarAt(bar)
            ->FindNoteRestAt(position, 1)
            ->Notes()[0]
            .GetAccidentalStyle();
    };
    // The command for the natural comes before the letter and applies to the note about to be
    // typed. The second piece continues the same sound, so it must not carry the sign again.
    EXPECT_EQ(getStyle(1, 768), AccidentalStyle::Shown);
    EXPECT_EQ(getStyle(2, 0), AccidentalStyle::Automatic);
}

TEST_F(HeldNotesTest, ATypedRestEndsAtTheBarline) {
    ShortenBars();
    Begin();
    // A whole rest at 256 would last until 1280, but the bar ends at 896. The 640 units that
    // remain are written as an eighth and a half, and the D then begins bar 2 rather than standing
    // behind the rest of the rest.
    Type("5C70");
    Type("5D");
    EXPECT_EQ("0 q C5  256 e r  384 h r", Bar(1));
    EXPECT_EQ(0u, Bar(2).find("0 q D5  256"));
}

TEST_F(HeldNotesTest, TheTypedLengthHoldsOverAnOldTriplet) {
    Begin();
    Type("5CDEFG");
    // The triplet begins with the note typed last, here the G at the start of bar 2.
    Key('3' | KeyCode::kCtrl);
    Type("ABCD");
    Key(VK_ESCAPE);
    Key(VK_ESCAPE);
    Click(PointAt(1, 0, 1));
    // The whole C begins at 768, so 256 units fall in bar 1 and 768 in bar 2, right over the
    // triplet. It must keep its real length there, not be shrunk by the ratio of the triplet, and
    // D follows at 768.
    Type("N5BBB7C5D");
    EXPECT_EQ("0 q B4  256 q B4  512 q B4  768 q C5~", Bar(1));
    EXPECT_EQ("0 h. C5  768 q D5", Bar(2));
}

TEST_F(HeldNotesTest, BackspaceTakesWhatWasTypedAtOneGo) {
    struct Case {
        const char* keys; // T: tie, <: Backspace, 3: triplet
        const char* first;
        // The default is for cases in which nothing is left in bar 2: it has to be a bar rest
        // again, not a row of single rests.
        const char* second = "0 BarRest";
    };
    // What counts is how a note was typed, not how it looks. In 5CDE6F< one letter made both
    // pieces and both go, while in 5CDEFTF< the second F was a letter of its own and goes alone,
    // together with the tie. After a Backspace the next letter fills the gap with the value still
    // chosen, so G in 5CDE6F<G is again a half over the barline. Three triplet quarters share 512
    // units, hence 256, 426 and 597.
    const Case cases[] = {
        {"5CDE6F<", "0 q C5  256 q D5  512 q E5  768 q r"},
        {"5CDE6F<G", "0 q C5  256 q D5  512 q E5  768 q G5~", "0 q G5  256 q r  512 h r"},
        {"5CDE6F5G<<", "0 q C5  256 q D5  512 q E5  768 q r"},
        {"5CTC<", "0 q C5  256 q r  512 h r"},
        {"5CDEFTF<", "0 q C5  256 q D5  512 q E5  768 q F5"},
        {"5CDEFTFG<<", "0 q C5  256 q D5  512 q E5  768 q F5"},
        {"5CTD<C", "0 q C5~  256 q C5  512 h r"},
        // Rests: one is typed, then notes come again.
        {"5CDEFG<0AB", "0 q C5  256 q D5  512 q E5  768 q F5",
         "0 q r  256 q A5  512 q B5  768 q r"},
        {"5C0D<0AB", "0 q C5  256 q r  512 q r  768 q A4", "0 q B4  256 q r  512 h r"},
        {"5C0<0D", "0 q C5  256 q r  512 q D5  768 q r"},
        // A triplet that begins with a rest.
        {"5C03A<B", "0 q C5  256 Tuplet  256 q r  426 q B4  597 q r  768 q r"},
        {"5C03A<<", "0 q C5  256 q r  512 h r"},
        {"5C03A<<D", "0 q C5  256 q D5  512 h r"},
    };
    for (const Case& each : cases) {
        Begin();
        // Virtual key codes of capital letters and digits equal their characters, so other
        // characters can be passed on unchanged.
        for (const char* key = each.keys; *key; ++key)
            Key(*key == '<'   ? VK_BACK
                : *key == '3' ? '3' | KeyCode::kCtrl
                              : static_cast<uint32_t>(*key));
        EXPECT_EQ(each.first, Bar(1)) << each.keys;
        EXPECT_EQ(each.second, Bar(2)) << each.keys;
    }
}

// Delete takes the selected piece alone.
TEST_F(HeldNotesTest, BackspaceTakesTheWholeNoteWhenTypingHasEnded) {
    for (const uint32_t key : {uint32_t{VK_BACK}, VK_DELETE | KeyCode::kExtended}) {
        Begin();
        Type("5CDE6F");
        Key(VK_ESCAPE);
        // Escape leaves the last piece selected, the one in bar 2. Delete therefore leaves F5 in
        // bar 1, without its tie, while Backspace makes a rest of that too.
        Key(key);
        EXPECT_EQ(kThreeNotes + std::string(key == VK_BACK ? "  768 q r" : "  768 q F5"), Bar(1));
        EXPECT_EQ("0 q r  256 q r  512 h r", Bar(2));
        // A single undo must bring back both pieces and the tie.
        Key('Z' | KeyCode::kCtrl);
        EXPECT_EQ(kThreeNotes + std::string("  768 q F5~"), Bar(1));
    }
}

TEST_F(HeldNotesTest, TheWholeNoteIsRepeatedAndTakenBack) {
    Begin();
    Type("5CDE6F");
    Key(VK_ESCAPE);
    // Each R adds a half, the length of the whole note, not the quarter of the selected piece. The
    // first fills 256 to 768 in bar 2, the second crosses into bar 3.
    Type("RR");
    EXPECT_EQ("0 q F5  256 h F5  768 q F5~", Bar(2));
    EXPECT_EQ("0 q F5  256 q r  512 h r", Bar(3));
    Begin();
    Type("5CDE6FRR");
    Key(VK_BACK);
    EXPECT_EQ("0 q F5  256 h F5  768 q r", Bar(2));
}

TEST_F(HeldNotesTest, BackspaceFillsTheVoiceOfTheNote) {
    Begin();
    Type("5B");
    Key('2' | KeyCode::kAlt);
    Type("FGA");
    Do(Command::Voice1);
    // Voice 1 is chosen by now, but the note typed last is the A of voice 2, so the rest at 768
    // has to appear in voice 2.
    Key(VK_BACK);
    EXPECT_EQ("0 q B4  v2 0 q r  256 q r  v2 256 q F4  512 h r  v2 512 q G4  v2 768 q r", Bar(1));
}

TEST_F(HeldNotesTest, LettersBehindABarRestAreNotes) {
    for (const bool choosesValue : {false, true}) {
        Begin();
        // Sixteen quarters fill four bars, and the N at the end turns typing off. Bar 4 is kept to
        // show that later input doesn't shift the music behind it.
        Type("5CDEFGABCDEFGABCDN");
        const std::string after = Bar(4);
        SelectByHand(1, 0);
        Key('N');
        Do(Command::BarRest);
        if (choosesValue) Key('6');
        Type("GA");
        EXPECT_EQ("0 BarRest", Bar(1)) << choosesValue;
        EXPECT_EQ(0u, Bar(2).find(choosesValue ? "0 h G4  512 h A4" : "0 q G4  256 q A4"))
            << Bar(2);
        EXPECT_EQ(after, Bar(4));
    }
    // This builds on the last round, where two halves filled bar 2: the caret is at the start of
    // bar 3, and the rest is a half with the old quarters behind it.
    Key('0'); // and this is a rest of their value
    EXPECT_EQ(0u, Bar(3).find("0 h r  512 q ")) << Bar(3);
}

// Places on a drum stave have no octaves; the user chooses one, as above the stave for the hi-hat.
TEST_F(HeldNotesTest, TheSameDrumAgainKeepsItsPlace) {
    // This is set before Begin and not as an undoable step, so Begin leaves it in place.
    music.GetStaveAt(0).SetInitialStaveType(
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.percussion.5.drumset")));
    Begin();
    Type("5G");
    const std::string below = Bar(1);
    Key(kUp | KeyCode::kCtrl);
    // The first G follows a G that was moved up and stays at G5. After the F the letter starts
    // afresh at G4. The last two letters already belong to bar 2.
    Type("GFGCG");
    EXPECT_EQ("0 q G5  256 q G5  512 q F4  768 q G4", Bar(1)) << below;
}

} // namespace
