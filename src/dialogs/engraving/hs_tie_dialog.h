#pragma once

#include "dialogs/engraving/house_style_page.h"

// The shape of ties, and their distance from the heads over which they stand.
class HS_TieDialog : public HouseStylePage {
public:
    HS_TieDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

    bool IsArrangedByChord() const;

private:
    void EnableByVersion();
    void EnableGaps();
};
