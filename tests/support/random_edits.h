/*
 * Drives a score through a repeatable series of random edits. Each call of MakeOne opens one
 * undoable edit, draws a kind of change and hands the edit to the helper for it, which draws its
 * own stave, bar, voice and values. All draws come from one generator, so an added, removed or
 * reordered draw changes everything that follows for a given seed. The score needs at least one
 * stave and one bar, and has to outlive the object, which keeps only a reference to it.
 */
#pragma once

#include "score/bars/bar_editor.h"
#include "score/edits/item_placer.h"
#include "score/edits/note_entry.h"
#include "score/edits/selection_editor.h"
#include "score/edits/whole_bars.h"
#include "score/lines/line_kinds.h"
#include "score/lines/slur.h"
#include "score/notes/beam_groups.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <algorithm>
#include <random>

// Edits a score like somebody who tries everything: each series is another one, and always the
// same.
class RandomEdits {
public:
    explicit RandomEdits(Music& music, unsigned seed) : music_(music), random_(seed) {}

    void MakeOne() {
        // Lives until the chosen helper has returned, so all that the helper changes belongs to
        // this one edit. Some helpers may change nothing, and the edit is opened all the same.
        ScopedEdit edit(music_, u"Edit");
        switch (Pick(12)) {
        case 0:
        case 1:
            return EnterNote(edit);
        case 2:
            return AddNote(edit);
        case 3:
            return ChangeSelection(edit);
        case 4:
            return DeleteRange(edit);
        case 5:
            return ChangeBars(edit);
        case 6:
            return SwapVoices(edit);
        case 7:
            return MakeTuplet(edit);
        case 8:
            return DeleteSome(edit);
        case 9:
            return PlaceItem(edit);
        case 10:
            return MoveItem(edit);
        // Only 11 gets here. With 0 and 1 above, entering a note has three chances in twelve, so
        // that the score keeps getting material for the other edits.
        default:
            return EnterNote(edit);
        }
    }

private:
    // Gives 0 to count - 1; count must not be 0, as the remainder would be undefined. The plain
    // remainder gives the same numbers with any standard library, which uniform_int_distribution
    // does not promise.
    int Pick(int count) { return static_cast<int>(random_() % count); }
    Stave& PickStave() { return music_.GetStaveAt(Pick(music_.GetNumStaves())); }
    int PickPosition() { // up to a bar past the end
        // Counts in steps of 128. If the bar after the last one starts at 3072, Pick(32) gives at
        // most 31, so the furthest position is 3968.
        return Pick(music_.GetBarStartPosition(music_.GetNumBars() + 1) / 128 + 8) * 128;
    }
    // A voice is a mask with one bit set: 1, 2 or 4.
    uint8_t PickVoice() { return static_cast<uint8_t>(1 << Pick(3)); }

