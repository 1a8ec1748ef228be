/*
 * Declares the page of bar numbers, which listens to its own list of frequencies to enable the
 * other controls.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"
#include "gui/controls/list_box_callback.h"

// Bar numbers.
class HS_BarNumberDialog : public HouseStylePage, private ListBoxCallback {
public:
    HS_BarNumberDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;

private:
    void PlaceNumbers(int frequency);
    void EnableByCentring();
    void EnableByFrequency();

    // Null until BuildControls has bound the list, so the enabling methods must not run before
    // that.
    GuiListBox* frequency_ = nullptr;
};
