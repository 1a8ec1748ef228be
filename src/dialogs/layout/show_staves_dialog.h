#pragma once

#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/parts/part_selection.h"

#include <memory>
#include <vector>

class GuiListBox;
class Music;

// Which staves of a part are shown again where they were hidden.
class ShowStavesDialog : public GuiDialog, public ListBoxCallback {
public:
    ShowStavesDialog(GuiWindow* parent, const Music& music, const PartSelection& part);
    ~ShowStavesDialog() override;

    const std::vector<int>& GetStaves() const { return chosen_; } // in the score's staves

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void SelectAll(bool areSelected);
    void Accept() override;

    const Music& music_;
    std::vector<int> staves_; // one for each row
    std::vector<int> chosen_;
    std::unique_ptr<GuiListBox> list_;
};
