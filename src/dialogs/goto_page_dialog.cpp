/*
 * Stores the typed number before testing it; 0 keeps the dialog open, while another number, even
 * -3, closes it with true.
 */
#include "dialogs/goto_page_dialog.h"

#include "core/resources/resource_number.h"

constexpr int kNumber = 100;

GotoPageDialog::GotoPageDialog(GuiWindow* parent) : GuiDialog(ResId(350_dialog), parent) {}

void GotoPageDialog::BuildControls() {
    CentreOnParent();
}

// Without a number the dialog stays.
void GotoPageDialog::Accept() {
    pageNumber_ = GetControlText(kNumber).ToInt();
    if (pageNumber_ != 0) EndModal(true);
}
