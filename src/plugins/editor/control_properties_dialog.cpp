/*
 * Shows what the tree node of a dialog control holds and writes the user's changes back to it.
 * Make picks the class by the node's label, and each subclass brings its own dialog template and
 * one more value. BuildControls fills the fields from GetCopy(), starting with the base class.
 * StoreValues runs the other way: a subclass stores its own value first and then calls its base
 * class, so that DialogEditorPropertiesDialog::StoreValues comes last.
 */
#include "plugins/editor/control_properties_dialog.h"

#include "core/tree/tree_node.h"

namespace {

// The ids in the dialog templates. 200 and 1004 stand for two things each, which works because the
// classes that use them load different templates: 211 and 212 for the first, 263 and 261 for the
// second.
enum Control {
    kValue = 110,
    kMethod = 111,
    kEndsDialog = 112,
    kEndsWithYes = 113,
    kEndsWithNo = 114,
    kTakesFocus = 115,
    kIsDefault = 200,    // of a button
    kListVariable = 200, // of a list
    kStartsGroup = 1004, // of a radio button
    kLeft = 1004,        // of a text
    kRight = 1006,
};

} // namespace

ControlPropertiesDialog::ControlPropertiesDialog(GuiWindow* parent, TreeNode& control,
                                                 const ResId& dialogTemplate)
    : DialogEditorPropertiesDialog(dialogTemplate, parent, control) {}

std::unique_ptr<ControlPropertiesDialog> ControlPropertiesDialog::Make(GuiWindow* parent,
                                                                       TreeNode& control) {
    const String& kind = control.Label();
    if (kind == u"Button") return std::make_unique<ButtonPropertiesDialog>(parent, control);
    if (kind == u"ListBox" || kind == u"ComboBox")
        return std::make_unique<ListPropertiesDialog>(parent, control);
    if (kind == u"RadioButton") return std::make_unique<RadioPropertiesDialog>(parent, control);
    if (kind == u"Text") return std::make_unique<TextPropertiesDialog>(parent, control);
    // A label without a class of its own gets the plain dialog, so a new kind of control can be
    // edited at once with the common values.
    return std::make_unique<ControlPropertiesDialog>(parent, control);
}

void ControlPropertiesDialog::BuildControls() {
    DialogEditorPropertiesDialog::BuildControls();
    SetControlText(kValue, GetCopy().GetString(u"Value"));
    SetControlText(kMethod, GetCopy().GetString(u"Method"));
    CheckButton(kTakesFocus, GetCopy().GetBool(u"SetFocus"));
    // This child has three states: missing when the control leaves the dialog open, otherwise true
    // or false for the answer with which it closes.
    const TreeNode* const end = GetCopy().FindChild(u"EndDialog");
    CheckButton(kEndsDialog, end);
    // Without the child neither answer is checked. OnCommand checks one as soon as the user asks
    // for an ending.
    if (end) CheckButton(end->ValueAsBool() ? kEndsWithYes : kEndsWithNo, true);
    ShowEnding();
}

// The answers mean something only while the ending is checked. They are disabled rather than
// cleared, and StoreValues ignores them then.
void ControlPropertiesDialog::ShowEnding() {
    EnableControl(kEndsWithYes, IsButtonChecked(kEndsDialog));
    EnableControl(kEndsWithNo, IsButtonChecked(kEndsDialog));
}

bool ControlPropertiesDialog::OnCommand(int id, int code, HWND control) {
    // Everything but the ending's check box belongs to the base class.
    if (id != kEndsDialog) return DialogEditorPropertiesDialog::OnCommand(id, code, control);
    if (IsButtonChecked(kEndsDialog)) {
        // A newly chosen ending starts with yes, so that one of the two answers is set when
        // StoreValues reads them.
        CheckButton(kEndsWithYes, true);
        CheckButton(kEndsWithNo, false);
    }
    ShowEnding();
    return true;
}

void ControlPropertiesDialog::StoreValues() {
    Store(u"Value", GetControlText(kValue));
    Store(u"Method", GetControlText(kMethod));
    Store(u"SetFocus", IsButtonChecked(kTakesFocus));
    // When the box is not checked the child has to be deleted, not set to false: false would still
    // end the dialog, with the answer no.
    if (IsButtonChecked(kEndsDialog))
        Store(u"EndDialog", IsButtonChecked(kEndsWithYes));
    else if (TreeNode* const end = GetCopy().FindChild(u"EndDialog"))
        GetCopy().DeleteChild(end);
    DialogEditorPropertiesDialog::StoreValues();
}

// --- Buttons

ButtonPropertiesDialog::ButtonPropertiesDialog(GuiWindow* parent, TreeNode& control)
    : ControlPropertiesDialog(parent, control, ResId(211_dialog)) {}

// The base class fills the common fields first; the button's own id exists only in template 211.
void ButtonPropertiesDialog::BuildControls() {
    ControlPropertiesDialog::BuildControls();
    CheckButton(kIsDefault, GetCopy().GetBool(u"DefaultButton"));
}

void ButtonPropertiesDialog::StoreValues() {
    Store(u"DefaultButton", IsButtonChecked(kIsDefault));
    ControlPropertiesDialog::StoreValues();
}

// --- Lists

ListPropertiesDialog::ListPropertiesDialog(GuiWindow* parent, TreeNode& control)
    : ControlPropertiesDialog(parent, control, ResId(212_dialog)) {}

void ListPropertiesDialog::BuildControls() {
    ControlPropertiesDialog::BuildControls();
    SetControlText(kListVariable, GetCopy().GetString(u"ListVar"));
}

// The name of the variable is stored as typed, without a check.
void ListPropertiesDialog::StoreValues() {
    Store(u"ListVar", GetControlText(kListVariable));
    ControlPropertiesDialog::StoreValues();
}

// --- Radio buttons

RadioPropertiesDialog::RadioPropertiesDialog(GuiWindow* parent, TreeNode& control)
    : ControlPropertiesDialog(parent, control, ResId(263_dialog)) {}

void RadioPropertiesDialog::BuildControls() {
    ControlPropertiesDialog::BuildControls();
    CheckButton(kStartsGroup, GetCopy().GetBool(u"StartGroup"));
}

void RadioPropertiesDialog::StoreValues() {
    Store(u"StartGroup", IsButtonChecked(kStartsGroup));
    ControlPropertiesDialog::StoreValues();
}

// --- Texts

TextPropertiesDialog::TextPropertiesDialog(GuiWindow* parent, TreeNode& control)
    : ControlPropertiesDialog(parent, control, ResId(261_dialog)) {}

void TextPropertiesDialog::BuildControls() {
    ControlPropertiesDialog::BuildControls();
    // Left and right are a pair of which one is checked here. A node without a true value shows as
    // left.
    CheckButton(GetCopy().GetBool(u"RightAlign") ? kRight : kLeft, true);
}

void TextPropertiesDialog::StoreValues() {
    // Reading one of the pair is enough, as left is stored as false.
    Store(u"RightAlign", IsButtonChecked(kRight));
    ControlPropertiesDialog::StoreValues();
}
