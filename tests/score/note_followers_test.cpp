/*
 * Checks that slurs, arpeggios and other signs keep their place beside the notes when these move
 * up or down on the stave. Notes move because the score is shown at another pitch, because a clef
 * changes or because they are transposed. The tests take heights before and after, often as the
 * list from GetHeights with the expected differences added by Shifted. Score and part can show
 * different heights, so many calls take a part. A step is 16 high.
 */
#include "score/edits/note_followers.h"

#include "score/bars/bar_editor.h"
#include "score/edits/item_placer.h"
#include "score/edits/selection_editor.h"
#include "score/edits/transposing_score.h"
#include "score/lines/hairpin.h"
#include "score/lines/line_kinds.h"
#include "score/lines/slur.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "score/symbols/symbol_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// A slur with fixed ends over two bars, and signs at a chord of the second one.
class NoteFollowersTest : public testing::Test {
protected:
    NoteFollowersTest() {
        BuildEmptyScore(music, 1, 6);
        HouseStyle& house = music.GetHouseStyle();
        Bars(0).AddItem(
            std::make_shared<Clef>(house.ClefStyles().Find(StyleIds::ClefTreble), kBarStart));
        // The music sounds a step, or four quarter tones, lower than it is written. Showing it as
        // it sounds therefore lowers the notes by 16.
        Bars(0).AddItem(
            std::make_shared<Transposition>(TransposingInterval{-1, -4}, TransposingInterval{}));
        // The same chord in every bar, so that the height found in one bar can be expected in the
        // others too.
        for (int bar = 1; bar <= 6; ++bar)
            BarEditor(Bars(bar), music.GetMeter(bar), EditContext())
                .InsertNoteRest(MakeChord(0, {35, 39}, 1024));
        // Starts in bar 1 and, being 1024 long, ends at the chord of bar 2. Its two ends can
        // therefore move by different amounts.
        Bars(1).AddItem(slur);
        // Made here and not at its declaration, because its line style is looked up in the house
        // style.
        arpeggio = std::make_shared<ArpeggioLine>(
            0, 1, house.LineStyles().Find(StyleIds::LineStaffArpeggio), -32, -120, 0);
        for (const std::shared_ptr<Item>& item :
             std::vector<std::shared_ptr<Item>>{arpeggio, bracket, ornament, hairpin})
            Bars(2).AddItem(item);
    }

    Bar& Bars(int bar) { return *music.GetStaveAt(0).GetBarAt(bar); }
    // Height of the first note in the chord, as the score or the given part shows it. The bar
    // needs a chord at position 0.
    int GetNoteHeight(int bar, int32_t part = kFullScore) {
        return music.GetStaveAt(0)
            .GetPartStateAtBar(PartSelection(part), bar, 0)
            .GetNoteHeight(Bars(bar).FindNoteRestAt(0, 1)->Notes()[0]);
    }
    // Shifted lists its differences in this same order, so the two have to be changed together.
    std::vector<int> GetHeights(int32_t number = kFullScore) const {
        const PartSelection part(number);
        return {slur->GetDy(part),       slur->GetRhDy(part),  arpeggio->GetDy(part),
                arpeggio->GetRhDy(part), bracket->GetDy(part), ornament->GetDy(part),
                hairpin->GetDy(part)};
    }
    // The slur's end counts as atChord, as it lies at the chord of bar 2, while its start belongs
    // to bar 1. The ornament, 300 up, has a value of its own: it goes along when notes are
    // transposed, but not when a clef or the pitch shown changes. The hairpin is expected to stay
    // in all these cases.
    static std::vector<int> Shifted(std::vector<int> heights, int slurStart, int atChord,
                                    int ofOrnament = 0) {
        const int shifts[] = {slurStart, atChord, atChord, atChord, atChord, ofOrnament, 0};
        for (size_t i = 0; i < heights.size(); ++i)
            heights[i] += shifts[i];
        return heights;
    }

