#pragma once

#include "gui/controls/combo_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <map>
#include <memory>

class EditControl;
class GuiComboBox;
class Music;

// How a score writes the types of chords in its chord diagrams.
class EditChordNamesDialog : public GuiDialog, public ComboBoxCallback {
public:
    // The type to begin with, by its place in lists; -1: the one that was shown last.
    EditChordNamesDialog(GuiWindow* parent, Music& music, int position = -1);
    ~EditChordNamesDialog() override;

    void BuildControls() override;
    void Accept() override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;

private:
    void ShowCurrentText();
    void KeepCurrentText();
    void StoreNames();

    Music& music_;
    std::unique_ptr<GuiComboBox> types_;
    std::unique_ptr<EditControl> suffix_;
    std::map<int, String> texts_; // that are edited, by the place of their type
};
