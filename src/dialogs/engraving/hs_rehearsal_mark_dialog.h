/*
 * Declares a page that only binds controls and keeps no state itself.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"

// Rehearsal marks.
class HS_RehearsalMarkDialog : public HouseStylePage {
public:
    HS_RehearsalMarkDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
};
