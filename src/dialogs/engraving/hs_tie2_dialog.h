#pragma once

#include "dialogs/engraving/house_style_page.h"

// Where ties begin and end, and how those of a chord share the room.
class HS_Tie2Dialog : public HouseStylePage {
public:
    HS_Tie2Dialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

    // Only ties that are arranged by chord know the rules of this page.
    void EnableByVersion(bool isByChord);

private:
    bool HasStemSideShift() const;
};
