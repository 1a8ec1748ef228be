/*
 * Declares a page that only binds controls and keeps no state itself.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"

// Slurs.
class HS_SlursAndTiesDialog : public HouseStylePage {
public:
    HS_SlursAndTiesDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
};
