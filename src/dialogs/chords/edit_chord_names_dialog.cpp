/*
 * Lets the user write a suffix for each chord type and stores those that differ from the ordinary
 * ones in the score. Edits collect in texts_ as the combo box moves from type to type; the score
 * changes only when Accept calls StoreNames. Lists and texts_ go by display position, while the
 * score goes by type, so each crossing uses GetAtDisplayPosition.
 */
#include "dialogs/chords/edit_chord_names_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/edit_control.h"
#include "gui/controls/gui_combo_box.h"
#include "platform/dialogs.h"
#include "score/chords/chord_type_table.h"
#include "score/chords/custom_chord_name.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/undo/edit_history.h"
#include "texts/chord_diagrams.h"

namespace {

enum Control { kSuffix = 1002, kTypes = 1003 };

int currentPosition = 0; // for the next time

} // namespace

EditChordNamesDialog::EditChordNamesDialog(GuiWindow* parent, Music& music, int position)
    : GuiDialog(ResId(1005_dialog), parent), music_(music) {
    // A negative position leaves the type that was shown last.
    if (position >= 0) currentPosition = position;
}

EditChordNamesDialog::~EditChordNamesDialog() = default;

void EditChordNamesDialog::BuildControls() {
    types_ = std::make_unique<GuiComboBox>(this, this, kTypes);
    // Has no callback: typing isn't reported, so KeepCurrentText must read the field before
    // another type is shown.
    suffix_ = std::make_unique<EditControl>(this, nullptr, kSuffix);
    const ChordTypeTable& table = ChordTypeTable::Get();
    for (int position = 0; position < ChordTypeTable::GetCount(); ++position) {
        const int type = ChordTypeTable::GetAtDisplayPosition(position);
        types_->AddString(table.GetName(type));
        // Only types with a name of their own start in texts_; for the others ShowCurrentText
        // falls back on the table.
        if (const String* const own = FindCustomChordName(music_.GetExtras().chordNames, type))
            texts_[position] = *own;
    }
    types_->SetSelection(currentPosition);
    ShowCurrentText();
    CentreOnParent();
}

void EditChordNamesDialog::ShowCurrentText() {
    const auto edited = texts_.find(currentPosition);
    suffix_->SetText(edited != texts_.end()
                         ? edited->second
                         : ChordTypeTable::Get().GetSuffix(
                               ChordTypeTable::GetAtDisplayPosition(currentPosition)));
}

void EditChordNamesDialog::KeepCurrentText() {
    // Also keeps a text that wasn't changed; StoreNames sorts out those equal to the ordinary
    // suffix.
    texts_[currentPosition] = suffix_->GetText();
}

void EditChordNamesDialog::OnComboSelectionChanged(GuiComboBox* combo) {
    if (combo != types_.get() || combo->GetSelection() < 0) return;
    // Must come before currentPosition changes, or the text would be kept for the newly chosen
    // type.
    KeepCurrentText();
    currentPosition = combo->GetSelection();
    ShowCurrentText();
}

// A type that is written in the ordinary way again has no name of its own.
void EditChordNamesDialog::StoreNames() {
    // The type on show has not been kept yet, as that otherwise happens when the selection moves.
    KeepCurrentText();
    // Works on a copy, so names of types that were never shown here pass through unchanged.
    std::vector<CustomChordName> names = music_.GetExtras().chordNames;
    for (const auto& [position, text] : texts_) {
        const int type = ChordTypeTable::GetAtDisplayPosition(position);
        // Old entries go first in either case: a changed text then replaces its entry, and an
        // ordinary one simply leaves none.
        std::erase_if(names, [type = static_cast<uint32_t>(type)](const CustomChordName& name) {
            return name.Type == type;
        });
        if (text == ChordTypeTable::Get().GetSuffix(type)) continue;
        CustomChordName name;
        name.Type = static_cast<uint32_t>(type);
        name.Name = text;
        names.push_back(std::move(name));
    }
    const ScopedEdit edit(music_, ResId(Texts::ChangeChordTypeNames).GetString());
    SetCustomChordNames(music_, names, edit);
}

void EditChordNamesDialog::Accept() {
    StoreNames();
    EndModal(true);
}
