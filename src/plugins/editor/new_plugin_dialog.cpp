#include "plugins/editor/new_plugin_dialog.h"

#include "components/vellomar_component_manager.h"
#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "platform/dialogs.h"
#include "plugins/plugin_list.h"
#include "plugins/plugin_list_owner.h"
#include "plugins/script_plugin.h"
#include "texts/plugin_dialogs.h"

namespace {

enum Control { kName = 100, kStandsInMenu = 101, kMenuText = 102, kCategory = 104 };

// A category is one folder below that of the plug-ins.
bool IsFolderName(const String& name) {
    return !name.StartsWith(u".") && !name.Contains(u"/") && !name.Contains(u"\\");
}

} // namespace

NewPluginDialog::NewPluginDialog(GuiWindow* parent, PluginListOwner& owner)
    : GuiDialog(ResId(5820_dialog), parent), owner_(owner) {}

void NewPluginDialog::BuildControls() {
    CheckButton(kStandsInMenu, true);
    EnableControl(kMenuText, true);
}

int NewPluginDialog::FindFault(const ComponentName& plugin) const {
    if (plugin.name.IsEmpty() || !plugin.name.IsAlphanumeric()) return Texts::LettersAndDigitsOnly;
    if (plugin.folders.Count() > 0 && !IsFolderName(plugin.folders[0]))
        return Texts::CategoryIsOneFolder;
    // Scripts call plug-ins by their names, and other things, too.
    const bool isTaken =
        ScriptPlugin::IsNameTaken(plugin.name) || owner_.GetPluginComponents().Exists(plugin);
    return isTaken ? Texts::PluginNameTaken : 0;
}

void NewPluginDialog::Make() {
    ComponentName plugin(GetControlText(kName));
    const String category = GetControlText(kCategory).Trimmed();
    if (category.IsNotEmpty()) plugin.folders.Append(category);
    if (const int fault = FindFault(plugin)) return ShowMessage(ResId(fault).GetString());

    String menuText = GetControlText(kMenuText);
    if (menuText.IsEmpty()) menuText = plugin.name;
    const auto members = ScriptPlugin::MakeNewMembers(
        plugin.name, IsButtonChecked(kStandsInMenu) ? &menuText : nullptr);
    const bool isMade = owner_.GetPluginComponents().CreateComponent(
        plugin, *members, VellomarComponentManager::IfExists::TakeOtherName, TreeNodeForm::Text8);
    if (!isMade) return;
    path_ = plugin.ToPathText();
    owner_.GetPluginList().AddByName(path_);
    EndModal(true);
}

bool NewPluginDialog::OnCommand(int id, int, HWND) {
    switch (id) {
    case kStandsInMenu:
        EnableControl(kMenuText, IsButtonChecked(kStandsInMenu));
        return true;
    case IDOK:
        Make();
        return true;
    case IDCANCEL:
        EndModal(false);
        return true;
    }
    return false;
}
