#pragma once

#include "app/newscore/new_score_wizard_page.h"

// What a new score is called, who wrote it, and whether it has a title page.
class NSWScoreInfoSetup : public NewScoreWizardPage {
public:
    explicit NSWScoreInfoSetup(NewScoreWizard& wizard)
        : NewScoreWizardPage(wizard, ResId(1071_dialog), ResId(11173_text)) {}

    void BuildControls() override;
    void Activate() override;
    bool Apply() override;

private:
    void AddTitles();
    void MakeTitlePage(const EditContext& edit);
};