    Music music;
    std::shared_ptr<Slur> slur =
        std::make_shared<Slur>(0, 1, 1024, nullptr, 0, 60, 0, 70, Slur::Magnetic::No);
    std::shared_ptr<ArpeggioLine> arpeggio;
    std::shared_ptr<SymbolItem> bracket = std::make_shared<SymbolItem>(nullptr, 0, 1, -20, -94);
    std::shared_ptr<SymbolItem> ornament = std::make_shared<SymbolItem>(nullptr, 0, 1, 0, 300);
    std::shared_ptr<CrescendoLine> hairpin =
        std::make_shared<CrescendoLine>(0, 1, 512, nullptr, 0, -160);
};

TEST_F(NoteFollowersTest, ATransposingScoreIsSoInEveryBar) {
    const int written = GetNoteHeight(6);
    const std::vector<int> before = GetHeights();
    // The edit is a temporary that ends with this statement, so the step is complete before Undo.
    SetTransposingScore(music, false, ScopedEdit(music, u"Transposing Score"));
    for (int bar = 1; bar <= 6; ++bar)
        EXPECT_EQ(GetNoteHeight(bar), written - 16) << bar;
    EXPECT_EQ(GetHeights(), Shifted(before, -16, -16));
    music.GetHistory().Undo();
    for (int bar = 1; bar <= 6; ++bar)
        EXPECT_EQ(GetNoteHeight(bar), written) << bar;
    EXPECT_EQ(GetHeights(), before);
}

TEST_F(NoteFollowersTest, ClefsTakeAlongWhatStandsAtTheNotes) {
    const std::vector<int> before = GetHeights();
    // The middle line is B4 in the treble clef and D3 in the bass clef, twelve steps lower, so the
    // same note stands 192 higher.
    constexpr int higher = 12 * 16; // in the bass clef
    ClefStyle* const bass = music.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass);
    Item* clef = nullptr;
    const auto edit = [&](auto change) {
        const ScopedEdit scoped(music, u"Clef");
        ItemPlacer placer(music, scoped);
        change(placer);
    };
    edit([&](ItemPlacer& placer) {
        // Only what is at bar 2 or later reads the new clef; the start of the slur in bar 1 stays
        // where it was.
        clef = placer.Add(music.GetStaveAt(0), 2, std::make_shared<Clef>(bass));
    });
    EXPECT_EQ(GetHeights(), Shifted(before, 0, higher));
    // Now the clef comes after the chord of bar 2, which is back in the treble clef. The pointer
    // is used again below, so Move has to keep the item itself.
    edit([&](ItemPlacer& placer) { placer.Move(*clef, music.GetStaveAt(0), 3, kBarEnd); });
    EXPECT_EQ(GetHeights(), before);
    // The end of bar 0 lies behind the treble clef at its start and before bar 1, so both ends of
    // the slur are in the bass clef.
    edit([&](ItemPlacer& placer) { placer.Move(*clef, music.GetStaveAt(0), 0, kBarEnd); });
    EXPECT_EQ(GetHeights(), Shifted(before, higher, higher));
    edit([&](ItemPlacer& placer) { placer.Remove(*clef); });
    EXPECT_EQ(GetHeights(), before);
}

// By the same way further, as its notes are on the other side of it now.
TEST_F(NoteFollowersTest, ASlurThatCrossesTheMiddleOfItsStaveTurnsOver) {
    const PartSelection part(music.GetParts().Add({&music.GetStaveAt(0)}, EditContext()));
    slur->AppendMidPoint(SlurMidPoint(SlurMidPoint::kMiddle, SlurMidPoint::kStandardHeight));
    // Just above the middle line, so that one step down takes the start to -8, on the other side.
    slur->SetDy(8, Bars(1).Context(EditContext()));
    const auto placement = [&](const PartSelection& view) {
        const Slur::Placement found = slur->GetPlacement(view);
        return std::vector{found.startDy, found.endDy, found.heights.front()};
    };
    const std::vector before = placement(part);
    // A step lower, but not in the part.
    SetTransposingScore(music, false, ScopedEdit(music, u"Transposing Score"));
    // Both ends go down 16 with the notes and 56 more to get to their other side: the start
    // arrives at -64 and the end at -2.
    EXPECT_EQ(placement(PartSelection()), (std::vector{8 - 16 - 56, 70 - 16 - 56, -256}));
    EXPECT_EQ(placement(part), before);
    music.GetHistory().Undo();
    // Score and part looked alike before the change, so the placement taken from the part serves
    // for both.
    EXPECT_EQ(placement(PartSelection()), before);
}

