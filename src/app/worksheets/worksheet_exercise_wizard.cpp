/*
 * Leads through the pages of the worksheet creator and keeps what they share: the choices, the
 * library, the list of worksheets and the Work that the caller takes at the end. BuildControls
 * makes all pages at once, in a fixed order. On the way forwards and backwards pages are asked
 * whether they take part, so one order serves different routes.
 */
#include "app/worksheets/worksheet_exercise_wizard.h"

#include "app/worksheets/worksheet_index.h"
#include "app/worksheets/worksheet_wizard_blank_template_page.h"
#include "app/worksheets/worksheet_wizard_generate_scores_page.h"
#include "app/worksheets/worksheet_wizard_narrow_search_page.h"
#include "app/worksheets/worksheet_wizard_preview_page.h"
#include "app/worksheets/worksheet_wizard_search_criteria_page.h"
#include "app/worksheets/worksheet_wizard_type_docsetup_page.h"
#include "app/worksheets/worksheet_wizard_worksheet_details_page.h"
#include "core/tree/tree_node.h"
#include "document/score.h"
#include "graphics/gui_font.h"
#include "gui/dialogs/progress_dialog.h"
#include "texts/worksheets.h"

namespace {

constexpr WizardPropertySheet::Controls kControls{
    .next = 1, .back = 1001, .cancel = 2, .finish = 1114, .frame = 1011};
constexpr int kHeading = 1005;

} // namespace

WorksheetExerciseWizard::WorksheetExerciseWizard(GuiWindow* parent, NotAgainMessages& messages)
    : WizardPropertySheet(parent, ResId(Texts::WorksheetCreator), list_, ResId(1054_dialog),
                          kControls, false),
      choices_(WorksheetWizardChoices::Get()), library_(messages) {}

// Stands here because the header only declares the types that the members own, and deleting them
// needs the full ones.
WorksheetExerciseWizard::~WorksheetExerciseWizard() = default;

void WorksheetExerciseWizard::BuildControls() {
    // FindNextPage and FindPreviousPage walk this order by index. The pages belong to pages_;
    // list_ has bare pointers to the same ones.
    pages_.push_back(std::make_unique<WorksheetWizardTypeDocsetupPage>(*this));
    pages_.push_back(std::make_unique<WorksheetWizardBlankTemplatePage>(*this));
    pages_.push_back(std::make_unique<WorksheetWizardSearchCriteriaPage>(*this));
    pages_.push_back(std::make_unique<WorksheetWizardNarrowSearchPage>(*this));
    pages_.push_back(std::make_unique<WorksheetWizardWorksheetDetailsPage>(*this));
    pages_.push_back(std::make_unique<WorksheetWizardGenerateScoresPage>(*this));
    pages_.push_back(std::make_unique<WorksheetWizardPreviewPage>(*this));
    for (const auto& page : pages_)
        list_.push_back(page.get());
    PageChanged(0);
    CentreOnParent();
}

TreeNode* WorksheetExerciseWizard::GetWorksheets() {
    // Loaded at the first call and then kept, so that pages share one tree. After a failure
    // nothing is kept, and the next call tries again.
    if (worksheets_) return worksheets_.get();
    worksheets_ = library_.LoadIndex();
    if (!worksheets_) return nullptr;
    // No cancelling: RefreshIndex doesn't ask for it and goes through the whole list.
    ProgressDialog progress(this, ResId(Texts::WorksheetCreatorProgress),
                            ProgressDialog::Cancelling::No);
    progress.SetMessage(ResId(Texts::ReadingWorksheets));
    library_.RefreshIndex(*worksheets_, &progress);
    return worksheets_.get();
}

void WorksheetExerciseWizard::AllowToGoOn(bool isAllowed) {
    EnableControl(kControls.next, isAllowed);
}

void WorksheetExerciseWizard::PageChanged(int index) {
    SetControlText(kHeading, pages_[static_cast<size_t>(index)]->GetTitle());
}

int WorksheetExerciseWizard::FindNextPage(int index) const {
    // Steps once before it asks. From page 0, with 1 to 3 not on the way, it gives 4; when no page
    // is left it gives the number of pages, which is no valid index.
    do
        ++index;
    while (index < static_cast<int>(pages_.size()) &&
           !pages_[static_cast<size_t>(index)]->IsOnWay());
    return index;
}

int WorksheetExerciseWizard::FindPreviousPage(int index) const {
    // Page 0 isn't asked: the search ends there at the latest, so going back from a later page
    // finds one.
    do
        --index;
    while (index > 0 && !pages_[static_cast<size_t>(index)]->IsOnWayBack());
    return index;
}
