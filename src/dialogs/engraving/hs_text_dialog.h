#pragma once

#include "dialogs/engraving/house_style_page.h"

// Lyrics, and the boxes of texts.
class HS_TextDialog : public HouseStylePage {
public:
    HS_TextDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
};
