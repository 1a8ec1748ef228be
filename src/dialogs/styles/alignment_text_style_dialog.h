#pragma once

#include "gui/dialogs/property_sheet_page.h"

class TextStyle;

// How the texts of a style are aligned: to where they stand in the music, or to the page. Changes
// the style at once.
class AlignmentTextStyleDialog : public PropertySheetPage {
public:
    AlignmentTextStyleDialog(GuiPropertySheet* sheet, TextStyle& style);

    void BuildControls() override;
    void Activate() override { UpdateMargins(); }
    bool OnCommand(int id, int code, HWND control) override;

private:
    void ShowMode();
    void UpdateMargins();

    TextStyle& style_;
};
