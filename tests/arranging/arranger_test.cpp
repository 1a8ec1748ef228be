/*
 * Arranges short pieces for other instruments and compares the bars that come out with expected
 * text. A test usually writes notes into a source score, copies them to the clipboard, makes a
 * target score and a style whose sections name the players, and then runs the arranger. The
 * arranger is given only the target and the style; the music reaches it through the clipboard.
 * That is shared state, so copying has to come before arranging, and one copy can serve several
 * arrangements. The last test needs no music: it reads a style from a tree and writes it back.
 */
#include "arranging/arranger.h"

#include "arranging/arrange_style.h"
#include "core/settings/configuration_file.h"
#include "core/tree/tree_node.h"
#include "document/file_clipboard.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "score/bars/bar_editor.h"
#include "score/edits/note_entry.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/lines/slur.h"
#include "score/lyrics/lyric_item.h"
#include "score/notes/beam_groups.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/tuplet.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/program_folder.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// Pitches are diatonic steps, seven to an octave: 35 is C4, 35 + 7 = 42 is C5, 35 + 4 = 39 is G4
// and 35 - 7 = 28 is C3. Positions and lengths count 1024 to a whole note, so 512 is a half note
// and 256 a quarter.
constexpr int kMiddleC = 35;

class ArrangerTest : public testing::Test {
protected:
    // The list of instruments is global, so it is loaded only while it is empty. The tests look
    // their players up in it by name.
    static void SetUpTestSuite() {
        const std::string path = ProgramFile("../../../resources/trees/142-instruments.tree");
        if (GetDefaultInstruments().Count() == 0)
            LoadDefaultInstruments(ReadConfigurationFile(String::FromUtf8(path.c_str())).get());
    }

    // The names have to be in the default list, because what the search returns is dereferenced at
    // once. Their order is the order of the players in the section.
    static ArrangeSection Section(const std::vector<String>& instruments, int maxVoices = 2) {
        ArrangeSection section;
        section.maxVoices = maxVoices;
        for (const String& name : instruments)
            section.instruments.emplace_back(*GetDefaultInstruments().FindByName(name));
        return section;
    }

    // The position of the chord counts from its own barline, but the entry wants one in the whole
    // music, so the start of the bar is added. Staves count from 0, bars from 1.
    static void Put(Score& score, int stave, int bar, const std::shared_ptr<NoteRest>& chord) {
        Music& music = score.GetMusic();
        NoteEntry(music, music.GetStaveAt(stave), EditContext())
            .InsertNoteRest(*chord, music.GetBarStartPosition(bar) + chord->Position());
    }

    // Copies from the start of bar 1 to the end of the last bar. A failed assertion leaves only
    // this helper: nothing is stored then, and the test goes on with what the clipboard held
    // before.
    static void Copy(Score& score, int firstStave, int lastStave, int lastBar) {
        const EditContext edit;
        Music& music = score.GetMusic();
        music.GetSelectionList().SelectRange(
            {firstStave, 1, kBarStart, lastStave, lastBar, kBarEnd}, edit);
        CopiedMusic copied;
        ASSERT_TRUE(CopySelection(music, PartSelection(), copied));
        FileClipboard::Get().Store(copied, score);
    }

    // Runs the three stages in order, each only if the one before it was fine, so the result names
    // the first stage that failed.
    static ArrangeResult Arrange(Score& score, const ArrangeStyle& style, int bar = 1) {
        Music& music = score.GetMusic();
        // One edit spans loading and assigning, so a single undo takes back the whole arrangement.
        const ScopedEdit edit(music, u"Arrange");
        // The target covers all staves but only one bar. It says where the music begins, not how
        // long it is: a copy of three bars still fills three.
        const SelectionRange target(0, bar, kBarStart, music.GetNumStaves() - 1, bar, kBarEnd);
        Arranger arranger(score, style);
        ArrangeResult result = arranger.Load(edit);
        if (result == ArrangeResult::Fine) result = arranger.Analyse();
        return result == ArrangeResult::Fine ? arranger.Assign(target, edit) : result;
    }

    // Each player has one line.
    static std::unique_ptr<Score> ArrangeForOneSection(const std::vector<String>& players,
                                                       int bars) {
        auto score = MakeManuscriptPaper(players, bars);
        ArrangeStyle style;
        style.sections = {Section(players, 1)};
        // This cannot be an ASSERT, which needs a function that returns nothing. After a failure
        // the score is returned all the same, and the caller's comparisons run too.
        EXPECT_EQ(Arrange(*score, style), ArrangeResult::Fine);
        return score;
    }

    // In the text each note has its position, a letter for its length (w, h, q, e) and its pitch.
    // An r is a rest, ~ a tie, and v2 to v4 name the voice; the first voice has no mark.
    static std::string TextOf(const Score& score, int stave, int bar = 1) {
        return BarText(*score.GetMusic().GetStaveAt(stave).GetBarAt(bar));
    }
};

} // namespace