    void EnterNote(const EditContext& edit) {
        // 64, 128, 256, 512 or 1024; one time in three the next line makes it half as long again,
        // such as 384 from 256.
        const int duration = 64 << Pick(5);
        NoteRest chord(0, PickVoice(), Pick(3) ? duration : duration * 3 / 2);
        // Up to three notes; with none, the chord stays a rest. Pitches are even, from 80 to 158,
        // and the same one can be drawn twice.
        for (int i = Pick(4); i > 0; --i)
            chord.BuildNotes().Insert(Note::FromPitch(80 + 2 * Pick(40)));
        NoteEntry(music_, PickStave(), edit).InsertNoteRest(chord, PickPosition());
    }
    void AddNote(const EditContext& edit) {
        // The last value runs from 64 to 1920 in steps of 64, so it also takes lengths that
        // EnterNote never uses, such as 320.
        NoteEntry(music_, PickStave(), edit)
            .AddNote(Note::FromPitch(100 + 2 * Pick(20)), PickVoice(), PickPosition(),
                     64 * (1 + Pick(30)));
    }
    void ChangeSelection(const EditContext& edit) {
        MusicSelectionList& selection = music_.GetSelectionList();
        const int bar = 1 + Pick(music_.GetNumBars());
        // SelectionEditor works on what is selected, so a whole bar on all staves is selected
        // first.
        selection.SelectRange(SelectionRange(0, bar, 0, music_.GetNumStaves() - 1, bar, kBarEnd),
                              edit);
        SelectionEditor editor(music_, edit);
        switch (Pick(4)) {
        case 0:
            // Steps (-4 to 4) and quarter tones (-8 to 8, even) are drawn apart, so they need not
            // make a usual interval: 4 steps up may come with 8 quarter tones down.
            return editor.Transpose({.steps = Pick(9) - 4, .quarterTones = 2 * Pick(9) - 8});
        case 1:
            return editor.MoveNotesBySteps(Pick(15) - 7);
        case 2:
            return editor.ChangeVoice(PickVoice());
        default:
            return editor.FlipParts();
        }
    }
    void MakeTuplet(const EditContext& edit) {
        // Ratios go from 2 to 9 in the room of 2 to 5, so 2:2 and 3:5 occur too. The last value is
        // 0 half of the time, otherwise 32, 64, 128 or 256.
        PickBar(edit).CreateTuplet(128 * Pick(8), PickVoice(), 2 + Pick(8), 2 + Pick(4),
                                   Pick(2) ? 32 << Pick(4) : 0);
    }
    std::shared_ptr<Item> MakeItem() {
        HouseStyle& house = music_.GetHouseStyle();
        const auto position = static_cast<int16_t>(128 * Pick(8));
        LineStyle* const line = house.LineStyles().Find(StyleIds::LineStaffTuplet);
        switch (Pick(9)) {
        case 0:
            return std::make_shared<Clef>(&house.ClefStyles().At(Pick(house.ClefStyles().Count())),
                                          position);
        case 1:
            return std::make_shared<KeySignature>(Pick(15) - 7, true, position, Pick(3) == 0);
        case 2:
            return std::make_shared<TimeSignature>(2 + Pick(6), 4 << Pick(2));
        case 3:
            return std::make_shared<SpecialBarline>(static_cast<BarlineType>(Pick(5)), position);
        case 4:
            return std::make_shared<StaveTypeChange>(house.GetDefaultStaveType(), position);
        case 5:
            // The length may be 0 and goes up to 2432, so a slur can end far beyond the bar it
            // starts in. The octave line below does the same.
            return std::make_shared<Slur>(position, PickVoice(), 128 * Pick(20), line);
        case 6:
            return std::make_shared<OctavaLine>(position, 1, 128 * Pick(20), line);
        case 7:
            return std::make_shared<Transposition>(TransposingInterval{-1, -4},
                                                   TransposingInterval{});
        default:
            return std::make_shared<Text>(
                position,
                StyledString(u"dolce", house.TextStyles().Find(StyleIds::TextStaffTechnique)));
        }
    }
    void PlaceItem(const EditContext& edit) {
        ItemPlacer(music_, edit)
            .Add(PickStave(), 1 + Pick(music_.GetNumBars()), MakeItem(),
                 static_cast<ItemPlacer::Select>(Pick(3)));
    }
    void MoveItem(const EditContext& edit) {
        const Stave& from = PickStave();
        const Bar& bar = *from.GetBarAt(1 + Pick(music_.GetNumBars()));
        // An empty bar has to be left here, because Pick(0) would divide by zero.
        if (bar.Items().Count() == 0) return;
        Item& item = *bar.Items().At(Pick(bar.Items().Count()));
        // Notes, rests and tuplets hold the rhythm of their bar together, so only the other items
        // are moved.
        if (item.IsRhythmic() || item.TypeId() == TypeCode::Tuplet) return;
        ItemPlacer(music_, edit)
            .Move(item, PickStave(), 1 + Pick(music_.GetNumBars()),
                  static_cast<int16_t>(128 * Pick(8)));
    }
    // A passage, or objects here and there.
    void DeleteSome(const EditContext& edit) {
        MusicSelectionList& selection = music_.GetSelectionList();
        const int bar = 1 + Pick(music_.GetNumBars());
        // One bar or two, but not beyond the last bar of the score.
        const int last = std::min(bar + Pick(2), music_.GetNumBars());
        if (Pick(2)) {
            // Takes staves 0 and 1. Within a single bar the end can come before the start, for
            // example 512 to 128.
            selection.SelectRange(SelectionRange(0, bar, 128 * Pick(8), 1, last, 128 * Pick(9)),
                                  edit);
        } else {
            // The old selection goes first, so that only items of this bar are deleted. Deleting
            // waits until the loop is over, as the loop walks the very list that loses the items.
            // The selection may also stay empty.
            selection.Clear(edit);
            Stave& stave = PickStave();
            for (Item* item : stave.GetBarAt(bar)->Items())
                if (Pick(2)) selection.AddItem(stave, *stave.GetBarAt(bar), *item, Pick(5), edit);
        }
        SelectionEditor(music_, edit).Delete();
    }
    BarEditor PickBar(const EditContext& edit) {
        // Bars count from 1 here, so bar 0 is never picked.
        const int bar = 1 + Pick(music_.GetNumBars());
        return BarEditor(*PickStave().GetBarAt(bar), music_.GetMeter(bar), edit);
    }
    void DeleteRange(const EditContext& edit) {
        const int from = 128 * Pick(8);
        // The range may be empty, and it may reach up to 1792, past the end of a bar of 1024.
        PickBar(edit).DeleteRange({.notes = true, .otherItems = true}, from, from + 128 * Pick(8));
    }
    void SwapVoices(const EditContext& edit) {
        // The two voices are drawn apart and can be the same one.
        PickBar(edit).SwapVoices(kBarStart, kPastBarEnd, PickVoice(), PickVoice());
    }
    void ChangeBars(const EditContext& edit) {
        const int bar = 1 + Pick(music_.GetNumBars());
        // Removes one or two bars only from a score of four or more, so at least two remain and
        // picking a bar still works. A shorter score gets a bar instead, whatever was drawn.
        if (Pick(2) && music_.GetNumBars() > 3)
            RemoveWholeBars(music_, bar, 1 + Pick(2), edit);
        else
            InsertWholeBars(music_, bar, 1, 1024, edit);
    }

    Music& music_;
    std::mt19937 random_;
};
