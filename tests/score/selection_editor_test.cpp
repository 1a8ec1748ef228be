/*
 * Checks what the selection editor does to a score: deleting, cutting, moving notes, changing
 * voices, setting properties, aligning and resetting. A test usually enters chords, selects items
 * or a range, lets a SelectionEditor work on that selection, and compares bars as text. An edit
 * must be open while selecting and changing, and it must have gone out of scope before Undo is
 * called. Many cases turn on neighbours of the selection, such as ties, beams, tuplets and rests
 * of other voices. Step 35 is C4, and 256 units make a quarter note.
 */
#include "score/edits/selection_editor.h"

#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/clipboard/paster.h"
#include "score/edits/item_placer.h"
#include "score/edits/sign_columns.h"
#include "score/edits/whole_bars.h"
#include "score/items/item_create_spec.h"
#include "score/lines/line_kinds.h"
#include "score/lines/slur.h"
#include "score/lines/system_line.h"
#include "score/lyrics/lyric_item.h"
#include "score/music_parts.h"
#include "score/notes/note_properties.h"
#include "score/notes/tie.h"
#include "score/options/music_options.h"
#include "score/selection/common_properties.h"
#include "score/selection/music_selection_list.h"
#include "score/selection_editor_fixture.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave_state.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

TEST_F(SelectionEditorTest, ChordsLoseNotesOneByOne) {
    const auto chord = MakeChord(0, {35, 37, 39}, 512);
    Enter(1, {chord});
    // Each call has an edit of its own, so three deletions take three calls of Undo. The index
    // counts the notes that are left: after E4 has gone, index 1 is G4.
    const auto deleteNote = [&](int index) {
        ScopedEdit edit(music, u"Delete");
        Selected().SelectItem(music.GetStaveAt(0), Bars(1), *chord, NoteRestPart::Notes + index,
                              edit);
        SelectionEditor(music, edit).Delete();
    };
    deleteNote(1);
    EXPECT_EQ("0 h C4 G4  512 h r", Text(1));
    deleteNote(1);
    deleteNote(0);
    EXPECT_EQ("0 h r  512 h r", Text(1));
    music.GetHistory().Undo();
    music.GetHistory().Undo();
    music.GetHistory().Undo();
    EXPECT_EQ("0 h C4 E4 G4  512 h r", Text(1));
}

TEST_F(SelectionEditorTest, PartsOfObjectsGoAlone) {
    SystemStave& system = music.GetSystemStave();
    const auto mark = std::make_shared<RehearsalMark>(0, 1, false);
    const auto syllable = std::make_shared<LyricItem>(0, StyledString(u"la"), 512);
    system.GetBarAt(1)->AddItem(mark);
    Bars(1).AddItem(syllable);
    {
        const ScopedEdit edit(music, u"Delete");
        // The selected part is 2, so the mark is hidden at that place and still shown at place 1.
        // For the syllable it is the end of its line that goes, which sets the duration to 0. Both
        // objects stay in their bars.
        Selected().AddItem(system, *system.GetBarAt(1), *mark, 2, edit);
        Selected().AddItem(music.GetStaveAt(0), Bars(1), *syllable, Line::EndHandle, edit);
        SelectionEditor(music, edit).Delete();
    }
    EXPECT_TRUE(mark->GetYPositions()->IsShown(PartSelection(), 1));
    EXPECT_FALSE(mark->GetYPositions()->IsShown(PartSelection(), 2));
    EXPECT_EQ(0, syllable->GetDuration());
    EXPECT_TRUE(mark->GetBar() && syllable->GetBar());
    music.GetHistory().Undo();
    EXPECT_TRUE(mark->GetYPositions()->IsShown(PartSelection(), 2));
    EXPECT_EQ(512, syllable->GetDuration());

    // Cut, it goes from all staves.
    const ScopedEdit edit(music, u"Cut");
    Selected().AddItem(system, *system.GetBarAt(1), *mark, 2, edit);
    // The selection is the same part as before. With isCut the whole mark leaves its bar, where a
    // plain deletion hid one place of it.
    SelectionEditor::Deletion cut;
    cut.isCut = true;
    SelectionEditor(music, edit).Delete(cut);
    EXPECT_FALSE(mark->GetBar());
}

TEST_F(SelectionEditorTest, AVoiceThatGoesAsAWholeLeavesNoRests) {
    // The lower voice starts at 256, so entering it also puts a quarter rest at 0. That rest must
    // go together with the notes when voice 2 is removed, and it must stay when voice 1 is.
    for (const int bar : {1, 2})
        Enter(bar, {MakeChord(0, {42}, 1024), MakeChord(256, {35}, 256, 2),
                    MakeChord(512, {36}, 512, 2)});
    const std::string before = Text(1);
    constexpr const char* lower = "0 BarRest  v2 0 q r  v2 256 q C4  v2 512 h D4";
    // Cutting and deleting have to give the same bars. Without voice 1 a bar rest stands in for it
    // and the lower voice keeps its rest; without voice 2 nothing is left of that voice.
    const struct {
        uint8_t voice;
        bool isCut;
        const char* after;
    } cases[] = {{2, true, "0 w C5"}, {1, true, lower}, {2, false, "0 w C5"}, {1, false, lower}};
    for (const auto& row : cases) {
        {
            const ScopedEdit edit(music, u"Cut");
            // Bar 3 takes part with the bar rest that it already has, which must come out as a
            // single bar rest in each case.
            for (const int bar : {1, 2, 3}) // the last one is empty
                for (Item* const item : Bars(bar).Items())
                    if (item->Voices() == row.voice)
                        Selected().AddItem(music.GetStaveAt(0), Bars(bar), *item, 0, edit);
            SelectionEditor(music, edit)
                .Delete({.selectsChordsAgain = !row.isCut, .isCut = row.isCut});
        }
        EXPECT_EQ(row.after, Text(1));
        EXPECT_EQ(row.after, Text(2));
        EXPECT_EQ("0 BarRest", Text(3));
        music.GetHistory().Undo();
        EXPECT_EQ(before, Text(1));
    }
}

// Their places can still be reached, and what is typed there takes theirs alone.
TEST_F(SelectionEditorTest, DeletedRestsAreOnlyHidden) {
    Enter(1, {MakeChord(0, {42}, 128), MakeChord(512, {43}, 512)});
    // Three eighths in the time of two fill 256, so they start at 0, 85 and 170. The C5 is the
    // first of them, and rests fill the other two places.
    BarEditor(Bars(1), music.GetMeter(1), EditContext()).CreateTuplet(0, 1, 3, 2);
    const auto deleteFirst = [&](bool hasNotes) {
        for (Item* const item : Bars(1).Items()) {
            // Hidden items are passed over, so each call reaches the next one that can be seen.
            // The calls below take the rests at 85 and 170, then the C5, then the rest that it
            // left behind.
            if (!item->IsMainRhythm() || item->IsHiddenInScore() ||
                static_cast<NoteRest*>(item)->HasNotes() != hasNotes)
                continue;
            const ScopedEdit edit(music, u"Delete");
            Selected().SelectItem(music.GetStaveAt(0), Bars(1), *item, 0, edit);
            // The loop must end here, as Delete may change the list of items that it is walking
            // through.
            return SelectionEditor(music, edit).Delete();
        }
    };
    deleteFirst(false);
    EXPECT_EQ("0 Tuplet  0 e C5  85 e r  170 e r  256 q r  512 h D5", Text(1));
    deleteFirst(false);
    deleteFirst(true);
    deleteFirst(false);
    EXPECT_EQ("0 q r  256 q r  512 h D5", Text(1)) << "nothing is left of the triplet";
    const NoteRest* const rest = Bars(1).FindNoteRestItem(0, 1);
    EXPECT_TRUE(rest->IsHiddenInScore());

    const ScopedEdit edit(music, u"Delete");
    // The range ends at 255, just before the next quarter, so it holds nothing but the place of
    // the hidden rest. The pointer must stay the same: the rest is neither replaced nor shown
    // again.
    Selected().SelectRange(SelectionRange(0, 1, 0, 0, 1, 255), edit);
    SelectionEditor(music, edit).Delete();
    EXPECT_EQ(rest, Bars(1).FindNoteRestItem(0, 1)) << "it doesn't come back";
}

