/*
 * Asks whether a library worksheet or a blank sheet is wanted, which notes go with it, and the
 * paper. BuildControls loads the controls from the choices and CanGoNext writes them all back, so
 * nothing is stored before the user goes on. The isTemplate flag set there decides which pages
 * come next. One table of check boxes drives loading, enabling and storing alike.
 */
#include "app/worksheets/worksheet_wizard_type_docsetup_page.h"

#include "app/application/installation.h"
#include "core/system/desktop_open.h"
#include "document/paper_sizes.h"
#include "gui/controls/gui_combo_box.h"
#include "texts/document.h"
#include "texts/tool_windows.h"
#include "texts/worksheets.h"

namespace {

enum Control {
    kWorksheet = 1003,
    kTemplate = 1005,
    kExercise = 1008, // the library has none
    kPaper = 1104,
    kNotes = 1111,
    kHelp = 1129,
};

// Ties a check box to the flag of the request that it sets; isForTeacher marks those that can be
// used only with a library worksheet.
struct Choice {
    int box;
    bool WorksheetRequest::*value;
    bool isForTeacher;
};
// Box 1135, for example, is loaded from and stored to datesTeacher, and is greyed for a blank
// sheet.
constexpr Choice kChoices[] = {
    {1133, &WorksheetRequest::datesStudents, false},
    {1135, &WorksheetRequest::datesTeacher, true},
    {1025, &WorksheetRequest::asksForName, false},
    {1028, &WorksheetRequest::notesDifficulty, true},
    {1035, &WorksheetRequest::notesCompletion, true},
    {1038, &WorksheetRequest::notesTeacher, true},
    {1139, &WorksheetRequest::notesGroup, true},
};

} // namespace

WorksheetWizardTypeDocsetupPage::WorksheetWizardTypeDocsetupPage(WorksheetExerciseWizard& wizard)
    : WorksheetWizardPage(wizard, ResId(1093_dialog), ResId(Texts::WorksheetOrTemplatePage)) {}

WorksheetWizardTypeDocsetupPage::~WorksheetWizardTypeDocsetupPage() = default;

void WorksheetWizardTypeDocsetupPage::BuildControls() {
    const WorksheetWizardChoices& choices = GetChoices();
    CheckButton(choices.isTemplate ? kTemplate : kWorksheet, true);
    for (const Choice& choice : kChoices)
        CheckButton(choice.box, choices.request.*choice.value);
    papers_ = std::make_unique<GuiComboBox>(this, nullptr, kPaper);
    // The paper code goes with the row, so CanGoNext reads the code and doesn't depend on the
    // order of the rows.
    papers_->SetItemData(papers_->AddString(ResId(Texts::A4Paper)), PaperSizeTable::kA4Code);
    papers_->SetItemData(papers_->AddString(ResId(Texts::LetterPaper)),
                         PaperSizeTable::kLetterCode);
    papers_->SelectItemData(choices.request.paperCode);
    ShowControl(kExercise, false);
    EnableNotes();
}

void WorksheetWizardTypeDocsetupPage::EnableNotes() {
    const bool hasTeacher = IsButtonChecked(kWorksheet);
    EnableControl(kNotes, hasTeacher);
    // Only enabled or disabled: the ticks stay, and can be changed again once a worksheet is
    // chosen.
    for (const Choice& choice : kChoices)
        if (choice.isForTeacher) EnableControl(choice.box, hasTeacher);
}

void WorksheetWizardTypeDocsetupPage::ShowHelp() {
    const DiskFile page = Installation::GetHelpPage();
    if (!page.Exists() || !OpenInDesktop(page.GetUrl() + u"#worksheets"))
        ShowMessage(String(ResId(Texts::CannotOpenHelp), page.GetPathString()));
}

bool WorksheetWizardTypeDocsetupPage::OnCommand(int id, int, HWND) {
    if (id == kWorksheet || id == kTemplate) EnableNotes();
    if (id == kHelp) ShowHelp();
    return false;
}

bool WorksheetWizardTypeDocsetupPage::CanGoNext() {
    WorksheetWizardChoices& choices = GetChoices();
    choices.isTemplate = IsButtonChecked(kTemplate);
    // Greyed boxes are stored as well, so their ticks are kept for a later worksheet.
    for (const Choice& choice : kChoices)
        choices.request.*choice.value = IsButtonChecked(choice.box);
    choices.request.paperCode = static_cast<int32_t>(papers_->GetItemData(papers_->GetSelection()));
    return true;
}
