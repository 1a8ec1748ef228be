/*
 * Lets the user walk down the tree of worksheet categories to one that holds files. Search counts
 * the matches for the present criteria and refills the list; ShowState then updates the texts and
 * decides whether Next is allowed, so it has to follow a change of selection or level. Next and
 * Back first move within the tree: Next opens a category of categories, and Back climbs until the
 * top is reached. The place in the tree is kept in the choices, so it survives a new search.
 */
#include "app/worksheets/worksheet_wizard_narrow_search_page.h"

#include "app/worksheets/worksheet_index.h"
#include "app/worksheets/worksheet_wizard_search_criteria_dialog.h"
#include "core/tree/tree_node.h"
#include "document/worksheets/worksheet_texts.h"
#include "texts/worksheets.h"

namespace {

enum Control {
    kSearch = 1002,
    kCategories = 1064,
    kStatus = 1065,
    kCriteria = 1128,
    kPath = 1140,
};

} // namespace

WorksheetWizardNarrowSearchPage::WorksheetWizardNarrowSearchPage(WorksheetExerciseWizard& wizard)
    : WorksheetWizardPage(wizard, ResId(1096_dialog), ResId(Texts::CategoryPage)) {}

WorksheetWizardNarrowSearchPage::~WorksheetWizardNarrowSearchPage() = default;

// Who knows the name needs no category.
bool WorksheetWizardNarrowSearchPage::IsOnWay() const {
    return WorksheetWizardPage::IsOnWay() && !GetChoices().searchesByName;
}

void WorksheetWizardNarrowSearchPage::BuildControls() {
    categories_ = std::make_unique<WorksheetCategoryListBox>(this, this, this, kCategories, true);
}

void WorksheetWizardNarrowSearchPage::Activate() {
    Search();
}

void WorksheetWizardNarrowSearchPage::Search() {
    TreeNode* const worksheets = GetWizard().GetWorksheets();
    // Counted before SetRoot, so the list is filled with the new counts.
    if (worksheets) WorksheetIndex::CountFiles(*worksheets, GetChoices().criteria);
    const std::vector<int> place = GetChoices().categoryPlace;
    categories_->SetRoot(worksheets);
    // With no stored place the list stays where SetRoot put it.
    if (!place.empty()) categories_->SetPlace(place);
    ShowState();
}

bool WorksheetWizardNarrowSearchPage::AfterMove() {
    ShowState();
    return true;
}

void WorksheetWizardNarrowSearchPage::ShowState() {
    const WorksheetCriteria& criteria = GetChoices().criteria;
    const WorksheetUses& uses = criteria.uses;
    const bool hasMatches = categories_->SelectedHasSelection();
    const int status = !categories_->HasRows() ? Texts::NoWorksheetsFound
                       : hasMatches            ? Texts::WorksheetsMatch
                                               : Texts::NoWorksheetMatches;
    SetControlText(kStatus, ResId(status));
    // The any flag overrides the single ones: with anyGroup set and only individual ticked, all
    // three group arguments are still true.
    const bool anyGroup = criteria.anyGroup;
    const bool anyWay = criteria.anyCompletion;
    SetControlText(kCriteria,
                   GroupSummaryText(anyGroup || uses.anySize, anyGroup || uses.limitedSize,
                                    anyGroup || uses.individual) +
                       u'\n' +
                       CompletionSummaryText(anyWay || uses.atComputer, anyWay || uses.onPaper,
                                             anyWay || uses.performed));
    GetWizard().AllowToGoOn(hasMatches);
}

void WorksheetWizardNarrowSearchPage::OnListSelectionChanged(GuiListBox*) {
    categories_->OnSelectionChanged();
    ShowState();
}

void WorksheetWizardNarrowSearchPage::OnListDoubleClicked(GuiListBox*) {
    if (categories_->SelectedHasSelection()) GetWizard().Next();
}

void WorksheetWizardNarrowSearchPage::PathChanged(const String& path) {
    SetControlText(kPath, path);
}

bool WorksheetWizardNarrowSearchPage::OnCommand(int id, int, HWND) {
    if (id != kSearch) return false;
    // Stored before the dialog opens, because Search takes the place from the choices to return to
    // it.
    GetChoices().categoryPlace = categories_->GetPlace();
    if (WorksheetWizardSearchCriteriaDialog(this, GetChoices()).DoModal()) Search();
    return false;
}

// A category of categories is gone into.
bool WorksheetWizardNarrowSearchPage::CanGoNext() {
    GetChoices().categoryPlace = categories_->GetPlace();
    if (GetChoices().searchesByName) return true; // chosen in the dialog
    if (categories_->SelectedHoldsFiles()) {
        GetWizard().GetWork().category = categories_->GetSelectedNode();
        return true;
    }
    // False keeps the wizard on this page while the list shows the level below.
    categories_->Open();
    ShowState();
    return false;
}

bool WorksheetWizardNarrowSearchPage::CanGoBack() {
    // From two levels down, Back climbs twice to reach the top, and the third time it leaves the
    // page.
    if (categories_->IsAtTop()) return true;
    categories_->Up();
    ShowState();
    return false;
}
