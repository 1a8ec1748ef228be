#pragma once

#include "gui/controls/edit_control.h"
#include "gui/dialogs/property_sheet_page.h"

#include <array>
#include <memory>

class MaskedEditControl;
class TextStyle;

// The box or circle around the texts of a style, and its margins. Changes the style at once.
class BorderTextStyleDialog : public PropertySheetPage, public EditControlCallback {
public:
    BorderTextStyleDialog(GuiPropertySheet* sheet, TextStyle& style);
    ~BorderTextStyleDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void EditChanged(EditControl*) override { ReadMargins(); }
    void ReadMargins();
    void UpdateEnabling();

    TextStyle& style_;
    std::array<std::unique_ptr<MaskedEditControl>, 4> margins_; // made after the values are shown
};
