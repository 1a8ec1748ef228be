/*
 * Tests copying and pasting of music, from a selection through CopiedMusic back into a score.
 * Paster puts one copy at a target, while PassageFiller repeats it until the selected passage is
 * full. The tests enter notes, select a range or pick single items, copy and paste, then compare
 * the bars as text. Many clear the selection between copying and pasting. They cover voices, ties,
 * tuplets, grace notes, bar rests, strings and transposition, and also what happens when there is
 * no room or the copied data are damaged.
 */
#include "core/progress_callback.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_spacing.h"
#include "score/clipboard/passage_filler.h"
#include "score/clipboard/paster.h"
#include "score/clipboard_fixture.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_edits.h"
#include "score/notes/fret_chooser.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/stream/score_stream_errors.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"
#include "texts/editing.h"

#include <gtest/gtest.h>

namespace {

// Its file may be damaged, and whoever reads it counts staves from 0.
TEST_F(ClipboardTest, WhatStandsOnNoStaveIsNotRead) {
    Enter(0, 1, MakeChord(0, {42}, 1024));
    Select(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd));
    PasteSelection entry = Copy().entries.at(0);
    const auto readBack = [&](int32_t stave) {
        // The same entry is written again with another stave each time, so the stave is the only
        // thing that can make reading fail.
        entry.stave = stave;
        ScoreOutMemory out;
        entry.Write(out);
        const std::vector<uint8_t> bytes = out.Finish();
        ScoreInStream in(bytes);
        in.SetMusic(&music);
        PasteSelection().Read(in);
    };
    EXPECT_NO_THROW(readBack(3));
    // Negative staves and absurdly high ones are refused while reading, before anything could be
    // looked up with them.
    EXPECT_THROW(readBack(-2), ScoreInException);
    EXPECT_THROW(readBack(INT32_MAX), ScoreInException);
}

TEST_F(ClipboardTest, ALongerAndHigherPassageIsFilledWithCopies) {
    Enter(0, 1, MakeChord(0, {42}, 1024));
    Enter(1, 2, MakeChord(0, {35}, 512));
    Select(SelectionRange(0, 1, kBarStart, 1, 2, kBarEnd));
    const CopiedMusic copied = Copy();
    // The passage to fill is what is selected now: four staves and four bars, twice the copy in
    // both directions.
    Select(SelectionRange(0, 5, kBarStart, 3, 8, kBarEnd));
    {
        const ScopedEdit edit(music, u"Paste");
        PassageFiller filler(music, copied, edit);
        // The target names stave, bar, position and whether to snap to notes. It gives just the
        // upper left corner; how far to go comes from the selection.
        EXPECT_TRUE(filler.Fill({0, 5, 0, false}));
        EXPECT_EQ(filler.GetFilled(), SelectionRange(0, 5, kBarStart, 3, 8, kBarEnd));
    }
    // The copy of two staves by two bars fits four times, with its corners at staves 0 and 2 and
    // bars 5 and 7. Its notes stand in its first and last quarter of the block, so a copy with
    // staves or bars exchanged would show.
    for (int top : {0, 2}) {
        for (int bar : {5, 7}) {
            EXPECT_EQ(Text(0, 1), Text(top, bar));
            EXPECT_EQ(Text(1, 2), Text(top + 1, bar + 1));
        }
    }
}

TEST_F(ClipboardTest, APassageIsAsLongWhereItIsPasted) {
    // Bars 7 and 8 last one crotchet each from here on, so both together are 512 long.
    ItemPlacer(music, EditContext())
        .Add(music.GetSystemStave(), 7, std::make_shared<TimeSignature>(1, 4));
    Enter(0, 7, MakeChord(0, {42}, 256));
    Select(SelectionRange(0, 7, kBarStart, 1, 8, kBarEnd));
    const CopiedMusic copied = Copy();

    Music other;
    BuildEmptyScore(other, 3, 4);
    const EditContext edit;
    // Only one stave and one crotchet are selected, less than the copy needs. A whole copy is
    // pasted all the same, on two staves.
    other.GetSelectionList().SelectRange(SelectionRange(1, 2, kBarStart, 1, 2, 255), edit);
    PassageFiller filler(other, copied, edit);
    EXPECT_TRUE(filler.Fill({1, 2, 0, false}));
    // In bars of 1024 the two short bars fit into the first half of bar 2. The end is the last
    // position inside, 2 * 256 - 1 = 511.
    EXPECT_EQ(filler.GetFilled(), SelectionRange(1, 2, kBarStart, 2, 2, 511)); // two crotchets
}

