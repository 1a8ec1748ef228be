/*
 * Declares a page that shows choices as row numbers and gets at the looks of the parts through its
 * base, while import and text styles are left to the PartLookActions it is given.
 */
#pragma once

#include "dialogs/parts/part_look_page.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/gui_list_box.h"
#include "gui/controls/list_box_callback.h"
#include "score/housestyle/style_id.h"

#include <memory>
#include <vector>

class Music;

// Bar numbers, clefs, names and signatures of parts.
class VirtualPartAppHouseStyleDialog : public PartLookPage, public ListBoxCallback {
public:
    VirtualPartAppHouseStyleDialog(GuiPropertySheet* sheet, Looks& looks, const Music& music,
                                   PartLookActions& actions);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    // The frequency decides whether bar numbers can be centred, so that box has to follow each new
    // selection.
    void OnListSelectionChanged(GuiListBox*) override { EnableControls(); }
    bool Apply() override;

private:
    void Fill();
    void EnableControls();
    void StoreChoice(int32_t PartAppearance::*value, int chosen);

    // Music and actions are held by reference, so both must outlive the page.
    const Music& music_;
    PartLookActions& actions_;
    std::unique_ptr<GuiListBox> frequency_;
    std::unique_ptr<GuiComboBox> timecode_;
    std::unique_ptr<GuiComboBox> timeSignatures_;
    std::unique_ptr<GuiComboBox> numberStyles_;
    std::vector<StyleId> numberStyleIds_; // of its rows: the score can get styles meanwhile
};