// Four lines for four players: C5 to B4, a repeated G4, E4 to D4, and the C3 that the left hand
// holds below both chords.
TEST_F(ArrangerTest, SharesChordsOutFromTheTop) {
    const auto piano = MakeManuscriptPaper({u"Piano"}, 1);
    const int e = kMiddleC + 2;
    Put(*piano, 0, 1, MakeChord(0, {kMiddleC + 7, kMiddleC + 4, e}, 512));
    Put(*piano, 0, 1, MakeChord(512, {kMiddleC + 6, kMiddleC + 4, kMiddleC + 1}, 512));
    Put(*piano, 1, 1, MakeChord(0, {kMiddleC - 7}, 1024));
    Copy(*piano, 0, 1, 1);

    const auto quartet =
        MakeManuscriptPaper({u"Violin I", u"Violin II", u"Viola", u"Violoncello"}, 1);
    ArrangeStyle style;
    style.sections = {Section({u"Violin I", u"Violin II", u"Viola", u"Violoncello"})};
    const auto earlier = MakeChord(0, {kMiddleC}, 1024); // in a voice that no line goes to
    earlier->StoreVoices(2);
    Put(*quartet, 0, 1, earlier);
    // Taken after the C4 has gone in, so undoing has to bring back this state and not an empty
    // bar.
    const std::string before = DumpScore(quartet->GetMusic());
    ASSERT_EQ(Arrange(*quartet, style), ArrangeResult::Fine);
    // The new line replaces only the first voice. The old C4 stands between its two notes because
    // the text goes by position, and both the C5 and the C4 begin at 0.
    EXPECT_EQ(TextOf(*quartet, 0), "0 h C5  v2 0 w C4  512 h B4");
    EXPECT_EQ(TextOf(*quartet, 1), "0 h G4  512 h G4");
    EXPECT_EQ(TextOf(*quartet, 2), "0 h E4  512 h D4");
    EXPECT_EQ(TextOf(*quartet, 3), "0 w C3");
    quartet->GetMusic().GetHistory().Undo();
    EXPECT_EQ(DumpScore(quartet->GetMusic()), before);
}

// Stems of the second voice and the fourth go down. The lowest flute joins in for a while only.
TEST_F(ArrangerTest, TheLowestOfSeveralLinesOnAStaveIsTheSecondVoice) {
    const auto flutes = MakeManuscriptPaper({u"Flute", u"Flute", u"Flute", u"Flute"}, 3);
    // Each player is two steps below the one before: C5, A4, F4 and, in bar 3 alone, D4.
    for (const int bar : {1, 2, 3})
        for (int player = 0; player < (bar < 3 ? 3 : 4); ++player)
            Put(*flutes, player, bar, MakeChord(0, {kMiddleC + 7 - 2 * player}, 1024));
    Copy(*flutes, 0, 3, 3);

    const auto score = MakeManuscriptPaper({u"Flute"}, 3);
    ArrangeStyle style;
    style.sections = {Section({u"Flute"}, 4)};
    ASSERT_EQ(Arrange(*score, style), ArrangeResult::Fine);
    // F4 is the lowest line that plays throughout, so it has the second voice and A4 the third. D4
    // is lower still but comes only in bar 3, so it gets the fourth and moves nobody.
    EXPECT_EQ(TextOf(*score, 0, 1), "0 w C5  v2 0 w F4  v3 0 w A4");
    EXPECT_EQ(TextOf(*score, 0, 3), "0 w C5  v2 0 w F4  v3 0 w A4  v4 0 w D4");
}

// The hands share the second chord in another way than the first one. The piano is not the
// first instrument.
TEST_F(ArrangerTest, EachPlayerHasANoteOfChordsThatTheHandsShareDifferently) {
    const auto sketch = MakeManuscriptPaper({u"Flute", u"Piano"}, 1);
    const int c = kMiddleC;
    // Both chords have five notes, split three and two at first, then four and one. Going by hands
    // would give the lower players the wrong number of notes.
    Put(*sketch, 1, 1, MakeChord(0, {c + 7, c + 4, c + 2}, 512));
    Put(*sketch, 2, 1, MakeChord(0, {c - 3, c - 7}, 512));
    Put(*sketch, 1, 1, MakeChord(512, {c + 7, c + 5, c + 3, c}, 512));
    Put(*sketch, 2, 1, MakeChord(512, {c - 4}, 512));
    // Staves 1 and 2 are the piano; the flute's stave 0 stays out of the copy.
    Copy(*sketch, 1, 2, 1);

    const auto strings = ArrangeForOneSection(
        {u"Violin I", u"Violin II", u"Viola", u"Violoncello", u"Double Bass"}, 1);
    EXPECT_EQ(TextOf(*strings, 0), "0 h C5  512 h C5");
    EXPECT_EQ(TextOf(*strings, 1), "0 h G4  512 h A4");
    EXPECT_EQ(TextOf(*strings, 2), "0 h E4  512 h F4");
    // The fourth note from the top is G3 in the left hand, then C4 in the right. The cello follows
    // the place in the chord and not the hand.
    EXPECT_EQ(TextOf(*strings, 3), "0 h G3  512 h C4");
    EXPECT_EQ(TextOf(*strings, 4), "0 h C3  512 h F3");
}

// The players of a band share few lines, and the outer ones come nearer by an octave.
TEST_F(ArrangerTest, APianoPlaysDoubledLinesOnce) {
    const auto band = MakeManuscriptPaper({u"Flute", u"Oboe", u"Violin I", u"Bassoon", u"Tuba"}, 1);
    // The steps are 56, 49 twice and 21 twice: C7, C6 and C2.
    Put(*band, 0, 1, MakeChord(0, {kMiddleC + 21}, 1024));
    for (const int stave : {1, 2})
        Put(*band, stave, 1, MakeChord(0, {kMiddleC + 14}, 1024));
    for (const int stave : {3, 4})
        Put(*band, stave, 1, MakeChord(0, {kMiddleC - 14}, 1024));
    Copy(*band, 0, 4, 1);

    const auto piano = MakeManuscriptPaper({u"Piano"}, 1);
    ArrangeStyle style;
    style.sections = {Section({u"Piano"}, 4)};
    ASSERT_EQ(Arrange(*piano, style), ArrangeResult::Fine);
    // The C7 comes down onto the C6 that two others play already, and the C2 goes up to C3. Five
    // lines end as one note for each hand.
    EXPECT_EQ(TextOf(*piano, 0), "0 w C6");
    EXPECT_EQ(TextOf(*piano, 1), "0 w C3");
}

