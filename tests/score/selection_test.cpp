/*
 * Tests the selection of a score: passages, single objects, undo and redo, notices, shared
 * properties and the arithmetic of ranges. The fixture owns the score and takes the selection list
 * from it, so tests edit bars and watch the same list follow. Selected() writes a walk over the
 * selection as text, so content and order are compared together. A quarter note is 256 long, which
 * puts the beats of a bar at 0, 256, 512 and 768. Selecting with a plain EditContext leaves no
 * step in the history; a ScopedEdit makes one.
 */
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/music_callback.h"
#include "score/notes/note_properties.h"
#include "score/notes/note_rest.h"
#include "score/selection/common_properties.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/undo/edit_history.h"

#include <gtest/gtest.h>

namespace {

const PartSelection kScore;

// Three staves of twelve bars with a quarter note on every beat.
class SelectionTest : public testing::Test, public MusicCallback {
protected:
    SelectionTest() {
        const EditContext building;
        for (int i = 0; i < 3; ++i) {
            const auto stave = std::make_shared<Stave>(music);
            stave->AppendBar(std::make_shared<Bar>(*stave, music.GetScoreBar(0)));
            music.InsertStave(stave, i, building);
        }
        music.AddBars(1, 12, kWholeNote, building);
        for (const auto& stave : music.Staves()) {
            for (int bar = 1; bar <= 12; ++bar) {
                // Deleting changes the bar's list, so the loop runs over a copy. Emptying the bar
                // first makes an index equal its beat: ItemAt(0, 1, 2) stands at 512.
                for (const auto& rest : stave->GetBarAt(bar)->Items().Copy())
                    stave->GetBarAt(bar)->DeleteItemNoUndo(*rest);
                for (int beat = 0; beat < 4; ++beat)
                    stave->GetBarAt(bar)->AddItem(
                        std::make_shared<NoteRest>(beat * kQuarterNote, 1, kQuarterNote));
            }
        }
        // Registered last, so that building the score adds nothing to notices.
        music.AddCallback(*this);
    }
    ~SelectionTest() override { music.RemoveCallback(*this); }
    void SelectionChanged() override { ++notices; }

    Bar& BarAt(int stave, int bar) { return *music.GetStaveAt(stave).GetBarAt(bar); }
    Item& ItemAt(int stave, int bar, int index) { return *BarAt(stave, bar).Items().At(index); }
    Selection* Add(int stave, int bar, int index, const EditContext& edit, int bit = 0) {
        return selection.AddItem(music.GetStaveAt(stave), BarAt(stave, bar),
                                 ItemAt(stave, bar, index), bit, edit);
    }
    // "stave:bar:position" of everything selected.
    String Selected() {
        String text;
        MusicSelectionListIterator walk(kScore, selection);
        while (const Selection* entry = walk.Next())
            text += String(entry->GetStaveNumber(music)) + u":" + String(entry->GetBarNumber()) +
                    u":" + String(entry->GetItem()->Position()) + u" ";
        return text;
    }

