#pragma once

#include "gui/dialogs/property_sheet_page.h"

#include <memory>

class SpaceEdit;
class SpinHelper;
class StaveTypeDraft;

// The page of a stave type that says how notes, rests and stems look on it.
class NotesStaveTypeDialog : public PropertySheetPage {
public:
    NotesStaveTypeDialog(GuiPropertySheet* sheet, StaveTypeDraft& draft);
    ~NotesStaveTypeDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void EnableExtendedStems();

    StaveTypeDraft& draft_;
    std::unique_ptr<SpinHelper> beams_;
    std::unique_ptr<SpaceEdit> gap_;
};