TEST_F(ArrangerTest, ABassPlaysAnOctaveBelowTheCelloThatItDoubles) {
    const auto piano = MakeManuscriptPaper({u"Piano"}, 1);
    Put(*piano, 0, 1, MakeChord(0, {kMiddleC + 7}, 1024));
    Put(*piano, 1, 1, MakeChord(0, {kMiddleC - 7}, 1024));
    Copy(*piano, 0, 1, 1);

    const auto strings =
        MakeManuscriptPaper({u"Violin I", u"Viola", u"Violoncello", u"Double Bass"}, 1);
    ArrangeStyle style;
    style.sections = {Section({u"Violin I", u"Viola", u"Violoncello", u"Double Bass"})};
    ASSERT_EQ(Arrange(*strings, style), ArrangeResult::Fine);
    // There are two lines for four players. The cello has the C3 as written, step 28, and the bass
    // 28 - 7 = 21, which is C2.
    EXPECT_EQ(TextOf(*strings, 2), "0 w C3");
    EXPECT_EQ(TextOf(*strings, 3), "0 w C2");
}

// The left hand of a piano reads the dynamics between the staves.
TEST_F(ArrangerTest, DynamicsAreForBothHands) {
    const auto piano = MakeManuscriptPaper({u"Piano"}, 1);
    Put(*piano, 0, 1, MakeChord(0, {kMiddleC + 7}, 1024));
    Put(*piano, 1, 1, MakeChord(0, {kMiddleC - 7}, 1024));
    Music& music = piano->GetMusic();
    TextStyle* const style = music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffExpression);
    music.GetStaveAt(0).GetBarAt(1)->AddItem(std::make_shared<Text>(0, StyledString(u"mf", style)));
    // Taken from the source before arranging: the violin has to end up with the same note and the
    // same sign.
    const std::string upper = TextOf(*piano, 0);
    Copy(*piano, 0, 1, 1);

    const auto duo = MakeManuscriptPaper({u"Violin I", u"Violoncello"}, 1);
    ArrangeStyle duet;
    duet.sections = {Section({u"Violin I", u"Violoncello"})};
    ASSERT_EQ(Arrange(*duo, duet), ArrangeResult::Fine);
    EXPECT_EQ(TextOf(*duo, 0), upper);
    // The bar text calls such an item just "Text", so this finds that the cello has a sign but not
    // which words it has.
    EXPECT_NE(TextOf(*duo, 1).find("Text"), std::string::npos) << TextOf(*duo, 1);
}

TEST_F(ArrangerTest, TheTempoComesAlongOnceButTheTitleStays) {
    const auto piano = MakeManuscriptPaper({u"Piano"}, 1);
    Put(*piano, 0, 1, MakeChord(0, {kMiddleC + 7}, 1024));
    Music& music = piano->GetMusic();
    const auto add = [&](const WChar* words, const StyleId& style) {
        music.GetSystemStave().GetBarAt(1)->AddItem(std::make_shared<SystemTextItem>(
            0, StyledString(words, music.GetHouseStyle().TextStyles().Find(style))));
    };
    add(u"Andante", StyleIds::TextSystemTempo);
    add(u"Sketch", StyleIds::TextSystemPageAlignedTitle);
    // Tempo and title are on the system stave and not on a stave of the piano, so the range has to
    // begin there.
    Copy(*piano, Music::kSystemStaveNumber, 1, 1);

    const auto duo = MakeManuscriptPaper({u"Violin I", u"Violoncello"}, 1);
    ArrangeStyle duet;
    duet.sections = {Section({u"Violin I", u"Violoncello"})};
    const auto texts = [&] {
        std::vector<String> found;
        for (const Item* const item : duo->GetMusic().GetSystemStave().GetBarAt(1)->Items())
            if (const auto* const text = dynamic_cast<const SystemTextItem*>(item))
                found.push_back(text->GetStyledString().GetText());
        return found;
    };
    // Read before the first arrangement, so it holds what the new score has of its own. The tempo
    // is expected behind these, and the title not at all.
    std::vector<String> expected = texts(); // what tells the parts their names
    expected.emplace_back(u"Andante");
    // The second round arranges the same clipboard over the first result. The tempo must replace
    // the earlier one: still a single "Andante".
    for (int time = 0; time < 2; ++time) {
        ASSERT_EQ(Arrange(*duo, duet), ArrangeResult::Fine);
        EXPECT_EQ(texts(), expected);
    }
}

TEST_F(ArrangerTest, ACelloPlaysAHighLineAnOctaveLower) {
    const auto piano = MakeManuscriptPaper({u"Piano"}, 1);
    Put(*piano, 0, 1, MakeChord(0, {kMiddleC + 7, kMiddleC + 4}, 1024));
    Copy(*piano, 0, 0, 1);

    const auto duo = MakeManuscriptPaper({u"Violin I", u"Violoncello"}, 1);
    ArrangeStyle duet;
    duet.sections = {Section({u"Violin I", u"Violoncello"})};
    ASSERT_EQ(Arrange(*duo, duet), ArrangeResult::Fine);
    EXPECT_EQ(TextOf(*duo, 0), "0 w C5");
    // The second line is G4, step 39, and the cello gets 39 - 7 = 32, which is G3. The violin's C5
    // stays where it is.
    EXPECT_EQ(TextOf(*duo, 1), "0 w G3");
}

TEST_F(ArrangerTest, ADuoPlaysTheOuterVoices) {
    const auto piano = MakeManuscriptPaper({u"Piano"}, 1);
    Put(*piano, 0, 1, MakeChord(0, {kMiddleC + 7, kMiddleC + 4}, 1024));
    // With the right hand this makes C5, G4, E3 and C3. Two players with one voice each can take
    // two of them, so the inner G4 and E3 drop out.
    Put(*piano, 1, 1, MakeChord(0, {kMiddleC - 5, kMiddleC - 7}, 1024));
    Copy(*piano, 0, 1, 1);

    const auto duo = MakeManuscriptPaper({u"Violin I", u"Violoncello"}, 1);
    ArrangeStyle duet;
    duet.sections = {Section({u"Violin I", u"Violoncello"}, 1)};
    ASSERT_EQ(Arrange(*duo, duet), ArrangeResult::Fine);
    EXPECT_EQ(TextOf(*duo, 0), "0 w C5");
    EXPECT_EQ(TextOf(*duo, 1), "0 w C3");
}

