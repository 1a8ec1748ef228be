/*
 * Asks how a scan is to be imported, working on a copy of the options. BuildControls sets up the
 * buttons and helper controls, OnCommand keeps the choice of instruments in step with transposing,
 * and Accept reads it all back into options_ before the dialog ends.
 */
#include "dialogs/files/opt_import_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/connection_combo_box.h"
#include "dialogs/controls/page_setup_chooser.h"
#include "platform/dialogs.h"

namespace {

enum Control {
    kDevice = 401,
    kPaper = 1002,
    kIsTransposing = 1003,
    kUnnamed = 1004,
    kChosen = 1005,
    kByName = 1006,
    kPageOfScan = 1009,
    kPortrait = 1011,
    kLandscape = 1012,
    kHouseStyle = 1013,
};

} // namespace

OPTImportDialog::OPTImportDialog(GuiWindow* parent, const ScanOptions& options)
    : GuiDialog(ResId(850_dialog), parent), options_(options) {}

OPTImportDialog::~OPTImportDialog() = default;

void OPTImportDialog::BuildControls() {
    CheckButton(kByName, true);
    devices_ = std::make_unique<ConnectionComboBox>(this, kDevice);
    const PageSetupChooser::Controls controls{kPaper, kHouseStyle, kPortrait, kLandscape};
    page_ = std::make_unique<PageSetupChooser>(*this, options_.page, controls);
    CentreOnParent();
}

void OPTImportDialog::Accept() {
    using Instruments = ScanOptions::Instruments;
    options_.connection = devices_->GetConnection();
    options_.takesPageOfScan = IsButtonChecked(kPageOfScan);
    options_.isTransposing = IsButtonChecked(kIsTransposing);
    // With neither of the first two buttons checked, the answer is Chosen, so kChosen itself is
    // not asked.
    options_.instruments = IsButtonChecked(kUnnamed)  ? Instruments::Unnamed
                           : IsButtonChecked(kByName) ? Instruments::ByName
                                                      : Instruments::Chosen;
    page_->Apply();
    EndModal(true);
}

bool OPTImportDialog::OnCommand(int id, int code, HWND control) {
    // The names don't tell how instruments transpose.
    if (id == kIsTransposing && IsButtonChecked(kIsTransposing)) {
        // Ticking the box moves the choice to kChosen. All three buttons are set, so that one
        // alone is checked; unticking the box later changes none of them.
        CheckButton(kChosen, true);
        CheckButton(kUnnamed, false);
        CheckButton(kByName, false);
    }
    return GuiDialog::OnCommand(id, code, control);
}
