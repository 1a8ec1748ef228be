/*
 * Fills a list with pitch names and turns the selected one into a pitch.
 */
#include "dialogs/sounds/note_combo.h"

#include "core/resources/res_id.h"
#include "dialogs/sounds/pitch_names.h"
#include "texts/sound_sets.h"

NoteCombo::NoteCombo(EventWindow* dialog, ComboBoxCallback* callback, int id, bool hasBlank)
    : GuiComboBox(dialog, callback, id), hasBlank_(hasBlank) {
    if (hasBlank) AddString(ResId(Texts::NoDrumNote));
    for (const WChar* const name : kPitchNames)
        AddString(name);
}

// Without a blank entry, row 0 in octave 4 gives 2 * (12 * 5 + 0) = 120.
int NoteCombo::GetPitch(int octave) const {
    const int key = GetSelection() - (hasBlank_ ? 1 : 0);
    return 2 * (kPitchCount * (octave + 1) + key);
}