// Three players for four lines: the viola's line has one of its own, but the second violin's is
// left when the first one plays. Bar 1: nobody is free. Bar 2: the cello is. Bar 3: two lines
// double each other.
TEST_F(ArrangerTest, WhoRestsOrDoublesTakesWhatIsLeft) {
    const auto quartet =
        MakeManuscriptPaper({u"Violin I", u"Violin II", u"Viola", u"Violoncello"}, 3);
    const int c = kMiddleC;
    // Rows are staves and columns are bars; 0 means that no note is entered. In letters: C5 C5 C5,
    // G4 G4 A4, E4 E4 C5, and C3, nothing, F3.
    const int lines[][3] = {
        {c + 7, c + 7, c + 7}, {c + 4, c + 4, c + 5}, {c + 2, c + 2, c + 7}, {c - 7, 0, c - 4}};
    for (int stave = 0; stave < 4; ++stave)
        for (int bar = 1; bar <= 3; ++bar)
            if (const int step = lines[stave][bar - 1])
                Put(*quartet, stave, bar, MakeChord(0, {step}, 1024));
    Copy(*quartet, 0, 3, 3);

    const auto trio = ArrangeForOneSection({u"Violin I", u"Violin II", u"Violoncello"}, 3);
    // Rows are players, columns bars. In bar 1 the G4 is lost, as all three are busy. In bar 2 the
    // cello has no note of its own and takes that G4. In bar 3 the viola's line has the same C5 as
    // the first violin, so the second violin plays A4 instead of doubling it.
    const char* const expected[][3] = {{"0 w C5", "0 w C5", "0 w C5"},
                                       {"0 w E4", "0 w E4", "0 w A4"},
                                       {"0 w C3", "0 w G4", "0 w F3"}};
    for (int stave = 0; stave < 3; ++stave)
        for (int bar = 1; bar <= 3; ++bar)
            EXPECT_EQ(TextOf(*trio, stave, bar), expected[stave][bar - 1]);
}

// The second line of the piano is left. Its third one has the singer's first note, too.
TEST_F(ArrangerTest, ATuneStaysAsItIsWhereAPianoDoublesIt) {
    const auto song = MakeManuscriptPaper({u"Flute", u"Piano"}, 2);
    const int c = kMiddleC;
    Put(*song, 0, 1, MakeChord(0, {c + 8}, 1024));
    Put(*song, 0, 2, MakeChord(0, {c + 7}, 1024));
    // In bar 1 the right hand has A5, F5 and D5, and the D5 is the flute's note as well. In bar 2
    // its lowest note is A4, while the flute has C5, so the two lines are not the same throughout.
    Put(*song, 1, 1, MakeChord(0, {c + 12, c + 10, c + 8}, 1024));
    Put(*song, 1, 2, MakeChord(0, {c + 12, c + 10, c + 5}, 1024));
    for (const int bar : {1, 2})
        Put(*song, 2, bar, MakeChord(0, {c - 6}, 1024));
    Copy(*song, 0, 2, 2);

    const auto strings =
        ArrangeForOneSection({u"Violin I", u"Violin II", u"Violin II", u"Violoncello"}, 2);
    // These look at bar 1. The tune keeps its D5 on the second stave, and the third player has the
    // F5, which would be missing if he doubled the D5 from the piano's third line.
    EXPECT_EQ(TextOf(*strings, 0), "0 w A5");
    EXPECT_EQ(TextOf(*strings, 1), "0 w D5");
    EXPECT_EQ(TextOf(*strings, 2), "0 w F5");
}

// As imported files have them: both voices of a stave have words of their own.
TEST_F(ArrangerTest, SingersGetTheWordsOfTheirVoice) {
    const auto duet = MakeManuscriptPaper({u"Soprano"}, 1);
    TextStyle* const verse = duet->GetMusic().GetHouseStyle().TextStyles().Find(
        StyleIds::TextStaffSpaceHypenLyricsVerse1);
    for (const uint8_t voice : {1, 2}) {
        const auto chord = MakeChord(0, {voice == 1 ? kMiddleC + 9 : kMiddleC + 4}, 1024);
        chord->StoreVoices(voice);
        Put(*duet, 0, 1, chord);
        const auto words =
            std::make_shared<LyricItem>(0, StyledString(voice == 1 ? u"la" : u"oh", verse));
        // The words get the voice of their note: "la" goes with the E5 of the first voice and "oh"
        // with the G4 of the second.
        words->StoreVoices(voice);
        duet->GetMusic().GetStaveAt(0).GetBarAt(1)->AddItem(words);
    }
    Copy(*duet, 0, 0, 1);
    const auto singers = ArrangeForOneSection({u"Soprano", u"Alto"}, 1);
    const auto wordsOf = [&](int stave) {
        const Bar& bar = *singers->GetMusic().GetStaveAt(stave).GetBarAt(1);
        const auto* const words = As<LyricItem>(bar.FindItem(TypeCode::LyricItem, 0, 0));
        // A singer without words gives an empty string, which matches neither expectation.
        return words ? words->GetStyledString().GetText() : String();
    };
    EXPECT_EQ(wordsOf(0), u"la"_s);
    EXPECT_EQ(wordsOf(1), u"oh"_s);
}