TEST_F(SelectionEditorTest, DeletedPassagesLeaveFullBars) {
    for (int bar = 1; bar <= 4; ++bar)
        Enter(bar, {MakeChord(0, {42}, 512), MakeChord(512, {43}, 512)});
    const std::string before = DumpScore(music);
    {
        ScopedEdit edit(music, u"Delete");
        // The range goes from the middle of bar 1 to 256 in bar 3. Bar 2 lies wholly inside and
        // gets a bar rest. In bar 3 the half note at 0 goes, while the one at 512 starts behind
        // the end of the range.
        Selected().SelectRange(SelectionRange(0, 1, 512, 0, 3, 256), edit);
        SelectionEditor(music, edit).Delete();
    }
    EXPECT_EQ("0 h C5  512 h r", Text(1));
    EXPECT_EQ("0 BarRest", Text(2));
    EXPECT_EQ("0 h r  512 h D5", Text(3));
    EXPECT_EQ("0 h C5  512 h D5", Text(4));
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));
}

TEST_F(SelectionEditorTest, AnEmptiedBarKeepsTheKeyOfTheNextOne) {
    const EditContext building;
    // A key signature placed for bar 3 stands at the end of bar 2, before the barline, and the one
    // for bar 4 at the end of bar 3. Both therefore lie inside the range deleted below, though
    // they speak for the bars that follow.
    ItemPlacer(music, building)
        .Add(music.GetStaveAt(0), 3, std::make_shared<KeySignature>(2, true, 0));
    ItemPlacer(music, building)
        .Add(music.GetStaveAt(0), 4, std::make_shared<KeySignature>(1, true, 0, true));
    // The second start lies inside bar 2, so that bar is then no longer covered as a whole. The
    // signs have to survive in both cases.
    for (const int start : {static_cast<int>(kBarStart), 256}) {
        ScopedEdit edit(music, u"Delete");
        Selected().SelectRange(SelectionRange(0, 2, start, 0, 3, kBarEnd), edit);
        SelectionEditor(music, edit).Delete();
        EXPECT_TRUE(Bars(2).FindItem(TypeCode::KeySignature, kBarEnd, kBarEnd));
        EXPECT_TRUE(Bars(3).FindItem(TypeCode::KeySignature, kBarEnd, kBarEnd));
    }
}

TEST_F(SelectionEditorTest, ABarThatLosesItsOnlyNoteIsEmpty) {
    // A mark is one bit of the articulations. Bit 13 is the fermata that a bar keeps as pause type
    // 2; the accent has no note left to belong to.
    constexpr uint16_t accent = 1 << 3;
    constexpr uint16_t fermata = 1 << 13;
    const auto chord = MakeChord(0, {35}, 1024);
    chord->SetArtic(accent | fermata, BarEditContext(EditContext(), 0));
    Enter(1, {chord});
    {
        ScopedEdit edit(music, u"Delete");
        Selected().SelectItem(music.GetStaveAt(0), Bars(1), *chord, 0, edit);
        SelectionEditor(music, edit).Delete();
    }
    EXPECT_EQ("0 BarRest", Text(1));
    // The pause moves from the chord to the bar, which had none before. Undo has to take it off
    // the bar again, as the check of 0 below shows.
    EXPECT_EQ(2, music.GetScoreBar(1).GetPauseType()) << "it is over the rest now";
    music.GetHistory().Undo();
    EXPECT_EQ("0 w C4", Text(1));
    EXPECT_EQ(0, music.GetScoreBar(1).GetPauseType());
}

TEST_F(SelectionEditorTest, AVoiceThatJoinsAnotherLeavesNoRests) {
    Enter(1, {MakeChord(0, {42}, 512), MakeChord(512, {42}, 512), MakeChord(512, {35}, 512, 2)});
    const ScopedEdit edit(music, u"Voice");
    // Voice 2 starts at 512, so a rest before it is selected along with C4. C4 joins the C5 that
    // begins at the same time, and the rest must disappear instead of standing beside the first
    // half note.
    for (Item* const item : Bars(1).Items())
        if (item->Voices() == 2) Selected().AddItem(music.GetStaveAt(0), Bars(1), *item, 0, edit);
    SelectionEditor(music, edit).ChangeVoice(1);
    EXPECT_EQ("0 h C5  512 h C4 C5", Text(1));
}

// Parts count them together. An upbeat says how short it is.
TEST_F(SelectionEditorTest, ARestThatFillsItsBarBecomesABarRest) {
    // Puts a bar of length 256 in front, so bar 1 is an upbeat and bar 2 a full one. A rest as
    // long as the bar stays a quarter rest in the first and becomes a bar rest in the second.
    music.AddBars(1, 1, 256, EditContext());
    const struct {
        int bar;
        int length;
        const char* left;
    } cases[] = {{1, 256, "0 q r"}, {2, 1024, "0 BarRest"}};
    for (const auto& row : cases) {
        // Deleting the note and turning it into a rest must end the same way. After the loop, the
        // same property is set on a range in place of a single note.
        for (const bool isDeleted : {true, false}) {
            const auto chord = MakeChord(0, {42}, row.length);
            Enter(row.bar, {chord});
            const ScopedEdit edit(music, u"Rest");
            Selected().SelectItem(music.GetStaveAt(0), Bars(row.bar), *chord, 0, edit);
            SelectionEditor editor(music, edit);
            if (isDeleted)
                editor.Delete();
            else
                editor.SetProperty(ItemCreateSpec::FromSwitches(UserProperty::Rest, 1));
            EXPECT_EQ(row.left, Text(row.bar));
        }
        Enter(row.bar, {MakeChord(0, {42}, row.length)});
        const ScopedEdit edit(music, u"Rests");
        Selected().SelectRange(SelectionRange(0, row.bar, kBarStart, 0, row.bar, kBarEnd), edit);
        SelectionEditor(music, edit)
            .SetProperty(ItemCreateSpec::FromSwitches(UserProperty::Rest, 1));
        EXPECT_EQ(row.left, Text(row.bar));
    }
}

TEST_F(SelectionEditorTest, ResetDesignGivesABarRestItsSizeBack) {
    auto& rest = static_cast<BarRest&>(*Bars(1).FindItem(TypeCode::BarRest, 0, 0));
    // Changed through the bar's own context without a ScopedEdit, so it is the state from which
    // the reset starts.
    rest.SetCueSize(true, Bars(1).Context(EditContext()));
    const ScopedEdit edit(music, u"Reset");
    Selected().SelectItem(music.GetStaveAt(0), Bars(1), rest, 0, edit);
    SelectionEditor(music, edit).ResetDesign();
    EXPECT_FALSE(rest.CueSize().Get(PartSelection()));
}

// In the first bar, before the barline.
TEST_F(SelectionEditorTest, ResetPositionPutsSignsAndBarRestsBack) {
    const auto clef = std::make_shared<Clef>(
        music.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass), kBarEnd);
    Bars(1).AddItem(clef);
    // Key signatures go on every stave, as the columns of signs at the end of a bar are worked out
    // across staves. The one on stave 0 is looked up afterwards.
    for (const auto& stave : music.Staves())
        stave->GetBarAt(1)->AddItem(std::make_shared<KeySignature>(3, true, kBarEnd));
    Item* const key = Bars(1).FindItem(TypeCode::KeySignature, kBarEnd, kBarEnd);
    Item* const rest = Bars(1).FindItem(TypeCode::BarRest, 0, 0);
    const ScopedEdit edit(music, u"Reset");
    // Puts the signs at their default places first. The dx that each item has now is then the one
    // that the reset must bring back; without this step the two could differ.
    for (const SignColumns::Place& place : SignColumns(music, edit, 1, kBarEnd).GetDefaultPlaces())
        place.item->SetDx(static_cast<int16_t>(place.dx), Bars(1).Context(edit));
    for (Item* const item : {static_cast<Item*>(clef.get()), key, rest}) {
        const int16_t dx = item->GetDx(edit);
        // Both directions are disturbed: dx by -60 from the default, dy to -80. The reset has to
        // restore the first to its old value and the second to 0.
        item->SetDx(static_cast<int16_t>(dx - 60), Bars(1).Context(edit));
        item->SetDy(-80, Bars(1).Context(edit));
        Selected().SelectItem(music.GetStaveAt(0), Bars(1), *item, 0, edit);
        SelectionEditor(music, edit).ResetPositions();
        EXPECT_EQ(dx, item->GetDx(edit));
        EXPECT_EQ(0, item->GetDy(edit));
    }
}

