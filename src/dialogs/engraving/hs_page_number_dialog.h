/*
 * Declares a page that only binds controls and keeps no state itself.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"

// Page numbers.
class HS_PageNumberDialog : public HouseStylePage {
public:
    HS_PageNumberDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
};
