#pragma once

#include "app/newscore/new_score_wizard_page.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/list_box_callback.h"

class GuiComboBox;
class TemplatesListBox;

// The manuscript paper of a new score, its instruments and its page.
class NSWDocumentSetup : public NewScoreWizardPage,
                         public ListBoxCallback,
                         public ComboBoxCallback {
public:
    explicit NSWDocumentSetup(NewScoreWizard& wizard);
    ~NSWDocumentSetup() override;

    void BuildControls() override;
    bool AfterMove() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool CanGoNext() override { return CheckInstruments(); }
    bool Apply() override;

private:
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;

    void ShowPageSize();
    void ApplyPageSize();
    bool ChooseInstruments();
    bool CheckInstruments();

    std::unique_ptr<TemplatesListBox> papers_;
    std::unique_ptr<GuiComboBox> sizes_;
    int paperRow_ = 0;
    PageGeometry custom_; // the page of a paper whose size has no name
};
