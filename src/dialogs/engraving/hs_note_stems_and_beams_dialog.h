/*
 * Declares the page for beams and stems, with one helper that rounds slants and one that greys the
 * fields that depend on intervals.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"

// Beams and stems.
class HS_NoteStemsAndBeamsDialog : public HouseStylePage {
public:
    HS_NoteStemsAndBeamsDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void BindSlant(int id, const Setting& slant);
    void EnableIntervalControls();
};