// The fifth of the left hand is left, and two players have the root.
TEST_F(ArrangerTest, TheLowestPlayerKeepsTheBassWhenNotesAreLeft) {
    const auto piano = MakeManuscriptPaper({u"Piano"}, 1);
    Put(*piano, 0, 1, MakeChord(0, {kMiddleC + 5, kMiddleC - 2}, 1024));
    // The left hand has steps 26, 23 and 19: A2, E2 and A1. With A4 and A3 above them that makes
    // five notes for three players. The cello has to keep the lowest, and 19 + 7 = 26 is the A2
    // expected below.
    Put(*piano, 1, 1, MakeChord(0, {kMiddleC - 9, kMiddleC - 12, kMiddleC - 16}, 1024));
    Copy(*piano, 0, 1, 1);

    const auto trio = ArrangeForOneSection({u"Violin I", u"Viola", u"Violoncello"}, 1);
    EXPECT_EQ(TextOf(*trio, 2), "0 w A2"); // an octave up: it has no lower one
}

// The lines are as different from each other, so that any could go with any.
TEST_F(ArrangerTest, NoSectionLeavesLinesOutWhileAnotherDoublesItsOwn) {
    const auto piano = MakeManuscriptPaper({u"Piano"}, 1);
    Put(*piano, 0, 1, MakeChord(0, {kMiddleC + 9, kMiddleC + 7, kMiddleC + 4}, 1024));
    Put(*piano, 1, 1, MakeChord(0, {kMiddleC - 7}, 1024));
    Copy(*piano, 0, 1, 1);

    const auto band = MakeManuscriptPaper({u"Flute", u"Oboe", u"Viola", u"Violoncello"}, 1);
    ArrangeStyle style;
    // Two sections of two players with one voice each share four lines, E5, C5, G4 and C3. That
    // works out only at two lines for each section: with three in one, a line would be lost there
    // and another doubled elsewhere.
    style.sections = {Section({u"Flute", u"Oboe"}, 1), Section({u"Viola", u"Violoncello"}, 1)};
    ASSERT_EQ(Arrange(*band, style), ArrangeResult::Fine);
    EXPECT_EQ(TextOf(*band, 0), "0 w E5");
    EXPECT_EQ(TextOf(*band, 1), "0 w C5");
    EXPECT_EQ(TextOf(*band, 2), "0 w G4");
    EXPECT_EQ(TextOf(*band, 3), "0 w C3");
}

// Lines beyond the voices of a stave go where the voice rests; doublings play in their own octave.
TEST_F(ArrangerTest, MergesIntoGapsAndDoubles) {
    const auto duet = MakeManuscriptPaper({u"Flute", u"Flute"}, 3);
    // One flute plays in bars 1 and 3, the other in bar 2. They never sound together, so the
    // single voice of the target can hold both.
    for (const int bar : {1, 3})
        Put(*duet, 0, bar, MakeChord(0, {kMiddleC + 9}, 1024));
    Put(*duet, 1, 2, MakeChord(0, {kMiddleC + 8}, 1024));
    Copy(*duet, 0, 1, 3);

    const auto target = MakeManuscriptPaper({u"Flute", u"Violoncello", u"Double Bass"}, 2);
    ArrangeStyle style;
    style.sections = {Section({u"Flute"}, 1)};
    ArrangeInstrument cello(*GetDefaultInstruments().FindByName(u"Violoncello"));
    // Fourteen steps down are two octaves: the D5 of bar 2, step 43, becomes 29, which is D3.
    cello.diatTransposition = -14;
    cello.chromTransposition = -48;
    // A child doubles its parent's line. The cello is not a player of the section itself, so it
    // takes no line away from the flute.
    style.sections[0].instruments[0].children = {cello};
    ASSERT_EQ(Arrange(*target, style), ArrangeResult::Fine);
    // The target began with two bars, and the arrangement adds the third that the copy needs.
    EXPECT_EQ(target->GetMusic().GetNumBars(), 3);
    EXPECT_EQ(TextOf(*target, 0, 1), "0 w E5");
    EXPECT_EQ(TextOf(*target, 0, 2), "0 w D5");
    EXPECT_EQ(TextOf(*target, 0, 3), "0 w E5");
    EXPECT_EQ(TextOf(*target, 1, 2), "0 w D3");
    EXPECT_EQ(TextOf(*target, 2, 2), TextOf(*target, 2, 1)); // nobody asked the basses
}

// What the second flute holds would cover the first one's note, and a tie would lead nowhere.
TEST_F(ArrangerTest, AMergedNoteNeedsRoomForAllOfIt) {
    const auto duet = MakeManuscriptPaper({u"Flute", u"Flute"}, 2);
    const EditContext edit;
    Put(*duet, 0, 2, MakeChord(512, {kMiddleC + 9}));
    for (const int bar : {1, 2}) {
        const auto held = MakeChord(0, {kMiddleC + 7}, 1024);
        // Only the first of the two whole notes is tied onwards, to the one in bar 2.
        held->SetTie(0, bar == 1, false, BarEditContext(edit, 0));
        Put(*duet, 1, bar, held);
        duet->GetMusic().GetStaveAt(1).GetBarAt(bar)->AddItem(std::make_shared<Text>(
            0, StyledString(String(bar), duet->GetMusic().GetHouseStyle().TextStyles().Find(
                                             StyleIds::TextStaffTechnique))));
    }
    // Makes sure that the source has the tie, as the missing ~ in the result would prove nothing
    // otherwise.
    ASSERT_EQ(TextOf(*duet, 1), "0 Text  0 w C5~");
    Copy(*duet, 0, 1, 2);

    const auto target = MakeManuscriptPaper({u"Flute"}, 2);
    ArrangeStyle style;
    style.sections = {Section({u"Flute"}, 1)};
    ASSERT_EQ(Arrange(*target, style), ArrangeResult::Fine);
    // The C5 of bar 1 finds an empty bar and comes with its sign, but without the tie, because its
    // other end stays behind.
    EXPECT_EQ(TextOf(*target, 0, 1), "0 Text  0 w C5");
    // The C5 of bar 2 lasts from 0 to 1024 and would cover the E5 from 512 to 768. It is left out
    // as a whole, and the sign that belongs to it as well.
    EXPECT_EQ(TextOf(*target, 0, 2), "0 h r  512 q E5  768 q r");
}

