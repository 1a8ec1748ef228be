/*
 * Copies music with signs in it, pastes it elsewhere and checks which signs come along, stay
 * behind or change the music around them. A test places signs with ItemPlacer or straight into a
 * bar, selects, calls Copy, lets AddSignsInForce or AddOctaveLinesInto complete the copy where
 * signs from before the selection matter, and hands it to Paster. A selection that starts at the
 * system stave takes whole bars, which are inserted and move the later ones; music of ordinary
 * staves is written over the bars at the target. So the bar numbers expected after a paste depend
 * on which kind it was.
 */
#include "core/tree/tree_node.h"
#include "score/bars/bar_number.h"
#include "score/bars/bar_rest.h"
#include "score/bars/changed_bars.h"
#include "score/bars/repeated_bar.h"
#include "score/bars/songs.h"
#include "score/clipboard/copied_signs.h"
#include "score/clipboard/octave_lines.h"
#include "score/clipboard/paster.h"
#include "score/clipboard_fixture.h"
#include "score/edits/item_placer.h"
#include "score/edits/new_line.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/lines/hairpin.h"
#include "score/lines/line_kinds.h"
#include "score/lines/trill_line.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <map>

namespace {

using PastedSignsTest = ClipboardTest;

TEST_F(PastedSignsTest, WholeBarsGoWithTheirKey) {
    const EditContext edit;
    // Put on stave 0, the key counts for the whole score: it is read back from stave 3 below.
    ItemPlacer(music, edit).Add(music.GetStaveAt(0), 1, std::make_shared<KeySignature>(1));
    Enter(0, 1, MakeChord(0, {42}, 1024));
    Select(SelectionRange(Music::kSystemStaveNumber, 1, kBarStart, 3, 2, kBarEnd));
    const CopiedMusic copied = Copy();
    for (const int bar : {1, 3}) {
        Music other;
        BuildEmptyScore(other, 4, 4);
        EXPECT_TRUE(Paster(other, edit).Paste(copied, {.bar = bar}).isPasted);
        const auto sharpsAt = [&](int at) {
            return other.GetStaveAt(3)
                .GetPartStateAtBar(PartSelection(), at, kBeforeBarStart)
                .GetDisplaySharps();
        };
        EXPECT_EQ(1, sharpsAt(bar));
        // Two bars were inserted, so this is the first bar behind them, where the old key has to
        // hold again.
        EXPECT_EQ(0, sharpsAt(bar + 2));
    }
}

// Whole bars from the middle of a piece, to the start, middle and end of another one and into one
// without bars.
TEST_F(PastedSignsTest, WholeBarsLookElsewhereAsTheyDid) {
    const EditContext edit;
    ItemPlacer placer(music, edit);
    const auto makeClef = [](Music& owner, const StyleId& style) {
        return std::make_shared<Clef>(owner.GetHouseStyle().ClefStyles().Find(style));
    };
    placer.Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(3, 4));
    placer.Add(music.GetStaveAt(1), 3, makeClef(music, StyleIds::ClefBass));
    // Bars 5 and 6 hold neither the time nor the clef, which stand in bars 1 and 3;
    // AddSignsInForce below puts what still counts there into the copy.
    Select(SelectionRange(Music::kSystemStaveNumber, 5, kBarStart, 3, 6, kBarEnd));
    CopiedMusic copied = Copy();
    AddSignsInForce(music, copied);
    // Sharps, upper number of the time and clef as they count at the start of a bar on stave 1: "0
    // 3 bass" is no sharps, three beats, bass clef.
    const auto describe = [](const Music& other, int bar) {
        const StaveState& state =
            other.GetStaveAt(1).GetPartStateAtBar(PartSelection(), bar, kBeforeBarStart);
        const bool isBass =
            state.GetClefStyle() && state.GetClefStyle()->GetId() == StyleIds::ClefBass;
        return std::to_string(state.GetDisplaySharps()) + " " +
               std::to_string(other.GetMeter(bar).Top()) + (isBass ? " bass" : "");
    };
    // Bars in the other score, and the bar to paste at; 5 is behind its last bar, and 0 bars means
    // a score emptied before.
    const struct {
        int bars;
        int bar;
    } cases[] = {{4, 1}, {4, 3}, {4, 5}, {0, 1}};
    for (const auto& [bars, bar] : cases) {
        SCOPED_TRACE(std::to_string(bars) + " " + std::to_string(bar));
        Music other;
        BuildEmptyScore(other, 4, 4);
        for (const int stave : {0, 1, 2, 3})
            other.GetStaveAt(stave).GetBarAt(0)->AddItem(makeClef(other, StyleIds::ClefTreble));
        // A key of one sharp here forces the pasted bars to bring a key without sharps, though
        // none was placed in the source.
        ItemPlacer(other, edit).Add(other.GetStaveAt(0), 1, std::make_shared<KeySignature>(1));
        BarEditor(*other.GetStaveAt(0).GetBarAt(4), other.GetMeter(4), edit)
            .InsertNoteRest(MakeChord(0, {42}, 1024)); // else the new time would go on
        if (bars == 0) other.DeleteBars(1, 4, edit);
        EXPECT_TRUE(Paster(other, edit).Paste(copied, {.bar = bar}).isPasted);
        EXPECT_EQ(describe(other, bar), "0 3 bass");
        EXPECT_EQ(describe(other, bar + 1), "0 3 bass");
        // Music around the inserted bars keeps its sharp and its four beats; there is none before
        // bar 1 and none behind a paste at the end.
        if (bar > 1) {
            EXPECT_EQ(describe(other, bar - 1), "1 4");
        }
        if (bar <= bars) {
            EXPECT_EQ(describe(other, bar + 2), "1 4");
        }
        EXPECT_LE(std::ranges::count(other.GetStaveAt(1).GetBarAt(0)->Items(),
                                     TypeCode::KeySignature, &Item::TypeId),
                  1);
        // Nothing is told twice.
        const int count = other.GetNumBars();
        // The same copy goes in between the two bars just pasted. Time, key and clef hold there
        // already, so the new bar must not show the time again.
        EXPECT_TRUE(Paster(other, edit).Paste(copied, {.bar = bar + 1}).isPasted);
        EXPECT_EQ(count + 2, other.GetNumBars());
        const Bar& system = *other.GetSystemStave().GetBarAt(bar + 1);
        EXPECT_FALSE(system.FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd));
        EXPECT_TRUE(other.GetStaveAt(1).GetBarAt(bar + 1)->Items().Count() <= 1);
    }
}

