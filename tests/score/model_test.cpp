/*
 * Tests the score model through its edits: bars, staves, items and styles are changed, undone and
 * redone, and the music is often compared as text before and after. The fixture holds one stave
 * with four bars of 1024 units, each with a bar rest. A ScopedEdit becomes a step of the history
 * when its scope closes, which is why edits stand in blocks of their own with the undo after them.
 * Edits with a plain EditContext leave no step.
 */
#include "core/logging/exceptions.h"
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/changed_bars.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_edits.h"
#include "score/housestyle/text_style.h"
#include "score/items/item_create_spec.h"
#include "score/lines/slur.h"
#include "score/music.h"
#include "score/music_callback.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "support/score_text.h"

#include <gtest/gtest.h>

namespace {

class ModelTest : public testing::Test {
protected:
    ModelTest() {
        const EditContext building;
        // The bars come first, because MakeStave makes one stave bar for each entry the score has
        // at that moment.
        music.AddBars(1, 4, 1024, building);
        music.InsertStave(MakeStave(), 0, building);
    }

    std::shared_ptr<Stave> MakeStave() {
        auto stave = std::make_shared<Stave>(music);
        for (int i = 0; i < music.GetNumBarEntries(); ++i) {
            Bar* bar = stave->AppendBar(std::make_shared<Bar>(*stave, music.GetScoreBar(i)));
            if (i > 0) bar->AddItem(std::make_shared<BarRest>(music.GetBarLength(i)));
        }
        return stave;
    }

    Bar& GetBar(int index) { return *music.GetStaveAt(0).GetBarAt(index); }
    // Reads the first stave alone, so a change in another one does not show.
    std::string Text() {
        std::string text;
        for (int i = 1; i <= music.GetNumBars(); ++i)
            text += BarText(GetBar(i)) + " | ";
        return text;
    }

