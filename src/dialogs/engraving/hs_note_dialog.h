/*
 * Declares a page that only binds controls and keeps no state itself.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"

// Accidentals and dots.
class HS_NoteDialog : public HouseStylePage {
public:
    HS_NoteDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
};
