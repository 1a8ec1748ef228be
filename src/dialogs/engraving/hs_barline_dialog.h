/*
 * Declares the page of barlines, whose controls are bound in BuildControls.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"

// Barlines.
class HS_BarlineDialog : public HouseStylePage {
public:
    HS_BarlineDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
};