TEST_F(ArrangerTest, GraceNotesLeaveTheirNoteRoomAndOldTiesEndWhereNewMusicBegins) {
    const auto duet = MakeManuscriptPaper({u"Flute", u"Flute"}, 1);
    const BarEditContext edit(EditContext(), 0);
    Put(*duet, 0, 1, MakeChord(0, {kMiddleC + 9}));
    Put(*duet, 1, 1, MakeChord(256, {kMiddleC + 7}));
    // The grace note has the same position as its main note, 256. Its written length of 128 takes
    // no time, so it must not count as being in the way of the C5.
    const auto grace = MakeChord(256, {kMiddleC + 8}, 128);
    grace->SetGraceNote(true, edit);
    Put(*duet, 1, 1, grace);
    Copy(*duet, 0, 1, 1);

    const auto target = MakeManuscriptPaper({u"Flute"}, 2);
    // The target has an A4 tied over both bars before anything is arranged.
    for (const int bar : {1, 2}) {
        const auto held = MakeChord(0, {kMiddleC + 5}, 1024);
        held->SetTie(0, bar == 1, false, edit);
        Put(*target, 0, bar, held);
    }
    ASSERT_EQ(TextOf(*target, 0, 1), "0 w A4~");
    ArrangeStyle style;
    style.sections = {Section({u"Flute"}, 1)};
    // The music goes into bar 2, so only the second A4 is replaced. The first one stays but has to
    // lose its tie, which would lead to an E5.
    ASSERT_EQ(Arrange(*target, style, 2), ArrangeResult::Fine);
    EXPECT_EQ(TextOf(*target, 0, 1), "0 w A4");
    EXPECT_EQ(TextOf(*target, 0, 2), "0 q E5  256 grace e D5  256 q C5  512 h r");
}

// The first flute's last quaver leaves no room for the triplet to which tie and slur lead.
TEST_F(ArrangerTest, TiesAndSlursEndWithWhatIsMerged) {
    const auto duet = MakeManuscriptPaper({u"Flute", u"Flute"}, 1);
    Put(*duet, 0, 1, MakeChord(640, {kMiddleC + 9}, 128));
    Music& music = duet->GetMusic();
    Bar& bar = *music.GetStaveAt(1).GetBarAt(1);
    Put(*duet, 1, 1, MakeChord(512, {kMiddleC + 7}, 128));
    // Three quavers in the time of two, from 512 to 768. The other flute's E5 at 640 lies within
    // that.
    BarEditor(bar, music.GetMeter(1), EditContext()).CreateTuplet(512, 1, 3, 2);
    const auto tied = MakeChord(256, {kMiddleC + 7});
    tied->SetTie(0, true, false, BarEditContext(EditContext(), 0));
    Put(*duet, 1, 1, tied);
    // The slur starts at 256 and reaches 256 further, to the first note of the triplet at 512.
    bar.AddItem(std::make_shared<Slur>(256, 1, 256));
    ASSERT_NE(TextOf(*duet, 1).find("256 q C5~"), std::string::npos) << TextOf(*duet, 1);
    Copy(*duet, 0, 1, 1);

    const auto target = MakeManuscriptPaper({u"Flute"}, 1);
    ArrangeStyle style;
    style.sections = {Section({u"Flute"}, 1)};
    ASSERT_EQ(Arrange(*target, style), ArrangeResult::Fine);
    // The triplet stays out as a whole and not only where it collides. The C5 before it fits, and
    // comes without its ~.
    EXPECT_EQ(TextOf(*target, 0), "0 q r  256 q C5  512 e r  640 e E5  768 q r");
}

// The last quaver is written longer than it lasts: up to behind the barline.
TEST_F(ArrangerTest, ATripletAtTheEndLeavesTheNextBarAlone) {
    const auto piano = MakeManuscriptPaper({u"Piano"}, 1);
    Music& music = piano->GetMusic();
    for (const int position : {0, 256, 512})
        Put(*piano, 0, 1, MakeChord(position, {kMiddleC + 9, kMiddleC + 7}));
    Put(*piano, 0, 1, MakeChord(768, {kMiddleC + 9}, 128));
    Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    BarEditor(bar, music.GetMeter(1), EditContext()).CreateTuplet(768, 1, 3, 2);
    for (int note = 1; note <= 2; ++note) {
        // The triplet divides 256 into thirds. Searching from 769 passes the note at 768 and finds
        // the place at 853; searching from 854 finds 938. This works only once the triplet exists,
        // as it makes these places.
        const int16_t next = bar.FindNoteRestItem(769 + 85 * (note - 1), 1)->Position();
        Put(*piano, 0, 1, MakeChord(next, {kMiddleC + 9 + note}, 128));
    }
    Copy(*piano, 0, 0, 1);

    const auto trio = MakeManuscriptPaper({u"Violin I", u"Violin II", u"Viola"}, 2);
    // Notes that are not to be touched. The last quaver begins at 938 and is written 128 long, up
    // to 1066, but the bar ends at 1024. Taken at its written length it would reach into the C5
    // here.
    for (int stave = 0; stave < 3; ++stave)
        Put(*trio, stave, 2, MakeChord(0, {kMiddleC + 7}));
    ArrangeStyle style;
    style.sections = {Section({u"Violin I", u"Violin II", u"Viola"})};
    ASSERT_EQ(Arrange(*trio, style), ArrangeResult::Fine);
    EXPECT_EQ(TextOf(*trio, 0), "0 q E5  256 q E5  512 q E5  768 Tuplet  768 e E5  853 e F5  "
                                "938 e G5");
    // No stave may lose its C5 in bar 2, whether or not its player has the triplet in bar 1.
    for (int stave = 0; stave < 3; ++stave)
        EXPECT_EQ(TextOf(*trio, stave, 2), "0 q C5  256 q r  512 h r");
}