// The half note takes the time of the note that the slur leads to.
TEST_F(SelectionEditorTest, ASlurGoesWhenALongerNoteLeavesItOne) {
    // The first quarter becomes a half note and takes the place of the note at 256. A slur up to
    // 256 has then lost its last note and goes; one up to 512 still has both ends and stays.
    for (const int lastOfSlur : {256, 512}) {
        const auto first = MakeChord(0, {42});
        Enter(1, {first, MakeChord(256, {43}), MakeChord(512, {44}, 512)});
        const auto slur = std::make_shared<Slur>(int16_t{0}, 1, lastOfSlur);
        Bars(1).AddItem(slur);
        const ScopedEdit edit(music, u"Length");
        BarEditor(Bars(1), music.GetMeter(1), edit)
            .SetDuration(*first, NoteValue::FromDuration(512));
        // An item that has been taken out of the score has no bar, so a null bar shows that the
        // slur is gone.
        EXPECT_EQ(lastOfSlur == 512, slur->GetBar() != nullptr);
    }
}

TEST_F(SelectionEditorTest, TiesGoWithTheirNotes) {
    const auto chord = MakeChord(0, {35, 39}, 1024);
    // Of C4 and G4, C4 alone is tied into the next bar.
    chord->BuildNotes()[0].SetTied(true);
    Enter(1, {chord});
    Enter(2, {MakeChord(0, {35, 39}, 1024)});
    {
        ScopedEdit edit(music, u"Interval");
        Selected().SelectItem(music.GetStaveAt(0), Bars(1), *chord, 0, edit);
        // The interval counts steps: 2 above C4 is E4. It is added to the selected note and not to
        // G4, and it takes over the tie of the note it was made from.
        EXPECT_TRUE(SelectionEditor(music, edit).AddNotesAtInterval(2));
    }
    EXPECT_EQ("0 w C4~ E4~ G4", Text(1));
    {
        ScopedEdit edit(music, u"Voice");
        // Both bars are selected, so the ends of the ties move together and can stay tied in voice
        // 2.
        Selected().SelectRange(SelectionRange(0, 1, kBarStart, 0, 2, kBarEnd), edit);
        SelectionEditor(music, edit).ChangeVoice(2);
    }
    EXPECT_EQ("0 w r  v2 0 w C4~ E4~ G4", Text(1));
}

// However many of them are selected.
TEST_F(SelectionEditorTest, TiedChordsGetOneNoteAtAnInterval) {
    const auto chord = MakeChord(0, {35}, 1024);
    chord->BuildNotes()[0].SetTied(true);
    Enter(1, {chord});
    Enter(2, {MakeChord(0, {35}, 1024)});
    const ScopedEdit edit(music, u"Interval");
    // Both tied chords are selected, which could add the note twice, once for each end of the tie.
    // Each chord must get a single A3, two steps below C4.
    Selected().SelectRange(SelectionRange(0, 1, kBarStart, 0, 2, kBarEnd), edit);
    EXPECT_TRUE(SelectionEditor(music, edit).AddNotesAtInterval(-2));
    EXPECT_EQ("0 w A3~ C4~", Text(1));
    EXPECT_EQ("0 w A3 C4", Text(2));

    Selected().Clear(edit);
    // Bit 1 of the mask means the second note. In A3 C4 that is C4, so the interval of -1 is
    // counted from there and adds B3.
    for (const int bar : {1, 2})
        Selected().AddItemWithMask(music.GetStaveAt(0), Bars(bar),
                                   *Bars(bar).FindNoteRestItem(0, 1), BitMask192(1), edit);
    EXPECT_TRUE(SelectionEditor(music, edit).AddNotesAtInterval(-1));
    // Adding the notes leaves them selected, so this moves B3 alone: three steps up it becomes E4,
    // and the order of the notes in the chord changes with it.
    SelectionEditor(music, edit).MoveNotesBySteps(3); // the new ones
    EXPECT_EQ("0 w A3~ C4~ E4~", Text(1));
    EXPECT_EQ("0 w A3 C4 E4", Text(2));
}

// In a key with G sharp, the highest G has none.
TEST_F(SelectionEditorTest, NotesAboveTheRangeComeBackByAnOctave) {
    // Three sharps make every G a G sharp, and the sharp of the highest G would lie above the
    // range.
    Bars(0).AddItem(std::make_shared<KeySignature>(3));
    const auto chord = MakeChord(0, {kHighestStep - 1}, 1024);
    Enter(1, {chord});
    const ScopedEdit edit(music, u"Up");
    Selected().SelectItem(music.GetStaveAt(0), Bars(1), *chord, 0, edit);
    // Adding a note there has to fail and say so. Moving must still give a note, so it goes down
    // an octave to G#8.
    EXPECT_FALSE(SelectionEditor(music, edit).AddNotesAtInterval(1));
    SelectionEditor(music, edit).MoveNotesBySteps(1);
    EXPECT_EQ("0 w G#8", Text(1));
}

TEST_F(SelectionEditorTest, ATieFollowsItsNoteIntoAnotherVoice) {
    const auto chord = MakeChord(0, {35}, 1024);
    chord->BuildNotes()[0].SetTied(true);
    const auto held = MakeChord(0, {35}, 1024);
    Enter(1, {chord});
    Enter(2, {held});
    const ScopedEdit edit(music, u"Voice");
    // Just the second chord is selected. The tie belongs to the first, which stays in voice 1, and
    // it must go on leading to the note in its new voice.
    Selected().SelectItem(music.GetStaveAt(0), Bars(2), *held, 0, edit);
    SelectionEditor(music, edit).ChangeVoice(2);
    EXPECT_EQ("0 w C4~", Text(1));
    EXPECT_EQ("0 w r  v2 0 w C4", Text(2));
}

TEST_F(SelectionEditorTest, TiesEndWithTheNotesThatTheyLeadTo) {
    // Each row changes bar 2 in its own way and says what bar 1 shows then. Both notes begin tied.
    // A tie stays where its pitch still begins the next bar, so deleting E4 leaves that of C4, and
    // entering E4 G4 leaves that of E4.
    const struct {
        const char* left; // of the first bar
        std::function<void(NoteRest&, const EditContext&)> change;
    } cases[] = {
        {"0 w C4 E4",
         [&](NoteRest& held, const EditContext& edit) {
             Selected().SelectItem(music.GetStaveAt(0), Bars(2), held, 0, edit);
             SelectionEditor(music, edit)
                 .SetProperty(ItemCreateSpec::FromSwitches(UserProperty::Rest, 1));
         }},
        {"0 w C4~ E4",
         [&](NoteRest& held, const EditContext& edit) {
             Selected().SelectItem(music.GetStaveAt(0), Bars(2), held, NoteRestPart::Notes + 1,
                                   edit);
             SelectionEditor(music, edit).Delete();
         }},
        {"0 w C4 E4",
         [&](NoteRest&, const EditContext& edit) {
             BarEditor(Bars(2), music.GetMeter(2), edit).DeleteRange({}, 0, 512);
         }},
        {"0 w C4 E4",
         [&](NoteRest&, const EditContext& edit) {
             BarEditor(Bars(2), music.GetMeter(2), edit).ClearVoices(true, true, kAllVoices);
         }},
        {"0 w C4 E4~",
         [&](NoteRest&, const EditContext& edit) {
             BarEditor(Bars(2), music.GetMeter(2), edit)
                 .InsertNoteRest(MakeChord(0, {37, 39}, 256));
         }},
        {"0 w C4 E4",
         [&](NoteRest&, const EditContext& edit) { RemoveWholeBars(music, 2, 1, edit); }},
    };
    for (const auto& row : cases) {
        const auto chord = MakeChord(0, {35, 37}, 1024);
        for (Note& note : chord->BuildNotes())
            note.SetTied(true);
        // New chords are entered for each row over what the row before left, so the objects passed
        // to change are the ones that are in the bars.
        const auto held = MakeChord(0, {35, 37}, 1024);
        Enter(1, {chord});
        Enter(2, {held});
        const ScopedEdit edit(music, u"Change");
        row.change(*held, edit);
        EXPECT_EQ(row.left, Text(1));
    }
}