    Music music;
    // Refers to the list inside music, so it must be declared after it: members are initialised in
    // this order.
    MusicSelectionList& selection = music.GetSelectionList();
    int notices = 0;
};

TEST_F(SelectionTest, PassageHoldsEverythingBetweenItsEnds) {
    const EditContext edit;
    // Both ends belong to the passage. The walk finishes one stave before it goes on to the next.
    selection.SelectRange(SelectionRange(0, 2, 512, 1, 3, 256), edit);
    EXPECT_EQ(Selected(), String(u"0:2:512 0:2:768 0:3:0 0:3:256 "
                                 u"1:2:512 1:2:768 1:3:0 1:3:256 "));
    // A passage gives this number whatever it holds, here eight objects; single objects are really
    // counted.
    EXPECT_EQ(selection.GetNumEntries(), 32767);
    EXPECT_TRUE(selection.IsSelected(kScore, ItemAt(1, 3, 1), &music.GetStaveAt(1), &BarAt(1, 3)));
    EXPECT_FALSE(selection.IsSelected(kScore, ItemAt(1, 3, 2), &music.GetStaveAt(1), &BarAt(1, 3)));
    EXPECT_FALSE(selection.IsSelected(kScore, ItemAt(2, 3, 0), &music.GetStaveAt(2), &BarAt(2, 3)));
    EXPECT_EQ(selection.Describe(), String(u"Range selection,  staves: 0,1 Bars 2-3"));

    SelectionRange bounds;
    EXPECT_TRUE(selection.GetBoundingRange(kScore, bounds));
    // The end takes in the length of the last object: the quarter at 256 reaches to 256 + 256 - 1
    // = 511.
    EXPECT_EQ(bounds, SelectionRange(0, 2, 512, 1, 3, 511));
}

TEST_F(SelectionTest, PassageCanBeEmptiedWhileItIsWalked) {
    ScopedEdit edit(music, u"Delete");
    selection.SelectRange(SelectionRange(0, 1, kBarStart, 2, 12, kBarEnd), edit);
    int count = 0;
    MusicSelectionListIterator walk(kScore, selection);
    while (const Selection* entry = walk.Next()) {
        // The object leaves its bar while the iterator stands on it. A walk that just stepped an
        // index would skip the neighbour that moves up and count fewer than 144.
        entry->GetBar()->RemoveItem(*entry->GetItem(), edit);
        ++count;
    }
    EXPECT_EQ(count, 3 * 12 * 4);
    EXPECT_EQ(Selected(), String());
}

TEST_F(SelectionTest, SingleObjectsGatherTheirParts) {
    const EditContext edit;
    Selection* entry = Add(0, 1, 0, edit, 3);
    EXPECT_EQ(Add(0, 1, 0, edit, 4), entry);
    EXPECT_TRUE(entry->GetMask().Test(3) && entry->GetMask().Test(4));
    EXPECT_EQ(selection.GetNumEntries(), 1);
    selection.ToggleEntryBit(*entry, 3, edit);
    EXPECT_EQ(selection.GetNumEntries(), 1);
    // Bit 4 is the last one set, so the entry itself goes with it and must not be used after this
    // call.
    selection.ToggleEntryBit(*entry, 4, edit);
    EXPECT_TRUE(selection.IsEmpty());
    EXPECT_EQ(selection.Describe(), String(u"Multiple selection, entries: 0 first item: "));
}

TEST_F(SelectionTest, UndoOutlivesWhatItChanged) {
    {
        ScopedEdit edit(music, u"Select");
        Add(1, 5, 0, edit, 3);
        Add(1, 5, 0, edit, 4);
    }
    selection.Clear(EditContext()); // as a click does
    // The step now concerns an entry that the unrecorded Clear has already taken away. Undo and
    // Redo must cope with that, and the selection stays empty.
    music.GetHistory().Undo();
    music.GetHistory().Redo();
    EXPECT_TRUE(selection.IsEmpty());
}

TEST_F(SelectionTest, UndoRestoresEntriesInTheirOrder) {
    // Begin and End are called by hand because the context is asked about its changes after the
    // step has ended.
    EditContext selecting = music.GetHistory().Begin(u"Select", kFullScore);
    // Chosen out of their order in the bar, at 512, 0 and 768.
    for (int index : {2, 0, 3})
        Add(1, 5, index, selecting);
    music.GetHistory().End(selecting);
    EXPECT_FALSE(selecting.Changes().ModifiesScore());
    const String selected = Selected();
    {
        ScopedEdit edit(music, u"Clear");
        selection.Clear(edit);
    }
    EXPECT_TRUE(selection.IsEmpty());
    music.GetHistory().Undo();
    EXPECT_EQ(Selected(), selected);
    EXPECT_TRUE(selection.FindEntry(kScore, ItemAt(1, 5, 3)));
    music.GetHistory().Redo();
    EXPECT_TRUE(selection.IsEmpty());
    // Redo has cleared the selection again. The first undo brings the three entries back, the
    // second takes back the selecting itself.
    music.GetHistory().Undo();
    music.GetHistory().Undo();
    EXPECT_TRUE(selection.IsEmpty());
}

TEST_F(SelectionTest, SelectingLeavesWhatCanBeRedone) {
    EditHistory& history = music.GetHistory();
    // Adds a line and selects it in one step, so redoing that step has to bring back both.
    const auto addLine = [&](int bar) {
        ScopedEdit edit(music, u"Add");
        selection.Clear(edit);
        Item* const line = BarAt(0, bar).AddItemUndoable(std::make_shared<Line>(0, 1, 256), edit);
        selection.SelectItem(music.GetStaveAt(0), BarAt(0, bar), *line, 0, edit);
    };
    const auto select = [&](int bar) {
        ScopedEdit edit(music, u"Select");
        selection.SelectRange(SelectionRange(music, bar), edit);
    };
    // Four quarters in each bar make 8; a line in each bar makes 10.
    const auto countItems = [&] {
        return BarAt(0, 2).Items().Count() + BarAt(0, 3).Items().Count();
    };
    addLine(2);
    const String selected = Selected();
    addLine(3);
    // Both additions now wait to be redone. The two steps that follow just select, and so must not
    // discard them.
    history.Undo(2);
    select(5);
    select(7);
    EXPECT_EQ(history.RedoSteps().GetCount(), 2);
    history.Undo(); // selecting goes back alone, and isn't redone
    EXPECT_EQ(history.RedoSteps().GetCount(), 2);
    EXPECT_EQ(selection.GetRange().GetStartBar(), 5);
    history.Redo();
    EXPECT_EQ(Selected(), selected);
    history.Redo();
    EXPECT_EQ(countItems(), 10);
    // Three steps are there to undo: select(5) and the two additions that were redone after it.
    history.Undo(3); // past the selecting, which stood beside these steps
    EXPECT_EQ(countItems(), 8);
    EXPECT_EQ(history.UndoSteps().GetCount(), 0);

    select(4);
    // This changes the score, so the steps waiting to be redone are dropped, which select(4) alone
    // would not do.
    addLine(2);
    EXPECT_EQ(history.RedoSteps().GetCount(), 0);
    EXPECT_EQ(history.UndoSteps().GetCount(), 2);
}

TEST_F(SelectionTest, ObjectsThatGoAreNoLongerSelected) {
    Item* added = nullptr;
    {
        ScopedEdit edit(music, u"Add");
        added = BarAt(0, 2).AddItemUndoable(std::make_shared<Line>(0, 1, 256), edit);
    }
    // Selected without a step, so the Undo below takes back the adding. The pointer stays usable
    // because Redo puts the same object back.
    selection.SelectItem(music.GetStaveAt(0), BarAt(0, 2), *added, 0, EditContext());
    music.GetHistory().Undo();
    EXPECT_TRUE(selection.IsEmpty());
    music.GetHistory().Redo();

    selection.SelectItem(music.GetStaveAt(0), BarAt(0, 2), *added, 0, EditContext());
    {
        ScopedEdit edit(music, u"Delete");
        BarAt(0, 2).RemoveItem(*added, edit);
    }
    EXPECT_TRUE(selection.IsEmpty());
    music.GetHistory().Undo();
    // Deleting took the line out of the selection too, and undoing it restores both.
    EXPECT_TRUE(selection.FindEntry(kScore, *added));
}

TEST_F(SelectionTest, ManyChangesAreOneNotice) {
    notices = 0;
    selection.EnableNotification(false);
    for (int index = 0; index < 3; ++index)
        Add(0, 1, index, EditContext());
    EXPECT_EQ(notices, 0);
    selection.EnableNotification(true);
    EXPECT_EQ(notices, 1);
}

TEST_F(SelectionTest, TellsWhatTheSelectedObjectsShare) {
    const auto note = [&](int index) -> NoteRest& {
        return static_cast<NoteRest&>(ItemAt(0, 1, index));
    };
    // Pitches 120 and 124 on two quarters: different in pitch, alike in duration.
    for (int index : {0, 1})
        note(index).BuildNotes().Insert(Note::FromPitch(120 + 4 * index));
    const BarEditContext context(EditContext(), 1);
    note(0).Hide(context);
    note(1).Hide(context);
    Add(0, 1, 0, EditContext());
    Add(0, 1, 1, EditContext());

    using State = CommonProperties::State;
    constexpr int hidden = 22;
    constexpr int lineDuration = 50;
    const CommonProperties& both = selection.GetCommonProperties(kScore);
    EXPECT_EQ(both.GetState(UserProperty::Pitch), State::Mixed);
    EXPECT_EQ(both.GetState(UserProperty::Duration), State::Common);
    EXPECT_EQ(both.GetState(lineDuration), State::Missing);
    EXPECT_TRUE(both.GetValue(hidden).AsBool());

    // The third object is not hidden, so the value is no longer shared. Bar 3, selected next, has
    // no notes, which makes its pitch missing rather than mixed.
    Add(0, 1, 2, EditContext());
    EXPECT_EQ(selection.GetCommonProperties(kScore).GetState(hidden), State::Mixed);
    selection.SelectRange(SelectionRange(music, 3), EditContext());
    EXPECT_EQ(selection.GetCommonProperties(kScore).GetState(UserProperty::Pitch), State::Missing);

    // The same, little by little.
    selection.SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd), EditContext());
    CommonPropertiesSearch search(selection, kScore);
    // Continue returns false while work is left. Even when given 0 it has to get further, or this
    // loop would not end.
    while (!search.Continue(0)) {
    }
    const CommonProperties& atOnce = selection.GetCommonProperties(kScore);
    for (int id = 0; id < UserProperty::Count; ++id) {
        EXPECT_EQ(search.GetProperties().GetState(id), atOnce.GetState(id)) << id;
        EXPECT_TRUE(search.GetProperties().GetValue(id).Equals(atOnce.GetValue(id))) << id;
    }
}

