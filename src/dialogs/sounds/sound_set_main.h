#pragma once

#include "gui/controls/combo_box_callback.h"
#include "gui/controls/edit_control.h"
#include "gui/dialogs/property_sheet_page.h"

#include <memory>
#include <vector>

class GuiComboBox;
class IntEditControl;
class SoundSetDialog;

// The page of a sound set with what holds for the whole device.
class SoundSetMain : public PropertySheetPage, public ComboBoxCallback, public EditControlCallback {
public:
    explicit SoundSetMain(SoundSetDialog& dialog);
    ~SoundSetMain() override;

    void Fill();  // from the set
    void Store(); // into it

    void BuildControls() override;
    bool Apply() override;

private:
    void EditChanged(EditControl* edit) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void ListOutputs();

    SoundSetDialog& dialog_;
    std::unique_ptr<EditControl> name_;
    std::vector<std::unique_ptr<IntEditControl>> controllers_;
    std::unique_ptr<GuiComboBox> outputs_;
    std::unique_ptr<GuiComboBox> sensitivity_;
};
