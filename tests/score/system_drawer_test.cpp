#include "score/engraving/system_drawer.h"

#include "score/edits/respacer.h"
#include "score/engraving/stave_drawer.h"
#include "score/instruments/instrument_list.h"
#include "score/lines/repeat_time_line.h"
#include "score/music_parts.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/drawing.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

#include <climits>
#include <set>

namespace {

class Signs : public testing::Test {
protected:
    Signs() {
        // Four quarter notes fill each bar, at positions 0, 256, 512 and 768, with the bar ending
        // at 1024. The tests name gaps by these positions.
        for (int bar = 1; bar <= 3; ++bar)
            for (int stave = 0; stave < 2; ++stave)
                sketch.Write(stave, bar, 1, "c5/4 c5/4 c5/4 c5/4");
    }

    Item& AddToSystem(int bar, std::shared_ptr<Item> item) {
        SystemStave& system = sketch.music.GetSystemStave();
        Item* const added = system.GetBarAt(bar)->AddItem(std::move(item));
        // The states along the stave are derived from its items, so they are made invalid from
        // this bar on after each addition.
        system.InvalidateStates(bar);
        return *added;
    }
    Item& AddToStave(int stave, int bar, std::shared_ptr<Item> item) {
        Item* const added = sketch.music.GetStaveAt(stave).GetBarAt(bar)->AddItem(std::move(item));
        sketch.music.GetStaveAt(stave).InvalidateStates(bar);
        return *added;
    }
    const SpacingList& Spacings(int bar) {
        return sketch.music.GetScoreBar(bar).GetSpacings(kFullScore);
    }

    // The whole system, as it is printed.
    DrawnRegionList Draw(const PartSelection& part = PartSelection()) {
        // The right edge is laid out anew for each drawing, as items added since the last one may
        // have moved the barlines.
        system.right = sketch.LayOut(1, 3, 200);
        DrawnRegionList regions;
        MusicPainter painter{part, PrintPainting};
        const Drawing drawing(painter, sketch.music, regions, 4);
        SystemDrawer(painter).Draw(system);
        return regions;
    }

