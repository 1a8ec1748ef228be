/*
 * Edits one diagram through its grid, name, fingerings and position, and writes each change
 * straight into frame_. Accept first asks MayLeave, then saves to the chosen library if that is
 * wanted, and only then closes. isFilling_ keeps the dialog's own text changes from being taken
 * for the user's. Whether to save and whether to ask are remembered from one dialog to the next.
 */
#include "dialogs/chords/edit_chord_diagram_dialog.h"

#include "components/chord_diagram_library.h"
#include "core/resources/resource_number.h"
#include "dialogs/chords/chord_libraries_combo.h"
#include "dialogs/chords/dynamic_guitar_frame.h"
#include "dialogs/chords/guitar_frame_control.h"
#include "gui/controls/masked_edit_control.h"
#include "gui/dialogs/yes_no_not_again_dialog.h"
#include "platform/dialogs.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "texts/chord_diagrams.h"

namespace {

enum Control {
    kHasOwnName = 1001,
    kPosition = 1002,
    kName = 1003,
    kFingerings = 1004,
    kGrid = 1007,
    kSaves = 1014,
    kLibraries = 1015,
};

constexpr const WChar* kFingeringCharacters =
    u"0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz-";

// While the program runs.
bool savesToLibrary = true;
// Cleared when the user no longer wants the question that MayLeave asks about a diagram kept in no
// library.
bool asksBeforeKeeping = true;

} // namespace

EditChordDiagramDialog::EditChordDiagramDialog(GuiWindow* parent, Music& music,
                                               DynamicGuitarFrame& frame, const String& library)
    : GuiDialog(ResId(7700_dialog), parent), music_(music), frame_(frame), library_(library) {}

EditChordDiagramDialog::~EditChordDiagramDialog() = default;

void EditChordDiagramDialog::BuildControls() {
    // Setting the texts below may call EditChanged, which would otherwise write to the diagram,
    // and could give it a custom name that nobody typed.
    isFilling_ = true;
    grid_ = std::make_unique<GuitarFrameControl>(this, kGrid, music_, frame_);
    position_ = std::make_unique<UpDownControl>(this, kPosition);
    position_->SetListener(this);
    libraries_ = std::make_unique<ChordLibrariesCombo>(this, this, kLibraries);
    libraries_->Fill(library_);
    name_ = std::make_unique<EditControl>(this, this, kName);
    fingerings_ = std::make_unique<MaskedEditControl>(this, this, kFingerings,
                                                      EditMask(kFingeringCharacters));
    fingerings_->SetText(frame_.GetFingerings());
    CheckButton(kSaves, savesToLibrary);
    ShowName();
    CentreOnParent();
    isFilling_ = false;
}

void EditChordDiagramDialog::ShowName() {
    // The old value is put back rather than false, since BuildControls calls this while it is
    // still filling.
    const bool wasFilling = isFilling_;
    isFilling_ = true;
    CheckButton(kHasOwnName, frame_.HasCustomChordName());
    EnableControl(kName, frame_.HasCustomChordName());
    name_->SetText(frame_.GetChordNameText());
    isFilling_ = wasFilling;
}

void EditChordDiagramDialog::ChooseName() {
    if (IsButtonChecked(kHasOwnName))
        frame_.SetCustomChordName(name_->GetText());
    else
        frame_.ResetChordName();
    // Shows the name that now holds, which after a reset is the diagram's own text again, and
    // enables or disables the field.
    ShowName();
    grid_->Invalidate();
}

void EditChordDiagramDialog::EditChanged(EditControl* edit) {
    if (isFilling_) return;
    if (edit == name_.get()) frame_.SetCustomChordName(name_->GetText());
    if (edit == fingerings_.get()) frame_.SetFingerings(fingerings_->GetText());
    grid_->Invalidate();
}

// The upper arrow goes up the neck.
void EditChordDiagramDialog::UpDownDelta(int delta, int) {
    // Both return false at their end of the neck; then nothing needs repainting.
    const bool isMoved =
        delta > 0 ? frame_.LowerPosition() : frame_.RaisePosition(music_.GetEngravingRules());
    if (isMoved) grid_->Invalidate();
}

void EditChordDiagramDialog::OnComboSelectionChanged(GuiComboBox*) {
    // Does nothing for an ordinary library. If the user cancels, the last entry stays selected,
    // and MayLeave asks for a name again.
    libraries_->CreateNewLibrary();
}

// A diagram that is in no library is lost when its score is.
bool EditChordDiagramDialog::MayLeave() {
    // With saving on, a real library must be selected, so cancelling the new one keeps this dialog
    // open.
    if (savesToLibrary) return !libraries_->IsNewEntrySelected() || libraries_->CreateNewLibrary();
    if (!asksBeforeKeeping) return true;
    YesNoNotAgainDialog question(this, ResId(Texts::ChordDiagramQuestion).GetString(),
                                 ResId(Texts::DiagramStaysInScore).GetString());
    const bool isYes = question.DoModal();
    // Taken over whichever answer was given.
    asksBeforeKeeping = question.GetAskAgain();
    return isYes;
}

void EditChordDiagramDialog::Accept() {
    if (!MayLeave()) return;
    if (savesToLibrary) {
        ChordDiagramLibrary library;
        library.Load(libraries_->GetText());
        library.Add(frame_);
        // A failed save leaves the dialog open with the diagram still in it, and savedLibrary_
        // unchanged.
        if (!library.Save()) return;
        savedLibrary_ = library.GetName();
    }
    EndModal(true);
}

bool EditChordDiagramDialog::OnCommand(int id, int code, HWND control) {
    if (id == kHasOwnName) ChooseName();
    // Takes effect at once and outlasts the dialog, even a cancelled one.
    if (id == kSaves) savesToLibrary = IsButtonChecked(kSaves);
    return GuiDialog::OnCommand(id, code, control);
}