// Parts count it with others.
TEST_F(SelectionEditorTest, WithAllItsNotesABarIsEmptied) {
    Enter(1, {MakeChord(0, {42}, 512), MakeChord(512, {40}, 512), MakeChord(0, {35}, 1024, 2)});
    Enter(2, {MakeChord(0, {42}, 512), MakeChord(512, {40}, 512)});
    const ScopedEdit edit(music, u"Delete");
    // The range ends at 0 of bar 2. All notes of bar 1 in both voices are inside, which empties it
    // to one bar rest without anything for voice 2. In bar 2 the first half note goes and the
    // second stays.
    Selected().SelectRange(SelectionRange(0, 1, 0, 0, 2, 0), edit);
    SelectionEditor(music, edit).Delete();
    EXPECT_EQ("0 BarRest", Text(1));
    EXPECT_EQ("0 h r  512 h A4", Text(2));
}

// Guitars sound with the others, and drums are no pitches.
TEST_F(SelectionEditorTest, APassageOfAllStavesMovesByItsSound) {
    const struct {
        const char* type;
        const char* up;
        const char* octaveUp;
    } cases[] = {{"stafftype.tab.6.guitar", "0 w G4", "0 w F#5"},
                 {"stafftype.percussion.5.drumset", "0 w F#4", "0 w F#4"}};
    for (const auto& row : cases) {
        music.GetStaveAt(1).SetInitialStaveType(
            music.GetHouseStyle().StaveTypes().Find(StyleId(String(row.type))));
        // One step up takes F#4 to G4, the next note of the key, without its sharp. Seven steps
        // are a whole octave, which keeps the sharp and gives F#5.
        for (const int steps : {1, 7}) {
            const ScopedEdit edit(music, u"Move");
            const auto chord = MakeChord(0, {38}, 1024);
            // Step 38 is F4, and pitches count two to a semitone, so adding 2 makes it F#4.
            chord->BuildNotes()[0].SetPitch(38, NaturalPitch(38) + 2);
            // A copy, because each stave needs an object of its own; the string number is then set
            // on the second one alone.
            const auto other = std::make_shared<NoteRest>(*chord);
            other->BuildNotes()[0].SetStringNum(5);
            Enter(1, {chord});
            BarEditor(Bars(1, 1), music.GetMeter(1), edit).InsertNoteRest(other);
            Selected().SelectRange(SelectionRange(0, 1, kBarStart, 1, 1, kBarEnd), edit);
            SelectionEditor(music, edit).MoveNotesBySteps(steps);
            EXPECT_EQ(steps == 1 ? "0 w G4" : "0 w F#5", Text(1));
            EXPECT_EQ(steps == 1 ? row.up : row.octaveUp, Text(1, 1)) << row.type;
        }
    }
}

TEST_F(SelectionEditorTest, WhatBelongsToTheSystemIsAlignedToo) {
    const ScopedEdit edit(music, u"Align");
    std::vector<Item*> marks;
    for (int bar : {1, 2}) {
        Bar& place = *music.GetSystemStave().GetBarAt(bar);
        marks.push_back(place.AddItem(std::make_shared<RehearsalMark>()));
        marks.push_back(place.AddItem(std::make_shared<SystemLine>(0, 1024)));
        for (Item* mark : {marks[marks.size() - 2], marks.back()}) {
            // The marks of bar 1 stand at 40 and those of bar 2 at 80, so the height they share
            // afterwards is the mean, 60.
            mark->GetYPositions()->SetDyByMask(*mark, 40 * bar, BitMask192(0), place.Context(edit));
            Selected().AddItem(music.GetSystemStave(), place, *mark, 0, edit);
        }
    }
    SelectionEditor(music, edit).AlignVertically();
    for (Item* mark : marks)
        EXPECT_EQ(60, mark->GetYPositions()->GetDy(edit, 1));
    // The line of bar 1 went from 40 to 60. Its ends must follow by the same 20, or it would no
    // longer be level.
    EXPECT_EQ(20, static_cast<SystemLine*>(marks[1])->GetEnds().GetDy(edit, 1));
}

// Whether the end that was moved is still selected, or the whole line.
TEST_F(SelectionEditorTest, ATempoLineIsLevelAgainAfterResetPosition) {
    const ScopedEdit edit(music, u"Reset");
    SystemStave& system = music.GetSystemStave();
    Bar& bar = *system.GetBarAt(1);
    auto& line = static_cast<SystemLine&>(*bar.AddItem(std::make_shared<SystemLine>(0, 1024)));
    for (const int selected : {int(Line::EndHandle), int(Line::WholeHandle)}) {
        // Moves one end of the line by 40 and leaves the other where it was, so the line slants
        // before the reset. It is done again in each round, since the reset of the first round has
        // made it level.
        line.NudgePositions(40, BitMask192(SystemLine::GetHandle(0, true)), bar.Context(edit));
        Selected().SelectItem(system, bar, line, selected, edit);
        SelectionEditor(music, edit).ResetPositions();
        // The line is level when start and end have the same dy, and that is checked for each
        // place where a system item can appear.
        for (int place = 0; place < SystemItemPositions::kPlaces; ++place)
            EXPECT_EQ(line.GetYPositions()->GetDy(edit, place), line.GetEnds().GetDy(edit, place));
    }
}

// They belong to the notes or the bar where they are.
TEST_F(SelectionEditorTest, TripletsAndBarRestsStayWhenSignsAreAligned) {
    const ScopedEdit edit(music, u"Align");
    Bar& first = *music.GetStaveAt(0).GetBarAt(1);
    Bar& second = *music.GetStaveAt(0).GetBarAt(2);
    Item* const sign = first.AddItem(std::make_shared<SymbolItem>(nullptr, 256));
    Item* const other = second.AddItem(std::make_shared<SymbolItem>(nullptr, 512));
    const Item* const triplet = second.AddItem(std::make_shared<Tuplet>());
    const Item* const rest = second.AddItem(std::make_shared<BarRest>());
    // Both signs have the same height, so their mean is -100 again. If the triplet or the bar rest
    // counted as well, their heights would pull the row away from it.
    sign->SetDy(-100, first.Context(edit));
    other->SetDy(-100, second.Context(edit));
    Selected().SelectRange(SelectionRange(0, 1, kBarStart, 0, 2, kBarEnd), edit);
    SelectionEditor(music, edit).AlignVertically();
    EXPECT_EQ(-100, sign->GetDy(edit));
    SelectionEditor(music, edit).AlignHorizontally();
    // The two signs are in different bars, so aligning them side by side moves the second into bar
    // 1. The triplet and the bar rest are in the same selection and must stay in bar 2.
    EXPECT_TRUE(first.Items().Contains(other));
    EXPECT_TRUE(second.Items().Contains(triplet) && second.Items().Contains(rest));
}

// The second one is drawn 30 below its height, under a low note.
TEST_F(SelectionEditorTest, ARowStaysClearOfNotes) {
    const ScopedEdit edit(music, u"Align");
    std::vector<const Item*> signs;
    for (int bar : {1, 2}) {
        Bar& place = *music.GetStaveAt(0).GetBarAt(bar);
        Item* const sign = place.AddItem(std::make_shared<SymbolItem>());
        sign->SetDy(-100, place.Context(edit));
        Selected().AddItem(music.GetStaveAt(0), place, *sign, 0, edit);
        signs.push_back(sign);
    }
    // The callback says how far from its own height an item is drawn. Both signs stand at -100 and
    // the second needs 30 more, so the whole row goes to -130 and not that sign alone.
    SelectionEditor(music, edit).AlignVertically([&](const Item& item) {
        return &item == signs[1] ? -30 : 0;
    });
    for (const Item* sign : signs)
        EXPECT_EQ(-130, sign->GetDy(edit));
}