TEST_F(PastedSignsTest, ABarlineStandsAloneWhereTheKeyBehindItWasNotCopied) {
    const EditContext edit;
    SystemStave& system = music.GetSystemStave();
    ItemPlacer placer(music, edit);
    const auto barlineDx = [&](int bar) {
        return system.GetBarAt(bar)
            ->FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd)
            ->GetDx(edit);
    };
    placer.Add(system, 8, std::make_shared<SpecialBarline>(BarlineType::Double));
    placer.Add(system, 4, std::make_shared<SpecialBarline>(BarlineType::Double));
    placer.Add(music.GetStaveAt(0), 5, std::make_shared<KeySignature>(4));
    // The key behind bar 4 shifts its barline. Were the two offsets equal, the comparison at the
    // end would prove nothing.
    ASSERT_NE(barlineDx(4), barlineDx(8));
    Select(SelectionRange(Music::kSystemStaveNumber, 4, kBarStart, 3, 4, kBarEnd));
    EXPECT_TRUE(Paster(music, edit).Paste(Copy(), {.bar = 2}).isPasted);
    // The single inserted bar moves the lone barline of bar 8 to bar 9; the copy in bar 2 has no
    // key behind it and must stand like that one.
    EXPECT_EQ(barlineDx(2), barlineDx(9));
}

// An oboist who gets bars of a clarinettist takes no clarinet in A. In another score, the player is
// found by name.
TEST_F(PastedSignsTest, ChangesOfAPlayerStayWithThatPlayer) {
    const DefaultInstrument clarinet(TreeNode(u"Instrument", u"Clarinet"));
    const DefaultInstrument oboe(TreeNode(u"Instrument", u"Oboe"));
    const auto setPlayers = [](Music& score, const auto&... players) {
        int stave = 0;
        (score.GetInstruments().Create(players, stave++, EditContext()), ...);
    };
    setPlayers(music, clarinet, oboe);
    BarOf(0, 2).AddItem(
        std::make_shared<Transposition>(TransposingInterval{-2, -6}, TransposingInterval()));
    BarOf(0, 2).AddItem(
        std::make_shared<StaveTypeChange>(music.GetHouseStyle().GetDefaultStaveType()));
    Select(SelectionRange(0, 2, kBarStart, 0, 2, kBarEnd));
    const CopiedMusic copied = Copy();
    Music other;
    BuildEmptyScore(other, 0, 8);
    setPlayers(other, oboe, clarinet);
    // Pastes the bar on both staves and expects both changes on the stave of that player, and
    // neither on the other.
    const auto expectFor = [&](Music& score, int player) {
        for (const int stave : {0, 1}) {
            EXPECT_TRUE(
                Paster(score, EditContext()).Paste(copied, {.stave = stave, .bar = 5}).isPasted);
            const Bar& bar = *score.GetStaveAt(stave).GetBarAt(5);
            for (const int type : {TypeCode::Transposition, TypeCode::StaveTypeChange})
                EXPECT_EQ(bar.FindItem(type, 0, 0) != nullptr, stave == player);
        }
    };
    // The clarinet is on stave 0 of its own score but on stave 1 of the other, where the players
    // are swapped.
    expectFor(music, 0);
    expectFor(other, 1);
}

