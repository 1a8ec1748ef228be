/*
 * Checks how far the signs of a stave step up or down from their written heights when notes, beams
 * or other signs stand in their place. One fixture sketches four bars, draws them to a surface in
 * memory and reads each item's lift from the list of drawn regions. The other does without the
 * drawers and gives a StaveSigns boxes, notes and a beam directly. Heights grow upwards, so a
 * positive lift means up. Every drawing fills the list anew, so a lift belongs to the latest Draw.
 */
#include "score/engraving/stave_signs.h"

#include "graphics/memory_surface.h"
#include "score/chords/guitar_frame.h"
#include "score/engraving/stave_drawer.h"
#include "score/engraving/system_drawer.h"
#include "score/housestyle/line_style.h"
#include "score/lines/hairpin.h"
#include "score/lyrics/lyric_item.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/staves/system_stave.h"
#include "score/symbols/symbol_item.h"
#include "score/text/system_text_item.h"
#include "score/text/text_style_change.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

#include <set>
#include <vector>

namespace {

constexpr int kBars = 4;
constexpr char kMiddle[] = "b4/1";

// The music owns the items. Tests keep references to them and find them among the regions by
// address, so a copy of an item would not be found.
class SignsOfStave : public testing::Test {
protected:
    // Whole notes on the middle line leave signs at their usual heights. A test then changes just
    // the bars that it is about, and the others serve for comparison.
    SignsOfStave() {
        for (int bar = 1; bar <= kBars; ++bar)
            sketch.Write(0, bar, 1, kMiddle);
    }

    HouseStyle& House() { return sketch.music.GetHouseStyle(); }
    template <typename Kind>
    Kind& Add(int bar, std::shared_ptr<Kind> item) {
        // The cast holds only while AddItem returns the item that it was given, or another of the
        // same type.
        return static_cast<Kind&>(*sketch.music.GetStaveAt(0).GetBarAt(bar)->AddItem(item));
    }
    // At its style's height, or away from it.
    Text& AddText(const StyleId& id, int bar, int16_t position = 0, int moved = 0,
                  const String& words = u"sul pont.") {
        // With moved at 0 the text has exactly its style's height and is free to step aside; any
        // other value makes it a text that the user has moved. The stave height of 128 is 64 on
        // each side of the middle line.
        TextStyle* const style = House().TextStyles().Find(id);
        constexpr int staveHeight = 128;
        const int dy = style->GetDefaultY(PartSelection(), staveHeight) + moved;
        return Add(bar, std::make_shared<Text>(position, StyledString(words, style), kAllVoices, 0,
                                               static_cast<int16_t>(dy)));
    }

    // Can be called again after items have changed, as it spaces and lays out the bars afresh. A
    // test that compares two drawings has to keep the first lift in a local.
    void Draw() {
        sketch.Respace();
        constexpr int width = 3800;
        constexpr int y = 1000;
        const int right = sketch.LayOut(1, kBars, 300);
        // The viewport maps 3800 units to 475 pixels each way, one pixel for 8 units. The surface
        // stays small while the layout counts in full units.
        MemorySurface surface(width / 8, width / 8);
        MusicPainter painter{PartSelection(), ScreenPainting};
        painter.SetSurface(&surface);
        painter.AttachMusic(&sketch.music);
        painter.SetViewport(width / 8, width / 8, width, width);
        regions.Clear();
        painter.SetRegionList(&regions);
        const EngravingStyles styles(sketch.music, PartSelection());
        StaveSigns signs;
        // Both drawers get the same StaveSigns through this pointer, which lets words of the
        // system make way for signs of the stave. It has to live until both have drawn.
        const DrawnStave stave{&sketch.music.GetStaveAt(0), y, 1, &signs};
        SystemDrawer::System system;
        system.staves = {stave};
        system.left = 60;
        system.right = right;
        for (int bar = 1; bar <= kBars; ++bar)
            system.bars.push_back({bar, bar});
        SystemDrawer shared(painter);
        shared.Draw(system);
        StaveDrawer(painter, styles)
            .DrawBars({stave.stave, y, 60, right, 1, kBars, system.bars, system.staves});
        painter.SetSurface(nullptr);
    }
    // Takes the first region of the item. If there is none, the test fails and the lift counts as
    // 0, so the end of the list isn't dereferenced.
    int LiftOf(const Item& item) const {
        const auto region = std::ranges::find(regions, &item, &DrawnRegion::item);
        EXPECT_NE(region, regions.end());
        return region == regions.end() ? 0 : region->lift;
    }

