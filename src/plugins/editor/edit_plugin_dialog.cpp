/*
 * Edits the methods, data and dialogs of a script plug-in, which are all children of one tree,
 * members_. ReadMembers fills the tree and keeps its text; the lists show it, the editors opened
 * from here work on it, and Save hands it to the plug-in. The kept text shows both whether the
 * user changed something and whether the stored plug-in was changed elsewhere. Run saves first
 * and, after an error in the script, opens the method at the line concerned.
 */
#include "plugins/editor/edit_plugin_dialog.h"

#include "components/vellomar_component_manager.h"
#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "interpreter/sk_parse_exception.h"
#include "interpreter/sk_runtime_exception.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "plugins/editor/method_text.h"
#include "plugins/editor/plugin_data_dialog.h"
#include "plugins/editor/plugin_method_dialog.h"
#include "plugins/editor/scripted_dialog_editor.h"
#include "plugins/plugin_list.h"
#include "plugins/plugin_list_owner.h"
#include "plugins/script_plugin.h"
#include "texts/plugin_dialogs.h"
#include "texts/plugins.h"

#include <algorithm>
#include <utility>

namespace {

// kOpenFirstMethod is a command that BuildControls posts to this dialog itself.
enum Button { kAdd = 103, kEdit = 104, kDelete = 105, kRun = 109, kOpenFirstMethod = 1000 };

// By Kind.
struct KindControls {
    int list;
    int radio;
    int chooseFirst; // the message when nothing is selected
};
constexpr KindControls kControls[] = {{100, 106, Texts::ChooseMethod},
                                      {102, 108, Texts::ChooseDataItem},
                                      {101, 107, Texts::ChooseDialog}};

constexpr int kCascadeStep = 24; // pixels from one editor to the next
constexpr int kCascadeLength = 8;
const String kDefaultMethod = u"Run"_s;
constexpr const WChar* kScope = u"::"; // between the plug-in and its method

} // namespace

EditPluginDialog::EditPluginDialog(GuiWindow* parent, const String& path, PluginList& plugins,
                                   const String& method, int line)
    : GuiDialog(ResId(280_dialog), parent), path_(path), plugins_(plugins), firstMethod_(method),
      firstLine_(line), members_(std::make_unique<TreeNode>()) {}

EditPluginDialog::~EditPluginDialog() = default;

// Looked up anew by each caller instead of being kept; null when the path leads to a plug-in that
// is not a script, so callers must check.
ScriptPlugin* EditPluginDialog::FindPlugin() const {
    return dynamic_cast<ScriptPlugin*>(plugins_.FindByPath(path_));
}

void EditPluginDialog::BuildControls() {
    SetText(path_);
    for (int kind = 0; kind < kKinds; ++kind)
        lists_[kind] = std::make_unique<GuiListBox>(this, this, kControls[kind].list);
    // The order matters: RefreshLists needs the list boxes made above and the tree that is read
    // here.
    ReadMembers();
    RefreshLists();
    ChooseKind(kMethods);
    // The same method that Run falls back on when none is selected.
    lists_[kMethods]->SelectString(kDefaultMethod);
    // Once the dialog shows: the method stands on top of it.
    if (firstMethod_.IsNotEmpty()) PostMessage(GetHandle(), WM_COMMAND, kOpenFirstMethod, 0);
}

// From the file: the loaded plug-in also has what its runs remember.
void EditPluginDialog::ReadMembers() {
    const ScriptPlugin* const plugin = FindPlugin();
    if (!plugin) return;
    // Without a stored tree, that of the loaded plug-in serves. Either way members_ is a copy, so
    // edits don't reach the plug-in before Save.
    const auto stored =
        plugins_.GetOwner().GetPluginComponents().LoadComponentTree(plugin->GetComponentName());
    *members_ = stored ? *stored : plugin->GetTree();
    // What IsChanged and Save compare with, so it has to be taken before anything is edited.
    storedText_ = members_->ToText();
}

// --- The lists

void EditPluginDialog::RefreshLists() {
    // Clearing a list loses its selection, so the selected texts are kept and chosen again after
    // filling.
    String selected[kKinds];
    for (int kind = 0; kind < kKinds; ++kind) {
        selected[kind] = lists_[kind]->GetSelectedText();
        lists_[kind]->Clear();
    }
    TreeNodeIterator members(*members_);
    while (const TreeNode* const member = members.Next()) {
        // What is neither a method nor a dialog counts as data, so each member lands in exactly
        // one list.
        const Kind kind = ScriptMembers::IsMethod(*member)   ? kMethods
                          : ScriptMembers::IsDialog(*member) ? kDialogs
                                                             : kData;
        lists_[kind]->AddString(member->Label());
    }
    for (int kind = 0; kind < kKinds; ++kind)
        lists_[kind]->SelectString(selected[kind]);
}