// Bars 2 to 5 are under an octave line.
TEST_F(PastedSignsTest, MusicFromUnderAnOctaveLineSoundsAsHighElsewhere) {
    LineStyle* const style =
        music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffOctavaPlus8);
    BarOf(0, 2).AddItem(std::make_shared<OctavaLine>(int16_t{0}, 1, 4 * 1024, style));
    for (const int bar : {3, 4})
        Enter(0, bar, MakeChord(0, {40}, 1024));
    // AddOctaveLinesInto gives the copied bar its stretch of the line above it, which starts
    // outside the selection.
    const auto paste = [&](int fromBar, const Paster::Target& target) {
        Select(SelectionRange(0, fromBar, kBarStart, 0, fromBar, kBarEnd));
        CopiedMusic copied = Copy();
        AddOctaveLinesInto(music, copied);
        EXPECT_TRUE(Paster(music, EditContext()).Paste(copied, target).isPasted);
    };
    // Counts lines that are one bar long, so the original of four bars is left out.
    const auto countLines = [&](int stave, int bar) {
        return std::ranges::count_if(BarOf(stave, bar).Items(), [](const Item* item) {
            return item->TypeId() == TypeCode::OctavaLine &&
                   static_cast<const Line*>(item)->GetDuration() == 1024;
        });
    };
    paste(3, {.stave = 1, .bar = 7});
    EXPECT_EQ(countLines(1, 7), 1);
    paste(4, {.bar = 3}); // the line is there already
    EXPECT_EQ(countLines(0, 3), 0);
    for (const auto& type : music.GetHouseStyle().StaveTypes())
        if (type->IsTab()) music.GetStaveAt(2).SetInitialStaveType(type.get());
    paste(3, {.stave = 2, .bar = 7}); // frets tell it
    EXPECT_EQ(countLines(2, 7), 0);
    // Without a line the note itself has to sound higher: 24 quarter tones are an octave.
    EXPECT_EQ(BarOf(2, 7).FindNoteRestAt(0, 1)->Notes()[0].Chrom2(),
              BarOf(0, 3).FindNoteRestAt(0, 1)->Notes()[0].Chrom2() + 24);
}

// The old one lasts from bar 2 to bar 6; a bar with its own comes to bar 4.
TEST_F(PastedSignsTest, PedalsAndHairpinsMakeRoomForThoseThatArePasted) {
    const auto add = [&](int bar, bool isPedal, int bars) {
        std::shared_ptr<Line> line;
        if (isPedal)
            line = std::make_shared<PedalLine>(int16_t{0}, uint8_t{1}, bars * 1024, nullptr);
        else
            line = std::make_shared<CrescendoLine>(int16_t{0}, uint8_t{1}, bars * 1024, nullptr);
        BarOf(0, bar).AddItem(line);
    };
    for (const bool isPedal : {true, false}) {
        add(2, isPedal, 5);
        add(8, isPedal, 1);
    }
    Enter(0, 8, MakeChord(0, {42}, 1024));
    Select(SelectionRange(0, 8, kBarStart, 0, 8, kBarEnd));
    EXPECT_TRUE(Paster(music, EditContext()).Paste(Copy(), {.bar = 4}).isPasted);
    std::map<int, std::vector<std::pair<int, int>>> lines; // by kind: the bar, and how many
    for (int bar = 1; bar < 8; ++bar)
        for (const Item* const item : BarOf(0, bar).Items())
            if (const auto* const line = As<Line>(item))
                lines[item->TypeId()].emplace_back(bar, line->GetDuration() / 1024);
    // Pairs of first bar and length. The old line of five bars is cut in two: bars 2 and 3 before
    // the pasted one in bar 4, bars 5 and 6 behind it.
    const std::vector<std::pair<int, int>> expected{{2, 2}, {4, 1}, {5, 2}};
    EXPECT_EQ(lines[TypeCode::PedalLine], expected);
    EXPECT_EQ(lines[TypeCode::CrescendoLine], expected);
}

