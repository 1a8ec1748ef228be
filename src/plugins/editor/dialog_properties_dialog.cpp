/*
 * Adds the dialog's name to the shared title and place; the name is the node's own label, not one
 * of its children, so it goes through Label and SetLabel.
 */
#include "plugins/editor/dialog_properties_dialog.h"

#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"

namespace {

constexpr int kName = 106;

} // namespace

DialogPropertiesDialog::DialogPropertiesDialog(GuiWindow* parent, TreeNode& dialog)
    : DialogEditorPropertiesDialog(ResId(260_dialog), parent, dialog) {}

void DialogPropertiesDialog::BuildControls() {
    DialogEditorPropertiesDialog::BuildControls();
    SetControlText(kName, GetCopy().Label());
}

void DialogPropertiesDialog::StoreValues() {
    GetCopy().SetLabel(GetControlText(kName));
    DialogEditorPropertiesDialog::StoreValues();
}
