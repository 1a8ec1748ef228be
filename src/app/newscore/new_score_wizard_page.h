#pragma once

#include "app/newscore/new_score_wizard.h"
#include "core/resources/resource_number.h"
#include "gui/dialogs/property_sheet_page.h"

class Score;

// A page of the wizard for new scores. One that was never shown changes nothing.
class NewScoreWizardPage : public WizardPropertySheetPage {
public:
    NewScoreWizardPage(NewScoreWizard& wizard, const ResId& dialogTemplate, const ResId& title)
        : WizardPropertySheetPage(dialogTemplate, &wizard, title.GetString()), wizard_(wizard) {}

    virtual void PaperChanged() {} // the score is another one
    // Adds what is chosen here: to the score when the wizard ends, before that to copies of it.
    virtual void AddTo(Score&) {}

protected:
    NewScoreWizard& GetWizard() const { return wizard_; }

private:
    NewScoreWizard& wizard_;
};
