/*
 * Declares a modal dialog that works on the caller's score by reference and acts as the callback
 * of its own list. The list is created in BuildControls, so list_ is null before that.
 */
#pragma once

#include "gui/controls/vellomar_list_view_control.h"
#include "gui/controls/vellomar_list_view_control_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class EditContext;
class Music;

// Which output each of a score's connections plays through. OK is one step to undo.
class MIDIConnectionsDialog : public GuiDialog, private VellomarListViewControlCallback {
public:
    MIDIConnectionsDialog(GuiWindow* parent, Music& music);
    ~MIDIConnectionsDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void ListCellFillCombo(VellomarListViewControl* list, GuiComboBox* combo, int row,
                           int column) override;
    // The caller opens the edit, so that further changes can join it.
    void Store(const EditContext& edit);
    void ChooseAllSounds();

    Music& music_;
    std::unique_ptr<VellomarListViewControl> list_;
};
