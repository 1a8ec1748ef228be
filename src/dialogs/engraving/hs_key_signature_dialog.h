/*
 * Declares the page of clefs and key signatures, which adds only its bindings.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"

// Clefs and key signatures.
class HS_KeySignatureDialog : public HouseStylePage {
public:
    HS_KeySignatureDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
};
