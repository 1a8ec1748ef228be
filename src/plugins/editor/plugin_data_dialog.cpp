#include "plugins/editor/plugin_data_dialog.h"

#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "plugins/editor/code_field.h"
#include "texts/plugin_dialogs.h"

namespace {

constexpr int kText = 100;

// The text 1657 or 1659 when it isn't one item with a name that methods can use; else 0.
int FindFault(const String& text) {
    const auto all = ReadTreeNodeFromString(u"All\n{\n" + text + u"\n}");
    if (!all || !ReadTreeNodeFromString(text)) return Texts::CannotReadAsData;
    const bool isOne = all->ChildCount() == 1;
    const String label = isOne ? all->GetChild(0)->Label() : String();
    return label.IsEmpty() || label.Contains(u" ") || label.Contains(u"=") ? Texts::WriteOneDataItem
                                                                           : 0;
}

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
    if (const int fault = FindFault(text)) {
        ShowMessage(ResId(fault).GetString());
        text_->SetFocus();
        return false;
    }
    shownText_ = text;
    GetMember() = *ReadTreeNodeFromString(text);
    StoreMember();
    return true;
}
