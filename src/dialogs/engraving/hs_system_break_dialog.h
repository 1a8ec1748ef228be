#pragma once

#include "dialogs/engraving/house_style_page.h"

// Distances of staves and systems, and how they fill a page.
class HS_SystemBreakDialog : public HouseStylePage {
public:
    HS_SystemBreakDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
};
