/*
 * A wizard page that is its own callback for a list box and a combo box, so a change in either
 * comes straight back to it and the sheet is opened anew.
 */
#pragma once

#include "app/worksheets/worksheet_wizard_page.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/list_box_callback.h"

class GuiComboBox;
class GuiListBox;
class ScorePreview;

// Chooses a blank sheet, its house style and which way its page stands.
class WorksheetWizardBlankTemplatePage : public WorksheetWizardPage,
                                         public ListBoxCallback,
                                         public ComboBoxCallback {
public:
    explicit WorksheetWizardBlankTemplatePage(WorksheetExerciseWizard& wizard);
    ~WorksheetWizardBlankTemplatePage() override;

    // The opposite of the base class, so this page and the library pages exclude each other.
    bool IsOnWay() const override { return GetChoices().isTemplate; }
    void BuildControls() override;
    void Activate() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    bool CanGoBack() override;
    bool Apply() override;

private:
    void OpenTemplate();
    void ApplyHouseStyle();

    std::unique_ptr<GuiListBox> templates_;
    std::unique_ptr<GuiComboBox> houseStyles_;
    // Null until OpenTemplate first runs; shows a score owned by the wizard's work.
    std::unique_ptr<ScorePreview> preview_;
};
