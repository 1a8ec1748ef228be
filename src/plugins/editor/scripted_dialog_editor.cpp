#include "plugins/editor/scripted_dialog_editor.h"

#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "gui/menus/gui_menu.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "plugins/editor/control_properties_dialog.h"
#include "plugins/editor/dialog_editor_control.h"
#include "plugins/editor/dialog_editor_grid_dialog.h"
#include "plugins/editor/dialog_palette_control.h"
#include "plugins/editor/dialog_properties_dialog.h"
#include "texts/plugin_dialogs.h"

#include <algorithm>
#include <iterator>

namespace {

enum Command {
    kSurface = 100,
    kControlProperties = 110,
    kDeleteControl = 111,
    kDialogProperties = 112,
    kGrid = 113,
    kTabOrder = 114,
    kTest = 115,
    kMakePalette = 1000,
};

constexpr int kPaletteGap = 8; // pixels, to the dialog
constexpr DWORD kLive = WS_CHILD | WS_VISIBLE | WS_TABSTOP;

void SetEntry(TreeNode& node, const WChar* label, const String& value) {
    node.SetChild(std::make_unique<TreeNode>(label, value));
}

void SetPlace(TreeNode& node, const RECT& units) {
    SetEntry(node, u"X", String(units.left));
    SetEntry(node, u"Y", String(units.top));
    SetEntry(node, u"Width", String(units.right - units.left));
    SetEntry(node, u"Height", String(units.bottom - units.top));
}

TreeNode& WithDefaults(TreeNode& dialog) {
    const auto addMissing = [&](const WChar* label, const String& value) {
        if (!dialog.FindChild(label)) dialog.AddChild(label, value);
    };
    addMissing(u"Title", ResId(Texts::NewDialog).GetString());
    addMissing(u"X", u"0");
    addMissing(u"Y", u"0");
    addMissing(u"Width", u"200");
    addMissing(u"Height", u"200");
    return dialog;
}

} // namespace

struct ScriptedDialogEditor::ControlKind {
    const WChar* name;
    const WChar* className;
    DWORD style;
    int picture;
    int width; // of new ones, in pixels
    int height;
};

// As the palette shows them.
const ScriptedDialogEditor::ControlKind ScriptedDialogEditor::kKinds[] = {
    {u"RadioButton", u"BUTTON", kLive | BS_AUTORADIOBUTTON, 2119_picture, 100, 25},
    {u"CheckBox", u"BUTTON", kLive | BS_AUTOCHECKBOX, 2113_picture, 100, 25},
    {u"Button", u"BUTTON", kLive | BS_PUSHBUTTON, 2114_picture, 100, 25},
    {u"Text", u"STATIC", WS_CHILD | WS_VISIBLE | WS_GROUP | SS_LEFT, 2115_picture, 100, 25},
    {u"Edit", u"EDIT", kLive | WS_BORDER, 2116_picture, 100, 25},
    {u"ListBox", u"LISTBOX", kLive | WS_BORDER, 2117_picture, 100, 100},
    {u"ComboBox", u"COMBOBOX", kLive | CBS_DROPDOWN, 2118_picture, 100, 100},
};

ScriptedDialogEditor::ScriptedDialogEditor(GuiWindow* parent, TreeNode& dialog)
    : ScriptedDialog(parent, WithDefaults(dialog), ResId(1030_dialog)), dialog_(dialog),
      controlMenu_(std::make_unique<GuiMenu>(ResId(102_menu), nullptr)),
      dialogMenu_(std::make_unique<GuiMenu>(ResId(103_menu), nullptr)) {
    if (!GetDescription().FindChild(u"Controls")) GetDescription().AddChild(u"Controls");
}

ScriptedDialogEditor::~ScriptedDialogEditor() = default;

TreeNode& ScriptedDialogEditor::GetControls() const {
    return *GetDescription().FindChild(u"Controls");
}

// --- Set-up

