/*
 * Common base of the wizard's pages: it holds the wizard they share and says whether a page is on
 * the way.
 */
#pragma once

#include "app/worksheets/worksheet_exercise_wizard.h"
#include "app/worksheets/worksheet_wizard_choices.h"
#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"

// A page of the worksheet creator.
class WorksheetWizardPage : public WizardPropertySheetPage {
public:
    WorksheetWizardPage(WorksheetExerciseWizard& wizard, const ResId& dialogTemplate,
                        const ResId& title)
        : WizardPropertySheetPage(dialogTemplate, &wizard, title.GetString()), wizard_(wizard) {}

    // By default a page belongs to the way through the library, not to that of a blank sheet.
    virtual bool IsOnWay() const { return !GetChoices().isTemplate; }
    // Separate, so a page can be skipped on the way back only.
    virtual bool IsOnWayBack() const { return IsOnWay(); }

protected:
    WorksheetExerciseWizard& GetWizard() const { return wizard_; }
    WorksheetWizardChoices& GetChoices() const { return wizard_.GetChoices(); }

private:
    WorksheetExerciseWizard& wizard_;
};