TEST_F(ClipboardTest, ALongNoteThatReachesBeyondAPassageTakesRoomInItsOwnVoiceAlone) {
    for (const int position : {0, 256, 512, 768})
        for (const int stave : {0, 1})
            Enter(stave, 5, MakeChord(static_cast<int16_t>(position), {40}, 256));
    Enter(0, 1, MakeChord(0, {42}, 512));
    Enter(1, 1, MakeChord(0, {35}, 1024));
    // The range ends in the middle of the bar, but the whole note on stave 1 begins inside it and
    // sounds on to 1024.
    Select(SelectionRange(0, 1, kBarStart, 1, 1, 511));
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(EditContext());
    EXPECT_TRUE(Paster(music, EditContext()).Paste(copied, {0, 5, 0, false}).isPasted);
    // The half note replaces two crotchets and leaves the others. On stave 1 the whole note needs
    // the full bar, so all four have to go.
    EXPECT_EQ(Text(0, 5), "0 h C5  512 q A4  768 q A4");
    EXPECT_EQ(Text(1, 5), "0 w C4");

    Enter(0, 2, MakeChord(0, {42}, 256));
    // A rest in the first voice and a note in the second, both from 256 to 768, reach beyond the
    // end of the range at 511.
    Enter(0, 2, MakeChord(256, {}, 512));
    Enter(0, 2, MakeChord(256, {35}, 512, 2));
    Select(SelectionRange(0, 2, kBarStart, 0, 2, 511));
    const CopiedMusic voices = Copy();
    music.GetSelectionList().Clear(EditContext());
    EXPECT_TRUE(Paster(music, EditContext()).Paste(voices, {0, 5, 0, false}).isPasted);
    // The rest is cut to a crotchet, so the A4 at 512 stays in the first voice. The note keeps its
    // full length up to 768, with room taken from the second voice alone, and a rest fills that
    // voice to the end.
    EXPECT_EQ(Text(0, 5), "0 q C5  v2 0 q r  256 q r  v2 256 h C4  512 q A4  768 q A4  v2 768 q r");
}

// As a rubber band ends it, on a rest.
TEST_F(ClipboardTest, APassageHoldsWhatBeginsAtItsEnd) {
    Enter(0, 1, MakeChord(0, {42}, 512));
    for (int position = 0; position < 1024; position += 128)
        Enter(0, 5, MakeChord(static_cast<int16_t>(position), {40}, 128));
    // The end, 512, is the very position where the half rest begins. With 511 the rest would not
    // belong to the passage.
    Select(SelectionRange(0, 1, 0, 0, 1, 512));
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(EditContext());
    EXPECT_TRUE(Paster(music, EditContext()).Paste(copied, {0, 5, 0, false}).isPasted);
    // The rest is pasted as well and clears the quavers in the second half of the bar.
    EXPECT_EQ(Text(0, 5), "0 h C5  512 h r");
}

// Keeps the range and the last position that some work has reported, so that a test can see
// whether it came to its end. It answers true to each report and drops messages and stages.
class ProgressCounter : public ProgressCallback {
public:
    void SetRange(int low, int high) override {
        position = low;
        end = high;
    }
    bool SetPositionAndMessage(int to, const String&) override { return SetPosition(to); }
    bool SetPosition(int to) override {
        position = to;
        return true;
    }
    void SetStages(const std::vector<int>&) override {}
    // Work may report steps instead of places, so both kinds have to move the same position.
    bool Advance(int delta) override {
        position += delta;
        return true;
    }
    void SetMessage(const String&) override {}

    int position = 0;
    int end = 0;
};

TEST_F(ClipboardTest, RestsBringTheirPause) {
    constexpr int kind = 2;
    // The pause belongs to the score's bar and not to a stave. There is no note in the copied
    // bars, so the rests alone have to carry it along.
    music.GetScoreBar(2).SetPauseType(kind, EditContext());
    Select(SelectionRange(0, 1, kBarStart, 0, 2, kBarEnd));
    const CopiedMusic copied = Copy();
    const EditContext edit;
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {0, 5, 0, false}).isPasted);
    // Bar 1 goes to 5 and bar 2 to 6, and the pause must come with the second one alone.
    EXPECT_EQ(music.GetScoreBar(5).GetPauseType(), 0);
    EXPECT_EQ(music.GetScoreBar(6).GetPauseType(), kind);
}

