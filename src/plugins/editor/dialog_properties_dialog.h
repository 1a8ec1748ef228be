#pragma once

#include "plugins/editor/dialog_editor_properties_dialog.h"

// The name, title and place of a plug-in's dialog.
class DialogPropertiesDialog : public DialogEditorPropertiesDialog {
public:
    DialogPropertiesDialog(GuiWindow* parent, TreeNode& dialog);

    void BuildControls() override;

protected:
    void StoreValues() override;
};