void ScriptedDialogEditor::BuildControls() {
    const RECT client = GetClientRectangle();
    surface_ =
        std::make_unique<DialogEditorControl>(this, kSurface, 0, 0, client.right, client.bottom);
    ScriptedDialog::BuildControls();
    // A modal dialog blocks the windows that are there before it shows.
    PostMessage(GetHandle(), WM_COMMAND, kMakePalette, 0);
}

void ScriptedDialogEditor::MakePalette() {
    palette_ = std::make_unique<DialogPaletteControl>(this, 1, static_cast<int>(std::size(kKinds)));
    for (const ControlKind& kind : kKinds)
        palette_->AddEntry({.kind = kind.name,
                            .className = kind.className,
                            .style = kind.style,
                            .bitmap = GuiBitmap(ResId(kind.picture)),
                            .width = kind.width,
                            .height = kind.height,
                            .userData = reinterpret_cast<intptr_t>(AddData(kind, nullptr))});
    const POINT corner = GetWindowRectangle();
    palette_->SetPosition(std::max<int>(corner.x - palette_->GetWidth() - kPaletteGap, 0),
                          corner.y);
    SetActiveWindow(GetHandle()); // the new window has taken the keys
}

ScriptedDialogEditor::ControlData* ScriptedDialogEditor::AddData(const ControlKind& kind,
                                                                 TreeNode* node) {
    return data_.emplace_back(std::make_unique<ControlData>(&kind, node)).get();
}

DWORD ScriptedDialogEditor::StyleOf(const ControlKind& kind, const TreeNode& control) {
    DWORD style = kind.style;
    if (control.GetBool(u"DefaultButton") && kind.picture == 2114_picture)
        style |= BS_DEFPUSHBUTTON;
    if (control.GetBool(u"RightAlign") && kind.picture == 2115_picture) style |= SS_RIGHT;
    if (control.GetBool(u"StartGroup") && kind.picture == 2119_picture) style |= WS_GROUP;
    return style;
}

void ScriptedDialogEditor::CreateControl(const String& kind, const String& title, const RECT& place,
                                         int index, const TreeNode& control) {
    const auto* const found =
        std::ranges::find_if(kKinds, [&](const ControlKind& known) { return kind == known.name; });
    if (found == std::end(kKinds)) return;
    TreeNode* const node = GetControls().GetChild(index);
    const bool isAdded =
        surface_->AddItem({.className = found->className,
                           .caption = title,
                           .style = StyleOf(*found, control),
                           .x = place.left,
                           .y = place.top,
                           .width = place.right - place.left,
                           .height = place.bottom - place.top,
                           .controlId = index,
                           .userData = reinterpret_cast<intptr_t>(AddData(*found, node))});
    if (!isAdded) withoutRoom_.push_back(node);
}

void ScriptedDialogEditor::OnSize(int width, int height) {
    if (surface_) surface_->SetBounds(0, 0, width, height);
}

// --- Commands

void ScriptedDialogEditor::OnContextMenu(int, int) {
    ShowMenu(*dialogMenu_);
}

void ScriptedDialogEditor::ShowMenu(GuiMenu& menu) {
    const auto showState = [&](int command, bool isOn) {
        isOn ? menu.CheckItem(command) : menu.UncheckItem(command);
    };
    if (menu.HasItem(kTabOrder)) showState(kTabOrder, surface_->IsInTabOrderMode());
    if (menu.HasItem(kTest)) showState(kTest, surface_->IsInTestMode());
    menu.ShowSubMenuPopup(*this, 0);
}

bool ScriptedDialogEditor::OnCommand(int id, int code, HWND control) {
    if (id == IDCANCEL) {
        if (AskYesNo(ResId(Texts::SaveThisDialog).GetString())) Save();
        EndModal(true);
        return true;
    }
    if (control && id == kSurface) {
        if (code == DialogEditorControl::kRightClicked) ShowMenu(*controlMenu_);
        return true;
    }
    if (control) return false;
    switch (id) {
    case kControlProperties:
        EditControlProperties();
        return true;
    case kDeleteControl:
        DeleteControl();
        return true;
    case kDialogProperties:
        EditDialogProperties();
        return true;
    case kGrid:
        DialogEditorGridDialog(this, *surface_).DoModal();
        return true;
    case kTabOrder:
        surface_->SetTabOrderMode(!surface_->IsInTabOrderMode());
        return true;
    case kTest:
        surface_->SetTestMode(!surface_->IsInTestMode());
        return true;
    case kMakePalette:
        MakePalette();
        return true;
    }
    return false;
}

