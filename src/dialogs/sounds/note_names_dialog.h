/*
 * Declares a dialog that edits a sound's drum keys without touching the sound it was given. It is
 * the callback of its own list, through which edits arrive.
 */
#pragma once

#include "gui/controls/vellomar_list_view_control.h"
#include "gui/controls/vellomar_list_view_control_callback.h"
#include "gui/dialogs/gui_dialog.h"
#include "sounds/midi_named_patch.h"

#include <memory>

// Which key of a sound plays each drum.
class NoteNamesDialog : public GuiDialog, private VellomarListViewControlCallback {
public:
    NoteNamesDialog(GuiWindow* parent, const MIDINamedPatch& sound);
    ~NoteNamesDialog() override;

    const MIDINamedPatch& GetSound() const { return sound_; }

    void BuildControls() override;
    void Accept() override;

private:
    void ListCellFillCombo(VellomarListViewControl* list, GuiComboBox* combo, int row,
                           int column) override;
    void ListCellEdited(const String& text, int row, int column, intptr_t value) override;
    // Splits the key over its two cells; list_ must exist by then.
    void ShowKey(int row, int key);

    MIDINamedPatch sound_; // a copy
    std::unique_ptr<VellomarListViewControl> list_;
};