// The clipboard is a file, which can be damaged.
TEST_F(ClipboardTest, ABarRestWithoutAStaveIsLeftOut) {
    Bar& bar = BarOf(0, 1);
    music.GetSelectionList().AddItemWithMask(music.GetStaveAt(0), bar,
                                             *bar.FindItem(TypeCode::BarRest, 0, 0), BitMask192(0),
                                             EditContext());
    CopiedMusic copied = Copy();
    // The next line needs the entry to exist.
    ASSERT_EQ(copied.entries.size(), 1u);
    // Stands for a stave number that no longer points to a stave.
    copied.entries[0].stave = -1;
    EXPECT_EQ(Paster(music, EditContext()).Paste(copied, {0, 5, 0, false}).only, nullptr);
}

TEST_F(ClipboardTest, ASilentBarStaysOneInAnotherTime) {
    // Bars of 2/2 are as long as the copied ones, 1024, but have another time signature.
    ItemPlacer(music, EditContext())
        .Add(music.GetSystemStave(), 5, std::make_shared<TimeSignature>(2, 2));
    // Bar 2 stays silent and bar 6 gets a note, which the copy of bar 2 must clear away.
    for (const int bar : {1, 5, 6})
        Enter(0, bar, MakeChord(256, {42}));
    Select(SelectionRange(0, 1, kBarStart, 0, 2, kBarEnd));
    EXPECT_TRUE(Paster(music, EditContext()).Paste(Copy(), {0, 5, 0, false}).isPasted);
    EXPECT_EQ(Text(0, 5), Text(0, 1));
    // A bar rest has to come out, not a rest of the same length.
    EXPECT_EQ(Text(0, 6), "0 BarRest");
}

// Bar 6 is shorter than the one that was copied.
TEST_F(ClipboardTest, APickedBarRestTakesAWholeBarOrNothing) {
    music.GetScoreBar(6).SetBarLength(768, EditContext());
    for (const int bar : {5, 6, 7})
        for (const int position : {0, 256, 512})
            Enter(0, bar, MakeChord(position, {42}));
    Bar& bar = BarOf(0, 1);
    music.GetSelectionList().SelectItem(music.GetStaveAt(0), bar,
                                        *bar.FindItem(TypeCode::BarRest, 0, 0), 0, EditContext());
    const CopiedMusic copied = Copy();
    const std::string before = DumpScore(music);
    // At 512 a rest for the whole bar has no place. The paste gives a reason and must leave the
    // score as it was, down to the full dump.
    const Paster::Result refused = Paster(music, EditContext()).Paste(copied, {0, 6, 512, false});
    EXPECT_FALSE(refused.isPasted);
    EXPECT_NE(refused.refusal, 0);
    EXPECT_EQ(DumpScore(music), before);
    const std::string next = Text(0, 7);
    // From the start of the bar it fits, cut to the 768 that this bar has. The 256 left over from
    // the longer bar must not run into bar 7, whose text is compared below.
    EXPECT_TRUE(Paster(music, EditContext()).Paste(copied, {0, 6, 0, false}).isPasted);
    EXPECT_EQ(Text(0, 6), "0 q r  256 h r"); // as short bars rest
    EXPECT_EQ(Text(0, 7), next);
}

TEST_F(ClipboardTest, LongWorkTellsHowItGoesOn) {
    const auto expectEnd = [](const ProgressCounter& progress, const char* work) {
        // Without this check a callback that nobody used would pass, since its position and its
        // end are both 0.
        EXPECT_GT(progress.end, 1) << work;
        EXPECT_EQ(progress.position, progress.end) << work;
    };
    Enter(0, 1, MakeChord(0, {42}, 256));
    Select(SelectionRange(0, 1, kBarStart, 1, 2, kBarEnd));
    ProgressCounter copying;
    CopiedMusic copied;
    EXPECT_TRUE(CopySelection(music, PartSelection(), copied, &copying));
    expectEnd(copying, "copying");
    const EditContext edit;
    ProgressCounter pasting;
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {2, 3, 0, false}, &pasting).isPasted);
    expectEnd(pasting, "pasting");
    // Filling takes its goal from the selection, here twice the staves and twice the bars of the
    // copy.
    Select(SelectionRange(0, 5, kBarStart, 3, 8, kBarEnd));
    ProgressCounter filling;
    EXPECT_TRUE(PassageFiller(music, copied, edit).Fill({0, 5, 0, false}, &filling));
    expectEnd(filling, "filling");
}

