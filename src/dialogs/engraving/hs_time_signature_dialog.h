/*
 * Declares the page for time signatures, which keeps a list of style names and their ids side by
 * side.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"

// Time signatures.
class HS_TimeSignatureDialog : public HouseStylePage {
public:
    HS_TimeSignatureDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;

private:
    StyleId GetSelectedStyle() const;

    GuiListBox* list_ = nullptr;
    std::vector<StyleId> styles_; // by their rows
};
