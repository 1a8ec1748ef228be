/*
 * Puts signs, chords and lines into an empty score and tests where they land, what they change in
 * other bars and staves, and whether removing or undoing them restores the music. Add and Remove
 * each open one ScopedEdit, which makes one step of the history, so a test counts its calls of
 * these two to know how often to call Undo. Lines put in through Bar::AddItem alone stay outside
 * that count. Whole scores are compared by the text of DumpScore, taken before the edits and again
 * at the end.
 */
#include "score/edits/item_placer.h"

#include "score/edits/note_entry.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/lines/line.h"
#include "score/music_parts.h"
#include "score/notes/chord_editor.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

class ItemPlacerTest : public testing::Test {
protected:
    // Staves 0 to 3 and bars 1 to 8. The system stave, index -1, and bar 0 before the first bar
    // come on top of these.
    ItemPlacerTest() { BuildEmptyScore(music, 4, 8); }

    // The item returned may stand in another bar or stave than the one asked for, so tests read
    // its place from the item itself.
    Item* Add(int stave, int bar, std::shared_ptr<Item> item,
              ItemPlacer::Select select = ItemPlacer::Select::Keep) {
        ScopedEdit edit(music, u"Add");
        return ItemPlacer(music, edit).Add(music.GetStave(stave), bar, std::move(item), select);
    }
    // With a part, the item stays in the full score and is merely turned off for that part. With
    // kFullScore it leaves the music.
    void Remove(Item& item, int32_t part = kFullScore) {
        ScopedEdit edit(music, u"Remove", part);
        ItemPlacer(music, edit).Remove(item);
    }
    int Count(int type) const {
        int count = 0;
        // From -1, to take in the system stave: a sign that stands on each stave counts five times
        // here.
        for (int stave = -1; stave < music.GetNumStaves(); ++stave)
            for (const auto& bar : music.GetStave(stave).Bars())
                for (const Item* item : bar->Items())
                    count += item->TypeId() == type;
        return count;
    }
    ClefStyle* FindClef(const StyleId& id) { return music.GetHouseStyle().ClefStyles().Find(id); }

    Music music;
};

TEST_F(ItemPlacerTest, SignsGoToTheEdgesOfBars) {
    const auto barline = [](BarlineType type) {
        return std::make_shared<SpecialBarline>(type, int16_t{0});
    };
    // Each row is added to bar 5 of stave 1; the columns tell where it must arrive. Bar 4 with
    // kBarEnd means that the sign has moved in front of the barline.
    const struct {
        std::shared_ptr<Item> item;
        int bar;
        int16_t position;
        bool isForSystem;
    } cases[] = {
        {std::make_shared<Clef>(FindClef(StyleIds::ClefBass)), 4, kBarEnd, false},
        {std::make_shared<Transposition>(TransposingInterval{-1, -2}, TransposingInterval{}), 4,
         kBarEnd, false},
        {std::make_shared<StaveTypeChange>(music.GetHouseStyle().GetDefaultStaveType()), 4, kBarEnd,
         false},
        {barline(BarlineType::StartRepeat), 5, kBarStart, true},
        {barline(BarlineType::EndRepeat), 5, kBarEnd, true},
        {barline(BarlineType::Double), 4, kBarEnd, true},
        {std::make_shared<TimeSignature>(3, 4), 5, kBarStart, true}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.item->TypeId());
        // Gives each sign the same starting position, so that the edge it ends at is the placer's
        // choice and not a default of its constructor.
        row.item->StorePosition(0);
        const Item* const added = Add(1, 5, row.item);
        ASSERT_TRUE(added);
        EXPECT_EQ(added->GetBar()->GetIndex(), row.bar);
        EXPECT_EQ(added->Position(), row.position);
        EXPECT_EQ(added->GetBar()->GetStave().IsSystemStave(), row.isForSystem);
    }
    // Before the first bar it is not selected.
    Add(1, 1, std::make_shared<Clef>(FindClef(StyleIds::ClefBass)), ItemPlacer::Select::Alone);
    // A sign for the start of bar 1 goes to the end of bar 0 by the same rule, and there even
    // Select::Alone leaves the selection empty.
    EXPECT_TRUE(music.GetStaveAt(1).GetBarAt(0)->FindItem(TypeCode::Clef, kBarEnd, kBarEnd));
    EXPECT_TRUE(music.GetSelectionList().IsEmpty());
}