TEST_F(SelectionTest, LinesReachOnIntoLaterBars) {
    // From 512 in bar 2, two whole notes pass through bar 3 and end at 512 in bar 4.
    Item* line = BarAt(0, 2).AddItem(std::make_shared<Line>(512, 1, 2 * kWholeNote));
    Selection* entry =
        selection.SelectItem(music.GetStaveAt(0), BarAt(0, 2), *line, 0, EditContext());
    EXPECT_EQ(selection.GetEntryEndBar(*entry), 4);
}

TEST_F(SelectionTest, StavesOfARange) {
    const auto with = [](int first, int last) { return SelectionRange(first, 1, -1, last, 1, 0); };
    SelectionRange range = with(-1, 2);
    // A first stave of -1 turns into a real number here: -1 to 2 without 2 is 0 to 1. Removing
    // stave 5, which is not in the range, changes nothing.
    range.RemoveStave(2);
    EXPECT_EQ(range, with(0, 1));
    range.RemoveStave(5);
    EXPECT_EQ(range, with(0, 1));
    EXPECT_EQ(with(3, 1), with(3, 3));
    // With false, stave 4 joins 0 and 1 and leaves a gap, three staves in all. With true the gap
    // is filled and the range runs from 0 to 4.
    range.AddStave(4, false);
    EXPECT_EQ(range.Staves().Count(), 3);
    range.AddStave(4, true);
    EXPECT_EQ(range, with(0, 4));
}

