/*
 * Lets a user edit a copy of the import options. BuildControls makes the two helper controls, and
 * Accept copies the connection into options_ and has the page chooser apply its part before the
 * dialog ends. BuildControls has to come first, because Accept uses both controls.
 */
#include "dialogs/files/musicxml_import_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/connection_combo_box.h"
#include "dialogs/controls/page_setup_chooser.h"
#include "platform/dialogs.h"

namespace {

enum Control {
    kDevice = 401,
    kPaper = 1002,
    kHouseStyle = 1011,
    kPortrait = 1012,
    kLandscape = 1013,
};

} // namespace

MusicXMLImportDialog::MusicXMLImportDialog(GuiWindow* parent, const MusicXMLOptions& options)
    : GuiDialog(ResId(880_dialog), parent), options_(options) {}

// Defined here, where both control classes are complete, as unique_ptr needs that to delete them.
MusicXMLImportDialog::~MusicXMLImportDialog() = default;

void MusicXMLImportDialog::BuildControls() {
    devices_ = std::make_unique<ConnectionComboBox>(this, kDevice);
    const PageSetupChooser::Controls controls{kPaper, kHouseStyle, kPortrait, kLandscape};
    page_ = std::make_unique<PageSetupChooser>(*this, options_.page, controls);
    CentreOnParent();
}

void MusicXMLImportDialog::Accept() {
    options_.connection = devices_->GetConnection();
    page_->Apply();
    EndModal(true);
}
