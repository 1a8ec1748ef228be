#pragma once

#include "gui/dialogs/property_sheet_page.h"

class TextStyle;

// Whether the texts of a style, such as headers, stand on every page. Changes the style at once.
class RepeatTextStyleDialog : public PropertySheetPage {
public:
    RepeatTextStyleDialog(GuiPropertySheet* sheet, TextStyle& style);

    void BuildControls() override;
    void Activate() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    bool CanRepeat() const;
    void EnableChoices(bool isOn);

    TextStyle& style_;
};