    ScoreSketch sketch;
    DrawnRegionList regions;
};

// Beside a beam to the next stave. All heights count from the middle of this one.
class SignsAtABeamBetweenStaves : public SignsOfStave {
protected:
    // How far signs of the sizes of boxes step up or down.
    std::vector<int> FindLifts(SignKind kind, const std::vector<PageRect>& boxes,
                               const std::vector<PageRect>& beamAndStems,
                               const std::vector<PageRect>& notes = {}) {
        constexpr int y = 500;
        // Turns heights counted from the middle line into heights on the surface: -130 becomes 500
        // - 130 = 370.
        const auto place = [](const PageRect& ink) {
            return PageRect{ink.left, y + ink.top, ink.right, y + ink.bottom};
        };
        MemorySurface surface(1000, 1000);
        MusicPainter painter{PartSelection(), PrintPainting};
        painter.SetSurface(&surface);
        painter.AttachMusic(&sketch.music);
        painter.SetViewport(1000, 1000, 1000, 1000);
        painter.SetYOrigin(y, 0);
        StaveSigns signs;
        signs.Outline().Begin(y + 64, y - 64);
        for (const PageRect& note : notes)
            signs.Outline().AddInk(place(note));
        // The notes are ink of the stave's own outline, but the beam and its stems come in through
        // BetweenStaves. Signs may stand on either side of such a beam.
        BetweenStaves between;
        between.Add(signs.Outline());
        for (const PageRect& ink : beamAndStems)
            between.AddInk(place(ink));
        std::vector<int> lifts(boxes.size());
        for (size_t i = 0; i < boxes.size(); ++i)
            StaveSigns::Draw(&signs, painter, {kind, false}, [&, i] {
                // The painter's origin is at y while nothing is moved, so ConvertY(0) - y is the
                // step. This may run as late as Finish, after the loop has gone on, so i is
                // captured by value and lifts must still exist then.
                painter.DrawBox({.flags = 0}, nullptr, boxes[i], MusicPainter::BoxKind::Closed);
                lifts[i] = painter.ConvertY(0) - y;
            });
        signs.Finish(painter);
        painter.SetSurface(nullptr);
        return lifts;
    }
};

// A little nearer to the stave when that is enough; else beyond the beam.
TEST_F(SignsAtABeamBetweenStaves, FitBeforeItOrStandBeyondIt) {
    constexpr PageRect sign{400, -130, 500, -170};
    // The sign is 40 high. It has 30 units to spare above a beam at -200 and 10 above one at -180.
    // A beam at -120 leaves 56 units under the lowest line at -64, too few for the sign with a
    // distance on both sides, so its top has to sink below -136.
    const struct {
        int beam; // its upper edge
        bool isInside;
    } cases[] = {{-200, true}, {-180, true}, {-120, false}};
    for (const auto& each : cases) {
        const int lift =
            FindLifts(SignKind::Dynamics, {sign}, {{100, each.beam, 900, each.beam - 16}})[0];
        EXPECT_EQ(sign.bottom + lift > each.beam, each.isInside) << each.beam;
        EXPECT_TRUE(each.isInside || sign.top + lift < each.beam - 16) << each.beam;
        EXPECT_LT(sign.top + lift, -64) << each.beam;
    }
}

// Else the stems of the notes beyond it would go through the letters.
TEST_F(SignsAtABeamBetweenStaves, DynamicsStayBeforeItWhenTheirHairpinGoesBeyondIt) {
    // The beam of the first row starts at 300 and misses the dynamic, which ends at 200. In the
    // second row it runs under both signs: the dynamic's lower edge of -150 is inside it and rises
    // by about 26 to -124, 16 above the beam. The stem at 500 crosses the hairpin, which therefore
    // can't do the same.
    const struct {
        PageRect beam;
        PageRect stem;
        int lift; // of the dynamic
    } cases[] = {{{300, -120, 900, -136}, {300, -80, 304, -136}, 0},
                 {{100, -140, 900, -156}, {500, -60, 504, -156}, 26}};
    for (const auto& row : cases) {
        const std::vector<int> lifts =
            FindLifts(SignKind::Dynamics, {{100, -110, 200, -150}, {260, -110, 800, -150}},
                      {row.beam, row.stem});
        EXPECT_NEAR(lifts[0], row.lift, 4);
        EXPECT_LT(lifts[1], -20);
    }
}

// Each at its own, however low the others stand.
TEST_F(SignsAtABeamBetweenStaves, FingeringsStandBesideItsStems) {
    // The first fingering ends at -110, 30 above the beam, and is 10 to the right of the stem, so
    // it stays. The second lies within this note and has to bring its top from -90 to below -140.
    constexpr PageRect noteBelow{280, -80, 320, -140};
    const std::vector<int> lifts =
        FindLifts(SignKind::Fingering, {{94, -90, 106, -110}, {294, -90, 306, -110}},
                  {{80, -140, 200, -156}, {80, -60, 84, -156}}, {noteBelow});
    EXPECT_NEAR(lifts[0], 0, 4);
    EXPECT_LT(lifts[1], -50);
}

// As a plug-in without end leaves them. Nobody sees those that would stand beyond the page.
TEST_F(SignsOfStave, ThousandsAtOnePlaceTakeNoLongerThanOthers) {
    // Texts of one style at one position pile up, each above the one before. Near the end of the
    // 3000 the pile no longer grows, which the equal lifts of the last two show.
    std::vector<const Text*> texts;
    for (int i = 0; i < 3000; ++i)
        texts.push_back(&AddText(StyleIds::TextStaffTechnique, 2));
    Draw();
    EXPECT_GT(LiftOf(*texts[100]), LiftOf(*texts[99]));
    EXPECT_EQ(LiftOf(*texts[2999]), LiftOf(*texts[2998]));
}

// Each case puts the same text into bar 2, with the notes in question, and into bar 4, which keeps
// its middle note. The second text tells a row from a single sign: in a row it takes over the lift
// of bar 2, otherwise it stays at 0.
TEST_F(SignsOfStave, StepAsideOnlyWhereNotesReachThem) {
    struct Case {
        const StyleId& style;
        const char* notes;
        int way; // up, down or none
        bool isRow = false;
    };
    // The e6 reaches a technique text above the stave, while g3 lies on the other side and leaves
    // it alone. Expression stands below, so there e3 pushes and e6 does nothing.
    const Case cases[] = {
        {StyleIds::TextStaffTechnique, "e6/4 e6/4 e6/4 e6/4", 1},
        {StyleIds::TextStaffTechnique, "g3/4 g3/4 g3/4 g3/4", 0},
        {StyleIds::TextStaffSpaceFingering, "c6/4 c6/4 c6/4 c6/4", 1, true},
        {StyleIds::TextStaffSpaceFingering, "c7/4 c7/4 c7/4 c7/4", 1}, // too far for the others
        {StyleIds::TextStaffSpaceChordsymbol, "g6/4 g6/4 g6/4 g6/4", 1, true},
        {StyleIds::TextStaffExpression, "e3/4 e3/4 e3/4 e3/4", -1},
        {StyleIds::TextStaffExpression, "e6/4 e6/4 e6/4 e6/4", 0},
    };
    for (const Case& each : cases) {
        sketch.Write(0, 2, 1, each.notes);
        Text& text = AddText(each.style, 2);
        Text& elsewhere = AddText(each.style, 4);
        Draw();
        const int lift = LiftOf(text);
        // Reduces the lift to its direction: -30 gives 0 - 1 = -1.
        EXPECT_EQ((lift > 0) - (lift < 0), each.way) << each.notes;
        EXPECT_EQ(LiftOf(elsewhere), each.isRow ? lift : 0) << each.notes;
        // Texts left in the bars would get in the way of the next case's signs. Neither reference
        // may be used after this.
        for (Text* const item : {&text, &elsewhere})
            item->GetBar()->DeleteItemNoUndo(*item);
    }
}

TEST_F(SignsOfStave, OrnamentsKeepClearOfTheirNotesUnlessTheyWereMoved) {
    Symbol& trill = House().Symbols().At(House().Symbols().PositionOfName(u"Trill"));
    sketch.Write(0, 2, 1, "e6/1");
    sketch.Write(0, 3, 1, "e6/1");
    const int height = SymbolItem().DefaultDy(PartSelection(), sketch.music.GetEngravingRules());
    const auto add = [&](int bar, int dy) -> const Item& {
        return Add(bar, std::make_shared<SymbolItem>(&trill, int16_t{0}, kAllVoices, int16_t{0},
                                                     static_cast<int16_t>(dy)));
    };
    const Item& onHighNote = add(2, height);
    // One unit off the default height is enough to count as moved, so this trill stays although
    // the same e6 is under it.
    const Item& moved = add(3, height + 1);
    const Item& onLowNote = add(4, height);
    // Bit 12 of the articulations. The region drawn for it has the kind Articulations + 12, which
    // is looked up below.
    constexpr uint16_t pause = 1 << 12;
    NoteRest& chord = *sketch.music.GetStaveAt(0).GetBarAt(2)->FindNoteRestAt(0, kAllVoices);
    chord.SetArtic(pause, chord.GetBar()->Context(EditContext()));
    Draw();
    EXPECT_GT(LiftOf(onHighNote), 0);
    EXPECT_EQ(LiftOf(moved), 0);
    EXPECT_EQ(LiftOf(onLowNote), 0);

    // A chord has regions for several parts, so the kind is compared besides the item. The part
    // must have been drawn, as the result is dereferenced at once.
    const auto findRegion = [&](const Item& item, int part) {
        return *std::ranges::find_if(regions, [&](const DrawnRegion& region) {
            return region.item == &item && region.kind == part;
        });
    };
    // The pause stands outside the trill: its lower edge is above the trill's upper one.
    EXPECT_GT(findRegion(chord, NoteRestPart::Articulations + 12).bottom,
              findRegion(onHighNote, 0).top);
}

TEST_F(SignsOfStave, KeepClearOfTheFretsOfTheTopString) {
    StaveType* const tab = House().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar"));
    sketch.music.GetStaveAt(0).SetInitialStaveType(tab);
    LineStyle* const style = House().LineStyles().Find(StyleIds::LineStaffMutePalm);
    const int16_t dy = style->TypeOptions.DefaultDy;
    // Lasts the whole bar, as 1024 is eight quavers of 128. Both ends have the style's height, so
    // the line is free to move.
    const auto addLine = [&](int bar) -> const Line& {
        return Add(bar, std::make_shared<Line>(int16_t{0}, uint8_t{1}, 1024, style, int16_t{0}, dy,
                                               int16_t{0}, dy));
    };
    // String 5 is the top one and goes into bar 2, string 0 into bar 3. The two lines then differ
    // only in what stands under them.
    for (const int string : {5, 0}) {
        auto chord = std::make_shared<NoteRest>(int16_t{0}, uint8_t{1}, 1024);
        Note note(39, NaturalPitch(39));
        note.SetStringNum(string);
        chord->BuildNotes().Insert(note);
        const int bar = string == 5 ? 2 : 3;
        // The fixture's whole note begins at the same position and has to go before the new chord
        // comes.
        sketch.music.GetStaveAt(0).GetBarAt(bar)->DeleteItemNoUndo(
            *sketch.music.GetStaveAt(0).GetBarAt(bar)->FindNoteRestAt(0, kAllVoices));
        Add(bar, chord);
    }
    const Line& onTop = addLine(2);
    const Line& below = addLine(3);
    Draw();
    EXPECT_GT(LiftOf(onTop), LiftOf(below));
}

TEST_F(SignsOfStave, DynamicsAndTheirHairpinsKeepOneHeight) {
    // Only the second half of the bar has a low note. It reaches the hairpin but not the p under
    // the b4, so equal lifts mean that the hairpin takes its dynamics along, also the f where it
    // ends.
    sketch.Write(0, 2, 1, "b4/2 e3/2");
    LineStyle* const style = House().LineStyles().Find(StyleIds::LineStaffHairpinCrescendo);
    const int16_t dy = style->TypeOptions.DefaultDy;
    const Text& start = AddText(StyleIds::TextStaffExpression, 2, 0, 0, u"p");
    const Text& end = AddText(StyleIds::TextStaffExpression, 3, 0, 0, u"f");
    // Half a bar into bar 4 and away from the hairpin's end, so it doesn't belong to that group.
    const Text& later = AddText(StyleIds::TextStaffExpression, 4, 512, 0, u"p");
    const Line& hairpin =
        Add(2, std::make_shared<CrescendoLine>(int16_t{0}, uint8_t{1}, 1024, style, int16_t{0}, dy,
                                               int16_t{0}, dy));
    Draw();
    EXPECT_LT(LiftOf(hairpin), 0);
    EXPECT_EQ(LiftOf(start), LiftOf(hairpin));
    EXPECT_EQ(LiftOf(end), LiftOf(hairpin));
    EXPECT_EQ(LiftOf(later), 0);
}

TEST_F(SignsOfStave, HairpinsKeepTheirPlaceBesideADynamicThatWasNudged) {
    sketch.Write(0, 2, 1, "e3/1");
    LineStyle* const style = House().LineStyles().Find(StyleIds::LineStaffHairpinCrescendo);
    const auto addHairpin = [&](int bar, int16_t dy) -> const Item& {
        return Add(bar, std::make_shared<CrescendoLine>(int16_t{0}, uint8_t{1}, 1024, style,
                                                        int16_t{0}, dy, int16_t{0}, dy));
    };
    const int16_t usual = style->TypeOptions.DefaultDy;
    const Item& hairpin = addHairpin(2, usual);
    const Item& imported = addHairpin(4, -Hairpin::kImportedHeight);
    Draw();
    const int lift = LiftOf(hairpin);
    EXPECT_LT(lift, 0);
    // A hairpin at this special height is drawn at the style's: -kImportedHeight plus a lift of
    // kImportedHeight + usual leaves usual.
    EXPECT_EQ(LiftOf(imported), Hairpin::kImportedHeight + usual);
    // Puts the dynamic 16 units lower than the hairpin's own drop would take it. As a moved sign
    // it must not pull the hairpin down with it.
    AddText(StyleIds::TextStaffExpression, 2, 0, lift - 16, u"p");
    Draw();
    EXPECT_EQ(LiftOf(hairpin), lift);
}

TEST_F(SignsOfStave, DynamicsKeepTheirPlaceBesideAHairpinThatWasNudged) {
    sketch.Write(0, 2, 1, "e3/1");
    const Text& dynamic = AddText(StyleIds::TextStaffExpression, 2, 0, 0, u"p");
    Draw();
    const int lift = LiftOf(dynamic);
    EXPECT_LT(lift, 0);
    LineStyle* const style = House().LineStyles().Find(StyleIds::LineStaffHairpinCrescendo);
    constexpr int nudge = 24;
    // The hairpin goes 24 units further down than the drop just measured for the dynamic alone,
    // which must not follow it.
    const auto dy = static_cast<int16_t>(style->TypeOptions.DefaultDy + lift - nudge);
    Add(2, std::make_shared<CrescendoLine>(int16_t{0}, uint8_t{1}, 1024, style, int16_t{0}, dy,
                                           int16_t{0}, dy));
    Draw();
    EXPECT_EQ(LiftOf(dynamic), lift);
}

TEST_F(SignsOfStave, WhatTheUserMovedStaysAndOthersGiveWay) {
    constexpr int upToOthers = 40;
    const Text& moved = AddText(StyleIds::TextStaffTechnique, 2, 0, upToOthers);
    const Text& chord = AddText(StyleIds::TextStaffSpaceChordsymbol, 2, 0, 0, u"Cm7");
    Draw();
    EXPECT_EQ(LiftOf(moved), 0);
    EXPECT_GT(LiftOf(chord), 0);
}

TEST_F(SignsOfStave, RomanNumeralsStandInARowBelowTheFigures) {
    using namespace StyleIds;
    AddText(TextStaffSpaceFiguredbass, 1, 0, 0, u"6\\n\\5");
    const Text& underFigures = AddText(TextStaffSpaceRomannumerals, 1, 0, 0, u"V");
    // There are no figures in bar 3, yet this numeral has to sink as far as the one in bar 1 to
    // keep the row level.
    const Text& alone = AddText(TextStaffSpaceRomannumerals, 3, 0, 0, u"I");
    Draw();
    EXPECT_LT(LiftOf(underFigures), 0);
    EXPECT_EQ(LiftOf(underFigures), LiftOf(alone));
}

TEST_F(SignsOfStave, VersesMoveAsAWhole) {
    // The c3 reaches only the words near it, but the rest of the verse has to come along.
    sketch.Write(0, 3, 1, "b4/2 c3/2");
    sketch.Sing(0, 1, u"one two-three four five");
    Draw();
    // A set keeps equal lifts once, so a single entry means that all syllables moved alike.
    std::set<int> lifts;
    for (const DrawnRegion& region : regions)
        if (region.item && region.item->TypeId() == TypeCode::LyricItem) lifts.insert(region.lift);
    ASSERT_EQ(lifts.size(), 1u);
    EXPECT_LT(*lifts.begin(), 0);
}

TEST_F(SignsOfStave, VersesUnderATallOneMakeRoomAndStayWhole) {
    const StyleId* const verses[] = {&StyleIds::TextStaffSpaceHypenLyricsVerse1,
                                     &StyleIds::TextStaffSpaceHypenLyricsVerse2,
                                     &StyleIds::TextStaffSpaceHypenLyricsVerse3};
    std::vector<const Item*> syllables[3];
    for (int bar = 1; bar <= kBars; ++bar)
        for (int verse = 0; verse < 3; ++verse) {
            TextStyle* const style = House().TextStyles().Find(*verses[verse]);
            // One enlarged syllable in bar 2 makes its whole verse sink, and the whole third verse
            // below it. The first verse is above and stays.
            const String tall = SizeChange(150).GetCode() + u"la";
            const String text = verse == 1 && bar == 2 ? tall : String(u"la");
            syllables[verse].push_back(
                &Add(bar, std::make_shared<LyricItem>(0, StyledString(text, style), 0, nullptr,
                                                      style->GetDefaultY(PartSelection(), 128))));
        }
    Draw();
    const auto lifts = [&](int verse) {
        std::set<int> all;
        for (const Item* const syllable : syllables[verse])
            all.insert(LiftOf(*syllable));
        return all;
    };
    EXPECT_EQ(lifts(0), std::set<int>{0});
    // These have to be assertions, because the checks below read the first entry of each set.
    ASSERT_EQ(lifts(1).size(), 1u);
    ASSERT_EQ(lifts(2).size(), 1u);
    EXPECT_LT(*lifts(1).begin(), 0);
    EXPECT_LT(*lifts(2).begin(), 0);
}

// Files of other programs may give a syllable any line.
TEST_F(SignsOfStave, SyllablesAreLyricsWhateverTheirLine) {
    LineStyle* const line = House().LineStyles().Find(StyleId(u"line.staff.plain"));
    ASSERT_NE(line, nullptr);
    TextStyle* const style = House().TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse1);
    for (int bar = 1; bar <= kBars; ++bar)
        Add(bar, std::make_shared<LyricItem>(0, StyledString(u"la", style), 1024, line,
                                             style->GetDefaultY(PartSelection(), 128)));
    Draw();
    // Counts text parts only, as the line of a syllable can have a region of its own. One for each
    // bar means that no text was lost to the line's style.
    EXPECT_EQ(std::ranges::count_if(regions,
                                    [](const DrawnRegion& region) {
                                        return region.item &&
                                               region.item->TypeId() == TypeCode::LyricItem &&
                                               region.kind == LyricItem::kTextPart;
                                    }),
              kBars);
}