// Bars 2 to 5 are under an octave line; a passage, or a whole bar, comes between 3 and 4 or over 4.
TEST_F(PastedSignsTest, MusicSoundsNoHigherUnderAnOctaveLine) {
    LineStyle* const style =
        music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffOctavaPlus8);
    BarOf(0, 2).AddItem(std::make_shared<OctavaLine>(int16_t{0}, 1, 4 * 1024, style));
    Enter(0, 1, MakeChord(0, {40}, 1024));
    // Stave 0 alone overwrites bar 4; the system stave, whose number is negative, makes it a whole
    // bar that is inserted before bar 4.
    for (const int topStave : {0, int{Music::kSystemStaveNumber}}) {
        Select(SelectionRange(topStave, 1, kBarStart, topStave < 0 ? 3 : 0, 1, kBarEnd));
        const CopiedMusic copied = Copy();
        {
            const ScopedEdit edit(music, u"Paste");
            EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = 4}).isPasted);
        }
        std::vector<std::pair<int, int>> lines;
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            for (const Item* const item : BarOf(0, bar).Items())
                if (item->TypeId() == TypeCode::OctavaLine)
                    lines.emplace_back(bar, static_cast<const Line*>(item)->GetDuration() / 1024);
        // Behind the pasted bar the line goes on from bar 5. Overwriting has used up bar 4 and
        // leaves one bar; inserting leaves the old bars 4 and 5, now 5 and 6.
        const int rest = topStave < 0 ? 2 : 1;
        EXPECT_EQ(lines, (std::vector<std::pair<int, int>>{{2, 2}, {5, rest}}));
        // Restores the line in one piece for the second turn; the edit above has to be closed by
        // then, hence its own block.
        music.GetHistory().Undo();
    }
}

TEST_F(PastedSignsTest, ABarlineEndsTheBarWhoseEndWasClicked) {
    const EditContext edit;
    SystemStave& system = music.GetSystemStave();
    Item& barline =
        *ItemPlacer(music, edit)
             .Add(system, 5, std::make_shared<SpecialBarline>(BarlineType::EndRepeat, kBarEnd));
    music.GetSelectionList().SelectItem(system, *system.GetBarAt(5), barline, 0, edit);
    const CopiedMusic copied = Copy();
    // Aimed at the end of bar 8, the barline goes to that very end rather than to the start of a
    // ninth bar, which the count confirms.
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = 8, .position = kBarEnd}).isPasted);
    EXPECT_EQ(8, music.GetNumBars());
    EXPECT_TRUE(system.GetBarAt(8)->FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd));
}

TEST_F(PastedSignsTest, OnlyTheLastBarHasAFinalBarline) {
    const EditContext edit;
    SystemStave& system = music.GetSystemStave();
    ItemPlacer placer(music, edit);
    placer.Add(system, 8, std::make_shared<SpecialBarline>(BarlineType::Final, kBarEnd));
    placer.Add(music.GetStaveAt(0), 5, std::make_shared<KeySignature>(4));
    Select(SelectionRange(Music::kSystemStaveNumber, 8, kBarStart, 3, 8, kBarEnd));
    CopiedMusic copied = Copy();
    // Bar 8 stands under the key of bar 5, so the copy gets four sharps as well as the final
    // barline.
    AddSignsInForce(music, copied);
    const auto findBarline = [&](int bar) {
        return static_cast<const SpecialBarline*>(
            system.GetBarAt(bar)->FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd));
    };
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = 7}).isPasted);
    // Bar 7 has that key already and music behind it: the final barline is dropped and nothing
    // replaces it.
    EXPECT_FALSE(findBarline(7));
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = 2}).isPasted);
    ASSERT_TRUE(findBarline(2)); // the old key comes back
    // Pasted among bars without sharps, the four sharps end after this bar, and a double barline
    // marks the return.
    EXPECT_EQ(findBarline(2)->GetBarlineType(), BarlineType::Double);
    // Two bars were inserted in all, so the last bar is now 10 and has kept its barline.
    EXPECT_EQ(findBarline(10)->GetBarlineType(), BarlineType::Final);
}

