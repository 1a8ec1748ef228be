/*
 * Declares a dialog that keeps its list of rates from BuildControls until Accept.
 */
#pragma once

#include "gui/dialogs/gui_dialog.h"

#include <memory>

class GuiComboBox;

// How the built-in synthesiser renders its sounds.
class DevicePropertiesDialog : public GuiDialog {
public:
    explicit DevicePropertiesDialog(GuiWindow* parent);
    // Defined where GuiComboBox is complete, which deleting rates_ requires.
    ~DevicePropertiesDialog() override;

    void BuildControls() override;
    void Accept() override;

private:
    std::unique_ptr<GuiComboBox> rates_;
};
