/*
 * Declares the page of chord diagrams and tablature.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"

// Chord diagrams and tablature.
class HS_FrameDialog : public HouseStylePage {
public:
    HS_FrameDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    // Builds the box for the count of frets and its writer.
    void BindFrets();
    void EnableLengths();
};
