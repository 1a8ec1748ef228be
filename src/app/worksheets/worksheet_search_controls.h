#pragma once

struct WorksheetWizardChoices;
class GuiDialog;

// The controls in which worksheets are searched for, by what they are for or by name. A page and a
// dialog have them.
class WorksheetSearchControls {
public:
    WorksheetSearchControls(GuiDialog& dialog, WorksheetWizardChoices& choices)
        : dialog_(dialog), choices_(choices) {}

    void Fill();
    void Clicked(int id);
    void Store();

private:
    void Enable();

    GuiDialog& dialog_;
    WorksheetWizardChoices& choices_;
};
