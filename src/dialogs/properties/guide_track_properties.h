#pragma once

#include "gui/dialogs/property_sheet_page.h"

#include <memory>
#include <vector>

class GuiComboBox;
class Score;

// Which staves of a score are sung, and played by which hand. Its texts come from a module of their
// own.
class YamahaPelluxProperties : public PropertySheetPage {
public:
    YamahaPelluxProperties(GuiPropertySheet* sheet, Score& score, void* module);
    ~YamahaPelluxProperties() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    std::unique_ptr<GuiComboBox> ListStaves(int id, int selected, bool hasNone);
    void EnableControls();

    Score& score_;
    std::unique_ptr<GuiComboBox> melody_;
    std::unique_ptr<GuiComboBox> rightHand_;
    std::unique_ptr<GuiComboBox> leftHand_;
};