int EditPluginDialog::FindKind() const {
    for (int kind = 0; kind < kKinds; ++kind)
        if (IsButtonChecked(kControls[kind].radio)) return kind;
    return -1;
}

void EditPluginDialog::ChooseKind(int kind) {
    // Unchecks the other buttons too, so that FindKind, which takes the first checked one, finds
    // this kind.
    for (int each = 0; each < kKinds; ++each)
        CheckButton(kControls[each].radio, each == kind);
}

void EditPluginDialog::OnListSelectionChanged(GuiListBox* list) {
    for (int kind = 0; kind < kKinds; ++kind)
        if (lists_[kind].get() == list) ChooseKind(kind);
}

// A click on what is selected already changes no selection, but means its list.
void EditPluginDialog::OnListGotFocus(GuiListBox* list) {
    // The state is negative while the button is down. Focus that comes from the keyboard leaves
    // the chosen kind alone.
    if (GetKeyState(VK_LBUTTON) < 0) OnListSelectionChanged(list);
}

void EditPluginDialog::OnListDoubleClicked(GuiListBox* list) {
    OnListSelectionChanged(list);
    Edit();
}

// --- Members

String EditPluginDialog::FindFreeName(const String& name) const {
    String free = name;
    // The number follows the original name, not the last attempt: if NewData is taken, NewData2
    // and then NewData3 are tried.
    for (int number = 2; members_->FindChild(free); ++number)
        free = name + String(number);
    return free;
}

void EditPluginDialog::Add() {
    switch (FindKind()) {
    case kMethods:
        PluginMethodDialog(*this, *members_, FindFreeName(u"NewMethod"), 0).DoModal();
        return;
    case kData:
        PluginDataDialog(*this, *members_, FindFreeName(u"NewData")).DoModal();
        return;
    case kDialogs: {
        // The new dialog is a local node while it is edited and joins the members only afterwards,
        // so giving up leaves no trace in the tree.
        TreeNode dialog(FindFreeName(u"NewDialog"), u"Dialog");
        ScriptedDialogEditor(this, dialog).DoModal();
        if (!dialog.FindChild(u"Controls")) return; // the user didn't save it
        members_->SetChild(std::make_unique<TreeNode>(dialog));
        RefreshLists();
    }
    }
}

void EditPluginDialog::Edit() {
    // With no button checked, the dialogs' list stands in, so that kind is a valid index from here
    // on.
    const int kind = FindKind() < 0 ? kDialogs : FindKind();
    const String name = lists_[kind]->GetSelectedText();
    if (lists_[kind]->GetSelection() < 0)
        return ShowMessage(ResId(kControls[kind].chooseFirst).GetString());
    // Of two editors for one text, the later one would win.
    const auto open =
        std::ranges::find_if(editors_, [&](const auto& editor) { return editor->Edits(name); });
    // Editors for methods and data open beside this window and leave it usable. The one for
    // dialogs is modal, so the lists can be refreshed as soon as it returns.
    if (open != editors_.end())
        SetForegroundWindow((*open)->GetHandle());
    else if (kind == kMethods)
        OpenBeside(std::make_unique<PluginMethodDialog>(*this, *members_, name, 0));
    else if (kind == kData)
        OpenBeside(std::make_unique<PluginDataDialog>(*this, *members_, name));
    else if (TreeNode* const dialog = members_->FindChild(name)) {
        ScriptedDialogEditor(this, *dialog).DoModal();
        RefreshLists();
    }
}

// So that the buttons here can be used meanwhile.
void EditPluginDialog::OpenBeside(std::unique_ptr<PluginMemberDialog> editor) {
    editor->Create();
    const RECT here = GetScreenRectangle();
    // Each editor stands 24 pixels further right and down than the one before: the first at 0, the
    // second at 24, the eighth at 168, and the ninth at 0 again, which keeps the row from
    // wandering off.
    const int step = kCascadeStep * static_cast<int>(editors_.size() % kCascadeLength);
    editor->MoveWithinWorkArea(here.right + step, here.top + step);
    editor->Show();
    // Nothing here takes an editor out again, which is why storing and the check for changes ask
    // whether it is visible.
    editors_.push_back(std::move(editor));
}

void EditPluginDialog::Delete() {
    const int kind = FindKind();
    if (kind < 0 || lists_[kind]->GetSelection() < 0) return;
    members_->DeleteChild(members_->FindChild(lists_[kind]->GetSelectedText()));
    RefreshLists();
}

// --- Running and storing

