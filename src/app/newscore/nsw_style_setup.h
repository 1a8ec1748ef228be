/*
 * Declares a wizard page that is its own callback for the list of styles and the combo box of
 * fonts, and that keeps a note of new paper until it is activated.
 */
#pragma once

#include "app/newscore/new_score_wizard_page.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/list_box_callback.h"

class FontNameComboBox;
class TemplatesListBox;

// The house style of a new score, and the font of its texts.
class NSWStyleSetup : public NewScoreWizardPage, public ListBoxCallback, public ComboBoxCallback {
public:
    explicit NSWStyleSetup(NewScoreWizard& wizard);
    // Defined in the source file, because the classes held by the unique_ptrs are only declared
    // here.
    ~NSWStyleSetup() override;

    void BuildControls() override;
    void Activate() override;
    void PaperChanged() override { isPaperNew_ = true; }

private:
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void ShowOwnFont();
    void ImportStyle(const String& name);

    // Stands before list_, which is built with it, and so is destroyed after it.
    VellomarComponentManager styles_{ComponentKind::HouseStyles};
    std::unique_ptr<TemplatesListBox> list_;
    std::unique_ptr<FontNameComboBox> fonts_;
    String applied_; // text 11177 for none
    bool isPaperNew_ = false;
};
