/*
 * Turns a tree that describes a dialog into controls, and carries values between them and the
 * variables of a plug-in. BuildControls goes through the children of "Controls" and adds one entry
 * to controls_ for each, so a child's position, its entry and its window id (kFirstId plus the
 * position) stand for the same control. Variables are read once, while a control is made. Later
 * the callbacks pass what the user does to UseControl, which has RunAction store the values, call
 * the control's method and end the dialog if asked. What a method throws waits in error_ for
 * DoModal.
 */
#include "plugins/scripted_dialog.h"

#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "gui/controls/gui_check_box.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/gui_list_box.h"
#include "gui/controls/gui_push_button.h"
#include "gui/controls/gui_radio_button.h"
#include "gui/controls/gui_static.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_rvalue_array.h"
#include "interpreter/tree_node_executable.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/window.h"

#include <algorithm>
#include <utility>

namespace {

// By Kind.
constexpr const WChar* kKindNames[] = {u"CheckBox", u"RadioButton", u"Button",  u"Text",
                                       u"Edit",     u"ListBox",     u"ComboBox"};

// The numbers below are those of Enter, Escape and the help button.
constexpr int kFirstId = 100;
constexpr int kRowsOfDroppedList = 6;
constexpr int kLargest = 2000; // dialog units: more than any screen has
constexpr int kLeastWidth = 80; // pixels: its close button can be reached

bool HasStyle(const GuiWindow& control, DWORD bit) {
    return GetWindowLong(control.GetHandle(), GWL_STYLE) & bit;
}

// Replaces just the given bit. SetWindowLong writes the whole style, so the other bits are read
// first and put back.
void SetStyle(const GuiWindow& control, DWORD bit, bool isOn = true) {
    const HWND window = control.GetHandle();
    const LONG_PTR others = GetWindowLong(window, GWL_STYLE) & ~static_cast<LONG_PTR>(bit);
    SetWindowLong(window, GWL_STYLE, others | (isOn ? bit : 0));
}

} // namespace

ScriptedDialog::ScriptedDialog(GuiWindow* parent, const TreeNode& description, skExecutable* plugin)
    : GuiDialog(ResId(1020_dialog), parent), description_(std::make_unique<TreeNode>(description)),
      plugin_(skRValue::Borrow(plugin)) {}

// With a null plug-in no variable is read or stored, and lists show the items that stand in the
// description.
ScriptedDialog::ScriptedDialog(GuiWindow* parent, const TreeNode& description,
                               const ResId& dialogTemplate)
    : GuiDialog(dialogTemplate, parent), description_(std::make_unique<TreeNode>(description)),
      plugin_(skRValue::Borrow(nullptr)) {}

// Stands here because the header only declares TreeNode, and the unique_ptr needs the whole type
// to delete it.
ScriptedDialog::~ScriptedDialog() = default;

bool ScriptedDialog::DoModal() {
    const bool result = GuiDialog::DoModal();
    // The exception can't pass through the system's message handling, so it is thrown again only
    // now that the modal loop is over. The exchange empties error_, so that another run doesn't
    // throw it once more.
    if (error_) std::rethrow_exception(std::exchange(error_, nullptr));
    return result;
}

// --- Making the controls

int ScriptedDialog::FindKind(const String& name) {
    // The position in the table is cast to Kind, so both must keep the same order: "Text" is found
    // at 3, the value of Kind::Text.
    const auto* const found =
        std::ranges::find_if(kKindNames, [&](const WChar* known) { return name == known; });
    return found == std::end(kKindNames) ? kNoKind : static_cast<int>(found - kKindNames);
}

bool ScriptedDialog::OnInitDialog() {
    BuildControls();
    // By the rule of WM_INITDIALOG, true lets the system choose the control with the focus, and
    // false leaves it where CreateControl has put it.
    return !hasFocusedControl_;
}

