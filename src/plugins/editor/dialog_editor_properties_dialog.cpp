/*
 * Edits a copy of a tree node through a title box and four number boxes. The constructor copies
 * the node, BuildControls fills the boxes from the copy, and on OK StoreValues puts them back into
 * it before the copy replaces the node as a whole. Derived dialogs extend BuildControls and
 * StoreValues for further fields.
 */
#include "plugins/editor/dialog_editor_properties_dialog.h"

#include "core/tree/tree_node.h"
#include "platform/dialogs.h"

namespace {

constexpr int kTitle = 100;

struct Number {
    int control;
    const WChar* label;
    // The fallback for a node without this value, so a new entry starts at 100, 100 with a size of
    // 200 by 200.
    const WChar* usual;
};
constexpr Number kNumbers[] = {
    {101, u"X", u"100"}, {102, u"Y", u"100"}, {103, u"Width", u"200"}, {104, u"Height", u"200"}};

} // namespace

DialogEditorPropertiesDialog::DialogEditorPropertiesDialog(const ResId& dialogTemplate,
                                                           GuiWindow* parent, TreeNode& node)
    : GuiDialog(dialogTemplate, parent), node_(node), copy_(std::make_unique<TreeNode>(node)) {}

DialogEditorPropertiesDialog::~DialogEditorPropertiesDialog() = default;

void DialogEditorPropertiesDialog::BuildControls() {
    SetControlText(kTitle, copy_->GetString(u"Title"));
    for (const Number& number : kNumbers)
        SetControlText(number.control, copy_->GetString(number.label, number.usual));
}

void DialogEditorPropertiesDialog::Store(const WChar* label, const String& value) const {
    copy_->SetChild(std::make_unique<TreeNode>(label, value));
}

void DialogEditorPropertiesDialog::Store(const WChar* label, int value) const {
    Store(label, String(value));
}

void DialogEditorPropertiesDialog::StoreValues() {
    Store(u"Title", GetControlText(kTitle));
    for (const Number& number : kNumbers)
        Store(number.label, GetControlText(number.control).ToInt());
}

bool DialogEditorPropertiesDialog::OnCommand(int id, int, HWND) {
    if (id != IDOK && id != IDCANCEL) return false;
    if (id == IDOK) {
        // The call is virtual, so a derived dialog's fields are in the copy too before it
        // overwrites the node.
        StoreValues();
        node_ = *copy_;
    }
    EndModal(true);
    return true;
}