TEST_F(PastedSignsTest, MusicBehindTheEndPutsItOff) {
    SystemStave& system = music.GetSystemStave();
    ItemPlacer(music, EditContext())
        .Add(system, 8, std::make_shared<SpecialBarline>(BarlineType::Final, kBarEnd));
    Enter(0, 1, MakeChord(0, {40}, 1024));
    Enter(0, 2, MakeChord(0, {40}, 1024));
    Select(SelectionRange(0, 1, kBarStart, 0, 2, kBarEnd));
    const CopiedMusic copied = Copy();
    // Two bars written from bar 8 on need a ninth, and the final barline has to move there from
    // bar 8.
    EXPECT_TRUE(Paster(music, EditContext()).Paste(copied, {.bar = 8}).isPasted);
    ASSERT_EQ(music.GetNumBars(), 9);
    EXPECT_FALSE(system.GetBarAt(8)->FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd));
    EXPECT_TRUE(system.GetBarAt(9)->FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd));
}

TEST_F(PastedSignsTest, TimeAndBarNumbersBeginAgainWhereAPieceBegins) {
    const ScopedEdit edit(music, u"Paste");
    const EditContext& context = edit;
    SystemStave& system = music.GetSystemStave();
    ItemPlacer(music, context).Add(system, 1, std::make_shared<TimeSignature>(4, 4));
    ItemPlacer(music, context).Add(system, 1, std::make_shared<BarNumber>(0)); // a pick-up
    music.GetScoreBar(6).SetSectionEnd(true, context);
    Select(SelectionRange(Music::kSystemStaveNumber, 1, kBarStart, 3, 1, kBarEnd));
    const CopiedMusic copied = Copy();
    // Bar 7 comes first, since inserting at 3 would move the section's end from bar 6 to bar 7.
    for (const int bar : {7, 3}) {
        EXPECT_TRUE(Paster(music, context).Paste(copied, {.bar = bar}).isPasted);
        EXPECT_EQ(bar == 7, system.GetBarAt(bar)->FindItem(TypeCode::TimeSignature, kBarStart,
                                                           kBarStart) != nullptr);
        // At the start of a piece the copied number 0 is kept. In the middle it is dropped and
        // counting goes on from the pick-up: bars 1, 2, 3 are numbers 0, 1, 2.
        EXPECT_EQ(bar == 7 ? 0 : 2, system.GetBarNumber(bar));
    }
}

// Words that are copied alone leave the music alone, and a second copy takes the place of the
// first.
TEST_F(PastedSignsTest, TrillsGoToTheNextNoteOfTheKeyWhereTheyAre) {
    // Twice a whole step, so it can't be confused with a step that was fitted to the key.
    constexpr int8_t third = 8; // quarter tones
    const auto findTrill = [&](int bar) {
        return static_cast<TrillLine*>(BarOf(0, bar).FindItem(TypeCode::Trill, 0, 0));
    };
    const auto getStep = [&](int bar) {
        return GetStepAbove(*BarOf(0, bar).FindNoteRestAt(0, 1));
    };
    const EditContext edit;
    ItemPlacer(music, edit).Add(music.GetSystemStave(), 4, std::make_shared<KeySignature>(5));
    Enter(0, 1, MakeChord(0, {37}, 1024)); // E
    LineStyle& style = *music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffTrill);
    const std::shared_ptr<Line> trill = MakeLine(style, {0, 1, 1024, {}, {}, false});
    FitTrillToKey(*trill, music.GetStaveAt(0), 1, edit);
    BarOf(0, 1).AddItem(trill);
    // From E to F, a half step of 2 quarter tones; under the five sharps from bar 4 on it is E to
    // F sharp, 4.
    const int inC = findTrill(1)->GetDeltaQuarterTones();
    Select(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd));
    Paster(music, edit).Paste(Copy(), {.stave = 0, .bar = 6});
    // Makes sure the keys ask for different trills, or the next line would hold without any
    // fitting.
    EXPECT_NE(getStep(6), inC);
    EXPECT_EQ(findTrill(6)->GetDeltaQuarterTones(), getStep(6));

    // The selection is still bar 1, where E becomes F and its upper neighbour G: the trill has to
    // grow from 2 to 4 quarter tones.
    SelectionEditor(music, edit).MoveNotesBySteps(1);
    EXPECT_NE(getStep(1), inC);
    EXPECT_EQ(findTrill(1)->GetDeltaQuarterTones(), getStep(1));

    // One that the user chose stays.
    findTrill(1)->SetDeltaQuarterTones(third, BarOf(0, 1).Context(edit));
    // The copy taken now carries the chosen width, and moving the note of bar 1 must not refit it
    // either.
    Paster(music, edit).Paste(Copy(), {.stave = 0, .bar = 7});
    SelectionEditor(music, edit).MoveNotesBySteps(1);
    for (const int bar : {1, 7})
        EXPECT_EQ(findTrill(bar)->GetDeltaQuarterTones(), third);
}