TEST_F(SelectionEditorTest, RehearsalMarksGoBackToWhereTheRulesPlaceThem) {
    const auto mark = std::make_shared<RehearsalMark>(0, 1, false);
    SystemStave& system = music.GetSystemStave();
    Bar& bar = *system.GetBarAt(2);
    bar.AddItem(mark);
    // The rule gives rehearsal marks a dx of -80, set before the edit begins.
    music.GetEngravingRules().SetDefaultPosition(TypeCode::RehearsalMark, {-80, 0, -80, 0, 0},
                                                 EditContext());
    const ScopedEdit edit(music, u"Reset");
    // Away from both 0 and the default, so the reset can be seen to take the value from the rules
    // and not to clear it.
    mark->SetDx(24, bar.Context(edit));
    Selected().AddItem(system, bar, *mark, 0, edit);
    SelectionEditor(music, edit).ResetPositions();
    EXPECT_EQ(-80, mark->GetDx(PartSelection()));
}

TEST_F(SelectionEditorTest, ArpeggiosStillReachAlongTheirChordWhenTheyAreReset) {
    const auto chord = MakeChord(0, {35, 39, 42}, 512);
    Enter(1, {chord});
    LineStyle* const style = music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffArpeggio);
    // The line is built from this style, so without it the test has to stop here.
    ASSERT_NE(style, nullptr);
    const auto line = std::make_shared<ArpeggioLine>(0, 1, style, 0, 300, 310);
    Bars(1).AddItem(line);
    const ScopedEdit edit(music, u"Reset");
    Selected().AddItem(music.GetStaveAt(0), Bars(1), *line, 0, edit);
    SelectionEditor(music, edit).ResetPositions();
    EXPECT_LT(line->GetDx(edit), 0);
    // The chord reaches from step 35 to step 42. Seven steps of 16 are 112, and with the 48 beyond
    // the notes the line is 160 high.
    EXPECT_EQ(line->GetRhDy(edit) - line->GetDy(edit), 7 * 16 + 48); // seven steps, and beyond
}

TEST_F(SelectionEditorTest, GraceNotesLeaveTheirTimeToARest) {
    const auto chord = MakeChord(256, {42}, 256);
    Enter(1, {MakeChord(0, {41}, 256), chord});
    {
        const ScopedEdit edit(music, u"Grace");
        Selected().SelectItem(music.GetStaveAt(0), Bars(1), *chord, 0, edit);
        // The chord becomes a grace note and no longer takes up time. The quarter that it filled
        // at 256 gets a rest, so what follows keeps its place.
        SelectionEditor(music, edit)
            .SetProperty(ItemCreateSpec::FromInteger(UserProperty::GraceSettings, 7));
    }
    EXPECT_EQ("0 q B4  256 grace q C5  256 q r  512 h r", Text(1));
    // The selection must still hold the chord that was changed, not the rest that came in beside
    // it.
    const Item* const selected = Selected().GetFirst(PartSelection())->GetItem();
    EXPECT_TRUE(static_cast<const NoteRest*>(selected)->IsGraceNote());
    music.GetHistory().Undo();
    EXPECT_EQ("0 q B4  256 q C5  512 h r", Text(1));
}

TEST_F(SelectionEditorTest, ADottedPassageKeepsItsRests) {
    Enter(1, {MakeChord(512, {41}, 128), MakeChord(640, {42}, 128), MakeChord(768, {43}, 256)});
    const ScopedEdit edit(music, u"Dot");
    Selected().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd), edit);
    // B4 grows from 128 to 192 and ends at 704, so it takes the place of the eighth at 640, and a
    // sixteenth rest fills the gap up to 768. The last quarter would need 384 where 256 are left
    // and stays as it is. The half rest in front gets no dot.
    SelectionEditor(music, edit).SetProperty(ItemCreateSpec::FromInteger(UserProperty::Dots, 1));
    EXPECT_EQ("0 h r  512 e. B4  704 x r  768 q D5", Text(1));
}

// A click on an accidental or a tie means its note.
TEST_F(SelectionEditorTest, PropertiesGoToTheNoteOfWhatIsSelected) {
    using namespace UserProperty;
    const auto chord = MakeChord(0, {41, 45}, 256);
    // The upper note is tied to the F5 at 256, which matters for the accidental at the end.
    chord->BuildNotes()[1].SetTied(true);
    Enter(1, {chord, MakeChord(256, {45}, 256)});
    const ScopedEdit edit(music, u"Change");
    // Selects one part of the chord, sets a property there, and then reads it back through
    // CommonProperties. What is shown for the selection must agree with what was set, whichever
    // part was chosen.
    const auto set = [&](int part, int id, int value) {
        Selected().SelectItem(music.GetStaveAt(0), Bars(1), *chord, part, edit);
        SelectionEditor(music, edit).SetProperty(ItemCreateSpec::FromInteger(id, value));
        const CommonProperties shown(Selected(), edit);
        EXPECT_EQ(value, shown.GetValue(id).AsInt()) << id;
    };
    set(NoteRestPart::Accidentals + 1, Notehead, 2);
    EXPECT_EQ(0, chord->Notes()[0].NoteStyle());
    EXPECT_EQ(2, chord->Notes()[1].NoteStyle());
    set(NoteRestPart::TieMiddles + 1, TieDy, 32);
    set(NoteRestPart::TieMiddles + 1, Flip, 1);
    // Flip depends on the part: on a tie it turns the tie and leaves the stem alone, on a note it
    // turns the stem of the chord.
    EXPECT_TRUE(chord->Notes()[1].GetTie()->flipped.Default());
    EXPECT_FALSE(chord->FlipStem().Default());
    set(NoteRestPart::Notes + 1, Flip, 1);
    EXPECT_TRUE(chord->FlipStem().Default());
    set(NoteRestPart::TieMiddles + 1, Accidental, 2);
    // The sharp was set through the tie and belongs to F5. The note that the tie leads to is the
    // same sounding note, so it gets the sharp too.
    EXPECT_EQ("0 q B4 F#5~  256 q F#5  512 h r", Text(1));
}

TEST_F(SelectionEditorTest, TwoNotesOfOneStepChangeTogether) {
    using namespace UserProperty;
    const auto chord = MakeChord(0, {40, 40}, 512);
    // Both notes are on step 40. This one becomes A flat, the other stays A natural and is tied,
    // so the step alone can't tell them apart.
    chord->BuildNotes()[0].SetPitch(40, NaturalPitch(40) - 2);
    chord->BuildNotes()[1].SetTied(true);
    Enter(1, {chord, MakeChord(512, {40}, 512)});
    const ScopedEdit edit(music, u"Change");
    Selected().SelectItem(music.GetStaveAt(0), Bars(1), *chord, 0, edit);
    Selected().AddItem(music.GetStaveAt(0), Bars(1), *chord, 1, edit);
    // With both notes selected, each has to get the notehead, not the first one found on that step
    // twice.
    SelectionEditor(music, edit).SetProperty(ItemCreateSpec::FromInteger(Notehead, 2));
    for (const Note& note : chord->Notes())
        EXPECT_EQ(2, note.NoteStyle());
    Selected().SelectItem(music.GetStaveAt(0), Bars(1), *chord, 1, edit);
    // Index 1 is the tied note. It becomes A sharp together with the note it leads to, while the A
    // flat beside it is left alone.
    SelectionEditor(music, edit).SetProperty(ItemCreateSpec::FromInteger(Accidental, 2));
    EXPECT_EQ("0 h Ab4 A#4~  512 h A#4", Text(1)) << "the tied one, not its neighbour";
}

TEST_F(SelectionEditorTest, AccidentalsFollowTiesIntoAnotherVoice) {
    const auto first = MakeChord(512, {42}, 512);
    const auto second = MakeChord(0, {42}, 512);
    first->BuildNotes()[0].SetTied(true);
    // The tie starts in voice 1 of bar 1 and leads to a chord in voice 2 of bar 2.
    second->StoreVoices(2);
    Enter(1, {first});
    Enter(2, {second});
    Enter(3, {MakeChord(0, {42}, 512)});
    const ScopedEdit edit(music, u"Change");
    // Sets the accidental on one chord and gives back the pitches of both, so each call shows
    // whether the change went along the tie. It is tried from the first note forwards and from the
    // second one backwards.
    const auto alter = [&](int bar, NoteRest& chord, int accidental) {
        Selected().SelectItem(music.GetStaveAt(0), Bars(bar), chord, 0, edit);
        SelectionEditor(music, edit)
            .SetProperty(ItemCreateSpec::FromInteger(UserProperty::Accidental, accidental));
        return std::pair(first->Notes()[0].Chrom2(), second->Notes()[0].Chrom2());
    };
    const int natural = NaturalPitch(42);
    EXPECT_EQ(alter(1, *first, 2), std::pair(natural + 2, natural + 2));
    EXPECT_EQ(alter(2, *second, -2), std::pair(natural - 2, natural - 2));
    // The C5 of bar 3 is in the first voice, as the tied note is, but no tie leads to it. It must
    // keep its pitch.
    EXPECT_EQ("0 h C5  512 h r", Text(3)) << "the next note of its voice is another one";
}

