#include "plugins/editor/plugin_data_dialog.h"

#include "core/resource_number.h"
#include "core/tree_node.h"
#include "core/tree_node_reader.h"
#include "plugins/editor/code_field.h"

namespace {

constexpr int kText = 100;

} // namespace

PluginDataDialog::PluginDataDialog(EditPluginDialog& owner, TreeNode& members, const String& name)
    : PluginMemberDialog(ResId(860_dialog), owner, members, name) {}

PluginDataDialog::~PluginDataDialog() = default;

void PluginDataDialog::BuildControls() {
    text_ = std::make_unique<CodeField>(this, kText);
    text_->SetText(GetMember().ToText());
    shownText_ = text_->GetLines();
}

// A text that is no tree leaves the data as it was.
void PluginDataDialog::Store() {
    const String text = text_->GetLines();
    if (text == shownText_ && !IsNew()) return;
    shownText_ = text;
    if (const auto node = ReadTreeNodeFromString(text)) GetMember() = *node;
    StoreMember();
}