TEST_F(SelectionTest, NearerEndMovesToAnObject) {
    SelectionRange range(0, 3, 0, 0, 11, 0);
    range.ExtendToItem(&ItemAt(0, 7, 1), BarAt(0, 7)); // as far from both: the end
    EXPECT_EQ(range, SelectionRange(0, 3, 0, 0, 7, 511));
    // Bar 4 is nearer to the start in bar 3 than to the end in bar 7, so the start moves, to the
    // object's own position. The staves widen to reach stave 2.
    range.ExtendToItem(&ItemAt(2, 4, 1), BarAt(2, 4));
    EXPECT_EQ(range, SelectionRange(0, 4, 256, 2, 7, 511));
    range.SetToItem(nullptr, BarAt(0, 7)); // a whole bar
    range.ExtendToItem(&ItemAt(0, 7, 2), BarAt(0, 7));
    EXPECT_EQ(range, SelectionRange(0, 7, kBarStart, 0, 7, 767));
    range.SetToItem(nullptr, BarAt(1, 0));
    EXPECT_EQ(range.GetStartBar(), 1);
}

TEST_F(SelectionTest, MovedPassageEndsWithTheScore) {
    const SelectionRange range(0, 2, 256, 1, 3, 512);
    // The length is kept: the start goes three bars on and 256 back, so the end goes from 512 in
    // bar 3 to 256 in bar 6.
    EXPECT_EQ(range.MovedTo(music, 1, 5, 0), SelectionRange(1, 5, 0, 2, 6, 256));
    // This would need stave 3 and bar 13. Both are cut off at the last ones there are, and the end
    // becomes the end of its bar.
    EXPECT_EQ(range.MovedTo(music, 2, 12, 0), SelectionRange(2, 12, 0, 2, 12, kBarEnd));
}

TEST_F(SelectionTest, RangeIsStoredWhole) {
    SelectionRange range(-1, 2, 512, 1, 3, kBarEnd);
    range.SetHorizontalRange(SelectionRange::Extent::WholeBars);
    ScoreOutMemory out;
    range.Write(out);
    ScoreInStream in(out.Finish());
    // Filled with other staves, bars and positions, so that a field which Read left alone would
    // show.
    SelectionRange read(5, 1, 1, 7, 1, 1);
    read.Read(in);
    EXPECT_EQ(read, range);
}

} // namespace
