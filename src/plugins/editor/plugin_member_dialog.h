#pragma once

#include "gui/dialogs/gui_dialog.h"

#include <memory>

class EditPluginDialog;
class TreeNode;

// Edits one member of a plug-in, beside the plug-in's own dialog or on top of it.
class PluginMemberDialog : public GuiDialog {
public:
    PluginMemberDialog(const ResId& dialogTemplate, EditPluginDialog& owner, TreeNode& members,
                       const String& name);
    ~PluginMemberDialog() override;

    bool Edits(const String& name) const;
    virtual bool IsChanged() const = 0; // since the last time that it was stored
    // Takes over what the user has changed since the last time. False: it makes no sense, as the
    // user was told.
    virtual bool Store() = 0;
    // Comes to the front with a line, from 0, selected. False: it edits something else.
    virtual bool ShowMethod(const String& /*name*/, int /*line*/) { return false; }

    bool OnCommand(int id, int code, HWND control) override;

protected:
    TreeNode& GetMember() const { return *member_; } // a copy
    bool IsNew() const { return isNew_; }
    void StoreMember();

private:
    EditPluginDialog& owner_;
    TreeNode& members_;
    bool isNew_;
    const std::unique_ptr<TreeNode> member_;
};