TEST_F(SelectionEditorTest, BeamsAreChangedWithTheirNeighbours) {
    const auto grace = MakeChord(512, {41}, 128);
    const auto secondGrace = MakeChord(512, {42}, 128);
    // Both grace notes stand at 512, the same position as the main chord. Their beams have to be
    // worked out among themselves.
    for (const auto& each : {grace, secondGrace})
        each->StoreGraceNote(true);
    const auto before = MakeChord(384, {43}, 128);
    const auto last = MakeChord(896, {43}, 128);
    const auto first = MakeChord(0, {43}, 128);
    Enter(1, {before, MakeChord(512, {43}, 128), last, grace, secondGrace});
    Enter(2, {first, MakeChord(128, {43}, 128)});
    const ScopedEdit edit(music, u"Beam");
    // Works on a single chord through NoteProperties without a selection. It returns the value
    // that is read back, which shows whether the setting took effect.
    const auto set = [&](NoteRest& chord, int beam) {
        const BarEditContext context = chord.GetBar()->Context(edit);
        NoteProperties properties(chord, 0, nullptr, context);
        properties.Set(ItemCreateSpec::FromInteger(UserProperty::Beam, beam));
        return properties.Get(UserProperty::Beam).AsInt();
    };
    const BeamSetting ofBefore = before->Beam();
    EXPECT_EQ(0, set(*grace, 0));
    EXPECT_EQ(ofBefore, before->Beam());
    // The first grace note no longer has a beam, so the second one has to begin one. The main note
    // before them, at 384, keeps its setting.
    EXPECT_EQ(BeamSetting::Start, secondGrace->Beam());

    constexpr int middle = 2;
    set(*last, 0);
    // The last chord of bar 1 was just taken out of its beam. Asking for the middle of a beam on
    // the first chord of bar 2 needs a beginning before it, so the last chord becomes a Start
    // across the barline.
    EXPECT_EQ(middle, set(*first, middle)); // over the barline
    EXPECT_EQ(BeamSetting::Start, last->Beam());
    constexpr int end = 4;
    // The same neighbour in bar 1 can serve as the beginning for an end as well.
    EXPECT_EQ(end, set(*first, end));
}

TEST_F(SelectionEditorTest, WhatIsSwitchedOffLeavesTheNotesAsTheyLook) {
    using namespace UserProperty;
    const auto chord = MakeChord(0, {41}, 256);
    chord->BuildNotes()[0].SetTied(true);
    Enter(1, {chord});
    const ScopedEdit edit(music, u"Change");
    const auto set = [&](int id, int value) {
        NoteProperties(*chord, 0, nullptr, Bars(1).Context(edit))
            .Set(ItemCreateSpec::FromSwitches(id, value));
    };
    set(TremoloStrokes, 3);
    set(TwoNoteTremolo, 1);
    // The three strokes set before pass to the tremolo between two notes. When that is switched
    // off they come back to the single note, so the number is not lost on the way.
    EXPECT_EQ(3, chord->DoubleTremolos());
    set(TwoNoteTremolo, 0);
    EXPECT_EQ(3, chord->SingleTremolos());

    const Tie& tie = *chord->Notes()[0].GetTie();
    // A drawn value that differs from the default. Turning the automatic shoulder off must store
    // just this value, so that the tie keeps its look.
    tie.drawnShoulder.Set(PartSelection(), 5000);
    set(AutomaticTieShoulder, 0);
    EXPECT_EQ(5000, chord->Notes()[0].GetTie()->shoulder.Default());
}

TEST_F(SelectionEditorTest, BarRestsTakeWhatTheKeypadAsks) {
    using namespace UserProperty;
    // Each row replaces the bar rest with what was asked for and fills up the bar. With a dot it
    // becomes a quarter of 384, then an eighth of 128 up to the middle, then a half rest.
    const struct {
        ItemCreateSpec value;
        const char* bar;
    } cases[] = {
        {ItemCreateSpec::FromInteger(Duration, 9), "0 h r  512 h r"},
        {ItemCreateSpec::FromInteger(Dots, 1), "0 q. r  384 e r  512 h r"},
        {ItemCreateSpec::FromSwitches(Rest, 1), "0 w r"},
        {ItemCreateSpec::FromSwitches(Voice, 2), "v2 0 BarRest"},
    };
    for (const auto& row : cases) {
        {
            const ScopedEdit edit(music, u"Keypad");
            // Looked up anew in each row, since the change and its undo may put another object at
            // this place.
            Item* const rest = Bars(1).Items().At(0);
            Selected().SelectItem(music.GetStaveAt(0), Bars(1), *rest, 0, edit);
            SelectionEditor(music, edit).SetProperty(row.value);
            EXPECT_EQ(row.bar, Text(1));
            // Where the bar rest was replaced, the selection must point to the first item that is
            // there now, so the next key can act on it.
            EXPECT_EQ(Selected().GetFirst(edit)->GetItem(), Bars(1).Items().At(0));
        }
        music.GetHistory().Undo();
        EXPECT_EQ("0 BarRest", Text(1));
    }
    BarSpacing& bar = music.GetScoreBar(1);
    Item& rest = *Bars(1).Items().At(0);
    for (const int kind : {1, 3, 2}) { // each takes the place of the one before
        // Kind 1 gives bit 12, kind 2 bit 13 and kind 3 bit 14.
        const int pause = 1 << (11 + kind);
        // The marks that are already there are sent along with the new one, so two pauses are
        // asked for at once. The one that was just added has to win.
        const int both = rest.GetUserProperty(FurtherMarks, PartSelection()).AsInt() | pause;
        rest.SetUserProperty(ItemCreateSpec::FromSwitches(FurtherMarks, both),
                             Bars(1).Context(EditContext()));
        EXPECT_EQ(kind, bar.GetPauseType());
    }
}

TEST_F(SelectionEditorTest, BarsTakeTheirOwnProperties) {
    // Three ways to mean bar 2: its whole passage, its barline, and a special barline on the
    // system stave. Each has to change the properties of the same bar.
    const auto selectBar = [&](const EditContext& edit) {
        Selected().SelectRange(SelectionRange(0, 2, kBarStart, 0, 2, kBarEnd), edit);
    };
    const auto selectBarline = [&](const EditContext& edit) {
        Selected().SelectItem(music.GetStaveAt(0), Bars(2), music.GetScoreBar(2), 0, edit);
    };
    Bar& system = *music.GetSystemStave().GetBarAt(2);
    Item& finalBarline = *system.AddItem(std::make_shared<SpecialBarline>(BarlineType::Final));
    const auto selectFinalBarline = [&](const EditContext& edit) {
        Selected().SelectItem(music.GetSystemStave(), system, finalBarline, 0, edit);
    };
    using Select = std::function<void(const EditContext&)>;
    // Every lambda has a type of its own, so they are wrapped in Select to stand in one list.
    for (const Select& select :
         {Select(selectBar), Select(selectBarline), Select(selectFinalBarline)}) {
        {
            const ScopedEdit edit(music, u"Properties");
            select(edit);
            SelectionEditor editor(music, edit);
            // Both properties are set within one edit, so a single Undo takes them back together
            // and the next way starts from an unchanged bar.
            editor.SetProperty(ItemCreateSpec::FromSwitches(UserProperty::EndsSection, 1));
            editor.SetProperty(ItemCreateSpec::FromInteger(UserProperty::BarIndent, 64));
        }
        EXPECT_TRUE(music.GetScoreBar(2).IsSectionEnd(kFullScore));
        EXPECT_EQ(64, music.GetScoreBar(2).GetLhsIndent(kFullScore));
        music.GetHistory().Undo();
        EXPECT_FALSE(music.GetScoreBar(2).IsSectionEnd(kFullScore));
    }
}