TEST_F(ItemPlacerTest, KeysReachAllStaves) {
    const std::string empty = DumpScore(music);
    Item* key = Add(2, 3, std::make_shared<KeySignature>(3, true, 0));
    // Four staves and the system stave.
    EXPECT_EQ(Count(TypeCode::KeySignature), 5);
    // The last argument keeps this key to its own stave, so the count rises by one and not by
    // five.
    Item* const own = Add(2, 5, std::make_shared<KeySignature>(3, true, 0, true));
    EXPECT_EQ(Count(TypeCode::KeySignature), 6);
    Remove(*own);
    // Removing the one item that Add returned takes the other four copies along.
    Remove(*key);
    EXPECT_EQ(DumpScore(music), empty);
    // Two additions and two removals. The score equals the empty one before these steps as well as
    // after them, so Undo must also get through the states between.
    for (int i = 0; i < 4; ++i)
        music.GetHistory().Undo();
    EXPECT_EQ(DumpScore(music), empty);
}

TEST_F(ItemPlacerTest, TimesSetTheLengthOfEmptyBars) {
    // Makes bar 2 the one bar with music, which a new time signature may not shorten. The dump
    // follows this step, so the chord survives the three Undo calls below.
    Add(0, 2, MakeChord(0, {40}));
    const std::string before = DumpScore(music);
    Item* const first = Add(-1, 1, std::make_shared<TimeSignature>(3, 4));
    Add(-1, 5, std::make_shared<TimeSignature>(2, 2));
    const auto lengths = [&] {
        std::vector<int> all;
        for (int bar = 1; bar <= 5; ++bar)
            all.push_back(music.GetBarLength(bar));
        return all;
    };
    // 3/4 lasts 3 * 256 = 768 in the empty bars 1, 3 and 4. Bar 2 keeps its 1024 for the chord,
    // and 2/2 brings 1024 back in bar 5.
    EXPECT_EQ(lengths(), (std::vector<int>{768, 1024, 768, 768, 1024}));
    EXPECT_EQ(music.GetBarStartPosition(5), 768 * 3 + 1024);
    Remove(*first);
    EXPECT_EQ(lengths(), (std::vector<int>{1024, 1024, 1024, 1024, 1024}));
    // Two time signatures added and one removed.
    for (int i = 0; i < 3; ++i)
        music.GetHistory().Undo();
    EXPECT_EQ(DumpScore(music), before);
}

// Later systems ask only the bars that something reaches out of.
TEST_F(ItemPlacerTest, LinesReachOutOfBarsThatBecomeShorter) {
    Bar& bar = *music.GetStaveAt(0).GetBarAt(2);
    // Ends exactly at the barline of a bar of 1024, which does not yet count as reaching out.
    bar.AddItem(std::make_shared<Line>(0, 1, kWholeNote));
    EXPECT_FALSE(bar.ChangesDrawState());
    // At 512 the line sticks out by 512 and the bar must say so; at 1024 it ends at the barline
    // again and the mark must go.
    for (const int length : {512, 1024}) {
        music.GetScoreBar(2).SetBarLength(length, EditContext());
        music.RecomputeBarStarts(2);
        EXPECT_EQ(bar.ChangesDrawState(), length < kWholeNote);
    }
}