TEST_F(NoteFollowersTest, TransposedNotesTakeAlongWhatStandsThere) {
    int32_t part = 0;
    {
        const ScopedEdit edit(music, u"Part");
        part = music.GetParts().Add({&music.GetStaveAt(0)}, edit);
    }
    SetTransposingScore(music, false, ScopedEdit(music, u"Transposing Score"));
    const std::vector<int> inScore = GetHeights();
    const std::vector<int> inPart = GetHeights(part);
    EXPECT_EQ(inPart, Shifted(inScore, 16, 16)); // which is written a step higher
    {
        const ScopedEdit edit(music, u"Transpose");
        // From the start of bar 2 to the start of bar 3. That takes in the chord of bar 2 but
        // leaves out bar 1, where the slur starts.
        music.GetSelectionList().SelectRange(SelectionRange(0, 2, 0, 0, 3, 0), edit);
        SelectionEditor(music, edit).Transpose({.steps = 7, .quarterTones = 24});
    }
    constexpr int octave = 7 * 16;
    EXPECT_EQ(GetHeights(), Shifted(inScore, 0, octave, octave));
    // The part shows everything at the chord a step higher than the score does, yet it has to move
    // by the same octave.
    EXPECT_EQ(GetHeights(part), Shifted(inPart, 0, octave, octave));
    music.GetHistory().Undo();
    EXPECT_EQ(GetHeights(part), inPart);
}

TEST_F(NoteFollowersTest, OnTablatureTheyStayAtTheStrings) {
    {
        const ScopedEdit edit(music, u"Tablature");
        music.GetStaveAt(0).ChangeInitialStaveType(
            music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")), edit);
    }
    // Distance from the note, which is asked for its height each time, as transposing may put it
    // on another string.
    const auto height = [&] { return arpeggio->GetDy(PartSelection()) - GetNoteHeight(2); };
    arpeggio->SetDy(static_cast<int16_t>(GetNoteHeight(2) - 24), Bars(2).Context(EditContext()));
    {
        const ScopedEdit edit(music, u"Transpose");
        music.GetSelectionList().SelectRange(SelectionRange(0, 2, 0, 0, 3, 0), edit);
        SelectionEditor(music, edit).Transpose({.steps = -7, .quarterTones = -24});
    }
    EXPECT_EQ(height(), -24);
}

// Falls belong to their note, wherever they were put. Other signs go along with what they stand
// beside, but not into the stave, and pedals stay.
TEST_F(NoteFollowersTest, SignsKeepTheirSideOfTheStaveWhenNotesAreTransposed) {
    const SymbolList& symbols = music.GetHouseStyle().Symbols();
    const int fall = symbols.PositionOfName(u"Fall");
    // This has to stop the test on failure, because the number is used as an index right after it.
    ASSERT_GT(fall, 0);
    // Placed 40 above the note, and expected to move by the full 7 * 16 = 112 with it.
    const auto beside = std::make_shared<SymbolItem>(&symbols.At(fall), 0, 1, 40,
                                                     static_cast<int16_t>(GetNoteHeight(3) + 40));
    // The hairpin and the pedal have the same place, length and height, so any difference in the
    // result comes from their kind.
    const auto moved = std::make_shared<CrescendoLine>(0, 1, 512, nullptr, 0, -190);
    const auto pedal = std::make_shared<PedalLine>(0, 1, 512, nullptr, 0, -190);
    for (const std::shared_ptr<Item>& item :
         std::vector<std::shared_ptr<Item>>{beside, moved, pedal})
        Bars(3).AddItem(item);
    const PartSelection score;
    const int before = beside->GetDy(score);
    const ScopedEdit edit(music, u"Transpose");
    music.GetSelectionList().SelectRange(SelectionRange(0, 3, kBarStart, 0, 3, kBarEnd), edit);
    SelectionEditor(music, edit).Transpose({.steps = 7, .quarterTones = 24});
    EXPECT_EQ(beside->GetDy(score), before + 7 * 16);
    // -64 is the bottom line, four steps below the middle one. How far the hairpin goes is left
    // open, as long as it stays out of the stave.
    EXPECT_LE(moved->GetDy(score), -64);
    EXPECT_EQ(pedal->GetDy(score), -190);
}

} // namespace
