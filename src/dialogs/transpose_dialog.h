#pragma once

#include "gui/controls/combo_box_callback.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/edits/selection_editor.h"

#include <memory>

// Asks by which interval the selected music is transposed.
class TransposeDialog : public GuiDialog, public ComboBoxCallback {
public:
    // Keys can only follow where the passage goes through the whole system.
    TransposeDialog(GuiWindow* parent, bool canTransposeKeys);

    const SelectionEditor::Interval& GetInterval() const { return interval_; }

    void BuildControls() override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;

private:
    void Accept() override;

    const bool canTransposeKeys_;
    std::unique_ptr<GuiComboBox> intervals_;
    std::unique_ptr<GuiComboBox> qualities_;
    SelectionEditor::Interval interval_;
};