TEST_F(ClipboardTest, WhatAllStavesShareIsPastedOnce) {
    const EditContext building;
    Enter(0, 1, MakeChord(0, {42}, 256));
    // Stands on the system stave, which all staves have in common, and is picked together with a
    // note on stave 0.
    Item* const text = music.GetSystemStave().GetBarAt(1)->AddItem(
        std::make_shared<SystemTextItem>(0, StyledString(u"Allegro", nullptr)));
    MusicSelectionList& selection = music.GetSelectionList();
    selection.SelectItem(music.GetStaveAt(0), BarOf(0, 1), *BarOf(0, 1).FindNoteRestAt(0, 1), 0,
                         building);
    selection.AddItem(music.GetSystemStave(), *text->GetBar(), *text, 0, building);
    const CopiedMusic copied = Copy();
    // One bar on three staves makes three copies of the note, one below the other.
    Select(SelectionRange(0, 5, kBarStart, 2, 5, kBarEnd));
    EXPECT_TRUE(PassageFiller(music, copied, building).Fill({0, 5, 0, false}));
    for (int stave : {0, 1, 2})
        EXPECT_EQ(Text(0, 1), Text(stave, 5));
    // Three copies would put the text into the same bar of the system stave three times.
    EXPECT_EQ(1, music.GetSystemStave().GetBarAt(5)->Items().Count());
}

// The copy in the last bar finds no room for its triplet: the whole step goes.
TEST_F(ClipboardTest, ARefusedPasteLeavesNothingBehind) {
    // Bar 8 gets only 256, while the triplet takes 512. Bar 7 keeps its 1024.
    ItemPlacer(music, EditContext())
        .Add(music.GetSystemStave(), 8, std::make_shared<TimeSignature>(1, 4));
    BarEditor(BarOf(0, 1), music.GetMeter(1), EditContext()).CreateTuplet(0, 1, 3, 2, 256);
    Select(SelectionRange(0, 1, kBarStart, 0, 1, 511));
    const CopiedMusic copied = Copy();
    Select(SelectionRange(0, 7, kBarStart, 0, 8, kBarEnd));
    const std::string before = DumpScore(music);
    {
        // Both pastes belong to one edit: the first succeeds and changes the score, the second is
        // refused. Taking back the edit has to remove the work of the first one too.
        const ScopedEdit edit(music, u"Paste");
        EXPECT_TRUE(Paster(music, edit).Paste(copied, {0, 7, 0, false}).isPasted);
        EXPECT_FALSE(Paster(music, edit).Paste(copied, {0, 8, 0, false}).isPasted);
        music.GetHistory().TakeBackEdit();
    }
    EXPECT_EQ(before, DumpScore(music));
    // An edit that is taken back leaves no step to undo, and none to redo either.
    EXPECT_EQ(0, music.GetHistory().UndoSteps().GetCount());
    EXPECT_EQ(0, music.GetHistory().RedoSteps().GetCount());
}

// The source is tied into the next bar, which the copy leaves behind.
TEST_F(ClipboardTest, TiesThatLedOnEndWithTheCopyUnlessTheMusicThereGoesOn) {
    const auto enterTied = [&](int bar, int step) {
        auto chord = MakeChord(0, {step}, 1024);
        chord->BuildNotes()[0].SetTied(true);
        Enter(0, bar, chord);
    };
    // The note in bar 1 is tied to the same pitch in bar 2. Of the places to paste, bar 4 is
    // followed by another pitch and bar 6 by the same one.
    enterTied(1, 36);
    Enter(0, 2, MakeChord(0, {36}, 1024));
    Enter(0, 5, MakeChord(0, {38}, 1024));
    Enter(0, 7, MakeChord(0, {36}, 1024));
    // Copies one whole bar to another and tells whether the pasted note is still tied. The source
    // and the bar behind the target are read again each time, so the order of the calls below
    // matters.
    const auto isTied = [&](int from, int to) {
        Select(SelectionRange(0, from, kBarStart, 0, from, kBarEnd));
        Paster(music, EditContext()).Paste(Copy(), {0, to, 0, false});
        return BarOf(0, to).FindNoteRestAt(0, 1)->Notes()[0].IsTied();
    };
    EXPECT_FALSE(isTied(1, 4));
    EXPECT_TRUE(isTied(1, 6));
    enterTied(3, 40); // it rings into nothing
    // The tie led to no matching note in the source either, so it is copied as it is, although bar
    // 5 begins with another pitch.
    EXPECT_TRUE(isTied(3, 4));
}

