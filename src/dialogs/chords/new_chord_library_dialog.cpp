/*
 * Asks for a library name and closes only with one that can be used. OK stays disabled while the
 * field is blank. Accept then cleans the name, checks it and, for MakesIt, saves an empty library
 * under it.
 */
#include "dialogs/chords/new_chord_library_dialog.h"

#include "components/chord_diagram_library.h"
#include "core/resources/resource_number.h"
#include "core/text/text_functions.h"
#include "platform/dialogs.h"
#include "texts/chord_diagrams.h"

static constexpr int kName = 1000;

NewChordLibraryDialog::NewChordLibraryDialog(GuiWindow* parent, Result result)
    : GuiDialog(ResId(1003_dialog), parent), result_(result) {}

NewChordLibraryDialog::~NewChordLibraryDialog() = default;

void NewChordLibraryDialog::BuildControls() {
    field_ = std::make_unique<EditControl>(this, this, kName);
    EnableControl(IDOK, false);
    CentreOnParent();
}

void NewChordLibraryDialog::EditChanged(EditControl*) {
    EnableControl(IDOK, field_->GetText().Trimmed().IsNotEmpty());
}

void NewChordLibraryDialog::Accept() {
    String name = field_->GetText();
    MakeLegalFileName(name);
    name = name.Trimmed();
    // The cleaned name goes back into the field, so the user sees what the checks below are about.
    field_->SetText(name);
    ChordDiagramLibrary library;
    library.SetName(name);
    if (library.GetName().IsEmpty()) return; // a mark alone, which the user's libraries show
    if (library.IsDefault()) return ShowMessage(ResId(Texts::NameOfStandardLibrary));
    if (library.Exists(name) && !AskYesNo(ResId(Texts::ReplaceChordLibrary).GetString())) return;
    if (result_ == Result::MakesIt && !library.Save()) return;
    // Set only on success, so GetName stays empty after a cancelled dialog.
    name_ = library.GetName();
    EndModal(true);
}
