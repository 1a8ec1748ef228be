/*
 * Shows the search controls in a modal dialog and has them store what was entered only on OK.
 */
#include "app/worksheets/worksheet_wizard_search_criteria_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

WorksheetWizardSearchCriteriaDialog::WorksheetWizardSearchCriteriaDialog(
    GuiWindow* parent, WorksheetWizardChoices& choices)
    : GuiDialog(ResId(110_dialog), parent), controls_(*this, choices) {}

void WorksheetWizardSearchCriteriaDialog::BuildControls() {
    controls_.Fill();
    CentreOnParent();
}

bool WorksheetWizardSearchCriteriaDialog::OnCommand(int id, int, HWND) {
    controls_.Clicked(id);
    // Comes before EndModal, while the controls still hold what was entered.
    if (id == IDOK) controls_.Store();
    // True for OK alone, which tells the category page to search again.
    if (id == IDOK || id == IDCANCEL) EndModal(id == IDOK);
    return false;
}