TEST_F(ClipboardTest, ATieLeadsOnWhereTheSamePitchIsPasted) {
    const auto held = MakeChord(0, {42}, 1024);
    held->BuildNotes()[0].SetTied(true);
    Enter(0, 1, held);
    Enter(0, 2, MakeChord(0, {42}, 1024));
    // The same pitch has to come first: pasting 44 takes the tie away from bar 1, and nothing in
    // the loop would put it back.
    for (const int step : {42, 44}) {
        Enter(1, 1, MakeChord(0, {step}, 512));
        Select(SelectionRange(1, 1, kBarStart, 1, 1, kBarEnd));
        const CopiedMusic copied = Copy();
        music.GetSelectionList().Clear(EditContext());
        EXPECT_TRUE(Paster(music, EditContext()).Paste(copied, {0, 2, 0, false}).isPasted);
        // The tie stands in bar 1, outside the pasted passage, and yet depends on what is pasted
        // after it: C5 keeps it, and any other pitch ends it.
        EXPECT_EQ(Text(0, 1), step == 42 ? "0 w C5~" : "0 w C5");
    }
}

// The passage begins with another voice, while the tied note is held.
TEST_F(ClipboardTest, ATieOverTheStartOfAPassageLeadsOnWhereTheSamePitchIsPasted) {
    for (const int bar : {1, 2}) {
        Enter(0, bar, MakeChord(0, {42}, 512));
        Enter(0, bar, MakeChord(512, {42}, 512));
        for (const int position : {0, 256, 512, 768})
            Enter(0, bar, MakeChord(static_cast<int16_t>(position), {35}, 256, 2));
    }
    // Ties the first half note of bar 2 to the second, which the paste is going to replace.
    BarOf(0, 2).FindNoteRestAt(0, 1)->SetTie(0, true, false, BarEditContext(EditContext(), 2));
    // At 256 the passage begins with a crotchet of the second voice, while the first voice is
    // still holding its half note. The pitch to compare with the tie comes later, at 512.
    Select(SelectionRange(0, 1, 256, 0, 1, kBarEnd));
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(EditContext());
    EXPECT_TRUE(Paster(music, EditContext()).Paste(copied, {0, 2, 256, false}).isPasted);
    EXPECT_TRUE(BarOf(0, 2).FindNoteRestAt(0, 1)->Notes()[0].IsTied()) << Text(0, 2);
}

TEST_F(ClipboardTest, SignsBeforeTheirNotesStayInTheScore) {
    const EditContext edit;
    Enter(0, 1, MakeChord(256, {42}, 256));
    // The text stands a crotchet before the note that is picked with it.
    Item& text = *BarOf(0, 1).AddItem(std::make_shared<::Text>(0, StyledString(u"dolce", nullptr)));
    MusicSelectionList& selection = music.GetSelectionList();
    selection.SelectItem(music.GetStaveAt(0), BarOf(0, 1), text, 0, edit);
    selection.AddItem(music.GetStaveAt(0), BarOf(0, 1), *BarOf(0, 1).FindNoteRestAt(256, 1), 0,
                      edit);
    // In the first bar the paste must begin no earlier than 0, and the text has to be found there.
    EXPECT_EQ(0, Paster(music, edit).Paste(Copy(), {.stave = 2, .bar = 1}).start);
    EXPECT_TRUE(BarOf(2, 1).FindItem(TypeCode::Text, 0, 0));
}

TEST_F(ClipboardTest, CopiedStavesKeepTheirDistances) {
    Enter(1, 1, MakeChord(0, {42}, 1024));
    Enter(3, 1, MakeChord(0, {35}, 1024));
    SelectionRange range(1, 1, kBarStart, 1, 1, kBarEnd);
    // Stave 2 is left out, so the range has a gap between staves 1 and 3.
    range.AddStave(3, false);
    Select(range);
    const CopiedMusic copied = Copy();
    const EditContext edit;
    music.GetSelectionList().Clear(edit);
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {0, 5, 0, false}).isPasted);
    EXPECT_EQ(Text(1, 1), Text(0, 5));
    // The gap is kept: the staves were two apart, and from stave 0 the second one lands on stave
    // 2, not on 1.
    EXPECT_EQ(Text(3, 1), Text(2, 5));
    // From stave 2 the second one would need stave 4, and the last is 3. The paste counts as done
    // with what has a place.
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {2, 6, 0, false}).isPasted); // the other has none
    EXPECT_EQ(Text(1, 1), Text(2, 6));
}

