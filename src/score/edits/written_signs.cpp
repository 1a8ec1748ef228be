/*
 * Each sign is read twice in the same way, once in Collect before the edit and once in Write after
 * it, and the difference between the readings tells how far it moves. Write therefore needs the
 * staves to have their new clef or transposition already, and the signs to be still unmoved.
 * Slashes follow the middle of the stave, the other signs its transposition.
 */
#include "score/edits/written_signs.h"

#include "score/bars/bar.h"
#include "score/chords/guitar_frame.h"
#include "score/edits/item_state.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <utility>

static bool IsWrittenSign(const Item& item, const Music& music) {
    if (const auto* chord = As<NoteRest>(item)) return HasNotesWithoutPitch(*chord, music);
    const auto* text = As<Text>(item);
    return item.TypeId() == TypeCode::GuitarFrame || (text && text->IsTransposed());
}

static void MoveSlashes(NoteRest& chord, int steps, const EditContext& edit) {
    const BarEditContext context = chord.GetBar()->Context(edit);
    const HouseStyle& house = context.stave->GetMusic().GetHouseStyle();
    const StaveState state = GetStateAt(chord, PartSelection());
    NoteList notes;
    for (Note note : chord.Notes()) {
        // Heads of a transposable style in the same chord keep their pitch. When the middle step
        // goes from 34 to 22, steps is -12 and a slash at 35 goes to 23, one above the middle as
        // before.
        const int step = note.Diat() + steps;
        if (!house.GetNoteStyle(note.NoteStyle()).Transposable)
            note.SetPitch(step, state.KeyPitchOf(step));
        notes.Insert(note);
    }
    chord.SetNoteList(notes, context);
}

WrittenSigns::Sign WrittenSigns::Read(std::shared_ptr<Item> item) {
    const StaveState state = GetStateAt(*item, PartSelection());
    // 0 stands for tablature, and Write moves no slash when either reading has it.
    const int middleStep = state.IsOnTablature() ? 0 : state.GetMiddleStep();
    return {std::move(item), state.GetDiatonicShift(), state.GetChromaticTransposition(),
            middleStep};
}

void WrittenSigns::Collect(const StaveBase& stave, int firstBar, int lastBar) {
    for (int i = firstBar; i <= std::min(lastBar, stave.GetNumBarEntries() - 1); ++i) {
        const Bar& bar = *stave.GetBarAt(i);
        for (const Item* const item : bar.Items())
            if (IsWrittenSign(*item, stave.GetMusic()))
                signs_.push_back(Read(bar.Items().Share(item)));
    }
}

void WrittenSigns::Write(const EditContext& edit) const {
    const EditContext inScore(PartSelection(), edit); // parts show what stands there
    for (const Sign& before : signs_) {
        // The shared pointer keeps a sign alive that the edit took out, but without a bar there is
        // no place to read its state from.
        if (!before.item->GetBar()) continue;
        const Sign now = Read(before.item);
        if (auto* chord = As<NoteRest>(now.item)) {
            const bool isOnTablature = before.middleStep == 0 || now.middleStep == 0;
            if (!isOnTablature && now.middleStep != before.middleStep)
                MoveSlashes(*chord, now.middleStep - before.middleStep, inScore);
        } else if ((before.quarterTones - now.quarterTones) % kQuarterTonesInOctave != 0) {
            now.item->MoveVertically(static_cast<int16_t>(before.steps - now.steps),
                                     static_cast<int16_t>(before.quarterTones - now.quarterTones),
                                     now.item->GetBar()->Context(inScore));
        }
    }
}
