/*
 * Declares a page that only binds controls and keeps no state itself.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"

// Bar rests and multirests.
class HS_MultiRestDialog : public HouseStylePage {
public:
    HS_MultiRestDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
};