TEST_F(PastedSignsTest, SignsReplaceOnlySignsOfTheirKind) {
    const EditContext building;
    const StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    const auto put = [&](int stave, const WChar* words, const StyleId& style) {
        return BarOf(stave, 1).AddItem(
            std::make_shared<::Text>(0, StyledString(words, styles.Find(style)), uint8_t{1}));
    };
    Enter(1, 1, MakeChord(0, {42}, 1024));
    // Shares its style with the word after it, yet a pasted "mf" replaces just this one: the kind
    // of a sign is more than its style.
    put(1, u"p", StyleIds::TextStaffExpression);
    put(1, u"dolce", StyleIds::TextStaffExpression);
    put(1, u"pizz.", StyleIds::TextStaffTechnique);
    Item* const copiedText = put(0, u"mf", StyleIds::TextStaffExpression);
    music.GetSelectionList().SelectItem(music.GetStaveAt(0), BarOf(0, 1), *copiedText, 0, building);
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(building);
    const auto words = [&] {
        std::string all;
        for (const Item* item : BarOf(1, 1).Items())
            if (item->IsText())
                all += Utf8Buffer(static_cast<const ::Text*>(item)->GetStyledString().GetText())
                           .Chars() +
                       std::string(" ");
        return all;
    };
    // The second round finds the "mf" of the first and replaces it, so the words stay the same.
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(Paster(music, building).Paste(copied, {1, 1, 0}).isPasted);
        EXPECT_EQ(words(), "dolce pizz. mf ");
        EXPECT_TRUE(BarOf(1, 1).FindNoteRestAt(0, 1)->HasNotes());
    }
    EXPECT_TRUE(
        Paster(music, building).Paste(copied, {.stave = 1, .replacesSigns = false}).isPasted);
    EXPECT_EQ(words(), "dolce pizz. mf mf ");
}

TEST_F(PastedSignsTest, ChordSymbolsReplaceThoseOnTheirBeat) {
    const EditContext building;
    TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceChordsymbol);
    const auto put = [&](int bar, int16_t position, const WChar* chord) {
        return BarOf(0, bar).AddItem(
            std::make_shared<::Text>(position, StyledString(chord, style), uint8_t{1}));
    };
    const struct {
        int bar;
        Item* chord;
    } selected[] = {{1, put(1, 0, u"C")}, {2, put(2, 512, u"G7")}};
    put(3, 0, u"Am");
    put(3, 512, u"Dm");
    put(4, 0, u"F");
    put(4, 768, u"E7");
    for (const auto& [bar, chord] : selected)
        music.GetSelectionList().AddItemWithMask(music.GetStaveAt(0), BarOf(0, bar), *chord, {},
                                                 building);
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(building);
    EXPECT_TRUE(Paster(music, building).Paste(copied, {0, 3, 0}).isPasted);
    std::string chords;
    for (const int bar : {3, 4})
        for (const Item* const item : BarOf(0, bar).Items())
            if (item->IsText())
                chords += std::to_string(item->Position()) +
                          Utf8Buffer(static_cast<const ::Text*>(item)->GetStyledString().GetText())
                              .Chars() +
                          " ";
    // From bar 3 on, C lands at 0 and takes the place of Am; G7 lands in bar 4 at 512, where
    // nothing stood. Dm, F and E7 are at other positions and stay.
    EXPECT_EQ(chords, "0C 512Dm 0F 512G7 768E7 ");
}

TEST_F(PastedSignsTest, TimesOfOneStaveComeAlongWhereTheyTellSomething) {
    const EditContext edit;
    ItemPlacer(music, edit).Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(6, 8));
    TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTimesigOnestaffonly);
    // A time for one stave is a plain text at the start of the bar, so the meter of the score
    // stays 6/8.
    const auto addTime = [&](int bar, const WChar* top, const WChar* bottom) {
        const StyledString words(TimeSignature::MakeStackedText(top, bottom), style);
        BarOf(0, bar).AddItem(std::make_shared<::Text>(kBarStart, words));
    };
    addTime(2, u"3", u"4");
    addTime(4, u"6", u"8");
    const auto paste = [&](int from, int stave, int to) {
        Select(SelectionRange(0, from, kBarStart, 0, from, kBarEnd));
        const CopiedMusic copied = Copy();
        music.GetSelectionList().Clear(edit);
        EXPECT_TRUE(Paster(music, edit).Paste(copied, {stave, to, 0, false}).isPasted);
        return std::ranges::count(BarOf(stave, to).Items(), TypeCode::Text, &Item::TypeId);
    };
    // Stave 0 shows 6/8 since bar 4, so saying it in bar 6 adds nothing.
    EXPECT_EQ(paste(4, 0, 6), 0);
    EXPECT_EQ(paste(4, 1, 3), 0) << "all staves have it";
    // Stave 1 is in 6/8 with the rest of the score, and 3/4 is news there.
    EXPECT_EQ(paste(2, 1, 5), 1);
    // Stave 0 went back to 6/8 in bar 4, so 3/4 has to be told once more.
    EXPECT_EQ(paste(2, 0, 7), 1);
    EXPECT_EQ(paste(2, 0, 7), 1) << "one takes the place of the other";
}