void ScriptedDialogEditor::EditControlProperties() {
    const int selected = surface_->GetSelectedItem();
    if (selected < 0) return;
    TreeNode& node = StoreControl(selected);
    if (!ControlPropertiesDialog::Make(this, node)->DoModal()) return;

    DialogEditorItem item;
    surface_->GetItem(selected, item);
    const RECT place = GetControlRect(node, true);
    item.caption = node.GetString(u"Title");
    item.style = StyleOf(*reinterpret_cast<const ControlData*>(item.userData)->kind, node);
    item.x = place.left;
    item.y = place.top;
    item.width = place.right - place.left;
    item.height = place.bottom - place.top;
    surface_->ReplaceItem(selected, item);
}

void ScriptedDialogEditor::DeleteControl() {
    DialogEditorItem item;
    const int selected = surface_->GetSelectedItem();
    if (!surface_->GetItem(selected, item)) return;
    surface_->DeleteItem(selected);
    if (TreeNode* const node = reinterpret_cast<const ControlData*>(item.userData)->node)
        GetControls().DeleteChild(node);
}

void ScriptedDialogEditor::EditDialogProperties() {
    StoreWindow();
    TreeNode& description = GetDescription();
    TreeNode properties(description); // without the controls: their data keeps pointers to them
    properties.DeleteChild(properties.FindChild(u"Controls"));
    if (!DialogPropertiesDialog(this, properties).DoModal()) return;
    description.SetLabel(properties.Label());
    TreeNodeIterator entries(properties);
    while (const TreeNode* const entry = entries.Next())
        description.SetChild(std::make_unique<TreeNode>(*entry));
    SetText(description.GetString(u"Title"));
    const RECT place = GetControlRect(description, true);
    SetClientSize(place.right - place.left, place.bottom - place.top);
    MoveWithinWorkArea(place.left, place.top);
}

// --- Storing

TreeNode& ScriptedDialogEditor::StoreControl(int index) {
    DialogEditorItem item;
    surface_->GetItem(index, item);
    auto* data = reinterpret_cast<ControlData*>(item.userData);
    if (!data->node) { // what the palette knows is shared by all that come from it
        data = AddData(*data->kind, GetControls().AddChild(data->kind->name));
        SetEntry(*data->node, u"Title", item.caption);
        surface_->SetUserData(index, reinterpret_cast<intptr_t>(data));
    }
    SetPlace(*data->node,
             PixelsToDialogUnits({item.x, item.y, item.x + item.width, item.y + item.height}));
    return *data->node;
}

// The size is that of the inside, as the dialog takes it when it is shown.
void ScriptedDialogEditor::StoreWindow() {
    const POINT corner = GetWindowRectangle();
    const RECT client = GetClientRectangle();
    SetEntry(GetDescription(), u"Title", GetText());
    SetPlace(GetDescription(), PixelsToDialogUnits({corner.x, corner.y, corner.x + client.right,
                                                    corner.y + client.bottom}));
}

// The controls are stored in their order on the surface, which is that of the Tab key.
void ScriptedDialogEditor::Save() {
    StoreWindow();
    if (surface_->IsInTabOrderMode()) surface_->SetTabOrderMode(false);
    std::vector<const TreeNode*> ordered;
    for (int index = 0; index < surface_->GetItemCount(); ++index)
        ordered.push_back(&StoreControl(index));
    ordered.insert(ordered.end(), withoutRoom_.begin(), withoutRoom_.end());

    TreeNode saved(GetDescription());
    TreeNode& controls = *saved.FindChild(u"Controls");
    controls.DeleteChildren();
    for (const TreeNode* const control : ordered)
        controls.AddChild(std::make_unique<TreeNode>(*control));
    dialog_ = saved;
}