TEST_F(SignsOfStave, WordsOfTheSystemStandAboveDiagrams) {
    TextStyle* const style = House().TextStyles().Find(StyleIds::TextSystemTempo);
    const auto addTempo = [&](int bar) -> Item& {
        return *sketch.music.GetSystemStave().GetBarAt(bar)->AddItem(
            std::make_shared<SystemTextItem>(0, StyledString(u"Gently", style)));
    };
    const Item& tempo = addTempo(1);
    const Item& next = addTempo(2);
    const Item& elsewhere = addTempo(3);
    StaveType* const guitar = House().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar"));
    for (const int bar : {1, 2}) {
        const auto frame = std::make_shared<GuitarFrame>(guitar, ChordName(u"Cm"), House());
        // The diagrams stand at 100 in bar 1 and 90 in bar 2. Alone, the second tempo would need
        // 10 units less than the first. The frame is in no bar yet, so the context has to name it.
        frame->SetDy(static_cast<int16_t>(110 - 10 * bar), BarEditContext(EditContext(), bar));
        Add(bar, frame);
    }
    Draw();
    EXPECT_GT(LiftOf(tempo), 0);
    EXPECT_EQ(LiftOf(next), LiftOf(tempo)) << "nearly level looks like a mistake";
    EXPECT_EQ(LiftOf(elsewhere), 0);
}

TEST_F(SignsOfStave, DiagramsStandLevelWithTheNextOneBehindTheBarline) {
    StaveType* const guitar = House().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar"));
    const auto add = [&](int bar, int16_t position) -> const Item& {
        const auto frame = std::make_shared<GuitarFrame>(guitar, ChordName(u"Cm"), House());
        const BarEditContext building(EditContext(), bar);
        const PartSelection part;
        const StaveState state = sketch.music.GetStaveAt(0).GetPartStateAtBar(part, bar);
        frame->SetPosition(position, building);
        // Takes the default height for the stave's state in this bar, so the diagram doesn't count
        // as moved.
        frame->SetDy(frame->GetDefaultY(part, state), building);
        frame->KeepLowestFret(12); // with its number at the side
        return Add(bar, frame);
    };
    sketch.Write(0, 1, 1, "b4/4 b4/4 b4/4 b4/8 b4/8");
    // Seven quavers into the bar, at its last note, so the next diagram follows directly after the
    // barline.
    const Item& last = add(1, 7 * kQuarterNote / 2);
    const Item& next = add(2, 0);
    Draw();
    EXPECT_EQ(LiftOf(next), LiftOf(last));
}

} // namespace
