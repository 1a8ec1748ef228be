#pragma once

#include "dialogs/engraving/house_style_page.h"

// Hairpins, and lines that go on in the next system.
class HS_LineDialog : public HouseStylePage {
public:
    HS_LineDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
};
