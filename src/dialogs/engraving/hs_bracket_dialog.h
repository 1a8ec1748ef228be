/*
 * Declares the page of brackets and braces, which adds only its bindings.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"

// Brackets and braces.
class HS_BracketDialog : public HouseStylePage {
public:
    HS_BracketDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
};