    ScoreSketch sketch{2};
    // The upper stave comes first. Tests that show a part or a multirest change these lists before
    // they draw.
    SystemDrawer::System system{
        .staves = {{&sketch.music.GetStaveAt(0), 900, 1}, {&sketch.music.GetStaveAt(1), 400, 0}},
        .bars = {{1, 1}, {2, 2}, {3, 3}},
        .left = 50};
};

TEST_F(Signs, StandBesideEachOther) {
    sketch.Respace();
    // The room of the last quarter note, taken before the clef comes, to show below that the clef
    // doesn't eat into it.
    const int oldWidth = SumGaps(Spacings(1), 768, 1024);
    const Item& clef =
        AddToStave(1, 1, std::make_shared<Clef>(sketch.FindClef(StyleIds::ClefBass), kBarEnd));
    const Item& key = AddToStave(1, 1, std::make_shared<KeySignature>(3, true, kBarEnd));
    const Item& otherKey = AddToStave(0, 1, std::make_shared<KeySignature>(3, true, kBarEnd));
    sketch.Respace();

    // Clef, barline, key: the key has a room of its own behind the barline.
    const PartSelection score;
    // What lies between 1024 and the bar end is the room behind the barline.
    const int keyRoom = SumGaps(Spacings(1), 1024, kBarEnd);
    EXPECT_GT(keyRoom, 100);
    // Offsets count from the end of the bar to the left. The key lies within its room, and the
    // clef more than 32 beyond it, before the barline.
    EXPECT_GT(key.GetDx(score), -keyRoom);
    // Keys of both staves line up.
    EXPECT_EQ(key.GetDx(score), otherKey.GetDx(score));
    EXPECT_LT(clef.GetDx(score), -keyRoom - 32);
    EXPECT_GE(SumGaps(Spacings(1), 768, 1024), oldWidth);
    // Bar 2 has no key at its end and so gets no such room.
    EXPECT_EQ(SumGaps(Spacings(2), 1024, kBarEnd), 0);
}

TEST_F(Signs, ComeAndGoWithoutTrace) {
    AddToStave(0, 1, std::make_shared<Clef>(sketch.FindClef(StyleIds::ClefBass), kBarEnd));
    sketch.Respace();
    Item& clef = *sketch.music.GetStaveAt(0).GetBarAt(1)->FindItem(TypeCode::Clef, 0, kBarEnd);
    const EditContext edit;
    // The place set by hand differs from the one the spacing chose, so the test can tell a true
    // return from a fresh placing.
    clef.SetDx(clef.GetDx(edit) - 5, clef.GetBar()->Context(edit)); // by hand
    const int before = clef.GetDx(edit);

    Item& key = AddToStave(0, 1, std::make_shared<KeySignature>(-2, true, kBarEnd));
    Respacer respacer(sketch.music, edit);
    respacer.PlaceItem(key);
    // The key needs room to the right of the clef and pushes it left.
    EXPECT_LT(clef.GetDx(edit), before - 32);
    // The key is released while it is still in its bar; the clef must then be back exactly, with
    // its 5 units by hand.
    respacer.ReleaseItem(key);
    EXPECT_EQ(clef.GetDx(edit), before);
}

TEST_F(Signs, PartsKeepTheirPlacesWhenAnotherStaveNeedsMoreRoom) {
    const EditContext edit;
    Music& music = sketch.music;
    // The part holds the upper stave alone, so the six flats of the lower one can't concern it.
    const PartSelection part(music.GetParts().Add({&music.GetStaveAt(0)}, edit));
    Respacer respacer(music, edit);
    Item& upper = AddToStave(0, 1, std::make_shared<KeySignature>(-1, true, kBarEnd));
    respacer.PlaceItem(upper);
    const int before = upper.GetDx(part);
    respacer.PlaceItem(AddToStave(1, 1, std::make_shared<KeySignature>(-6, true, kBarEnd)));
    // In the score both keys share one room, and six flats need more of it than one.
    EXPECT_LT(upper.GetDx(edit), before);
    EXPECT_EQ(upper.GetDx(part), before);
}

TEST_F(Signs, TimesKeepClearOfTheNotes) {
    const Item& time = AddToSystem(2, std::make_shared<TimeSignature>(3, 4));
    sketch.Respace();
    // The time isn't shifted; the first note makes way instead.
    EXPECT_EQ(time.GetDx(PartSelection()), 0);
    EXPECT_GT(Spacings(2)[0].GetGapBefore(), 16);
    EXPECT_GE(SumGaps(Spacings(2), kBarStart, 0), 24 + 48);
}

TEST_F(Signs, TimesStandBeforeTheRepeatOfTheirBar) {
    const Item& time = AddToSystem(2, std::make_shared<TimeSignature>(3, 4));
    AddToSystem(2, std::make_shared<SpecialBarline>(BarlineType::StartRepeat, kBarStart));
    sketch.Respace();
    const PartSelection part;
    StaveState state(part, &sketch.music.GetSystemStave());
    // This state is made by hand and has to be given the engraving rules before an extent is asked
    // for.
    state.SetEngravingRules(&sketch.music.GetEngravingRules());
    int16_t left = 0;
    int16_t right = 0;
    ASSERT_TRUE(time.GetExtent(part, state, left, right));
    // The right edge of the time stays left of the point where the bar begins, and the gap before
    // the first note holds at least the whole sign.
    EXPECT_LT(time.GetDx(part) + right, 0);
    EXPECT_GE(Spacings(2)[0].GetGapBefore(), right - left);
}

TEST_F(Signs, ATempoAlignedToThePageStandsOverItsSystem) {
    TextStyle& style = *sketch.music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemTempo);
    style.SetFlags(style.GetFlags() | TextStyle::PageAligned);
    const Item& tempo =
        AddToSystem(2, std::make_shared<SystemTextItem>(256, StyledString(u"Lento", &style)));
    const MusicOptions& rules = sketch.music.GetEngravingRules();
    for (const DrawnRegion& region : Draw())
        if (region.item == &tempo) {
            // The left edge comes from the page margin and not from bar 2, where the tempo is
            // attached.
            EXPECT_EQ(region.left, rules.GetRightPageLMargin(PartSelection()));
            // Above the top line of the upper stave, 964.
            EXPECT_GT(region.bottom, 900 + 64);
            return;
        }
    ADD_FAILURE() << "it isn't drawn with its system";
}

