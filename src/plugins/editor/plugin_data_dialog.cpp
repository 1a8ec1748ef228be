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

bool PluginDataDialog::IsChanged() const {
    return text_->GetLines() != shownText_;
}

bool PluginDataDialog::Store() {
    if (!IsChanged() && !IsNew()) return true;
    const String text = text_->GetLines();
    const auto node = ReadTreeNodeFromString(text);
    if (!node) {
        ShowMessage(ResId(1657_text).GetString());
        text_->SetFocus();
        return false;
    }
    shownText_ = text;
    GetMember() = *node;
    StoreMember();
    return true;
}
