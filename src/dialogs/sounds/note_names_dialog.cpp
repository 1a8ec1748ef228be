/*
 * Lets the user set the key of each default drum by pitch and octave. BuildControls lists the
 * drums by name, and an edited cell goes at once through ListCellEdited into the dialog's own copy
 * of the sound, from which ShowKey writes the row again. The caller reads the result with
 * GetSound.
 */
#include "dialogs/sounds/note_names_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/sounds/pitch_names.h"
#include "gui/controls/gui_combo_box.h"
#include "platform/dialogs.h"
#include "texts/sound_sets.h"

#include <algorithm>

namespace {

constexpr int kList = 1000;
constexpr int kLastKey = 127;
constexpr int kLowestOctave = -1;
// Higher keys are still shown if the sound has them: 127 is in octave 127 / 12 - 1 = 9.
constexpr int kHighestOctave = 7; // that is offered

enum Column { Name, Pitch, Octave };

const VellomarListViewControl::ColumnSpecs kColumns = {
    {Texts::DrumColumn, 160, ListCellKind::Plain},
    {Texts::KeyColumn, 70, ListCellKind::Choice},
    {Texts::OctaveColumn, 60, ListCellKind::Choice},
};

} // namespace

NoteNamesDialog::NoteNamesDialog(GuiWindow* parent, const MIDINamedPatch& sound)
    : GuiDialog(ResId(1015_dialog), parent), sound_(sound) {}

NoteNamesDialog::~NoteNamesDialog() = default;

void NoteNamesDialog::BuildControls() {
    list_ = std::make_unique<VellomarListViewControl>(this, kList, nullptr, kColumns, true);
    list_->SetCallback(this);
    std::vector<String> names;
    for (const DrumNote& note : GetDefaultDrumNotes())
        names.push_back(note.name);
    // Rows follow the sorted names, not the order of the drum notes, so the name in a row is what
    // identifies its drum later.
    std::ranges::sort(names, std::less<>());
    for (int row = 0; row < static_cast<int>(names.size()); ++row) {
        const String& name = names[static_cast<size_t>(row)];
        list_->InsertItem(row, row);
        list_->SetItemText(row, Name, name);
        ShowKey(row, sound_.GetDrumKey(name).value_or(0));
    }
    CentreOnParent();
}

void NoteNamesDialog::ShowKey(int row, int key) {
    list_->SetItemText(row, Pitch, kPitchNames[key % kPitchCount]);
    list_->SetItemText(row, Octave, String(key / kPitchCount + kLowestOctave));
}

void NoteNamesDialog::ListCellFillCombo(VellomarListViewControl*, GuiComboBox* combo, int,
                                        int column) {
    if (column == Pitch)
        for (const WChar* const name : kPitchNames)
            combo->AddString(name);
    if (column == Octave)
        for (int octave = kLowestOctave; octave <= kHighestOctave; ++octave)
            combo->AddString(String(octave));
}

// The cell has its new text already.
void NoteNamesDialog::ListCellEdited(const String&, int row, int, intptr_t) {
    const String name = list_->GetItemText(row, Name);
    const auto* const pitch = std::ranges::find_if(
        kPitchNames, [&](const WChar* each) { return list_->GetItemText(row, Pitch) == each; });
    // One cell has changed, but the key needs both, so both are read back. Octave -1 counts as 0
    // here.
    const int octave = list_->GetItemText(row, Octave).ToInt() - kLowestOctave;
    const int key = static_cast<int>(pitch - std::begin(kPitchNames)) + octave * kPitchCount;
    // Pitch 9 in octave 9 would be 9 + 10 * 12 = 129 and is not stored; ShowKey then puts the old
    // key back into the cells.
    if (key <= kLastKey) sound_.SetDrumKey(name, static_cast<uint8_t>(key));
    ShowKey(row, sound_.GetDrumKey(name).value_or(0));
}

void NoteNamesDialog::Accept() {
    list_->CommitEdit();
    EndModal(true);
}