void ScriptedDialog::BuildControls() {
    // Left and top count only when there is no parent to centre on; otherwise just the size is
    // used.
    const RECT place = GetControlRect(*description_, true);
    SetText(description_->GetString(u"Title"));
    SetClientSize(std::max<int>(place.right - place.left, kLeastWidth), place.bottom - place.top);
    if (GetParentWindow())
        CentreOnParent();
    else
        SetPosition(place.left, place.top);

    TreeNodeIterator controls(description_->FindChild(u"Controls"));
    for (int index = 0; const TreeNode* const control = controls.Next(); ++index)
        CreateControl(control->Label(), control->GetString(u"Title"),
                      GetControlRect(*control, true), index, *control);
    // Comes after the loop because it looks ahead for radio buttons and asks which of them are
    // checked. isBuilt_ is set last: filling a control may report a change, which UseControl must
    // not take for one by the user.
    ArrangeForKeyboard();
    isBuilt_ = true;
}

// Clamping keeps the sums far from overflow, and a negative size counts as 0: X 3000 with Width -5
// gives 2000 for both left and right. Pixels need the dialog's window to exist, as MapDialogRect
// scales by its font.
RECT ScriptedDialog::GetControlRect(const TreeNode& control, bool toPixels) const {
    const auto read = [&](const WChar* label) {
        return std::clamp(control.GetInt(label), -kLargest, kLargest);
    };
    const int x = read(u"X"), y = read(u"Y");
    RECT place{x, y, x + std::max(read(u"Width"), 0), y + std::max(read(u"Height"), 0)};
    if (toPixels) MapDialogRect(GetHandle(), &place);
    return place;
}

void ScriptedDialog::CreateControl(const String& kind, const String& title, const RECT& place,
                                   int index, const TreeNode& control) {
    const int found = FindKind(kind);
    // The entry is added before the kind is checked. An unknown kind thus still takes its place,
    // with a null window, and the entries behind it keep their index. Whoever goes through
    // controls_ must test the window before using the kind.
    Control& made = controls_.emplace_back();
    if (found == kNoKind) return;
    made.kind = static_cast<Kind>(found);
    made.window = MakeWindow(made.kind, title, place, kFirstId + index, control);
    // Without such a variable the control stays as it was made; an edit control then shows its
    // title.
    if (const auto value = ReadVariable(control.GetString(u"Value"))) ShowValue(made, *value);
    if (!control.GetBool(u"SetFocus")) return;
    // If several controls ask for the focus, the last one keeps it.
    made.window->SetFocus();
    hasFocusedControl_ = true;
}

std::unique_ptr<GuiControlWindow> ScriptedDialog::MakeWindow(Kind kind, const String& title,
                                                             const RECT& place, int id,
                                                             const TreeNode& control) {
    const int x = place.left, y = place.top;
    const int width = place.right - x, height = place.bottom - y;
    switch (kind) {
    case Kind::CheckBox:
        return std::make_unique<GuiCheckBox>(this, id, title, x, y, width, height);
    case Kind::RadioButton:
        return std::make_unique<GuiRadioButton>(this, id, title, x, y, width, height,
                                                control.GetBool(u"StartGroup"));
    case Kind::Button: {
        const bool isDefault = control.GetBool(u"DefaultButton");
        auto button =
            std::make_unique<GuiPushButton>(this, id, title, x, y, width, height, isDefault);
        if (isDefault) SetDefaultButton(id);
        return button;
    }
    case Kind::Text:
        return std::make_unique<GuiStatic>(this, id, title, x, y, width, height,
                                           control.GetBool(u"RightAlign") ? GuiStatic::kRight
                                                                          : GuiStatic::kLeft);
    case Kind::Edit:
        return std::make_unique<EditControl>(this, this, id, x, y, width, height, title,
                                             EditControl::Look::Framed);
    case Kind::ListBox: {
        auto list = std::make_unique<GuiListBox>(this, this, id, x, y, width, height);
        for (const String& item : ReadItems(control))
            list->AddString(item);
        return list;
    }
    case Kind::ComboBox: {
        // The height of a combo box includes its dropped list, so a box described as 20 pixels
        // high is made with 120.
        auto box =
            std::make_unique<GuiComboBox>(this, this, id, x, y, width, kRowsOfDroppedList * height,
                                          false, GuiComboBox::kDropDown);
        for (const String& item : ReadItems(control))
            box->AddString(item);
        return box;
    }
    }
    return nullptr;
}

