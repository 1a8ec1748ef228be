#pragma once

#include "gui/controls/edit_control.h"
#include "gui/dialogs/property_sheet_page.h"

#include <memory>

class StaveTypeDraft;

// The page of a stave type with its name, its lines, and what stands on every stave.
class GeneralStaveTypeDialog : public PropertySheetPage, public EditControlCallback {
public:
    GeneralStaveTypeDialog(GuiPropertySheet* sheet, StaveTypeDraft& draft);

    void BuildControls() override;
    bool Apply() override;

private:
    void EditChanged(EditControl* edit) override; // the other pages see the lines at once

    StaveTypeDraft& draft_;
    std::unique_ptr<EditControl> lines_;
};