// The tenor of a choir, who goes up for a bar of four, shares a stave with the bass.
TEST_F(ArrangerTest, AFewHighNotesMoveNoLineByAnOctave) {
    const auto choir = MakeManuscriptPaper({u"Soprano", u"Alto", u"Tenor", u"Bass"}, 4);
    const int lines[] = {kMiddleC + 9, kMiddleC + 4, kMiddleC - 1, kMiddleC - 6};
    for (int stave = 0; stave < 4; ++stave)
        for (int bar = 1; bar <= 4; ++bar) {
            // In bar 4 the tenor sings E5, step 44, instead of his usual B3, step 34.
            const bool isHigh = stave == 2 && bar == 4;
            Put(*choir, stave, bar, MakeChord(0, {isHigh ? kMiddleC + 9 : lines[stave]}, 1024));
        }
    Copy(*choir, 0, 3, 4);

    const auto piano = MakeManuscriptPaper({u"Piano"}, 4);
    ArrangeStyle style;
    style.sections = {Section({u"Piano"})};
    ASSERT_EQ(Arrange(*piano, style), ArrangeResult::Fine);
    // This is bar 1, where each voice has its usual note: E5, G4, B3 and D3. If the one high bar
    // moved the tenor's whole line down, the lower stave would have B2 here.
    EXPECT_EQ(TextOf(*piano, 0), "0 w E5  v2 0 w G4");
    EXPECT_EQ(TextOf(*piano, 1), "0 w B3  v2 0 w D3");
}

TEST_F(ArrangerTest, TakesTupletsAndSignsAlong) {
    const auto source = MakeManuscriptPaper({u"Flute"}, 1);
    const EditContext edit;
    Music& music = source->GetMusic();
    Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    Put(*source, 0, 1, MakeChord(0, {kMiddleC + 9}));
    BarEditor(bar, music.GetMeter(1), edit).CreateTuplet(0, 1, 3, 2);
    // Searching from 1 passes the first note and finds the second place of the triplet.
    const int16_t second = static_cast<int16_t>(bar.FindNoteRestItem(1, 1)->Position());
    Put(*source, 0, 1, MakeChord(second, {kMiddleC + 10}));
    TextStyle* const style = music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTechnique);
    for (const WChar* const words : {u"dolce", u"con sordino"})
        bar.AddItem(std::make_shared<Text>(0, StyledString(words, style)));
    // Taken before the next text goes in: the oboe should have the triplet and both signs, but not
    // what is added after this.
    const std::string written = TextOf(*source, 0);
    bar.AddItem(
        std::make_shared<Text>(0, StyledString(u"~C 64,127", style))); // stays with the flute
    Copy(*source, 0, 0, 1);

    const auto target = MakeManuscriptPaper({u"Oboe"}, 1);
    ArrangeStyle oboe;
    oboe.sections = {Section({u"Oboe"})};
    ASSERT_EQ(Arrange(*target, oboe), ArrangeResult::Fine);
    EXPECT_EQ(TextOf(*target, 0), written);
}

TEST_F(ArrangerTest, LeavesTheWordsToSingers) {
    const auto sing = [](const Score& score, const WChar* word) {
        TextStyle* const verse = score.GetMusic().GetHouseStyle().TextStyles().Find(
            StyleIds::TextStaffSpaceHypenLyricsVerse1);
        score.GetMusic().GetStaveAt(0).GetBarAt(1)->AddItem(
            std::make_shared<LyricItem>(0, StyledString(word, verse)));
    };
    const auto source = MakeManuscriptPaper({u"Soprano"}, 1);
    Put(*source, 0, 1, MakeChord(0, {kMiddleC + 9}));
    sing(*source, u"la");
    Copy(*source, 0, 0, 1);
    // The same copy is arranged for a singer and then for a piano.
    for (const WChar* const name : {u"Alto", u"Piano"}) {
        const auto target = MakeManuscriptPaper({name}, 1);
        sing(*target, u"ho"); // goes with the music that was there
        ArrangeStyle style;
        style.sections = {Section({name})};
        ASSERT_EQ(Arrange(*target, style), ArrangeResult::Fine);
        const Bar& bar = *target->GetMusic().GetStaveAt(0).GetBarAt(1);
        const auto* const lyric = As<LyricItem>(bar.FindItem(TypeCode::LyricItem, 0, 0));
        // The literals with _s are Strings, so the characters are compared and not the pointers.
        // The alto has the new word in place of "ho"; the piano expects neither.
        EXPECT_EQ(lyric ? lyric->GetStyledString().GetPlainText(PartSelection()) : String(),
                  name == u"Alto"_s ? u"la"_s : String());
    }
}

