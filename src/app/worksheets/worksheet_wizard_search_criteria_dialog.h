#pragma once

#include "app/worksheets/worksheet_search_controls.h"
#include "gui/dialogs/gui_dialog.h"

// Changes what worksheets are searched for, while their categories are on show.
class WorksheetWizardSearchCriteriaDialog : public GuiDialog {
public:
    WorksheetWizardSearchCriteriaDialog(GuiWindow* parent, WorksheetWizardChoices& choices);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    WorksheetSearchControls controls_;
};