// Empty when there is no plug-in, no name or no such variable, so that callers can tell this from
// a variable with an empty value.
std::optional<skRValue> ScriptedDialog::ReadVariable(const String& name) const {
    skExecutable* const plugin = plugin_.GetObject();
    skRValue value;
    if (!plugin || name.IsEmpty() || !plugin->GetAttribute(name, String(), value)) return {};
    return value;
}

std::vector<String> ScriptedDialog::ReadItems(const TreeNode& control) const {
    const TreeNode* source = control.FindChild(u"Items");
    std::optional<skRValue> variable; // keeps the list alive
    const String name = control.GetString(u"ListVar");
    // With a plug-in, the variable replaces the items of the description even if it is missing or
    // holds no tree: source is then null. Without one, the name is ignored and the described items
    // stay.
    if (name.IsNotEmpty() && plugin_.GetObject()) {
        variable = ReadVariable(name);
        const auto* const data =
            variable ? TreeNodeExecutable::From(variable->GetObject()) : nullptr;
        source = data ? &data->GetNode() : nullptr;
    }
    std::vector<String> items;
    TreeNodeIterator nodes(source);
    while (const TreeNode* const node = nodes.Next())
        items.push_back(node->Value());
    return items;
}

// A group of radio buttons goes on until one starts the next, whatever stands between them. Tab
// comes once to it, at the chosen one; the arrow keys stay in it.
void ScriptedDialog::ArrangeForKeyboard() {
    const auto isRadio = [](const Control& control) {
        return control.window && control.kind == Kind::RadioButton;
    };
    // Take radio A that starts a group, a text, a checked radio B and a button. A gets WS_GROUP
    // and the tab stop. The text loses WS_GROUP, since B goes on with the group. B takes over the
    // tab stop. No radio follows the button, so it gets WS_GROUP, which ends the group, and stop
    // becomes null.
    const GuiWindow* stop = nullptr; // of the group that the loop is in
    for (auto control = controls_.begin(); control != controls_.end(); ++control) {
        if (!control->window) continue;
        const GuiControlWindow& window = *control->window;
        const auto radio = std::find_if(control, controls_.end(), isRadio); // this one or the next
        // The group goes on as long as the next radio button, or this one, doesn't start another.
        // Without any radio button ahead it is over.
        const bool isInGroup =
            stop && radio != controls_.end() && !HasStyle(*radio->window, WS_GROUP);
        if (radio != control) {
            if (control->kind != Kind::Text) SetStyle(window, WS_TABSTOP);
            // WS_GROUP would split the group for the arrow keys if a control in its midst had it,
            // and the group would run on if the first control behind it hadn't.
            if (stop) SetStyle(window, WS_GROUP, !isInGroup);
            if (!isInGroup) stop = nullptr;
            continue;
        }
        // The first button of a group has the tab stop until a checked one is met, so a group with
        // none checked can still be reached.
        if (isInGroup && !IsButtonChecked(window.GetControlId())) continue;
        // Unchecking a radio button by BM_SETCHECK also takes its WS_TABSTOP away, which leaves
        // one stop in the group. If two are checked, the later one stays so.
        if (isInGroup)
            SendMessage(stop->GetHandle(), BM_SETCHECK, BST_UNCHECKED, 0);
        else
            SetStyle(window, WS_GROUP);
        SetStyle(window, WS_TABSTOP);
        stop = &window;
    }
}

// --- Values

void ScriptedDialog::ShowValue(const Control& control, const skRValue& value) const {
    switch (control.kind) {
    case Kind::CheckBox:
    case Kind::RadioButton:
        SendMessage(control.window->GetHandle(), BM_SETCHECK, value.ToBool(), 0);
        return;
    case Kind::Text:
    case Kind::Edit:
        return control.window->SetText(value.ToString());
    case Kind::ListBox:
        static_cast<GuiListBox&>(*control.window).SelectString(value.ToString());
        return;
    case Kind::ComboBox:
        static_cast<GuiComboBox&>(*control.window).SelectString(value.ToString());
        return;
    case Kind::Button:
        return;
    }
}