// Staves 0 and 1 are for a guitar, 2 for a bass, 3 shows notes.
TEST_F(ClipboardTest, StringsStayWhereTheyAreTunedAlike) {
    const EditContext building;
    StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
    // Makes a tablature type from a copy of the first stave type, with one line for each string.
    // The table takes over the new type, and the tests go on with the pointer that it returns.
    const auto addTab = [&](const WChar* name, const StaveType::Tuning& tuning) {
        auto type = std::make_unique<StaveType>(types.At(0));
        type->Category = StaveType::Tab;
        type->SetName(name);
        type->SetStaveLines(static_cast<int>(tuning.size()));
        type->SetTuning(tuning, {});
        return AddStyle(types, std::move(type), NewStyleId::Derive, building);
    };
    StaveType* const guitar = addTab(u"Guitar", {80, 90, 100, 110, 118, 128});
    StaveType* const bass = addTab(u"Bass", {56, 66, 76, 86});
    StaveType* const tabs[] = {guitar, guitar, bass};
    for (int i = 0; i < 3; ++i)
        BarOf(i, 1).AddItem(std::make_shared<StaveTypeChange>(tabs[i], kBarStart));

    // The fifth fret of the second lowest string; the open third one sounds the same.
    const auto chord = std::make_shared<NoteRest>(int16_t{0}, uint8_t{1}, 256);
    // Pitch 100 on string 1, which is tuned to 90: (100 - 90) / 2 = 5. String 2 is tuned to 100
    // and would have it open, so the pitch alone cannot tell which string was meant.
    Note note(31, 100);
    note.SetStringNum(1);
    chord->BuildNotes().Insert(note);
    Enter(0, 1, chord);
    Select(SelectionRange(0, 1, 0, 0, 1, 255));
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(building);
    // Pastes to the same place on the given stave and returns the string of the pasted note.
    const auto pasteInto = [&](int stave, bool keepsFingering = true) {
        const Paster::Target target{.stave = stave,
                                    .bar = 2,
                                    .position = 256,
                                    .snapsToNotes = false,
                                    .keepsFingering = keepsFingering};
        EXPECT_TRUE(Paster(music, building).Paste(copied, target).isPasted);
        return BarOf(stave, 2).FindNoteRestAt(256, 1)->Notes()[0].StringNum();
    };
    EXPECT_EQ(pasteInto(1), 1);
    // On the bass the string number would mean another place on the neck, so the string is chosen
    // afresh from its own tuning.
    EXPECT_EQ(pasteInto(2), FretChooser(*bass->GetTuning(), {}).ChooseString(100));
    // A stave with notes has no strings to compare, so the number stays unless the target says
    // that fingering is not to be kept.
    EXPECT_EQ(pasteInto(3), 1);
    EXPECT_EQ(pasteInto(3, false), kNoString);
}

TEST_F(ClipboardTest, BarsFromTablatureLeaveNoRestsOfOldVoices) {
    const StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
    music.GetStaveAt(0).SetInitialStaveType(types.Find(StyleId(u"stafftype.tab.6.guitar")));
    Enter(0, 1, MakeChord(0, {35}, 1024));
    const auto inner = MakeChord(0, {35}, 512);
    // The old note is in another voice than the one that is pasted.
    inner->StoreVoices(4);
    Enter(1, 2, inner);
    Select(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd));
    const CopiedMusic copied = Copy();
    const ScopedEdit edit(music, u"Paste");
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {1, 2, 0, false}).isPasted);
    EXPECT_TRUE(BarOf(1, 2).FindNoteRestAt(0, 1));
    // Nothing may be left of the old voice, not even a rest that fills the place of its note.
    EXPECT_FALSE(BarOf(1, 2).FindNoteRestAt(0, 4));
}

TEST_F(ClipboardTest, PickedNotesReplaceThoseOfTheirVoice) {
    const EditContext building;
    Enter(0, 1, MakeChord(0, {42}, 512));
    const auto lower = MakeChord(0, {35}, 1024);
    // The stave to paste into has two voices that begin together. Only the upper one may change.
    lower->StoreVoices(2);
    Enter(1, 1, MakeChord(0, {40}, 1024));
    Enter(1, 1, lower);
    // A stem alone means its chord.
    music.GetSelectionList().SelectItem(music.GetStaveAt(0), BarOf(0, 1),
                                        *BarOf(0, 1).FindNoteRestAt(0, 1), NoteRestPart::Stem,
                                        building);
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(building);
    EXPECT_TRUE(Paster(music, building).Paste(copied, {1, 1, 0}).isPasted);
    EXPECT_EQ(BarOf(1, 1).FindNoteRestAt(0, 1)->GetTopNote().Diat(), 42);
    // The whole note of the lower voice keeps its full length, although the pasted note is just a
    // half.
    EXPECT_EQ(BarOf(1, 1).FindNoteRestAt(0, 2)->GetDuration(), 1024);
}

