/*
 * Tools, clicks and keys put things into a small score of eight bars, and the tests check where
 * they land, what they change behind them and what undo brings back. Bars 1 and 2 hold the
 * quarters C5 to F5 and G5 to C6, and the rest are empty. Most tools act on the selection, so
 * SelectNotes comes before UseTool. Where a test opens a ScopedEdit for its preparations, braces
 * often close it before the view is used. ClefOctaveTest adds an instrument to the stave, and
 * NoStavesTest covers the score that has no stave to place anything on.
 */
#include "commands/command.h"
#include "core/settings/configuration_file.h"
#include "layout/page.h"
#include "noteinput/placing_fixture.h"
#include "score/edits/item_placer.h"
#include "score/edits/transposing_score.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/taken_instrument.h"
#include "score/notes/note_properties.h"
#include "score/options/music_options.h"
#include "score/signatures/clef.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "support/program_folder.h"
#include "view/commands/score_view_commands.h"
#include "view/tools/clef_tool.h"
#include "view/tools/stave_type_tool.h"
#include "view/tools/time_signature_tool.h"
#include "view/tools/tool_use.h"
#include "view/tools/transposition_tool.h"
#include "view/tools/tuplet_tool.h"

namespace {

TEST_F(PlacingTest, WithNothingSelectedNotesBeginOnThePageInSight) {
    {
        const ScopedEdit edit(music, u"Bars");
        // The bars go in behind the eight that are there, enough to need more than one page.
        music.AddBars(9, 150, kWholeNote, edit);
    }
    const int last = view->GetGeometry().GetPageCount() - 1;
    ASSERT_GT(last, 0);
    view->GoToPage(last);
    Paint();
    // With no selection to go by, typing has to start at the first bar of the page shown, not at
    // bar 1.
    Type("N");
    EXPECT_EQ(owner.GetCaret().bar, view->GetPage(last)->GetFirstBar());
}

// One who goes to the drums reads their clef, and the old one when the lines come back.
TEST_F(PlacingTest, ClefsFollowTheTypeOfTheStave) {
    const StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
    // The first pair is spelled out because the list takes its element type from it. The second
    // change is made while the first is in force.
    for (const auto& [bar, type] : {std::pair(2, u"1 line (triangle)"_s), {4, u"5 lines"_s}}) {
        SelectNotes(bar, 0, bar, 0);
        UseTool(*view, std::make_unique<StaveTypeTool>(PartSelection(), owner, view->GetScore(),
                                                       types.FindByName(type)->GetId()));
    }
    const auto clefAt = [&](int bar) {
        return music.GetStaveAt(0).GetPartStateAtBar({}, bar, 0).GetClefStyle()->GetId();
    };
    EXPECT_EQ(clefAt(1), StyleIds::ClefTreble);
    EXPECT_EQ(clefAt(2), StyleIds::ClefPercussion);
    // Bar 3 was not touched; it shows that the clef of bar 2 holds on until the next change.
    EXPECT_EQ(clefAt(3), StyleIds::ClefPercussion);
    EXPECT_EQ(clefAt(4), StyleIds::ClefTreble);
    // One undo takes the second change only, so the percussion clef of bar 2 reaches bar 4 again.
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(clefAt(4), StyleIds::ClefPercussion);
}

TEST_F(PlacingTest, AQuickDragMovesTheNoteWhenTheButtonIsReleased) {
    const std::string before = Bar(1);
    // The last argument counts half spaces above the middle line. C5 stands at 1 in the treble
    // clef, so the note is dragged four steps up.
    const POINT from = PointAt(1, 0, 1);
    const POINT to = PointAt(1, 0, 5);
    view->OnMouseDown(kLeftButton, KeyCode(), from.x, from.y);
    // There is one move and no painting before the button goes up, so the release itself has to
    // bring the note to its new place.
    view->OnMouseMove(kLeftButton, KeyCode(), to.x, to.y);
    SleepMs(160);
    view->OnMouseUp(kLeftButton, KeyCode(), to.x, to.y);
    EXPECT_NE(before, Bar(1));
}

TEST_F(PlacingTest, BarlinesStayBehindTheirMusic) {
    constexpr int room = 38;       // of a notehead
    for (const int bar : {1, 6}) { // the second one is empty
        // Bar 1 ends with a note and bar 6 has just a rest, so the limit must hold with and
        // without a note before the barline.
        SelectBarline(bar);
        for (int i = 0; i < 60; ++i)
            Do(Command::MoveLeftALot);
        const int gap = music.GetScoreBar(bar).GetSpacings(kFullScore).BarEnd().GetGapBefore();
        // Sixty large steps would carry the barline far into the bar. The lower bound shows that
        // it stops before it reaches the music, the upper one (3 * 38 = 114) that it did move
        // close.
        EXPECT_GE(gap, room) << bar;
        EXPECT_LE(gap, 3 * room) << bar;
    }
}

TEST_F(PlacingTest, SignsAtTheStartOfAnEmptyBar) {
    // Gives the barlines as text after one click. They are read before the undo, which gives the
    // next click the same score.
    const auto clickRepeat = [&](int position) {
        Key(VK_ESCAPE);
        Do(Command::StartRepeat);
        Click(PointAt(4, position, 0));
        const std::string barlines = Barlines();
        Key('Z' | KeyCode::kCtrl);
        return barlines;
    };
    // The bar is empty, so a click inside it can only mean one of its ends: 256 is nearer to the
    // start of bar 4, 768 to that of bar 5.
    EXPECT_EQ("4 start 0", clickRepeat(256));
    EXPECT_EQ("5 start 0", clickRepeat(768));

    // An empty bar can also be chosen by its rest, and the mark then goes to this bar and becomes
    // the selection itself.
    Click(PointOnRestOfBar(4));
    EXPECT_NE(std::string::npos, Selected().find("BarRest")) << Selected();
    Do(Command::RehearsalMark);
    EXPECT_NE(std::string::npos, Selected().find("RehearsalMark bar 4")) << Selected();
}

TEST_F(PlacingTest, TheViewStaysAtTheTopOfAPageThatGrows) {
    // The distance from the top of the view to the top of the page. It is compared rather than the
    // scroll position, as the page may change its place when its size changes.
    const auto distance = [&] {
        return view->GetGeometry().GetPageRect(0).top - view->GetViewTransform().visible.top;
    };
    const int before = distance();
    {
        const ScopedEdit edit(music, u"Paper");
        // The new height takes effect when the scope closes, so the distance is measured after the
        // brace.
        music.GetEngravingRules().SetStaveHeightmm(4, edit);
    }
    EXPECT_EQ(before, distance());
    // The way back changes the size of the page once more and must keep the view just as still.
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(before, distance());
}

TEST_F(PlacingTest, ANewTimeRewritesTheMusicAfterIt) {
    SelectNotes(1, kBarStart, 1, kBarEnd);
    const auto use = [&](const TimeSignatureTool::Time& time) {
        UseTool(*view, std::make_unique<TimeSignatureTool>(PartSelection(), owner, time));
    };
    // Eight quarters are dealt out in bars of 768 units: three, three and two with a rest. The
    // music thus reaches into bar 3, and bar 4 is empty.
    use({.groups = BeamGroups(3, 4), .text = TimeSignature::MakeStackedText(u"3", u"4")});
    EXPECT_EQ("0 q C5  256 q D5  512 q E5", Bar(1));
    EXPECT_EQ("0 q F5  256 q G5  512 q A5", Bar(2));
    EXPECT_EQ("0 q B5  256 q C6  512 q r", Bar(3));
    EXPECT_EQ("0 BarRest", Bar(4));
    SavePicture("three");
    Key('Z' | KeyCode::kCtrl);
    // Undo has to restore the barring and the number of bars as well, not just the sign.
    EXPECT_EQ("0 q G5  256 q A5  512 q B5  768 q C6", Bar(2));
    EXPECT_EQ(8, music.GetNumBars());
    Key('Y' | KeyCode::kCtrl);
    EXPECT_EQ("0 q B5  256 q C6  512 q r", Bar(3));
    // Another time takes the place of the selected one.
    {
        const ScopedEdit edit(music, u"Select");
        SystemStave& system = music.GetSystemStave();
        auto& first = *system.GetBarAt(1);
        // The sign belongs to the system stave, not to a stave of notes, and is searched for in
        // the whole of bar 1.
        music.GetSelectionList().SelectItem(
            system, first, *first.FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd), 0, edit);
    }
    // With the old sign selected the new one replaces it, and bars of 512 units take two quarters
    // each.
    use({.groups = BeamGroups(2, 4), .text = u"2"});
    EXPECT_EQ("0 q C5  256 q D5", Bar(1));
    // Up to three steps are to be taken back: the 3/4, the scope around the selection and the 2/4.
    for (int i = 0; i < 3; ++i)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(8, music.GetNumBars());