TEST_F(ItemPlacerTest, LinesEndAtTheirBarlinesInBarsOfAnotherLength) {
    const auto addLine = [&](int bar, int duration) {
        return static_cast<Line*>(
            music.GetStaveAt(0).GetBarAt(bar)->AddItem(std::make_shared<Line>(0, 1, duration)));
    };
    // From the start of bar 2 to the end of bar 3. The next line starts in bar 3 and ends 256 into
    // bar 4.
    const Line* const toBarline = addLine(2, 2 * kWholeNote);
    const Line* const intoBar = addLine(3, kWholeNote + 256);
    Add(-1, 3, std::make_shared<TimeSignature>(3, 4));
    // Bar 3 shrinks from 1024 to 768, and both lines lose those 256. They still end at the barline
    // and 256 into bar 4.
    EXPECT_EQ(toBarline->GetDuration(), kWholeNote + 768);
    EXPECT_EQ(intoBar->GetDuration(), 768 + 256);
    music.GetHistory().Undo();
    EXPECT_EQ(toBarline->GetDuration(), 2 * kWholeNote);
}

TEST_F(ItemPlacerTest, SpacingGoesBackWithTheSigns) {
    Add(0, 2, MakeChord(0, {40}));
    Add(0, 2, MakeChord(512, {40}));
    const std::string before = DumpScore(music);
    // A copy, since the spacing of the bar changes while the clef is there.
    const SpacingList spacings = music.GetScoreBar(2).GetSpacings(kFullScore);
    for (const int16_t position : std::initializer_list<int16_t>{512, 768, kBarEnd}) {
        Item* const clef =
            Add(0, 2, std::make_shared<Clef>(FindClef(StyleIds::ClefBass), position));
        // At 512 and at the barline the clef must stand well to the left of its position. At 768,
        // where neither chord begins, it is enough that it does not stand to the right.
        EXPECT_LT(clef->GetDx(PartSelection()), position == 768 ? 1 : -32);
        Remove(*clef);
        EXPECT_EQ(DumpScore(music), before);
        EXPECT_TRUE(music.GetScoreBar(2).GetSpacings(kFullScore) == spacings);
    }
}

TEST_F(ItemPlacerTest, TablatureFindsStringsForAllThatFollows) {
    HouseStyle& house = music.GetHouseStyle();
    // Lists the string numbers of the notes in a bar; -1 stands for a note without a string.
    const auto getStrings = [&](int bar) {
        std::string strings;
        for (const Item* item : music.GetStaveAt(0).GetBarAt(bar)->Items())
            if (item->TypeId() == TypeCode::NoteRest)
                for (const Note& note : static_cast<const NoteRest&>(*item).Notes())
                    strings += std::to_string(note.StringNum()) + " ";
        return strings;
    };
    for (int bar : {1, 2, 6})
        NoteEntry(music, music.GetStaveAt(0), EditContext())
            .InsertNoteRest(*MakeChord(0, {37, 39, 41}, 512), music.GetBarStartPosition(bar));
    StaveType* const tab = house.StaveTypes().Find(StyleIds::StafftypeTab6LuteTrebleDSpanish);
    Item* const change = Add(0, 2, std::make_shared<StaveTypeChange>(tab));
    // Bar 1 lies before the change and keeps its three notes without strings. Bars 2 and 6 hold
    // the same chord and must get the same strings, though bar 6 is far from the sign.
    EXPECT_EQ("-1 -1 -1 ", getStrings(1));
    const std::string strings = getStrings(2);
    EXPECT_EQ(std::string::npos, strings.find("-1")) << strings;
    EXPECT_EQ(strings, getStrings(6));

    // A note added there stands on the next string, at the same fret.
    Bar& bar = *music.GetStaveAt(0).GetBarAt(4);
    const auto chord = MakeChord(0, {37});
    chord->BuildNotes()[0].SetStringNum(2);
    bar.AddItem(chord);
    const StaveState state = music.GetStaveAt(0).GetPartStateBefore(PartSelection(), 4, *chord);
    ChordEditor editor(*chord, BitMask192(0), state, bar.Context(EditContext()));
    EXPECT_TRUE(editor.AddNoteAtInterval(1));
    const Note& added = chord->Notes()[1];
    EXPECT_EQ(3, added.StringNum());
    // Chrom2 counts two to a semitone, so 8 is the distance of four semitones between the open
    // strings 2 and 3.
    EXPECT_EQ(chord->Notes()[0].Chrom2() + 8, added.Chrom2());

    // Back and on tablature in the middle of a bar.
    Remove(*change);
    Add(0, 3, std::make_shared<StaveTypeChange>(house.GetDefaultStaveType()));
    NoteEntry(music, music.GetStaveAt(0), EditContext())
        .InsertNoteRest(*MakeChord(0, {37}, 512), music.GetBarStartPosition(3) + 512);
    // Tablature begins at 512, just where the note stands, so the note already belongs to it.
    Add(0, 3, std::make_shared<StaveTypeChange>(tab, 512));
    EXPECT_NE("-1 ", getStrings(3));
}