TEST_F(Signs, AStaveShowsATimeOfItsOwnInPlaceOfTheOther) {
    Item& time = AddToSystem(2, std::make_shared<TimeSignature>(6, 8));
    // Lies halfway between the middle lines, so the bottom of a region tells its stave.
    constexpr int betweenStaves = 650;
    const auto findStaves = [&](const Editable& item) {
        sketch.Respace();
        std::set<int> staves;
        for (const DrawnRegion& region : Draw())
            if (region.item == &item) staves.insert(region.bottom > betweenStaves ? 0 : 1);
        return staves;
    };
    EXPECT_EQ(findStaves(time), (std::set<int>{0, 1}));

    // It needs the room that the other one does, and takes its place.
    const int width = SumGaps(Spacings(2), kBarStart, 0);
    TextStyle* const style =
        sketch.music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTimesigOnestaffonly);
    const StyledString words(TimeSignature::MakeStackedText(u"12", u"16"), style);
    const Item& own = AddToStave(0, 2, std::make_shared<Text>(kBarStart, words));
    // The upper stave has its own time now, and the common one is left to the lower stave.
    EXPECT_EQ(findStaves(time), (std::set<int>{1}));
    // The stacked 12 over 16 is wider than 6 over 8, so the room must grow with it.
    EXPECT_GT(SumGaps(Spacings(2), kBarStart, 0), width);
    EXPECT_EQ(own.GetDx(PartSelection()), time.GetDx(PartSelection()));
}

// A new key behind the barline doesn't push them into the next bar.
TEST_F(Signs, WordsAtTheEndOfABarAndRehearsalMarksStandOverTheBarline) {
    Music& music = sketch.music;
    TextStyle* const style = music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemRepeat);
    const Item& fine =
        AddToSystem(1, std::make_shared<SystemTextItem>(kBarEnd, StyledString(u"Fine", style)));
    const Item& mark = AddToSystem(2, std::make_shared<RehearsalMark>(int16_t{kBarStart}));
    const auto findPlaces = [&] {
        const DrawnRegionList regions = Draw();
        const int barline = Spacings(1).BarEnd().GetX();
        // INT_MIN means not drawn. Without the two checks below, the final comparison would also
        // hold if neither item appeared at all.
        std::pair<int, int> places{INT_MIN, INT_MIN};
        for (const DrawnRegion& region : regions) {
            // Words are measured by their right edge and the mark by its left, both from the
            // barline, so the places stay comparable when the barline itself moves.
            if (region.item == &fine) places.first = region.right - barline;
            if (region.item == &mark) places.second = region.left - barline;
        }
        return places;
    };
    sketch.Respace();
    const std::pair<int, int> places = findPlaces();
    EXPECT_GT(places.first, INT_MIN);
    EXPECT_GT(places.second, INT_MIN);
    AddToStave(0, 1, std::make_shared<KeySignature>(4, true, kBarEnd));
    sketch.Respace();
    EXPECT_EQ(findPlaces(), places);
}

// Files of others have them end just before it.
TEST_F(Signs, EndingsOverSilentBarsStopBeforeTheBarline) {
    for (int bar = 1; bar <= 3; ++bar)
        for (const auto& stave : sketch.music.Staves())
            for (const std::shared_ptr<Item>& note : stave->GetBarAt(bar)->Items().Copy())
                stave->GetBarAt(bar)->DeleteItemNoUndo(*note);
    LineStyle* const style =
        sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineSystemRepeat1st);
    // One unit short of the whole bar.
    const Item& ending =
        AddToSystem(2, std::make_shared<RepeatTimeLine>(kBarStart, kWholeNote - 1, style));
    sketch.Respace();
    int right = 0;
    for (const DrawnRegion& region : Draw())
        if (region.item == &ending) right = std::max<int>(right, region.right);
    // Past the first barline, so the ending is really drawn over bar 2 and not merely missing with
    // a right edge of 0.
    EXPECT_GT(right, Spacings(1).BarEnd().GetX());
    EXPECT_LT(right, Spacings(2).BarEnd().GetX());
}

