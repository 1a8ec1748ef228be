#pragma once

#include "app/newscore/new_score_wizard_page.h"
#include "texts/files.h"

// What a new score is called, who wrote it, and whether it has a title page.
class NSWScoreInfoSetup : public NewScoreWizardPage {
public:
    explicit NSWScoreInfoSetup(NewScoreWizard& wizard)
        : NewScoreWizardPage(wizard, ResId(1071_dialog), ResId(Texts::TitlesPage)) {}

    void BuildControls() override;
    void Activate() override;
    bool OnCommand(int id, int code, HWND control) override;
    void AddTo(Score& score) override;

private:
    void AddTitles(Music& music) const;
    void MakeTitlePage(Score& score) const;
};