TEST_F(SelectionEditorTest, APauseGoesWithoutItsBarRest) {
    const ScopedEdit edit(music, u"Delete");
    BarSpacing& bar = music.GetScoreBar(1);
    bar.SetPauseType(2, edit);
    // The pause is selected as a part of the bar rest, though it is stored with the bar. Deleting
    // that part sets the pause type to 0 and leaves the rest.
    Selected().SelectItem(music.GetStaveAt(0), Bars(1), *Bars(1).Items().At(0), BarRest::kPausePart,
                          edit);
    SelectionEditor(music, edit).Delete();
    EXPECT_EQ(0, bar.GetPauseType());
    EXPECT_EQ("0 BarRest", Text(1));
}

TEST_F(SelectionEditorTest, ArticulationsGoWithTheirChordIntoAnotherVoice) {
    const ScopedEdit edit(music, u"Voice");
    // A length of 384 is a dotted quarter, and it starts inside the bar. Position and length both
    // have to survive the change of voice.
    const auto chord = MakeChord(256, {42, 44}, 384);
    Enter(1, {chord});
    chord->SetArtic(6, Bars(1).Context(edit));
    Selected().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd), edit);
    SelectionEditor(music, edit).ChangeVoice(2);
    const NoteRest* const moved = Bars(1).FindNoteRestAt(256, 2);
    ASSERT_TRUE(moved && moved->NoteCount() == 2);
    EXPECT_EQ(6, moved->Artic());
    EXPECT_EQ(384, moved->GetDuration());
    // The old chord stays behind in voice 1 as a rest. Its articulations must have moved and not
    // been copied, or the rest would still carry them.
    EXPECT_TRUE(chord->IsRest());
    EXPECT_EQ(0, chord->Artic());
}

// The upper voice has two notes where the lower one holds one.
TEST_F(SelectionEditorTest, MarksGoWithNotesIntoTheChordsOfAnotherVoice) {
    constexpr uint16_t accent = 1 << 5;
    constexpr uint16_t fermata = 1 << 14;
    const auto chord = MakeChord(0, {42}, 512);
    // The half note at 0 meets two quarters in voice 2, one at 0 and one at 256, and is shared out
    // between them.
    const auto lower = MakeChord(0, {35}, 256, 2);
    const auto next = MakeChord(256, {36}, 256, 2);
    Enter(1, {chord, lower, next});
    const ScopedEdit edit(music, u"Voice");
    const BarEditContext context = Bars(1).Context(edit);
    chord->SetArtic(accent | fermata, context);
    chord->SetSingleTremolos(2, context);
    Selected().SelectItem(music.GetStaveAt(0), Bars(1), *chord, NoteRestPart::Notes, edit);
    SelectionEditor(music, edit).ChangeVoice(2);
    // The accent goes to the chord where the moved note begins, the fermata and the tremolo
    // strokes to the one where it ends. Nothing may stay on the rest in voice 1.
    EXPECT_EQ(accent, lower->Artic());
    EXPECT_EQ(fermata, next->Artic());
    EXPECT_EQ(2, next->SingleTremolos());
    EXPECT_TRUE(chord->IsRest());
    EXPECT_EQ(0, chord->Artic());
    EXPECT_EQ(0, chord->SingleTremolos());
}

// A written-out trill is hidden; cues are small.
TEST_F(SelectionEditorTest, NotesDoNotJoinThoseThatLookOtherwise) {
    using Change = void (*)(NoteRest&, const BarEditContext&);
    // Plain function pointers will do, as these lambdas capture nothing.
    const Change cases[] = {
        [](NoteRest& chord, const BarEditContext& context) { chord.Hide(context); },
        [](NoteRest& chord, const BarEditContext& context) { chord.SetCueNoteSize(true, context); },
    };
    for (const Change change : cases) {
        // The difference is tried on both sides: first the chord that would be joined is changed,
        // then the one that moves.
        for (const uint8_t changed : {1, 2}) {
            const auto upper = MakeChord(0, {42}, 1024);
            const auto lower = MakeChord(0, {35}, 1024, 2);
            Enter(1, {upper, lower});
            const ScopedEdit edit(music, u"Voice");
            change(changed == 1 ? *upper : *lower, Bars(1).Context(edit));
            const auto words = std::make_shared<LyricItem>();
            // The syllable belongs to voice 2 and is selected together with the note. When the
            // note can't join voice 1 it stays in voice 2, and its syllable has to stay with it.
            words->StoreVoices(2);
            Bars(1).AddItem(words);
            Selected().SelectItem(music.GetStaveAt(0), Bars(1), *lower, NoteRestPart::Notes, edit);
            Selected().AddItem(music.GetStaveAt(0), Bars(1), *words, LyricItem::kTextPart, edit);
            SelectionEditor(music, edit).ChangeVoice(1);
            EXPECT_EQ("0 LyricItem  0 w C5  v2 0 w C4", Text(1));
            EXPECT_EQ(2, words->Voices()) << "it is sung to the note that stayed";
            // Taken out again, so the next row doesn't find a second LyricItem in the bar.
            Bars(1).RemoveItem(*words, edit);
        }
    }
}

// The score would show the rest between the notes twice.
TEST_F(SelectionEditorTest, ARestThatChangesItsVoiceInAPartDoesSoInTheScore) {
    // Quarter notes at 0 and a half note at 512 leave a gap, which is filled with a rest at 256.
    Enter(1, {MakeChord(0, {42}), MakeChord(512, {42}, 512)});
    const ScopedEdit step(music, u"Voice");
    const int32_t part = music.GetParts().Add({&music.GetStaveAt(0)}, step);
    Selected().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd), step);
    // The context names the part but belongs to the same edit, so the voice is changed for that
    // part while the score is looked at below.
    SelectionEditor(music, EditContext(PartSelection(part), step)).ChangeVoice(2);
    const Item* const old = Bars(1).FindNoteRestAt(256, 1);
    // PartSelection without a number means the full score. There the rest must be seen once, in
    // voice 2, and the old one must be gone or hidden.
    EXPECT_TRUE(!old || old->IsHiddenIn(PartSelection()));
    EXPECT_FALSE(Bars(1).FindNoteRestAt(256, 2)->IsHiddenIn(PartSelection()));
}

// One note of a chord comes to where the other voice has a hidden rest.
TEST_F(SelectionEditorTest, ANoteIsSeenInTheVoiceThatHadAHiddenRest) {
    const auto upper = MakeChord(0, {40, 42}, 512);
    // The lower voice starts at 512, so it gets a rest at 0, where the moved note will arrive.
    Enter(1, {upper, MakeChord(512, {35}, 512, 2)});
    const ScopedEdit edit(music, u"Voice");
    NoteRest& rest = *Bars(1).FindNoteRestAt(0, 2);
    rest.SetHiddenEverywhere(true, Bars(1).Context(edit));
    Selected().SelectItem(music.GetStaveAt(0), Bars(1), *upper, NoteRestPart::Notes, edit);
    SelectionEditor(music, edit).ChangeVoice(2);
    const NoteRest* const moved = Bars(1).FindNoteRestAt(0, 2);
    ASSERT_TRUE(moved && moved->HasNotes());
    // The note takes the place of a rest that was hidden everywhere. If it took over that setting,
    // it would vanish from the score.
    EXPECT_FALSE(moved->IsHiddenIn(PartSelection()));
}

