/*
 * Declares the page for tuplets, with two helpers that translate between a row of buttons and a
 * position.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"

#include <span>

// Tuplets.
class HS_TupletDialog : public HouseStylePage {
public:
    HS_TupletDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;

private:
    void CheckPosition(std::span<const int> buttons, int position);
    int GetPosition(std::span<const int> buttons, int otherwise) const;
};