// Bar 1: both sing "la", and the lower one "ho" while the other holds it. Bar 2: the upper one has
// words of its own above the stave, while the lower one goes on holding.
TEST_F(ArrangerTest, EachSingerOfAStaveHasTheWordsThatHeSings) {
    const auto source = MakeManuscriptPaper({u"Soprano"}, 2);
    Music& music = source->GetMusic();
    const auto sing = [&](int bar, int16_t position, const WChar* word, const StyleId& verse) {
        // The style of the verse decides the height: words above the stave go to 112, the others
        // to -232.
        const bool isAbove = verse == StyleIds::TextStaffSpaceHypenLyricsAbove;
        const auto lyric = std::make_shared<LyricItem>(
            position, StyledString(word, music.GetHouseStyle().TextStyles().Find(verse)), 0,
            nullptr, static_cast<int16_t>(isAbove ? 112 : -232));
        music.GetStaveAt(0).GetBarAt(bar)->AddItem(lyric);
        return lyric;
    };
    const auto enter = [&](int bar, int position, int step, int length, uint8_t voice) {
        const auto chord = MakeChord(static_cast<int16_t>(position), {step}, length);
        chord->StoreVoices(voice);
        Put(*source, 0, bar, chord);
    };
    enter(1, 0, kMiddleC + 9, 1024, 1);
    enter(1, 0, kMiddleC + 4, 512, 2);
    enter(1, 512, kMiddleC + 5, 512, 2);
    enter(2, 0, kMiddleC + 9, 1024, 1);
    enter(2, 0, kMiddleC + 4, 1024, 2);
    const StyleId& common = StyleIds::TextStaffSpaceHypenLyricsVerse1;
    // The word lasts for the whole bar and counts two notes, as the lower voice has two in that
    // time.
    const auto held = sing(1, 0, u"la", common);
    held->SetDurationRaw(1024);
    held->SetNumNotes(2, BarEditContext(EditContext(), 1));
    // This belongs to another verse at the same position. Both singers begin there, so both should
    // have it.
    sing(1, 0, u"2.", StyleIds::TextStaffSpaceHypenLyricsVerse2);
    sing(1, 512, u"ho", common);
    sing(2, 0, u"my", StyleIds::TextStaffSpaceHypenLyricsAbove);
    Copy(*source, 0, 0, 2);

    const auto target = MakeManuscriptPaper({u"Soprano", u"Alto"}, 2);
    ArrangeStyle style;
    style.sections = {Section({u"Soprano", u"Alto"})};
    ASSERT_EQ(Arrange(*target, style), ArrangeResult::Fine);
    const auto wordsOf = [&](int stave) {
        String words;
        for (const int bar : {1, 2}) {
            const Bar& sung = *target->GetMusic().GetStaveAt(stave).GetBarAt(bar);
            for (const Item* const item : sung.Items())
                if (const auto* const lyric = As<LyricItem>(item))
                    words += lyric->GetStyledString().GetPlainText(PartSelection()) +
                             String(lyric->GetNumNotes()) + u" ";
        }
        return words;
    };
    // The soprano has one note in bar 1, so "la" now covers 1 and not 2. She holds that note at
    // 512, where "ho" has nothing to go with.
    EXPECT_EQ(wordsOf(0), u"2.1 la1 my1 "_s);
    // The alto sings two notes in bar 1, so "la" keeps its 2 and "ho" has the note at 512. The
    // words above the stave in bar 2 are not for the lower voice.
    EXPECT_EQ(wordsOf(1), u"2.1 la2 ho1 "_s);
}

TEST_F(ArrangerTest, SaysWhyNothingCanBeArranged) {
    const auto source = MakeManuscriptPaper({u"Flute"}, 2);
    Copy(*source, 0, 0, 2);
    ArrangeStyle style;
    style.sections = {Section({u"Flute"}), Section({u"Violin I"})};
    EXPECT_EQ(Arrange(*source, style), ArrangeResult::NothingToArrange); // rests alone

    Put(*source, 0, 1, MakeChord(0, {kMiddleC + 9}));
    Copy(*source, 0, 0, 2);
    const auto drums = MakeManuscriptPaper({u"Timpani"}, 2);
    // The drums are in neither section of the style, so there is nobody to give the line to.
    EXPECT_EQ(Arrange(*drums, style), ArrangeResult::NoInstruments);
    // One line is too few for two sections: the last one does without, unless the first takes all.
    const auto both = MakeManuscriptPaper({u"Flute", u"Violin I"}, 2);
    EXPECT_EQ(Arrange(*both, style), ArrangeResult::TooFewLines);
    for (ArrangeSection& section : style.sections)
        section.maxStreams = 2;
    // With up to two streams for each section, one line is enough: the flute has it, and the
    // violin may do without.
    EXPECT_EQ(Arrange(*both, style), ArrangeResult::Fine);
    EXPECT_NE(TextOf(*both, 0).find("E5"), std::string::npos);
    // A section that needs at least 2 streams cannot be filled from a single line.
    style.sections[0].minStreams = 2;
    EXPECT_EQ(Arrange(*both, style), ArrangeResult::TooFewLines);
}

TEST_F(ArrangerTest, StylesComeBackFromTheirFiles) {
    TreeNode node;
    TreeNode& section = *node.AddChild(u"Sections")->AddChild(u"Section");
    // The next three values are outside what a section accepts. Reading corrects them without
    // refusing the style: 0 voices become 1, 300 streams become 255, and 3 streams per instrument
    // become 0.
    section.AddChild(u"MaxVoices", 0);
    section.AddChild(u"MaxStreams", 300);
    section.AddChild(u"MinStreamsPerInst", 3);
    TreeNode& instruments = *section.AddChild(u"Instruments");
    // The same unknown name stands here as a player of its own and further down as a child of the
    // flute. The first is dropped and the second kept.
    instruments.AddChild(u"Instrument")->AddChild(u"Instrument", u"Nobody's Horn");
    TreeNode& flute = *instruments.AddChild(u"Instrument");
    flute.AddChild(u"Instrument", u"Flute");
    flute.AddChild(u"Children")->AddChild(u"Instrument")->AddChild(u"Instrument", u"Nobody's Horn");

    const ArrangeStyle style(node, u"Winds");
    ASSERT_EQ(style.sections.size(), 1U);
    const ArrangeSection& read = style.sections[0];
    EXPECT_EQ(read.maxVoices, 1);
    EXPECT_EQ(read.maxStreams, 255);
    EXPECT_EQ(read.minStreamsPerInst, 0);
    ASSERT_EQ(read.instruments.size(), 1U); // unknown ones stay only where they double another
    EXPECT_EQ(read.instruments[0].children.size(), 1U);
    // What is written holds the corrected values, so reading it again has to give an equal style.
    // The name is passed in again here.
    TreeNode written;
    style.Write(written);
    EXPECT_EQ(ArrangeStyle(written, u"Winds"), style);
}
