/*
 * Lets the user pick an empty sheet and keeps a score of that choice ready in the wizard's work.
 * Activate, both list callbacks and the orientation buttons end in OpenTemplate, which loads the
 * template afresh, sets its paper and orientation, hands it to the preview and the work, then adds
 * the house style and the staves. The preview only borrows the score that the work owns, so it has
 * to let go before that score is freed. Apply puts in the texts at the end.
 */
#include "app/worksheets/worksheet_wizard_blank_template_page.h"

#include "components/house_style_importer.h"
#include "dialogs/controls/score_preview.h"
#include "document/score.h"
#include "document/worksheets/worksheet_page.h"
#include "document/worksheets/worksheet_paper.h"
#include "document/worksheets/worksheet_texts.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/gui_list_box.h"
#include "score/bars/changed_bars.h"
#include "score/music.h"
#include "texts/application.h"
#include "texts/importing.h"
#include "texts/worksheets.h"

namespace {

enum Control {
    kPreview = 414,
    kHouseStyle = 416,
    kPortrait = 1014,
    kTemplates = 1086,
    kLandscape = 10018
};

} // namespace

WorksheetWizardBlankTemplatePage::WorksheetWizardBlankTemplatePage(WorksheetExerciseWizard& wizard)
    : WorksheetWizardPage(wizard, ResId(1092_dialog), ResId(Texts::TemplatePage)) {}

WorksheetWizardBlankTemplatePage::~WorksheetWizardBlankTemplatePage() = default;

void WorksheetWizardBlankTemplatePage::BuildControls() {
    templates_ = std::make_unique<GuiListBox>(this, this, kTemplates);
    for (const String& name : GetWizard().GetLibrary().ListTemplates())
        templates_->AddString(name);
    templates_->SetSelection(0);
    houseStyles_ = std::make_unique<GuiComboBox>(this, this, kHouseStyle);
    // Row 0 stands for no house style; ApplyHouseStyle relies on it.
    houseStyles_->AddString(ResId(Texts::None));
    VellomarComponentManager styles(ComponentKind::HouseStyles);
    styles.Rescan();
    for (const ComponentName& style : styles.ListComponents())
        houseStyles_->AddString(style.name);
    const String& chosen = GetChoices().houseStyle;
    houseStyles_->SetSelection(0);
    if (chosen.IsNotEmpty()) houseStyles_->SelectString(chosen);
    CheckButton(GetChoices().isLandscape ? kLandscape : kPortrait, true);
}

void WorksheetWizardBlankTemplatePage::Activate() {
    GetWizard().RequestFinish();
    OpenTemplate();
}

void WorksheetWizardBlankTemplatePage::OpenTemplate() {
    std::unique_ptr<Score> score =
        GetWizard().GetLibrary().OpenScore(WorksheetKind::Template, templates_->GetSelectedText());
    if (score) {
        SetWorksheetPaper(*score, GetChoices().request.paperCode);
        SetWorksheetOrientation(*score, GetChoices().isLandscape);
    }
    // The preview gets the new score first, because the assignment below frees the old one, to
    // which the preview would otherwise still point. Moving the unique_ptr leaves the score at the
    // same address.
    if (preview_)
        preview_->SetScore(score.get());
    else
        preview_ = std::make_unique<ScorePreview>(PartSelection(), this, kPreview, score.get());
    GetWizard().GetWork().sheet = std::move(score);
    // Answers or a name left over would belong to another sheet.
    GetWizard().GetWork().answers.reset();
    GetWizard().GetWork().name = String();
    ApplyHouseStyle();
    if (Score* const sheet = GetWizard().GetWork().sheet.get()) FillWithStaves(*sheet);
}

void WorksheetWizardBlankTemplatePage::ApplyHouseStyle() {
    const std::unique_ptr<Score>& score = GetWizard().GetWork().sheet;
    const String name = houseStyles_->GetSelection() > 0 ? houseStyles_->GetText() : String();
    // Stored even when no score could be opened, so the choice holds for the next template.
    GetChoices().houseStyle = name;
    if (!score || name.IsEmpty()) return;
    bool isDone = false;
    try {
        isDone = HouseStyleImporter(*score).Import(name, GetStyleOfNewScore());
        // The page was chosen here.
        SetWorksheetPaper(*score, GetChoices().request.paperCode);
        SetWorksheetOrientation(*score, GetChoices().isLandscape);
    } catch (const std::exception&) {
        // An import that throws is reported like one that returns false; the sheet stays in the
        // work.
        isDone = false;
    }
    if (!isDone) ShowMessage(ResId(Texts::CannotFind).GetString() + u' ' + name);
}

void WorksheetWizardBlankTemplatePage::OnListSelectionChanged(GuiListBox*) {
    OpenTemplate();
}

void WorksheetWizardBlankTemplatePage::OnComboSelectionChanged(GuiComboBox*) {
    OpenTemplate();
}

bool WorksheetWizardBlankTemplatePage::OnCommand(int id, int, HWND) {
    if (id != kPortrait && id != kLandscape) return false;
    GetChoices().isLandscape = IsButtonChecked(kLandscape);
    OpenTemplate();
    return false;
}

bool WorksheetWizardBlankTemplatePage::CanGoBack() {
    // Let go first, since the reset frees the score.
    preview_->SetScore(nullptr);
    GetWizard().GetWork().sheet.reset();
    return true;
}

bool WorksheetWizardBlankTemplatePage::Apply() {
    const std::unique_ptr<Score>& score = GetWizard().GetWork().sheet;
    // For a library worksheet this page may never have been activated, and preview_ would be null,
    // so the test comes before its use.
    if (!GetChoices().isTemplate || !score) return true;
    preview_->SetScore(nullptr);
    AddTemplateTexts(score->GetMusic(), GetChoices().request);
    return true;
}