    Music music;
};

std::shared_ptr<NoteRest> MakeChord(int16_t position, std::initializer_list<int> steps,
                                    uint8_t voice = 1) {
    auto chord = std::make_shared<NoteRest>(position, voice);
    for (int step : steps)
        chord->BuildNotes().Insert(Note(step, NaturalPitch(step)));
    return chord;
}

TEST_F(ModelTest, ItemsKeepTheirOrderWhateverOrderTheyCameIn) {
    Bar& bar = GetBar(1);
    bar.AddItem(MakeChord(256, {42}));
    bar.AddItem(MakeChord(0, {35}, 2));
    bar.AddItem(MakeChord(0, {39}));
    // Position decides first. At 0 the bar rest leads, then voice 1 comes before voice 2, although
    // the chord of voice 2 was added earlier.
    EXPECT_EQ("0 BarRest  0 q G4  v2 0 q C4  256 q C5", BarText(bar));
}

TEST_F(ModelTest, UndoAndRedoGoBackAndForthExactly) {
    const std::string start = Text();
    {
        ScopedEdit edit(music, u"Edit");
        Bar& bar = GetBar(2);
        bar.RemoveItem(*bar.Items().At(0), edit);
        auto* chord = static_cast<NoteRest*>(bar.InsertItem(MakeChord(0, {35, 37}), edit, false));
        chord->AddNote(Note(39, 134), bar.Context(edit));
        chord->SetDuration(384, bar.Context(edit));
        chord->SetTie(1, true, false, bar.Context(edit));
        music.DeleteBars(3, 2, edit);
        music.AddBars(1, 1, 768, edit);
        // The new stave takes place 0 and the edited one moves to 1, where it is removed. The end
        // text is thus read from the new stave, and undo has to bring back the old one before it
        // can take back the edits in it.
        music.InsertStave(MakeStave(), 0, edit);
        EXPECT_EQ(2, music.GetNumStaves());
        music.RemoveStave(music.GetStaveAt(1), edit);
    }
    const std::string end = Text();
    EXPECT_EQ(3, music.GetNumBars());
    // Two of the four bars went and one of 768 units came in front, so bar 2 starts there.
    EXPECT_EQ(768, music.GetBarStartPosition(2));

    // Later rounds work with what the undo and redo before them left behind, which a single round
    // would not test.
    for (int i = 0; i < 3; ++i) {
        music.GetHistory().Undo();
        EXPECT_EQ(start, Text());
        music.GetHistory().Redo();
        EXPECT_EQ(end, Text());
    }
}

TEST_F(ModelTest, AnEditTooLargeToKeepForgetsTheHistoryAndKeepsTheMusic) {
    music.GetHistory().SetMaxActions(5);
    {
        ScopedEdit edit(music, u"Edit");
        Bar& bar = GetBar(1);
        // Each round removes one item and inserts one: forty changes against a limit of five.
        for (int i = 0; i < 20; ++i) {
            Item& removed = *bar.Items().At(0);
            bar.RemoveItem(removed, edit);
            EXPECT_EQ(0, removed.Position()); // still alive: the edit may look at it
            bar.InsertItem(MakeChord(0, {35}), edit, false);
        }
    }
    EXPECT_EQ(0, music.GetHistory().UndoSteps().GetCount());
    EXPECT_EQ("0 q C4", BarText(GetBar(1)));
}

TEST_F(ModelTest, AnEditTooLargeToKeepCanBeTakenBackAtOnce) {
    const std::string start = Text();
    const auto removeAll = [&] {
        ScopedEdit edit(music, u"Delete");
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            while (GetBar(bar).Items().Count() > 0)
                GetBar(bar).RemoveItem(*GetBar(bar).Items().At(0), edit);
    };
    music.GetHistory().SetMaxActions(1);
    bool mayForget = false;
    music.GetHistory().SetForgettingQuestion([&](const String& name) {
        EXPECT_TRUE(name == u"Delete");
        EXPECT_NE(Text(), start); // the user sees what would be lost
        return mayForget;
    });
    // The answer is no, so the edit is taken back as a whole. With a yes, below, the deletion
    // stays and the history is empty.
    removeAll();
    EXPECT_EQ(Text(), start);
    mayForget = true;
    removeAll();
    EXPECT_NE(Text(), start);
    EXPECT_EQ(music.GetHistory().UndoSteps().GetCount(), 0);
}

TEST_F(ModelTest, EditsWithinAnotherOneAreUndoneWithIt) {
    const std::string start = Text();
    {
        ScopedEdit outer(music, u"Outer");
        music.AddBars(1, 1, 768, outer);
        {
            ScopedEdit inner(music, u"Inner");
            // Deletes the bar that the outer edit has just added and one of the first four, so the
            // two edits have to be undone together and in reverse order.
            music.DeleteBars(1, 2, inner);
        }
        music.AddBars(1, 1, 512, outer);
    }
    EXPECT_EQ(music.GetHistory().UndoSteps().GetCount(), 1);
    music.GetHistory().Undo();
    EXPECT_EQ(Text(), start);
}

TEST_F(ModelTest, AnAbandonedEditLeavesUndoAndRedoAlone) {
    const auto addBars = [&](EditContext& edit) { music.AddBars(1, 1, 768, edit); };
    for (int i = 0; i < 2; ++i) {
        ScopedEdit edit(music, u"Kept");
        addBars(edit);
    }
    const std::string end = Text();
    // Leaves one step to undo and one to redo, so that the test can see whether either gets lost.
    music.GetHistory().Undo();
    const std::string start = Text();
    {
        ScopedEdit edit(music, u"Abandoned");
        addBars(edit);
        music.DeleteBars(2, 1, edit);
        // Takes the changes back at once, not when the scope closes; the check below stands inside
        // the scope for that reason.
        edit.Abandon();
        EXPECT_EQ(Text(), start);
    }
    EXPECT_FALSE(music.GetHistory().IsEditing());
    EXPECT_EQ(music.GetHistory().UndoSteps().GetCount(), 1);
    music.GetHistory().Redo();
    EXPECT_EQ(Text(), end);
}

TEST_F(ModelTest, StylesAndRulesThatChangeAreLaidOutEverywhere) {
    struct Listener : MusicCallback {
        void Changed(const EditContext& edit) override {
            isLaidOut = edit.Changes().FirstChanged() == 0;
        }
        bool isLaidOut = false;
    } listener;
    music.AddCallback(listener);
    const auto expectLaidOut = [&](bool isExpected) {
        // Reading also clears the flag, so each check speaks of the latest edit and not of an
        // earlier one.
        EXPECT_EQ(std::exchange(listener.isLaidOut, false), isExpected);
    };
    MusicOptions& rules = music.GetEngravingRules();
    for (const int32_t shoulder : {1000, 1000, 2000}) {
        // Has to be asked before the edit. The second 1000 changes nothing, and then no layout may
        // follow, even though the options are flagged as changed.
        const bool isNew = shoulder != rules.GetSlurShoulder();
        {
            ScopedEdit edit(music, u"Rule");
            rules.SetSlurShoulder(shoulder, edit);
            edit.Changes().SetOptionsChanged(true); // as a dialog does that may have changed some
        }
        expectLaidOut(isNew);
    }
    music.GetHistory().Undo();
    expectLaidOut(true);
    {
        ScopedEdit edit(music, u"Style");
        AddStyle(music.GetHouseStyle().TextStyles(),
                 std::make_unique<TextStyle>(StyleIds::TextSystemBarnumber, u"Numbers"),
                 NewStyleId::Derive, edit);
    }
    expectLaidOut(true);
    // The listener is local and ends before the fixture's music does, so it may not stay
    // registered.
    music.RemoveCallback(listener);
}

TEST_F(ModelTest, AValueOfOnePartIsUndoneToFollowingTheScore) {
    Bar& bar = GetBar(1);
    Item& item = *bar.Items().At(0);
    {
        ScopedEdit edit(music, u"Move", 3);
        item.SetDx(12, bar.Context(edit));
        item.SetVisibility(ItemVisibility::Hidden, bar.Context(edit));
    }
    EXPECT_EQ(12, item.GetDx(PartSelection(3)));
    EXPECT_EQ(0, item.GetDx(PartSelection()));
    EXPECT_TRUE(item.IsHiddenIn(PartSelection(3)));
    music.GetHistory().Undo();
    // Comparing values would miss an override that merely equals the score's own value; here none
    // may be left.
    EXPECT_FALSE(item.Dx().HasOverride(3));
    EXPECT_FALSE(item.IsHiddenIn(PartSelection(3)));
    music.GetHistory().Redo();
    EXPECT_EQ(12, item.GetDx(PartSelection(3)));
}

TEST_F(ModelTest, AnItemThatAPartShowsAgainFollowsTheScore) {
    Bar& bar = GetBar(1);
    Item& item = *bar.Items().At(0);
    // Shown takes away the part's own value instead of storing another, so the score's later
    // Hidden reaches the part.
    for (const ItemVisibility visibility : {ItemVisibility::Hidden, ItemVisibility::Shown})
        item.SetVisibility(visibility, bar.Context(EditContext(3)));
    item.SetVisibility(ItemVisibility::Hidden, bar.Context(EditContext()));
    EXPECT_TRUE(item.IsHiddenIn(PartSelection(3)));
}

TEST_F(ModelTest, ANoteRestHasOneVoice) {
    struct Case {
        uint8_t from, asked, result;
    };
    // The voices are a set of bits and the lowest one wins: 6 is 2 + 4 and gives 2, 15 gives 1. An
    // empty set gives 1, not the voice 2 that the rest had.
    const Case cases[] = {{2, 0, 1}, {2, 3, 1}, {2, 15, 1}, {1, 6, 2}, {2, 2, 2}};
    for (const Case& c : cases) {
        NoteRest rest(0, c.from);
        rest.SetVoices(c.asked, BarEditContext(EditContext(), 1));
        EXPECT_EQ(c.result, rest.Voices()) << int(c.from) << " asked for " << int(c.asked);
    }
}

TEST_F(ModelTest, UndoneVoicesAreThoseThatWere) {
    Bar& bar = GetBar(1);
    Slur& slur = static_cast<Slur&>(*bar.AddItem(std::make_shared<Slur>()));
    slur.StoreVoices(kAllVoices); // nobody can choose them for a slur
    {
        ScopedEdit edit(music, u"Voice 2");
        slur.SetVoices(2, bar.Context(edit));
    }
    EXPECT_EQ(2, slur.Voices());
    music.GetHistory().Undo();
    EXPECT_EQ(kAllVoices, slur.Voices());
}

// A script may ask for anything.
TEST_F(ModelTest, RecordedValuesStayWithinTheirLimits) {
    Note note(42, NaturalPitch(42));
    // Both values are held at the limit, not cut to fewer bits: 300 in eight bits would be 44, and
    // 70000 in sixteen would be 4464.
    note.SetLiveVelocity(300);
    note.SetLiveDuration(70000);
    EXPECT_EQ(note.LiveVelocity(), 127);
    EXPECT_EQ(note.LiveDuration(), INT16_MAX);
}

TEST_F(ModelTest, AChordHoldsThirtyTwoNotes) {
    Bar& bar = GetBar(1);
    NoteRest& chord = static_cast<NoteRest&>(*bar.AddItem(MakeChord(0, {})));
    ScopedEdit edit(music, u"Add notes");
    for (int i = 0; i < NoteRest::kMaxNotes; ++i)
        chord.AddNote(Note(i, NaturalPitch(i)), bar.Context(edit));
    // The refused note must leave no record, or undo would take out a note that never went in.
    // Step 40 is not in the chord yet, so it is the number of notes that stops it.
    const int records = edit.GetActionCount();
    EXPECT_THROW(chord.AddNote(Note(40, 140), bar.Context(edit)), MusicException);
    EXPECT_EQ(NoteRest::kMaxNotes, chord.NoteCount());
    EXPECT_EQ(records, edit.GetActionCount());
}

} // namespace
