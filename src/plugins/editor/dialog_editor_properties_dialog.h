#pragma once

#include "gui/dialogs/gui_dialog.h"

#include <memory>

class TreeNode;

// What the dialogs for the entries of a plug-in's dialog, and of its controls, have in common: the
// title and the place. Only OK changes the node.
class DialogEditorPropertiesDialog : public GuiDialog {
public:
    DialogEditorPropertiesDialog(const ResId& dialogTemplate, GuiWindow* parent, TreeNode& node);
    ~DialogEditorPropertiesDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

protected:
    TreeNode& GetCopy() const { return *copy_; } // what is edited until then
    void Store(const WChar* label, const String& value) const;
    void Store(const WChar* label, int value) const;
    virtual void StoreValues(); // from the controls into the copy

private:
    TreeNode& node_;
    const std::unique_ptr<TreeNode> copy_;
};
