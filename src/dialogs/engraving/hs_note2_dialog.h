#pragma once

#include "dialogs/engraving/house_style_page.h"

// Sizes of notes, ledger lines and tremolos.
class HS_Note2Dialog : public HouseStylePage {
public:
    HS_Note2Dialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
};