TEST_F(Signs, EndingsBeginAtTheBarlineWhereTheKeyChanges) {
    LineStyle* const style =
        sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineSystemRepeat1st);
    // Its position is the start of bar 2, but the five sharps stand between the barline and the
    // first note. The line has to begin before them.
    const Item& ending =
        AddToSystem(2, std::make_shared<RepeatTimeLine>(kBarStart, kWholeNote, style));
    for (const int stave : {0, 1})
        AddToStave(stave, 1, std::make_shared<KeySignature>(5, true, kBarEnd));
    sketch.Respace();
    int left = INT_MAX;
    for (const DrawnRegion& region : Draw())
        if (region.item == &ending) left = std::min<int>(left, region.left);
    EXPECT_NEAR(left, Spacings(1).BarEnd().GetX(), 16);
}

TEST_F(Signs, ASingersPartHasBarsWhereTheScoreHasLinesBetweenStaves) {
    Music& music = sketch.music;
    const PartSelection part(music.GetParts().Add({&music.GetStaveAt(0)}, EditContext()));
    music.GetEngravingRules().SetDefaultBarlineType(
        static_cast<uint8_t>(BarlineType::BetweenStaves), EditContext());
    sketch.Respace();
    const auto hasBarlineAt = [&](int bottom, int top, const DrawnRegionList& regions) {
        return std::any_of(regions.begin(), regions.end(), [&](const DrawnRegion& region) {
            return region.item == &music.GetScoreBar(1) && region.bottom == bottom &&
                   region.top == top;
        });
    };
    // From the top line of the lower stave, 464, to the bottom line of the upper one, 836.
    EXPECT_TRUE(hasBarlineAt(400 + 64, 900 - 64, Draw()));
    // The system must match the part, which has the upper stave only. With no stave below, the
    // barline crosses the stave itself, from 836 to 964.
    system.staves.pop_back();
    EXPECT_TRUE(hasBarlineAt(900 - 64, 900 + 64, Draw(part)));
}

// At the end of a system that is the next one's matter.
TEST_F(Signs, AStaveThatComesBackWithinASystemHasItsClef) {
    // The stave starts without lines and without a clef, so a clef can appear only where the
    // change brings the lines back.
    StaveType hidden;
    hidden.SetStaveLines(0);
    hidden.InitialClef = false;
    StaveType* const lines = sketch.music.GetHouseStyle().GetDefaultStaveType();
    Stave& stave = sketch.music.GetStaveAt(0);
    stave.SetInitialStaveType(&hidden);
    sketch.Respace();
    // Regions are matched by address against the clef that the state of the stave gives.
    const Clef* const clef = stave.GetPartStateAtBar(PartSelection(), 1).GetClef();
    const auto findClef = [&]() -> std::optional<int> {
        const int right = sketch.LayOut(1, 3, 200);
        DrawnRegionList regions;
        MusicPainter painter{PartSelection(), PrintPainting};
        const Drawing drawing(painter, sketch.music, regions, 4);
        const EngravingStyles styles(sketch.music, PartSelection());
        StaveDrawer(painter, styles).DrawLines({&stave, 900, 50, right, 1, 3});
        for (const DrawnRegion& region : regions)
            if (region.item == clef) return region.right;
        return std::nullopt;
    };
    Item& change = AddToStave(0, 3, std::make_shared<StaveTypeChange>(lines, kBarEnd));
    EXPECT_FALSE(findClef());
    change.GetBar()->DeleteItemNoUndo(change);
    AddToStave(0, 2, std::make_shared<StaveTypeChange>(lines, kBarEnd));
    const std::optional<int> right = findClef();
    ASSERT_TRUE(right);
    // The clef stands at the end of bar 2, before its barline, ready for the notes of bar 3.
    EXPECT_LT(*right, Spacings(2).BarEnd().GetX());
    EXPECT_GT(*right, Spacings(1).BarEnd().GetX());

    // Another stave's new key has its room behind the barline.
    AddToStave(1, 2, std::make_shared<KeySignature>(4, true, kBarEnd));
    sketch.Respace();
    // A clef that isn't drawn counts as INT_MAX and fails the next check.
    const int rightBesideKey = findClef().value_or(INT_MAX);
    EXPECT_LT(rightBesideKey, Spacings(2).BarEnd().GetX());
    // The stave outlives the local type and must not keep pointing to it.
    stave.SetInitialStaveType(lines);
}