    // A pick-up bar comes before the music, which keeps its length.
    SelectNotes(1, kBarStart, 1, kBarEnd);
    // The pick-up of 256 units becomes a bar of its own in front, so the old bar 1 is now the
    // second bar. It is still numbered 1, as the pick-up isn't counted.
    use({.groups = BeamGroups(4, 4), .text = u"4", .pickUpLength = kQuarterNote});
    EXPECT_EQ(kQuarterNote, music.GetBarLength(1));
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(2));
    EXPECT_EQ(1, music.GetSystemStave().GetBarNumber(2));
}

TEST_F(PlacingTest, ABarOfAnotherLengthPutBetweenOthersLeavesThemTheirTime) {
    {
        const ScopedEdit edit(music, u"Bar");
        // The new bar becomes bar 2, and the old bar 2 with G5 to C6 moves to 3.
        music.AddBars(2, 1, kWholeNote, edit);
    }
    SelectNotes(2, kBarStart, 2, kBarEnd);
    // The answer must be given in advance, as the tool asks while it is being used.
    owner.SayNo(); // the notes behind it stay as they are
    UseTool(*view, std::make_unique<TimeSignatureTool>(
                       PartSelection(), owner,
                       TimeSignatureTool::Time{.groups = BeamGroups(2, 4), .text = u"2"}));
    EXPECT_EQ(512, music.GetBarLength(2));
    EXPECT_EQ("0 q G5  256 q A5  512 q B5  768 q C6", Bar(3));
    // The short bar is an exception: the meter in force behind it is still that of the whole note,
    // so bars that follow aren't read as 2/4.
    EXPECT_EQ(kWholeNote, music.GetMeter(3).BarLength());
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(kWholeNote, music.GetBarLength(2));
}

