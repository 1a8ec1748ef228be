/*
 * Lists the worksheets found, by name or within the chosen category, and shows the details of the
 * selected one. Activate searches anew through FindEntries, fills the list in the order of
 * entries_ and has ShowDetails set the controls; a change of row only stores the row and runs
 * ShowDetails. The summaries stay loaded in entries_, so showing another row loads nothing again.
 * CanGoNext writes the answers to the choices, and the file and name to the wizard's work, from
 * which the copies are made.
 */
#include "app/worksheets/worksheet_wizard_worksheet_details_page.h"

#include "app/worksheets/worksheet_index.h"
#include "core/tree/tree_node.h"
#include "document/score.h"
#include "document/worksheets/worksheet_texts.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/gui_list_box.h"
#include "score/music.h"
#include "score/music_summary.h"
#include "texts/worksheets.h"

#include <algorithm>

namespace {

enum Control {
    kQuestions = 1009,
    kList = 1015,
    kName = 1023,
    kDescription = 1026,
    kDifficulty = 1029,
    kCompletion = 1042,
    kTeacher = 1045,
    kSourceBox = 1050,
    kGroup = 1056,
    kAnswers = 1059,
    kQuestionsTitle = 1075,
    kPath = 1136,
};

const MusicSummary& SummaryOf(const Score& score) {
    return score.GetMusic().GetMusicSummary();
}

} // namespace

WorksheetWizardWorksheetDetailsPage::WorksheetWizardWorksheetDetailsPage(
    WorksheetExerciseWizard& wizard)
    : WorksheetWizardPage(wizard, ResId(1097_dialog), ResId(Texts::WorksheetPage)) {}

WorksheetWizardWorksheetDetailsPage::~WorksheetWizardWorksheetDetailsPage() = default;

void WorksheetWizardWorksheetDetailsPage::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, this, kList);
    questions_ = std::make_unique<GuiComboBox>(this, nullptr, kQuestions);
}

// Every time: what is searched for, and the category, may be others.
void WorksheetWizardWorksheetDetailsPage::FindEntries() {
    entries_.clear();
    WorksheetLibrary& library = GetWizard().GetLibrary();
    TreeNode* const worksheets = GetWizard().GetWorksheets();
    if (!worksheets) return;
    const WorksheetWizardChoices& choices = GetChoices();
    bool isMissing = false;
    String path;
    const auto add = [&](TreeNode& file) {
        std::unique_ptr<Score> score = library.LoadSummary(WorksheetKind::Worksheet, file.Value());
        // One file that can't be loaded is enough to set this for the whole search, but the others
        // are still added.
        isMissing = isMissing || !score;
        if (!score) return;
        // Taken from the last file that loaded, even one that doesn't match; it is shown only if
        // there are entries.
        path = WorksheetIndex::GetCategoryPath(file);
        // A search by name takes the file whatever the criteria say.
        if (choices.searchesByName ||
            choices.criteria.Matches(WorksheetUses::Of(SummaryOf(*score))))
            entries_.push_back({file.Value(), std::move(score)});
    };
    if (choices.searchesByName) {
        if (TreeNode* const file = WorksheetIndex::FindFile(*worksheets, choices.name)) add(*file);
    } else if (TreeNode* const category = GetWizard().GetWork().category) {
        TreeNodeIterator walk(*category);
        while (TreeNode* const child = walk.Next())
            if (WorksheetIndex::IsFile(*child)) add(*child);
    }
    SetControlText(kPath, entries_.empty() ? String() : path);
    if (!isMissing) return;
    ShowMessage(ResId(Texts::WorksheetsAreGone));
    // Left until the walk is over, since it may take nodes out of the tree being walked.
    library.PruneMissingFiles(*worksheets);
}