bool EditPluginDialog::IsChanged() const {
    // What is typed in an open editor may not be in members_ yet, so comparing the trees alone
    // would miss it.
    const bool isEdited = std::ranges::any_of(
        editors_, [](const auto& editor) { return editor->IsVisible() && editor->IsChanged(); });
    return isEdited || members_->ToText() != storedText_;
}

bool EditPluginDialog::StoreEditors() {
    // Hidden editors count as stored. The first one that fails ends the loop and with it Save,
    // though those before it have been stored by then.
    return std::ranges::all_of(
        editors_, [](const auto& editor) { return !editor->IsVisible() || editor->Store(); });
}

bool EditPluginDialog::Save() {
    if (!StoreEditors()) return false;
    ScriptPlugin* const plugin = FindPlugin();
    if (!plugin) return true;
    const ComponentName& name = plugin->GetComponentName();
    VellomarComponentManager& components = plugins_.GetOwner().GetPluginComponents();
    // Loaded afresh to compare with the text last read or saved: if they differ, something else
    // wrote the plug-in meanwhile, and the user must agree before it is overwritten. No stored
    // tree means no conflict.
    const auto stored = components.LoadComponentTree(name);
    const bool isChangedOutside = stored && stored->ToText() != storedText_;
    if (isChangedOutside && !AskYesNo(String(ResId(Texts::PluginChangedOutside), name.name)))
        return false;
    // The plug-in is saved only once MakeUserComponent has succeeded. storedText_ moves on after
    // both, so after a failure the changes still count as unsaved.
    if (!components.MakeUserComponent(name) || !plugin->Save(*members_)) return false;
    storedText_ = members_->ToText();
    return true;
}

void EditPluginDialog::Cancel() {
    if (!IsChanged() || AskYesNo(ResId(Texts::ThrowAwayChanges).GetString())) EndModal(false);
}

void EditPluginDialog::Run() {
    // Taken before saving, so that the method selected at the click is the one that runs.
    const String selected = lists_[kMethods]->GetSelectedText();
    // Edits are only in the editors and members_ until now; without saving, the plug-in would run
    // its older text.
    if (!Save()) return;
    ScriptPlugin* const plugin = FindPlugin();
    if (!plugin) return;
    // Parse and runtime errors name a method and a line, which are opened after the message.
    // Handlers are tried in order, so the general one, which knows no place, stands last.
    try {
        if (!plugin->Run(selected.IsEmpty() ? kDefaultMethod : selected))
            ShowMessage(ResId(Texts::ChooseMethod).GetString());
    } catch (const skParseException& errors) {
        ShowMessage(errors.Describe());
        // Of several parse errors only the first is opened; the message comes from all of them
        // together.
        OpenMethodAt(errors.front().methodName, errors.front().line);
    } catch (const skRuntimeException& error) {
        ShowMessage(error.Describe());
        OpenMethodAt(error.GetMethodName(), error.GetLine());
    } catch (const std::exception&) {
        ShowMessage(ResId(Texts::PluginStoppedByError).GetString());
    }
}

void EditPluginDialog::OpenMethodAt(const String& location, int line) {
    // For a/b::Run the scope is at 3: First(3) gives the path a/b, and Mid(5), past the two
    // colons, gives Run. A location without colons is taken as a method of this plug-in.
    const int scope = location.Find(kScope);
    if (scope >= 0 && location.First(scope) != path_) return; // it is another plug-in's
    const String name = scope < 0 ? location : location.Mid(static_cast<unsigned>(scope + 2));
    lists_[kMethods]->SelectString(name);
    // Looked up by what the list has selected now, not by the name itself. If that leads to no
    // member, the user is asked to choose a method.
    const TreeNode* const method = members_->FindChild(lists_[kMethods]->GetSelectedText());
    if (!method) return ShowMessage(ResId(Texts::ChooseMethod).GetString());
    const int shown = MethodText::FromStored(method->Value()).FindLine(line);
    // Beside an editor that is open, a second one would leave the older text in the first.
    for (const auto& editor : editors_)
        if (editor->IsVisible() && editor->ShowMethod(method->Label(), shown)) return;
    // Reached only when no visible editor took the method. Unlike the editors that Edit opens,
    // this one is modal and is gone when the call returns.
    PluginMethodDialog(*this, *members_, method->Label(), shown).DoModal();
}

bool EditPluginDialog::OnCommand(int id, int code, HWND control) {
    switch (id) {
    case kAdd:
        Add();
        return true;
    case kEdit:
        Edit();
        return true;
    case kDelete:
        Delete();
        return true;
    case kRun:
        Run();
        return true;
    case kOpenFirstMethod:
        OpenMethodAt(firstMethod_, firstLine_);
        return true;
    }
    // All other commands, OK and Cancel among them, are left to the base class.
    return GuiDialog::OnCommand(id, code, control);
}
