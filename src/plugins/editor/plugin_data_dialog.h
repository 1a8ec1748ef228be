#pragma once

#include "plugins/editor/plugin_member_dialog.h"

class CodeField;

// Edits data of a plug-in in the text form of trees.
class PluginDataDialog : public PluginMemberDialog {
public:
    PluginDataDialog(EditPluginDialog& owner, TreeNode& members, const String& name);
    ~PluginDataDialog() override;

    bool IsChanged() const override;
    bool Store() override;

    void BuildControls() override;

private:
    String shownText_;
    std::unique_ptr<CodeField> text_;
};
