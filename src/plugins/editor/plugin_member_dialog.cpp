#include "plugins/editor/plugin_member_dialog.h"

#include "core/tree/tree_node.h"
#include "platform/dialogs.h"
#include "plugins/editor/edit_plugin_dialog.h"
#include "texts/plugin_dialogs.h"

namespace {

std::unique_ptr<TreeNode> CopyMember(const TreeNode& members, const String& name) {
    const TreeNode* const known = members.FindChild(name);
    return known ? std::make_unique<TreeNode>(*known) : std::make_unique<TreeNode>(name);
}

} // namespace

PluginMemberDialog::PluginMemberDialog(const ResId& dialogTemplate, EditPluginDialog& owner,
                                       TreeNode& members, const String& name)
    : GuiDialog(dialogTemplate, &owner), owner_(owner), members_(members),
      isNew_(!members.FindChild(name)), member_(CopyMember(members, name)) {}

PluginMemberDialog::~PluginMemberDialog() = default;

bool PluginMemberDialog::Edits(const String& name) const {
    return IsVisible() && member_->Label() == name;
}

void PluginMemberDialog::StoreMember() {
    isNew_ = false;
    members_.SetChild(std::make_unique<TreeNode>(*member_));
    owner_.RefreshLists();
}

bool PluginMemberDialog::OnCommand(int id, int, HWND) {
    if (id != IDOK && id != IDCANCEL) return false;
    if (id == IDOK && !Store()) return true;
    if (id == IDCANCEL && IsChanged() && !AskYesNo(ResId(Texts::ThrowAwayChanges).GetString()))
        return true;
    // One that stands beside its owner is deleted with it.
    IsModal() ? EndModal(id == IDOK) : Hide();
    return true;
}
