#pragma once

#include "core/text/string_list.h"
#include "gui/dialogs/property_sheet_page.h"

class Score;

// What readers of the score's web page need: bars that are as long as their time signatures say,
// and the instruments that they may choose from.
class PelluxProperties : public PropertySheetPage {
public:
    PelluxProperties(GuiPropertySheet* sheet, Score& score);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void CheckBars();
    void ChooseInstruments();

    Score& score_;
    StringList instruments_;
};