// What is shown as text also comes back as text: a variable with the number 5 in an edit control
// holds the string "5" after StoreValues.
skRValue ScriptedDialog::ReadValue(const Control& control) const {
    switch (control.kind) {
    case Kind::CheckBox:
    case Kind::RadioButton:
        return IsButtonChecked(control.window->GetControlId());
    case Kind::ListBox:
        return static_cast<const GuiListBox&>(*control.window).GetSelectedText();
    default:
        return control.window->GetText().RemoveChar(u'\r'); // as the plug-in gave it
    }
}

void ScriptedDialog::StoreValues() const {
    skExecutable* const plugin = plugin_.GetObject();
    TreeNodeIterator nodes(description_->FindChild(u"Controls"));
    for (const Control& control : controls_) {
        // The nodes run in step with controls_, so Next must be called for each entry, also for
        // those that the next line skips.
        const String name = nodes.Next()->GetString(u"Value");
        if (!plugin || !control.window || control.kind == Kind::Button || name.IsEmpty()) continue;
        plugin->SetAttribute(name, String(), ReadValue(control));
    }
}

// --- What the user does

bool ScriptedDialog::OnCommand(int id, int code, HWND) {
    const int index = id - kFirstId;
    // IDCANCEL is 2, which gives index -98, so the test below returns false after the dialog has
    // ended. No values are stored on this way out.
    if (id == IDCANCEL) EndModal(false); // Escape, or the window's own button
    if (code != BN_CLICKED || index < 0 || index >= static_cast<int>(controls_.size()))
        return false;
    const Control& control = controls_[static_cast<size_t>(index)];
    // Relies on the order of Kind: check boxes, radio buttons and buttons act on a click, while
    // lists, combo boxes and edit controls report through their own callbacks.
    if (!control.window || control.kind > Kind::Button) return false;
    UseControl(index);
    return true;
}

void ScriptedDialog::OnListSelectionChanged(GuiListBox* list) {
    UseControl(list->GetControlId() - kFirstId);
}

void ScriptedDialog::OnComboSelectionChanged(GuiComboBox* box) {
    UseControl(box->GetControlId() - kFirstId);
}

void ScriptedDialog::EditChanged(EditControl* edit) {
    UseControl(edit->GetControlId() - kFirstId);
}

// Windows go on while a method runs, so the user may be faster than the plug-in.
void ScriptedDialog::UseControl(int index) {
    if (!isBuilt_) return; // it is only being filled
    waiting_ = index;
    // A call that comes while a method runs only leaves its index for the loop of the outer call.
    // If controls 2 and 4 are used meanwhile, just 4 gets its action, but StoreValues then takes
    // the values of both.
    if (std::exchange(isInAction_, true)) return;
    try {
        // The action may have closed the window, so the handle is tested each time. waiting_ is
        // emptied before the action starts, or a control used during it would be lost.
        while (GetHandle() && waiting_ >= 0)
            RunAction(*description_->FindChild(u"Controls")->GetChild(std::exchange(waiting_, -1)));
    } catch (...) {
        error_ = std::current_exception();
        if (GetHandle()) EndModal(false);
    }
    isInAction_ = false;
}

void ScriptedDialog::RunAction(const TreeNode& control) {
    // Comes first, so that the method finds in its variables what the user sees. Nothing goes the
    // other way afterwards: variables that the method changes don't show up in the controls.
    StoreValues();
    skExecutable* const plugin = plugin_.GetObject();
    const String method = control.GetString(u"Method");
    skRValue result;
    const bool isDone =
        method.IsEmpty() || (plugin && plugin->CallMethod(method, skRValueArray(), result));
    const TreeNode* const end = control.FindChild(u"EndDialog");
    // A missing method is an error only if the control doesn't end the dialog; a closing button
    // may name one that the plug-in lacks.
    if (!isDone && !end)
        skInterpreter::GetCurrent()->RaiseError(u"Method " + method + u" not found\n");
    // The method may have closed the dialog itself, hence the test of the handle.
    if (end && GetHandle()) EndModal(end->ValueAsBool());
}
