/*
 * Manages the stored chord libraries from one list box. A button press reaches OnCommand, which
 * takes the selected name without its mark and passes it to Copy, Rename or Delete; each fills the
 * list again when it succeeds. Meanwhile currentLibrary_ follows the caller's library through
 * renaming and deletion.
 */
#include "dialogs/chords/chord_library_dialog.h"

#include "core/resources/resource_number.h"
#include "core/text/text_functions.h"
#include "dialogs/chords/new_chord_library_dialog.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"
#include "texts/document.h"
#include "texts/files.h"

namespace {

enum Control { kList = 1000, kCopy = 3, kRename = 4, kDelete = 5 };

String WithoutMark(const String& name) {
    String plain = name;
    StripAfterMarker(plain);
    return plain;
}

} // namespace

ChordLibraryDialog::ChordLibraryDialog(GuiWindow* parent, const String& currentLibrary)
    : GuiDialog(ResId(1002_dialog), parent), currentLibrary_(WithoutMark(currentLibrary)) {}

ChordLibraryDialog::~ChordLibraryDialog() = default;

void ChordLibraryDialog::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, this, kList);
    ListLibraries(currentLibrary_);
    CentreOnParent();
}

// Names are compared without their marks and regardless of case. When none matches, no row is
// selected and the three buttons are disabled.
void ChordLibraryDialog::ListLibraries(const String& selected) {
    list_->Clear();
    for (const String& name : ChordDiagramLibrary().ListLibraries()) {
        const int row = list_->AddString(name);
        if (WithoutMark(name).EqualsNoCase(selected)) list_->SetSelection(row);
    }
    UpdateButtons();
}

void ChordLibraryDialog::UpdateButtons() {
    for (const int button : {kCopy, kRename, kDelete})
        EnableControl(button, list_->GetSelection() >= 0);
}

void ChordLibraryDialog::OnListSelectionChanged(GuiListBox*) {
    UpdateButtons();
}

void ChordLibraryDialog::Copy(const String& name) {
    ChordDiagramLibrary library;
    if (!library.Load(name)) return ShowMessage(ResId(Texts::FileIsDamaged));
    // Before saving, or the copy would have the name of its source.
    library.MakeNameUnique();
    if (library.Save()) ListLibraries(library.GetName());
}

void ChordLibraryDialog::Rename(const String& name) {
    ChordDiagramLibrary library;
    if (!library.Load(name)) return ShowMessage(ResId(Texts::FileIsDamaged));
    NewChordLibraryDialog dialog(this, NewChordLibraryDialog::Result::NameOnly);
    if (!dialog.DoModal()) return;
    const String& newName = dialog.GetName();
    library.SetName(newName);
    // The old library is deleted only after the new one is saved, so a failed save loses nothing.
    if (!library.Save()) return;
    // A name that differs only in case, such as "Jazz" for "jazz", counts as the same library;
    // deleting the old name could then remove what was just saved.
    if (!newName.EqualsNoCase(name)) library.Delete(name);
    if (name.EqualsNoCase(currentLibrary_)) currentLibrary_ = newName;
    ListLibraries(newName);
}

void ChordLibraryDialog::Delete(const String& name) {
    if (!AskYesNo(String(ResId(Texts::DeleteForGood), name))) return;
    if (!ChordDiagramLibrary().Delete(name))
        return ShowMessage(ResId(Texts::CannotDeleteBuiltIn).GetString());
    // Empty tells the caller that its library is gone, and leaves the new list without a
    // selection.
    if (name.EqualsNoCase(currentLibrary_)) currentLibrary_ = String();
    ListLibraries(currentLibrary_);
}

bool ChordLibraryDialog::OnCommand(int id, int code, HWND control) {
    const String name = WithoutMark(list_->GetSelectedText());
    // Empty when no row is selected; then the buttons do nothing.
    if (name.IsNotEmpty()) {
        if (id == kCopy) Copy(name);
        if (id == kRename) Rename(name);
        if (id == kDelete) Delete(name);
    }
    return GuiDialog::OnCommand(id, code, control);
}