TEST_F(ClipboardTest, PickedNotesKeepTheirTuplets) {
    const EditContext building;
    Enter(0, 1, MakeChord(0, {42}));
    BarEditor(BarOf(0, 1), music.GetMeter(1), building).CreateTuplet(0, 1, 3, 2);
    // Places inside a triplet are not whole fractions of the bar, so they are read from the bar
    // and not worked out here.
    for (const int index : {1, 2})
        Enter(0, 1,
              MakeChord(BarOf(0, 1).FindNoteRestItem(index, 1)->Position(), {42 + index}, 256));
    Enter(0, 1, MakeChord(512, {42}, 512));
    MusicSelectionList& selection = music.GetSelectionList();
    selection.Clear(building);
    // Just the notes and rests are picked, not the item of the tuplet itself. The copy has to
    // bring the tuplet along, since the text compared below shows it.
    for (Item* const item : BarOf(0, 1).Items())
        if (item->TypeId() == TypeCode::NoteRest)
            selection.AddItem(music.GetStaveAt(0), BarOf(0, 1), *item, NoteRestPart::Notes,
                              building);
    const CopiedMusic copied = Copy();
    selection.Clear(building);
    EXPECT_TRUE(Paster(music, building).Paste(copied, {1, 2, 0}).isPasted);
    EXPECT_EQ(Text(1, 2), Text(0, 1));
}

TEST_F(ClipboardTest, OnlyOneNoteGoesIntoATuplet) {
    const EditContext building;
    for (const int start : {0, 256}) {
        for (const int position : {0, 85, 170}) {
            Enter(1, 1, MakeChord(start + position, {40}, 128));
            // The tuplet must exist before its second and third notes are entered, because it is
            // what makes the places 85 and 170, thirds of a crotchet rounded down.
            if (position == 0)
                BarEditor(BarOf(1, 1), music.GetMeter(1), building).CreateTuplet(start, 1, 3, 2);
        }
    }
    const std::string before = Text(1, 1);
    EXPECT_EQ(before, "0 Tuplet  0 e A4  85 e A4  170 e A4  256 Tuplet  256 e A4  341 e A4  "
                      "426 e A4  512 h r");
    Enter(0, 1, MakeChord(0, {42}, 256));
    // A range of one crotchet pasted at 85 would run to 341, out of the first triplet and into the
    // second.
    Select(SelectionRange(0, 1, 0, 0, 1, 255));
    EXPECT_EQ(Paster(music, building).Paste(Copy(), {1, 1, 85}).refusal,
              int{Texts::SelectionCutsTuplet});
    EXPECT_EQ(Text(1, 1), before);

    // The same note picked by itself is no range with a length in the bar, and so it may go into
    // the triplet.
    music.GetSelectionList().SelectItem(music.GetStaveAt(0), BarOf(0, 1),
                                        *BarOf(0, 1).FindNoteRestAt(0, 1), NoteRestPart::Notes,
                                        building);
    const CopiedMusic note = Copy();
    music.GetSelectionList().Clear(building);
    EXPECT_TRUE(Paster(music, building).Paste(note, {1, 1, 85}).isPasted);
    // Written as a crotchet it takes two thirds of the triplet, from 85 up to 256, in place of the
    // two quavers, and the second triplet is untouched.
    EXPECT_EQ(Text(1, 1), "0 Tuplet  0 e A4  85 q C5  256 Tuplet  256 e A4  341 e A4  426 e A4  "
                          "512 h r");
}

// Stave 1 is for a clarinet in B flat, 2 has a bass clef.
TEST_F(ClipboardTest, CopiesAreReadAsTheirStaveIs) {
    const EditContext building;
    music.GetEngravingRules().SetTransposingScore(true, building);
    // Written notes sound one step and a whole tone lower, -1 and -4 units, on this stave.
    BarOf(1, 0).AddItem(
        std::make_shared<Transposition>(TransposingInterval{-1, -4}, TransposingInterval{}));
    BarOf(2, 0).AddItem(
        std::make_shared<Clef>(music.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass)));
    TextStyle* const chords =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceChordsymbol);
    BarOf(1, 1).AddItem(std::make_shared<::Text>(0, StyledString(u"Bm7/A", chords), uint8_t{1}));
    // With this note style the height on the stave matters, not the pitch: it has to look the same
    // under any clef and transposition.
    const auto slash = MakeChord(0, {41}, 1024);
    slash->BuildNotes()[0].SetNoteStyle(3);
    Enter(1, 1, slash);
    // The height depends on the clef and transposition in force at the note, so it is taken from
    // the state there.
    const auto heightOf = [&](int stave, int bar) {
        const NoteRest& chord = *BarOf(stave, bar).FindNoteRestAt(0, 1);
        return GetStateAt(chord, PartSelection()).GetNoteStavePosition(chord.Notes()[0]);
    };
    Select(SelectionRange(1, 1, kBarStart, 1, 1, kBarEnd));
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(building);
    for (const int stave : {0, 2}) {
        EXPECT_TRUE(Paster(music, building).Paste(copied, {stave, 2, 0}).isPasted);
        const Item* const symbol = BarOf(stave, 2).FindItem(TypeCode::Text, 0, 0);
        ASSERT_TRUE(symbol);
        // Bm7/A is what the clarinet reads. On staves that are not transposed the same harmony is
        // written a tone lower.
        EXPECT_EQ(static_cast<const ::Text*>(symbol)->GetStyledString().GetText(), u"Am7/G");
        EXPECT_EQ(heightOf(stave, 2), heightOf(1, 1));
    }
}