TEST_F(ItemPlacerTest, ASharedKeyDeletedInAPartGoesFromAllItsStaves) {
    const EditContext building;
    const int32_t part =
        music.GetParts().Add({&music.GetStaveAt(0), &music.GetStaveAt(1)}, building);
    Item* const key = Add(0, 3, std::make_shared<KeySignature>(2, true, 0));
    Remove(*key, part);
    for (int stave = 0; stave < 2; ++stave) {
        // The key was meant for bar 3, position 0, but stands at the end of bar 2, as signs before
        // a barline do.
        const Item* const copy =
            music.GetStaveAt(stave).GetBarAt(2)->FindItem(TypeCode::KeySignature, 0, kBarEnd);
        ASSERT_TRUE(copy);
        EXPECT_FALSE(copy->IsEnabledInPart(PartSelection(part), music.GetEngravingRules(), 2));
        EXPECT_TRUE(copy->IsEnabledInPart(PartSelection(), music.GetEngravingRules(), 2));
    }
}

// A clarinettist whose part leaves out the change reads the whole of it for one instrument.
TEST_F(ItemPlacerTest, WhatAPartLeavesOutIsNotInForceThereLater) {
    const EditContext building;
    const int32_t part = music.GetParts().Add({&music.GetStaveAt(0)}, building);
    Item* const change = Add(
        0, 3, std::make_shared<Transposition>(TransposingInterval{-2, -6}, TransposingInterval{}));
    Item* const clef = Add(0, 4, std::make_shared<Clef>(FindClef(StyleIds::ClefBass), 512));
    // Bar 8 lies well behind both signs, so this asks what is still in force later and not what
    // stands in the bar.
    const auto stateOf = [&](int32_t view) {
        return music.GetStaveAt(0).GetPartStateAtBar(PartSelection(view), 8, 0);
    };
    EXPECT_TRUE(stateOf(part).GetTransposition());
    Remove(*change, part);
    EXPECT_FALSE(stateOf(part).GetTransposition());
    EXPECT_TRUE(stateOf(kFullScore).GetTransposition());
    music.GetHistory().Undo();
    EXPECT_TRUE(stateOf(part).GetTransposition());

    const EditContext inPart(part);
    // The part needs rules of its own before they are set through inPart below.
    music.GetEngravingRules().MakeOverridesForPart(part);
    EXPECT_EQ(stateOf(part).GetClef(), clef);
    music.GetEngravingRules().SetPartClefOmitRule(1, inPart);
    EXPECT_NE(stateOf(part).GetClef(), clef);
    music.GetEngravingRules().SetOmitClefsInPart(false, inPart);
    // The omit rule is still 1 here; switching the omission off is enough to bring the clef back
    // into force.
    EXPECT_EQ(stateOf(part).GetClef(), clef);
}

} // namespace