// As it is written, it would sound for another time there, and could take that of other notes.
TEST_F(SelectionEditorTest, AChordIsAsLongInATupletOfAnotherVoice) {
    const ScopedEdit edit(music, u"Voice");
    Enter(1, {MakeChord(0, {42}), MakeChord(512, {42}, 128)});
    BarEditor editor(Bars(1), music.GetMeter(1), edit);
    // Three eighths in the time of two fill 0 to 256. The next tuplet puts two eighths into the
    // time of three, so it fills 512 to 896 and each of its notes lasts 192; the second one starts
    // at 704.
    editor.CreateTuplet(0, 2, 3, 2, 128);
    editor.CreateTuplet(512, 2, 2, 3, 128);
    Enter(1, {MakeChord(704, {40}, 128, 2)});
    // The range ends at 600, so it takes in the chords at 0 and 512, but not the one at 704.
    Selected().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, 600), edit);
    SelectionEditor(music, edit).ChangeVoice(2);
    // A quarter written as such in the triplet would last two thirds of 256, about 170. The moved
    // chord has to be written so that it still ends at 256.
    EXPECT_EQ(256, Bars(1).GetNoteRestEnd(*Bars(1).FindNoteRestAt(0, 2)));
    const NoteRest* const behind = Bars(1).FindNoteRestAt(704, 2);
    EXPECT_TRUE(behind && behind->HasNotes());
}

TEST_F(SelectionEditorTest, ANoteJoinsOneOfItsPitchInAnotherVoice) {
    const auto lower = MakeChord(0, {35}, 512, 2);
    Enter(1, {MakeChord(0, {35}), MakeChord(256, {36}), MakeChord(512, {35}, 512), lower,
              MakeChord(512, {37}, 512, 2)});
    const ScopedEdit edit(music, u"Voice");
    Selected().SelectItem(music.GetStaveAt(0), Bars(1), *lower, NoteRestPart::Notes, edit);
    SelectionEditor(music, edit).ChangeVoice(1);
    // The half note C4 is divided at 256, because voice 1 has a new chord there. At 0 it meets its
    // own pitch and is not doubled, and a tie leads to the C4 added beside D4. It ends at 512, so
    // nothing is tied to the C4 there. E4 remains in voice 2 without a rest before it.
    EXPECT_EQ("0 q C4~  256 q C4 D4  512 h C4  v2 512 h E4", Text(1));
}

TEST_F(SelectionEditorTest, BeamsEndBeforeANoteThatBecomesARest) {
    const ScopedEdit edit(music, u"Rest");
    // Deleting the note and switching it to a rest must both take it out of the beam. New chords
    // are made for each pass, as those of the first have changed.
    for (bool isDeleted : {true, false}) {
        const std::shared_ptr<NoteRest> notes[] = {MakeChord(0, {42}, 128),
                                                   MakeChord(128, {43}, 128)};
        Enter(1, {notes[0], notes[1]});
        // Makes sure that the second eighth really is inside a beam first; otherwise the check for
        // None below would prove nothing.
        EXPECT_EQ(BeamSetting::Continue, notes[1]->Beam());
        Selected().SelectItem(music.GetStaveAt(0), Bars(1), *notes[1], 0, edit);
        if (isDeleted)
            SelectionEditor(music, edit).Delete();
        else
            SelectionEditor(music, edit)
                .SetSwitches(ItemCreateSpec::FromSwitches(UserProperty::Rest, 1), true);
        EXPECT_TRUE(notes[1]->IsRest());
        EXPECT_EQ(BeamSetting::None, notes[1]->Beam());
    }
}

TEST_F(SelectionEditorTest, ABarRestTakesThePlaceOfItsVoice) {
    const ScopedEdit edit(music, u"Rest");
    const auto first = MakeChord(0, {42}, 256);
    const auto second = MakeChord(256, {43}, 256);
    Enter(1, {first, second, MakeChord(0, {30}, 1024, 2)});
    const auto makeBarRest = [&](Item& selected) {
        Selected().SelectItem(music.GetStaveAt(0), Bars(1), selected, 0, edit);
        SelectionEditor(music, edit)
            .SetSwitches(ItemCreateSpec::FromSwitches(UserProperty::Rest, 2), true);
    };
    // The chord at 256 doesn't start the bar, so the request leaves it with its note. From the
    // chord at 0, the bar rest replaces everything in voice 1, while E3 in voice 2 stays.
    makeBarRest(*second); // only from the beginning of the bar
    EXPECT_EQ(1, second->NoteCount());
    makeBarRest(*first);
    EXPECT_EQ("0 BarRest  v2 0 w E3", Text(1));
}

TEST_F(SelectionEditorTest, AHiddenAccidentalLeavesItsNote) {
    const auto chord = MakeChord(0, {35, 39}, 1024);
    Enter(1, {chord});
    // The mask names the accidental of the second note, so hiding it is a matter of one part and
    // not of the chord.
    const BitMask192 accidental(NoteRestPart::Accidentals + 1);
    const BarEditContext context = Bars(1).Context(EditContext());
    EXPECT_TRUE(chord->SetPartHidden(accidental, true, context));
    EXPECT_TRUE(chord->IsPartHiddenIn(accidental, PartSelection()));
    EXPECT_FALSE(chord->IsHiddenIn(PartSelection()));
    // Notes can't be hidden as single parts: the call returns false, while for the accidental it
    // returns true.
    EXPECT_FALSE(chord->SetPartHidden(BitMask192(NoteRestPart::Notes), true, context));

    const ScopedEdit edit(music, u"Show");
    Selected().SelectItemWithMask(music.GetStaveAt(0), Bars(1), *chord, accidental, edit);
    SelectionEditor(music, edit)
        .SetSwitches(ItemCreateSpec::FromSwitches(UserProperty::Hidden, 1), false);
    EXPECT_FALSE(chord->IsPartHiddenIn(accidental, edit));
}

TEST_F(SelectionEditorTest, WithTheSystemStaveWholeBarsGo) {
    Enter(3, {MakeChord(0, {42}, 1024)});
    const std::string before = DumpScore(music);
    {
        ScopedEdit edit(music, u"Delete");
        // The range begins at stave -1, the system, and covers all staves up to the ends of its
        // bars. So the bars themselves are removed, and the chord of bar 3 is found in bar 1.
        const SelectionRange range(-1, 1, kBarStart, 1, 2, kBarEnd);
        Selected().SelectRange(range, edit);
        SelectionEditor(music, edit).Delete();
    }
    EXPECT_EQ(2, music.GetNumBars());
    EXPECT_EQ("0 w C5", Text(1));
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));

    // An upbeat further on has nothing to do with the bars that go.
    const ScopedEdit edit(music, u"Delete");
    // Puts a bar of length 256 in as bar 4. After bar 1 has gone it is bar 3, and it must still
    // have its own length.
    music.AddBars(4, 1, 256, edit);
    Selected().SelectRange(SelectionRange(-1, 1, kBarStart, 1, 1, kBarEnd), edit);
    SelectionEditor(music, edit).Delete();
    EXPECT_EQ(256, music.GetBarLength(3));
}

TEST_F(SelectionEditorTest, CopiedSignsReachAllThatTheyAreFor) {
    const EditContext building;
    ItemPlacer placer(music, building);
    Item* const key = placer.Add(music.GetStaveAt(0), 2, std::make_shared<KeySignature>(2));
    Item* const time = placer.Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(3, 4));
    // Selects the sign where it stands now, copies it and pastes it at stave 0 of the given bar.
    // The sign's own stave is not passed on, so pasting has to find out where it belongs.
    const auto copyTo = [&](Item& item, int bar) {
        const ScopedEdit edit(music, u"Paste");
        Selected().SelectItem(item.GetBar()->GetStave(), *item.GetBar(), item, 0, edit);
        CopiedMusic copied;
        EXPECT_TRUE(CopySelection(music, edit, copied));
        Paster(music, edit).Paste(copied, {0, bar, 0, false});
    };
    copyTo(*key, 4);
    // A key for bar 4 stands at the end of bar 3. The loop begins at the system stave, so the sign
    // is looked for there and on both staves.
    for (int stave = Music::kSystemStaveNumber; stave < 2; ++stave)
        EXPECT_TRUE(
            music.GetStave(stave).GetBarAt(3)->FindItem(TypeCode::KeySignature, kBarEnd, kBarEnd));
    // Back to four quarters from bar 3 on, so that bar 4 has 1024 before the 3/4 is pasted and 3 *
    // 256 = 768 after it.
    placer.Add(music.GetSystemStave(), 3, std::make_shared<TimeSignature>(4, 4));
    EXPECT_EQ(1024, music.GetBarLength(4));
    copyTo(*time, 4);
    EXPECT_EQ(768, music.GetBarLength(4));
}

} // namespace