// Whichever stave it comes from.
TEST_F(ClipboardTest, TheFirstNoteStartsWithTheNoteThatItIsDroppedOn) {
    const EditContext building;
    // The note on stave 0 is a bar line later than the one on stave 1: from 256 in bar 1 to the
    // start of bar 2 are 768 units.
    Enter(0, 2, MakeChord(0, {42}, 256));
    Enter(1, 1, MakeChord(256, {35}, 256));
    Enter(1, 5, MakeChord(0, {28}, 512));
    const auto pick = [&](int stave, int bar, int16_t position) {
        Bar& from = BarOf(stave, bar);
        music.GetSelectionList().AddItem(music.GetStaveAt(stave), from,
                                         *from.FindNoteRestItem(position, 1), NoteRestPart::Notes,
                                         building);
    };
    // The later note is picked first, so the order of picking must not decide which one leads.
    pick(0, 2, 0);
    pick(1, 1, 256);
    EXPECT_TRUE(Paster(music, building).Paste(Copy(), {0, 5, 256}).isPasted);
    // The place of the drop, 256, lies inside the half note at 0 on stave 1, where the first note
    // goes. So that note starts at 0 and not at 256.
    EXPECT_EQ(Text(1, 5).substr(0, 6), "0 q C4");
    // The other note keeps its distance: 0 + 768 = 768.
    EXPECT_EQ(Text(0, 5), "0 h r  512 q r  768 q C5");
}

TEST_F(ClipboardTest, GraceNotesKeepTheirOrder) {
    const EditContext building;
    Enter(0, 1, MakeChord(256, {42}));
    for (int step : {37, 36, 35}) { // each is put before the last one
        const auto grace = MakeChord(256, {step});
        grace->StoreGraceNote(true);
        Enter(0, 1, grace);
    }
    // Grace notes share the position of their main note, 256, so the range holds all of them, and
    // only their order in the bar tells them apart.
    Select(SelectionRange(0, 1, 256, 0, 1, 511));
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(building);
    EXPECT_TRUE(Paster(music, building).Paste(copied, {0, 3, 512, false}).isPasted);
    // Lists the steps of the grace notes in the order in which the bar holds them.
    const auto graceNotes = [&](int bar) {
        std::vector<int> steps;
        for (const Item* item : BarOf(0, bar).Items())
            if (item->TypeId() == TypeCode::NoteRest &&
                static_cast<const NoteRest*>(item)->IsGraceNote())
                steps.push_back(static_cast<const NoteRest*>(item)->Notes()[0].Diat());
        return steps;
    };
    // Makes sure that there is something to compare, since two empty lists would be equal as well.
    EXPECT_EQ(graceNotes(1).size(), 3U);
    EXPECT_EQ(graceNotes(1), graceNotes(3));

    // Picked from the last one to the first.
    std::vector<Item*> picked;
    for (Item* const item : BarOf(0, 1).Items())
        if (const auto* chord = As<NoteRest>(item); chord && chord->IsGraceNote())
            picked.push_back(item);
    // Selected backwards, the notes still have to be pasted in the order of the score.
    for (auto item = picked.rbegin(); item != picked.rend(); ++item)
        music.GetSelectionList().AddItem(music.GetStaveAt(0), BarOf(0, 1), **item,
                                         NoteRestPart::Notes, building);
    EXPECT_TRUE(Paster(music, building).Paste(Copy(), {0, 4, 512, false}).isPasted);
    EXPECT_EQ(graceNotes(1), graceNotes(4));
}

} // namespace