// A cue in the bass clef, in the parts alone, and the clef of the player behind it.
TEST_F(Signs, SystemsBeginWithTheClefOfTheFirstNotesThatTheyShow) {
    const auto addClef = [&](const StyleId& id, int bar, int16_t position) {
        Item& clef = AddToStave(0, bar, std::make_shared<Clef>(sketch.FindClef(id), position));
        clef.SetVisibility(ItemVisibility::PartsOnly, clef.GetBar()->Context(EditContext()));
        return &clef;
    };
    // The bass clef reigns from the middle of bar 1 to the middle of bar 2, but is shown in parts
    // only, as is the treble clef that ends it.
    addClef(StyleIds::ClefBass, 1, 512);
    const Item* const own = addClef(StyleIds::ClefTreble, 2, 512);
    const auto findClef = [&](int firstBar, int lastBar = 3) -> const Editable* {
        const int right = sketch.LayOut(1, 3, 200);
        DrawnRegionList regions;
        MusicPainter painter{PartSelection(), PrintPainting};
        const Drawing drawing(painter, sketch.music, regions, 4);
        const EngravingStyles styles(sketch.music, PartSelection());
        StaveDrawer(painter, styles)
            .DrawSystemStart({&sketch.music.GetStaveAt(0), 900, 50, right, firstBar, lastBar});
        // Only the start of the system is drawn, so the first region tells which clef was chosen;
        // null means that none was drawn.
        return regions.begin() == regions.end() ? nullptr : regions.begin()->item;
    };
    const Editable* const first = findClef(1);
    EXPECT_NE(findClef(2), own) << "notes are shown before it";
    // Turns the items before the given position into ones for parts only, so the score begins with
    // a later note.
    const auto hideNotes = [&](int bar, int end) {
        for (Item* const item : sketch.music.GetStaveAt(0).GetBarAt(bar)->Items())
            if (item->Position() < end)
                item->SetVisibility(ItemVisibility::PartsOnly,
                                    item->GetBar()->Context(EditContext()));
    };
    hideNotes(2, 512);
    // The first shown note of bar 2 is now at 512, where the treble clef already holds.
    EXPECT_EQ(findClef(2), own);
    EXPECT_EQ(findClef(3), own);
    hideNotes(1, kBarEnd);
    EXPECT_EQ(findClef(1, 1), first) << "no notes, and the cue's clef";
}