TEST_F(PastedSignsTest, AMovedSongIsFollowedByTheSameBreakAsTheOneBeforeIt) {
    const auto addTitle = [&](int bar) {
        music.GetSystemStave().GetBarAt(bar)->AddItem(std::make_shared<SystemTextItem>(
            0, StyledString(u"Song", music.GetHouseStyle().TextStyles().Find(
                                         StyleIds::TextSystemPageAlignedTitle))));
    };
    const auto paste = [&](int from, int to) {
        Select(SelectionRange(-1, from, kBarStart, 3, from + 1, kBarEnd));
        const CopiedMusic copied = Copy();
        const ScopedEdit edit(music, u"Paste");
        EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = to}).isPasted);
    };
    addTitle(5);
    music.GetScoreBar(2).SetBreakType(BarBreak::EndOfPage, EditContext());
    music.GetScoreBar(2).SetSectionEnd(true, EditContext());
    paste(7, 3); // music without a title belongs to the song there
    EXPECT_FALSE(music.GetScoreBar(4).IsSectionEnd(kFullScore));
    // The first paste inserted two bars, so the title has moved from bar 5 to bar 7 and the same
    // call now copies the start of a song. Its last bar, 4, takes over the section's end and the
    // page break of bar 2.
    paste(7, 3);
    EXPECT_TRUE(music.GetScoreBar(4).IsSectionEnd(kFullScore));
    EXPECT_EQ(music.GetScoreBar(4).GetOwnBreak(kFullScore), BarBreak::EndOfPage);
}

TEST_F(PastedSignsTest, BarsPastedBehindASongOrBeforeOneBelongToIt) {
    music.GetSystemStave().GetBarAt(5)->AddItem(std::make_shared<SystemTextItem>(
        0, StyledString(u"Song", music.GetHouseStyle().TextStyles().Find(
                                     StyleIds::TextSystemPageAlignedTitle))));
    music.GetScoreBar(4).SetBreakType(BarBreak::EndOfPage, EditContext());
    music.GetScoreBar(4).SetSectionEnd(true, EditContext());
    Select(SelectionRange(-1, 1, kBarStart, 3, 2, kBarEnd));
    const CopiedMusic copied = Copy();
    // Compared after each undo, so a paste has to leave nothing behind.
    const std::string before = DumpScore(music);
    const auto endsSong = [&](int bar) {
        const BarSpacing& spacing = music.GetScoreBar(bar);
        return spacing.IsSectionEnd(kFullScore) &&
               spacing.GetOwnBreak(kFullScore) == BarBreak::EndOfPage;
    };
    // firstOfNext is the bar where the second song begins after the paste. The bar before it must
    // end a song with a page break, and no other bar from 4 to 7 may do either.
    const auto paste = [&](const Paster::Target& target, int firstOfNext) {
        {
            const ScopedEdit edit(music, u"Paste");
            EXPECT_TRUE(Paster(music, edit).Paste(copied, target).isPasted);
        }
        for (int bar = 4; bar <= 7; ++bar) {
            EXPECT_EQ(endsSong(bar), bar == firstOfNext - 1) << bar;
            EXPECT_EQ(BeginsSong(music, bar), bar == firstOfNext) << bar;
        }
        music.GetHistory().Undo();
        EXPECT_EQ(DumpScore(music), before);
    };
    // Behind bar 4, the two bars become the end of the first song, and the second begins at bar 7.
    // In front of bar 5 they open the second song, which then begins with the first of them.
    paste({.bar = 4, .position = kBarEnd}, 7);
    paste({.bar = 5}, 5);

    Select(SelectionRange(-1, 5, kBarStart, 3, 6, kBarEnd));
    const int behind = music.GetNumBars() + 1;
    EXPECT_TRUE(Paster(music, EditContext()).Paste(Copy(), {.bar = behind}).isPasted);
    EXPECT_FALSE(HasTitles(music, behind)) << "a song that returns to its start has one title";
    EXPECT_TRUE(Paster(music, EditContext()).Paste(Copy(), {.bar = 3}).isPasted);
    EXPECT_FALSE(HasTitles(music, 3)) << "within a song they would cover its own";
}

