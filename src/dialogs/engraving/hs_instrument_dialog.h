#pragma once

#include "dialogs/engraving/house_style_page.h"

// Names of instruments, and what separates systems.
class HS_InstrumentDialog : public HouseStylePage {
public:
    HS_InstrumentDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void EnableDistances();
};
