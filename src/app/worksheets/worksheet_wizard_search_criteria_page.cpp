/*
 * Takes what to search for and, when that is a name, lets the wizard go on only if the worksheet
 * is there.
 */
#include "app/worksheets/worksheet_wizard_search_criteria_page.h"

#include "app/worksheets/worksheet_index.h"
#include "core/tree/tree_node.h"
#include "texts/worksheets.h"

WorksheetWizardSearchCriteriaPage::WorksheetWizardSearchCriteriaPage(
    WorksheetExerciseWizard& wizard)
    : WorksheetWizardPage(wizard, ResId(1095_dialog), ResId(Texts::SearchPage)),
      controls_(*this, wizard.GetChoices()) {}

bool WorksheetWizardSearchCriteriaPage::OnCommand(int id, int, HWND) {
    controls_.Clicked(id);
    return false;
}

bool WorksheetWizardSearchCriteriaPage::CanGoNext() {
    // Stored first, because the checks below read the choices.
    controls_.Store();
    const WorksheetWizardChoices& choices = GetChoices();
    if (!choices.searchesByName) return true;
    TreeNode* const worksheets = GetWizard().GetWorksheets();
    // The name has to be in the index and in the library too; without an index nothing is found.
    const bool isFound = worksheets && WorksheetIndex::FindFile(*worksheets, choices.name) &&
                         GetWizard().GetLibrary().Contains(WorksheetKind::Worksheet, choices.name);
    if (!isFound) ShowMessage(ResId(Texts::NoWorksheetOfThatName));
    return isFound;
}