// Whoever changes instrument in bars that go reads on as before.
TEST_F(PastedSignsTest, ChordsBehindAChangeOfInstrumentKeepTheirNames) {
    // Transposes stave 0 from bar 3 on, so the chord in bar 5 is written for the changed
    // instrument.
    ItemPlacer(music, EditContext())
        .Add(music.GetStaveAt(0), 3,
             std::make_shared<Transposition>(TransposingInterval{-2, -6}, TransposingInterval{}));
    const auto chord =
        std::make_shared<::Text>(0, StyledString(u"Cm", music.GetHouseStyle().TextStyles().Find(
                                                            StyleIds::TextStaffSpaceChordsymbol)));
    BarOf(0, 5).AddItem(chord);
    const ScopedEdit edit(music, u"Cut");
    Select(SelectionRange(-1, 3, kBarStart, 3, 3, kBarEnd));
    const CopiedMusic copied = Copy();
    // Takes bar 3 out together with the change. The chord behind it, now in bar 4, must not be
    // spelled anew.
    SelectionEditor(music, edit).Delete();
    EXPECT_EQ(chord->GetStyledString().GetText(), String(u"Cm"));
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = 2}).isPasted);
    EXPECT_EQ(chord->GetStyledString().GetText(), String(u"Cm"));
}

TEST_F(PastedSignsTest, BarsInTheKeyThatHoldsThereMoveNoNotesBehindThem) {
    const EditContext building;
    // Forty more bars give a long stretch behind the paste, so needless work there would show.
    music.AddBars(9, 40, kWholeNote, building);
    for (int bar = 1; bar <= music.GetNumBars(); ++bar)
        Enter(0, bar, MakeChord(0, {40}, kWholeNote));
    ItemPlacer(music, building).Add(music.GetStaveAt(0), 1, std::make_shared<KeySignature>(2));
    Select(SelectionRange(-1, 3, kBarStart, 3, 4, kBarEnd));
    CopiedMusic copied = Copy();
    // Adds the key of two sharps to the copy, though bar 6 is under the same key.
    AddSignsInForce(music, copied);
    const EditContext edit;
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = 6}).isPasted);
    // Respacing has to end soon after the pasted bars 6 and 7 instead of running on to bar 50.
    EXPECT_LT(edit.Changes().RespacedBars().back(), 12);
}

TEST_F(PastedSignsTest, ABarRepeatNeedsABarOfItsLength) {
    const EditContext edit;
    Item& rest = *BarOf(0, 2).FindItem(TypeCode::BarRest, kBarStart, kBarEnd);
    static_cast<BarRest&>(rest).SetSymbol(BarRest::FindRepeatSymbol(1), BarOf(0, 2).Context(edit));
    Enter(0, 1, MakeChord(0, {40}, 1024));
    Select(SelectionRange(0, 1, kBarStart, 0, 2, kBarEnd));
    const CopiedMusic copied = Copy();
    ItemPlacer(music, edit).Add(music.GetSystemStave(), 5, std::make_shared<TimeSignature>(3, 4));
    // A repeat of a bar of 4/4 doesn't fit into 3/4, so the paste is refused with a reason and bar
    // 5 keeps its rest.
    EXPECT_NE(Paster(music, edit).Paste(copied, {.bar = 5}).refusal, 0);
    EXPECT_EQ(Text(0, 5), "0 BarRest");
    // 2/2 takes the place of 3/4 and is as long as 4/4.
    ItemPlacer(music, edit).Add(music.GetSystemStave(), 5, std::make_shared<TimeSignature>(2, 2));
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = 5}).isPasted);
    EXPECT_TRUE(FindRepeatedBar(BarOf(0, 6)));
}

TEST_F(PastedSignsTest, BarsBehindAShortLastOneAreWhole) {
    const EditContext edit;
    music.AddBars(9, 1, 3 * kQuarterNote, edit);
    Enter(0, 9, MakeChord(0, {40}, 3 * kQuarterNote));
    EXPECT_EQ(music.GetLengthOfNewBars(), 3 * kQuarterNote) << "no time says anything else";
    ItemPlacer(music, edit).Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(4, 4));
    // Now the time decides: the last bar counts as cut short, and new ones get the full length.
    EXPECT_EQ(music.GetLengthOfNewBars(), kWholeNote);
}

} // namespace