void WorksheetWizardWorksheetDetailsPage::Activate() {
    FindEntries();
    list_->Clear();
    for (const Entry& entry : entries_)
        list_->AddString(SummaryOf(*entry.score).worksheet.name);
    const int last = list_->GetCount() - 1;
    // The stored row may be past the end of a shorter list: row 5 with 3 entries becomes 2. With
    // no entries last is -1 and so is the lower bound, which gives no selection and keeps the
    // bounds of clamp in order.
    list_->SetSelection(std::clamp(GetChoices().worksheetRow, std::min(0, last), last));
    CheckButton(kAnswers, GetChoices().makesTeacherCopy);
    ShowDetails();
}

bool WorksheetWizardWorksheetDetailsPage::AfterMove() {
    // Next is barred if nothing was found.
    GetWizard().AllowToGoOn(!entries_.empty());
    return true;
}

const WorksheetWizardWorksheetDetailsPage::Entry*
WorksheetWizardWorksheetDetailsPage::GetSelected() const {
    const int row = list_->GetSelection();
    // Rows and entries_ run in the same order, so the row is the index.
    return row < 0 ? nullptr : &entries_[static_cast<size_t>(row)];
}

void WorksheetWizardWorksheetDetailsPage::ShowDetails() {
    const Entry* const entry = GetSelected();
    const MusicSummary::Worksheet sheet =
        entry ? SummaryOf(*entry->score).worksheet : MusicSummary::Worksheet();
    SetControlText(kName, entry ? sheet.name : String());
    SetControlText(kDescription, sheet.description);
    SetControlText(kDifficulty, sheet.difficultyLevel);
    SetControlText(kCompletion, entry ? CompletionText(sheet) : String());
    SetControlText(kTeacher, entry ? TeacherText(sheet) : String());
    SetControlText(kGroup, entry ? GroupText(sheet) : String());

    questions_->Clear();
    for (int i = 1; entry && i <= sheet.numQuestions; ++i)
        questions_->AddString(String(i));
    // Row 0 stands for one question, hence the minus one. If 8 are wanted and the worksheet has 5,
    // row 4 is selected; with no rows the result is -1, no selection.
    questions_->SetSelection(std::min(GetChoices().request.questions, questions_->GetCount()) - 1);
    const bool hasQuestions = entry && sheet.isDatafile;
    EnableControl(kQuestionsTitle, hasQuestions);
    EnableControl(kQuestions, hasQuestions);
    EnableControl(kSourceBox, hasQuestions && sheet.hasSourceBox);
    CheckButton(kSourceBox, hasQuestions && sheet.hasSourceBox);
    EnableControl(kAnswers, entry && sheet.hasAnswerScore);
    CheckButton(kAnswers, entry && sheet.hasAnswerScore && GetChoices().makesTeacherCopy);
}

void WorksheetWizardWorksheetDetailsPage::OnListSelectionChanged(GuiListBox*) {
    GetChoices().worksheetRow = list_->GetSelection();
    ShowDetails();
}

void WorksheetWizardWorksheetDetailsPage::OnListDoubleClicked(GuiListBox*) {
    GetWizard().Next();
}

bool WorksheetWizardWorksheetDetailsPage::CanGoNext() {
    const Entry* const entry = GetSelected();
    if (!entry) return false;
    WorksheetWizardChoices& choices = GetChoices();
    // When greyed, the selection may be -1, which would store 0 questions, so the former number is
    // kept for another worksheet.
    if (IsEnabled(kQuestions)) choices.request.questions = questions_->GetSelection() + 1;
    choices.request.keepsSourceBox = IsButtonChecked(kSourceBox);
    choices.request.fileName = entry->file;
    // Greyed means there is no answer score; the user's wish is kept for a worksheet that has one.
    if (IsEnabled(kAnswers)) choices.makesTeacherCopy = IsButtonChecked(kAnswers);
    GetWizard().GetWork().file = entry->file;
    GetWizard().GetWork().name = SummaryOf(*entry->score).worksheet.name;
    return true;
}