// It stands before the fret, whatever its string.
TEST_F(PlacingTest, AGraceNoteKeepsTheFretBehindIt) {
    {
        const ScopedEdit edit(music, u"Tablature");
        music.GetStaveAt(0).ChangeInitialStaveType(
            music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")), edit);
    }
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
    Key('N');
    // The switch turns grace notes on for the tool in use, so it has to follow the N that starts
    // the tool.
    owner.GetTool()->ApplySpec(ItemCreateSpec::FromSwitches(UserProperty::GraceSettings, 1));
    constexpr int topString = 7; // half spaces above the middle
    Click(PointAt(1, 256, topString));
    SavePicture("grace-fret");
    // The grace note is E4, the open top string, and D5 at the same position is still there
    // although it is on that string too.
    EXPECT_EQ("0 q C5  256 q D5  256 grace e E4  512 q E5  768 q F5", Bar(1));
    // A fret takes the place of the one on its string, not of the grace note.
    owner.GetTool()->ApplySpec(ItemCreateSpec::FromSwitches(UserProperty::GraceSettings, 0));
    // The same click without the switch gives an ordinary fret, and now D5 gives way while the
    // grace E4 stays.
    Click(PointAt(1, 256, topString));
    EXPECT_EQ("0 q C5  256 grace e E4  256 q E4  512 q E5  768 q F5", Bar(1));
}

// From the first bar on it is the stave's own, and has its name.
TEST_F(PlacingTest, AStaveIsWrittenForAnotherClarinet) {
    const EditContext building;
    Stave& stave = music.GetStaveAt(0);
    Instrument clarinet(music);
    clarinet.AppendStave(stave, building);
    clarinet.SetName(Instrument::FullName, u"Clarinet in B~b", building);
    // Steps of the scale come first, then quarter tones: a clarinet in B flat sounds one step and
    // two semitones lower, so -1 and -4. For A it is two steps and three semitones, so -2 and -6.
    constexpr TransposingInterval inBFlat{-1, -4};
    constexpr TransposingInterval inA{-2, -6};
    // Bar 0 lies before the first bar and holds what the stave begins with.
    stave.GetBarAt(0)->AddItem(std::make_shared<Transposition>(inBFlat, TransposingInterval()));
    // Writes the stave for A from this bar on and returns the name of the instrument itself, which
    // differs from the name at a bar if the change comes later.
    const auto changeAt = [&](int bar) {
        SelectNotes(bar, kBarStart, bar, kBarEnd);
        UseTool(*view, std::make_unique<TranspositionTool>(PartSelection(), owner, inA,
                                                           TransposingInterval()));
        return clarinet.GetNameText(Instrument::FullName, PartSelection()).GetText();
    };
    const auto nameAt = [&](int bar) {
        return GetNameAtBar(clarinet, Instrument::FullName, stave, bar, PartSelection());
    };
    // A change at bar 3 leaves the instrument its name; just the bars from there on show the other
    // one.
    EXPECT_EQ(changeAt(3), String(u"Clarinet in B~b"));
    EXPECT_EQ(nameAt(1), String(u"Clarinet in B~b"));
    EXPECT_EQ(nameAt(3), String(u"Clarinet in A"));
    // A change at bar 1 leaves no music for the old name, so the instrument itself is renamed, and
    // undo has to restore that too.
    EXPECT_EQ(changeAt(1), String(u"Clarinet in A"));
    EXPECT_EQ(nameAt(1), String(u"Clarinet in A"));
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(clarinet.GetNameText(Instrument::FullName, PartSelection()).GetText(),
              String(u"Clarinet in B~b"));
    // The clarinet is a local object and the score outlives it. The steps that renamed it and the
    // link to the stave must therefore be gone before the test returns.
    music.GetHistory().Clear();
    clarinet.RemoveStave(stave, building);
}

// A clef changes how notes are written, not how they sound; an 8 at it says no other octave than
// the one that the instrument has anyway.
class ClefOctaveTest : public PlacingTest {
protected:
    // The player has the stave, with the clef of the catalogue.
    void Play(const String& name) {
        // The catalogue is shared by the whole program, so it is read when the first test needs it
        // and kept for the others.
        if (GetDefaultInstruments().Count() == 0) {
            const std::string path = ProgramFile("../../../resources/trees/142-instruments.tree");
            LoadDefaultInstruments(ReadConfigurationFile(String::FromUtf8(path.c_str())).get());
        }
        const DefaultInstrument& entry = *GetDefaultInstruments().FindByName(name);
        player = std::make_unique<Instrument>(music, entry);
        player->AppendStave(stave, building);
        stave.GetBarAt(0)->AddItem(
            std::make_shared<Clef>(music.GetHouseStyle().ClefStyles().Find(StyleId(entry.clef))));
        stave.GetBarAt(0)->AddItem(std::make_shared<Transposition>(
            TransposingInterval{entry.partDiat, entry.partChrom2},
            TransposingInterval{entry.scoreDiat, entry.scoreChrom2}));
    }
    // The test framework calls this while the members still exist. The player is a member of this
    // class and is destroyed before the score in the base, so the stave has to be separated from
    // it here.
    void TearDown() override {
        music.GetHistory().Clear();
        if (player) player->RemoveStave(stave, building);
    }
    void PlaceClef(int bar, int position, const StyleId& clef) {
        SelectNotes(bar, position, bar, position);
        UseTool(*view, std::make_unique<ClefTool>(PartSelection(), owner, clef, true));
    }
    // Half spaces that the C above middle C stands over the middle line.
    int HeightAt(int bar, int16_t position = 0) {
        return stave.GetPartStateAtBar({}, bar, position).GetNoteStavePosition(Note(42, 144));
    }

    const EditContext building;
    Stave& stave = music.GetStaveAt(0);
    std::unique_ptr<Instrument> player;
};

TEST_F(ClefOctaveTest, NotesStandWherePlayersExpectThem) {
    // The column own is the height under the instrument's own clef, the others that under each
    // clef placed. Guitar and double bass are written an octave higher anyway, so an 8 adds
    // nothing for the guitar: 8 with or without it. For the tenor the 8 is real, 1 without and 8
    // with it, as for the flute.
    const struct {
        String instrument;
        int own, treble, trebleDown8, bass;
    } cases[] = {
        {u"Acoustic Gtr [notation]", 8, 8, 8, 20},
        {u"Tenor", 8, 1, 8, 13},
        {u"Double Bass", 20, 8, 8, 20},
        {u"Flute", 1, 1, 8, 13},
    };
    const int sound = stave.GetBarAt(2)->FindNoteRestItem(768, 1)->Notes()[0].Chrom2();
    for (const auto& [instrument, own, treble, trebleDown8, bass] : cases) {
        Play(instrument);
        // The heights must be the same whether the score is shown transposed or as it sounds.
        for (const bool isTransposing : {true, false}) {
            SetTransposingScore(music, isTransposing, building);
            for (const auto& [clef, height] : {std::pair(StyleIds::ClefTreble, treble),
                                               {StyleIds::ClefTrebleDown8, trebleDown8},
                                               {StyleIds::ClefBass, bass}}) {
                // The clef goes to the start of the music, to the start of a later bar and into
                // the middle of a bar.
                for (const auto& [bar, position] : {std::pair(1, 0), {2, 0}, {2, 256}}) {
                    SCOPED_TRACE(Utf8Buffer(instrument).Chars() + std::string(" ") +
                                 Utf8Buffer(clef.Text()).Chars() + " " + std::to_string(bar) + " " +
                                 std::to_string(position));
                    PlaceClef(bar, position, clef);
                    // Bar 1 changes only if the clef was placed there. The note at 768 in bar 2
                    // lies behind all three places and so has the new height in each round.
                    EXPECT_EQ(HeightAt(1), bar == 1 ? height : own);
                    EXPECT_EQ(HeightAt(2, 768), height);
                    EXPECT_EQ(stave.GetBarAt(2)->FindNoteRestItem(768, 1)->Notes()[0].Chrom2(),
                              sound);
                    // Undo lets the next combination begin with the instrument's own clef, which
                    // the line below confirms.
                    Key('Z' | KeyCode::kCtrl);
                    EXPECT_EQ(HeightAt(2, 768), own);
                }
            }
        }
        // Takes the stave from this instrument before Play gives it to the next one.
        TearDown();
    }
}

TEST_F(ClefOctaveTest, AGuitarThatBeginsWithAnEightReadsOtherClefsAsUsual) {
    Play(u"Acoustic Gtr [notation]");
    PlaceClef(1, 0, StyleIds::ClefTrebleDown8);
    for (const auto& [clef, height] : {std::pair(StyleIds::ClefTrebleDown8, 8),
                                       {StyleIds::ClefTreble, 8},
                                       {StyleIds::ClefBass, 20}}) {
        // Each clef replaces the one before at the same place. Bar 2 is measured at its start,
        // before the clef, and must not move; bar 3 shows the new one.
        PlaceClef(2, 256, clef);
        EXPECT_EQ(HeightAt(2), 8);
        EXPECT_EQ(HeightAt(3), height);
    }
}

TEST_F(ClefOctaveTest, LaterClefsKeepTheirNotesWhereTheyAre) {
    Play(u"Acoustic Gtr [notation]");
    const auto heights = [&] { return std::vector{HeightAt(2), HeightAt(4), HeightAt(6)}; };
    // The later clef is placed first, so that the one put in front of it afterwards could disturb
    // it. Bars 4 and 6 have to stay at 20.
    PlaceClef(4, 0, StyleIds::ClefBass);
    PlaceClef(2, 0, StyleIds::ClefTrebleDown8);
    EXPECT_EQ(heights(), (std::vector{8, 20, 20}));
    PlaceClef(6, 0, StyleIds::ClefTreble);
    EXPECT_EQ(heights(), (std::vector{8, 20, 8}));
    PlaceClef(4, 0, StyleIds::ClefTrebleDown8);
    EXPECT_EQ(heights(), (std::vector{8, 8, 8}));
    for (const int bar : {2, 4}) { // one after the other goes
        const ScopedEdit edit(music, u"Delete");
        // A clef for the start of a bar is kept at the end of the bar before, so the one of bar 2
        // is found in bar 1 at kBarEnd.
        ItemPlacer(music, edit)
            .Remove(*stave.GetBarAt(bar - 1)->FindItem(TypeCode::Clef, kBarEnd, kBarEnd));
        // Without the clef at 2 the instrument's own takes over, and it too gives 8, so the
        // deletion must not show in any of the bars.
        EXPECT_EQ(heights(), (std::vector{8, 8, 8})) << bar;
    }
}

TEST_F(ClefOctaveTest, NotesThatAClefIsDraggedOverStayWhereTheyAre) {
    Play(u"Acoustic Gtr [notation]");
    PlaceClef(2, 256, StyleIds::ClefTrebleDown8);
    Item* const clef = stave.GetBarAt(2)->FindItem(TypeCode::Clef, 0, kBarEnd);
    ASSERT_TRUE(clef);
    const ScopedEdit edit(music, u"Drag");
    // The start of bar 3 was behind the clef and is now before it, while bar 4 is behind it in
    // both cases. Neither may change its height.
    ItemPlacer(music, edit).Move(*clef, stave, 3, 512);
    EXPECT_EQ(HeightAt(3), 8);
    EXPECT_EQ(HeightAt(4), 8);
}

TEST_F(PlacingTest, StringsAreChangedByKeys) {
    {
        const ScopedEdit edit(music, u"Tablature");
        music.GetStaveAt(0).ChangeInitialStaveType(
            music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")), edit);
    }
    const auto string = [&] {
        return music.GetStaveAt(0).GetBarAt(1)->FindNoteRestItem(0, 1)->Notes()[0].StringNum();
    };
    const int before = string();
    Click(PointOn(*music.GetStaveAt(0).GetBarAt(1)->FindNoteRestItem(0, 1)));
    Key(VK_DOWN | KeyCode::kExtended);
    // The key moves the fret one string down, where the number is lower by one, and the fret
    // changes so that the pitch remains C5.
    EXPECT_EQ(string(), before - 1);
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
}

TEST_F(PlacingTest, SeveralBarsHaveAChangeForThemselves) {
    SelectNotes(2, kBarStart, 4, kBarEnd);
    constexpr TransposingInterval inA{-2, -6};
    UseTool(*view, std::make_unique<TranspositionTool>(PartSelection(), owner, inA,
                                                       TransposingInterval()));
    // The second passage overlaps the first in bars 3 and 4, which must end up with both changes.
    SelectNotes(3, kBarStart, 5, kBarEnd);
    const StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
    UseTool(*view,
            std::make_unique<StaveTypeTool>(PartSelection(), owner, view->GetScore(),
                                            types.FindByName(u"1 line (triangle)"_s)->GetId()));
    std::string bars;
    for (int bar = 1; bar <= 6; ++bar) {
        const StaveState& state = music.GetStaveAt(0).GetPartStateAtBar({}, bar, 0);
        const Transposition* const change = state.GetTransposition();
        // A bar without any transposition counts as 0, so the text shows how far it is written off
        // and whether the stave has one line. Bar 5 must be back at 0 and bar 6 at its old lines,
        // as each change ends with its passage.
        bars += std::to_string(change ? change->GetDiatonic({}, true) : 0) +
                (state.GetStaveType()->StaveLines == 1 ? "drum " : " ");
    }
    EXPECT_EQ(bars, "0 -2 -2drum -2drum 0drum 0 ");
}

class NoStavesTest : public EditingTest {
protected:
    // The argument is the number of staves.
    NoStavesTest() : EditingTest(0) {}
};

// A title or a sign can be selected in a score that has no staves (yet).
TEST_F(NoStavesTest, NothingIsPlacedAtTheSelection) {
    {
        const ScopedEdit edit(music, u"Create");
        SystemStave& stave = music.GetSystemStave();
        ::Bar& bar = *stave.GetBarAt(1);
        Item* const mark =
            bar.AddItemUndoable(std::make_shared<RehearsalMark>(int16_t(0), 0, true), edit);
        music.GetSelectionList().SelectItem(stave, bar, *mark, 0, edit);
    }
    // Counted after the mark is made and selected, so that a step added from here on must come
    // from the tools or commands.
    const int steps = CountSteps();
    const PartSelection part;
    UseTool(*view,
            std::make_unique<StaveTypeTool>(part, owner, view->GetScore(),
                                            music.GetHouseStyle().StaveTypes().At(0).GetId()));
    UseTool(*view, std::make_unique<TupletTool>(part, owner, TupletTool::Ratio()));
    UseTool(*view, std::make_unique<TranspositionTool>(part, owner, TransposingInterval(),
                                                       TransposingInterval()));
    // With the mark selected but no stave, these have to do nothing at all: not even an empty step
    // may be left for the user to undo.
    for (const int command : {Command::Highlight, Command::FirstLineStyle, Command::FirstTextStyle})
        DoViewCommand(*view, command);
    EXPECT_EQ(steps, CountSteps());
}

} // namespace