TEST_F(Signs, RepeatsAreDrawn) {
    // Given no position, unlike the start repeat below, which is placed at the start of its bar.
    const Item& ends = AddToSystem(1, std::make_shared<SpecialBarline>(BarlineType::EndRepeat));
    AddToSystem(2, std::make_shared<SpecialBarline>(BarlineType::StartRepeat, kBarStart));
    Music& music = sketch.music;
    const EditContext edit;
    sketch.Respace();
    // Draws afresh at each call and gathers the pairs of bottom and top, so a line that runs
    // through both staves shows as a single pair.
    const auto heightsOf = [&](const Editable& item) {
        std::set<std::pair<int, int>> heights;
        for (const DrawnRegion& region : Draw())
            if (region.item == &item) heights.insert({region.bottom, region.top});
        return heights;
    };
    // Lines as high as each stave, and dots in the spaces around the middle lines.
    std::set<std::pair<int, int>> heights = heightsOf(ends);
    for (int middle : {900, 400})
        for (int dot : {-16, 16}) {
            const bool isThere = std::any_of(heights.begin(), heights.end(), [&](const auto& y) {
                // The centre of a dot lies 16 above or below the middle line, which is half a
                // space; 1 is allowed for rounding.
                return std::abs((y.first + y.second) / 2 - middle - dot) <= 1;
            });
            EXPECT_TRUE(isThere) << middle + dot;
        }
    EXPECT_TRUE(heights.contains({900 - 64, 900 + 64}));
    EXPECT_TRUE(heights.contains({400 - 64, 400 + 64}));

    // Small staves have small barlines.
    music.GetStaveAt(0).SetSmall(true, edit);
    // Three quarters of the normal height: 48 in place of 64.
    EXPECT_TRUE(heightsOf(ends).contains({900 - 48, 900 + 48}));
    // The heights below count on a stave of full size again.
    music.GetStaveAt(0).SetSmall(false, edit);

    // A key stands between the barline and the repeat.
    const Editable& barline = music.GetScoreBar(2);
    Item& next =
        AddToSystem(3, std::make_shared<SpecialBarline>(BarlineType::StartRepeat, kBarStart));
    // The start repeat of bar 3 takes the place of the barline before it, which then has no region
    // of its own.
    EXPECT_TRUE(heightsOf(barline).empty());
    Item& key = AddToStave(0, 2, std::make_shared<KeySignature>(2, true, kBarEnd));
    sketch.Respace();
    EXPECT_FALSE(heightsOf(barline).empty());
    // Both would otherwise alter the later drawings. The references are of no use from here on.
    for (Item* const item : {&key, &next})
        item->GetBar()->DeleteItemNoUndo(*item);
    sketch.Respace();

    // In a group they run through.
    const auto group = std::make_shared<Barline>(music.GetStaveAt(0));
    // The group spans both staves, so one line runs from 336, the bottom of the lower stave, to
    // 964, the top of the upper.
    group->InsertStaveAtIndex(music.GetStaveAt(1), 1, edit);
    music.GetInstruments().GetBarlines().Append(group, edit);
    EXPECT_TRUE(heightsOf(ends).contains({400 - 64, 900 + 64}));

    // A multirest ends with the barline of its last bar.
    const Item& final = AddToSystem(3, std::make_shared<SpecialBarline>(BarlineType::Final));
    // Bars 2 and 3 are drawn as one, and the final barline belongs to the last of them.
    system.bars = {{1, 1}, {2, 3}};
    EXPECT_TRUE(heightsOf(final).contains({400 - 64, 900 + 64}));

    // Lines that end within the bar have no part in the barline after it.
    StaveType* const threeLines =
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.percussion.3"));
    AddToStave(1, 1, std::make_shared<StaveTypeChange>(threeLines, 512));
    // Three lines reach only one space of 32 from the middle, so the barline ends at 368. The
    // change falls within bar 1, and what counts is the stave as it is at the barline.
    EXPECT_TRUE(heightsOf(ends).contains({400 - 32, 900 + 64}));

    // Chant has none at all.
    threeLines->Barlines = false;
    heights = heightsOf(ends);
    EXPECT_TRUE(heights.contains({900 - 64, 900 + 64}));
    // The lower stave ends at 464, so nothing with its bottom above 700 belongs to it.
    EXPECT_TRUE(std::ranges::all_of(heights, [](const auto& y) { return y.first > 700; }));

    // A stave that comes back has the barline before it.
    auto& types = music.GetHouseStyle().StaveTypes();
    StaveType* const hidden = types.Find(StyleId(u"stafftype.percussion.2"));
    // The type is emptied in place and then serves as a stave that is hidden during bar 2.
    hidden->SetStaveLines(0);
    AddToStave(1, 2, std::make_shared<StaveTypeChange>(hidden));
    AddToStave(
        1, 3,
        std::make_shared<StaveTypeChange>(types.Find(StyleId(u"stafftype.percussion.5.drumset"))));
    // Each bar stands alone again after the multirest, or bar 2 would have no barline of its own
    // to look for.
    system.bars = {{1, 1}, {2, 2}, {3, 3}};
    // The lower stave is still hidden in bar 2 but has its five lines from bar 3 on, so the
    // barline between them reaches down to it.
    EXPECT_TRUE(heightsOf(music.GetScoreBar(2)).contains({400 - 64, 900 + 64}));
}

} // namespace
