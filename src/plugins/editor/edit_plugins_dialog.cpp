#include "plugins/editor/edit_plugins_dialog.h"

#include "components/vellomar_component_manager.h"
#include "core/resources/resource_number.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"
#include "plugins/editor/edit_plugin_dialog.h"
#include "plugins/editor/new_plugin_dialog.h"
#include "plugins/plugin.h"
#include "plugins/plugin_list.h"
#include "plugins/plugin_list_owner.h"
#include "texts/core.h"
#include "texts/plugin_dialogs.h"

namespace {

enum Control { kList = 100, kEdit, kNew, kDelete, kUnload, kLoad };

} // namespace

EditPluginsDialog::EditPluginsDialog(GuiWindow* parent, PluginListOwner& owner,
                                     StringList& unloadedPaths)
    : GuiDialog(ResId(290_dialog), parent), owner_(owner), unloadedPaths_(unloadedPaths) {}

EditPluginsDialog::~EditPluginsDialog() = default;

void EditPluginsDialog::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, this, kList);
    FillList(String());
}

bool EditPluginsDialog::IsUnloaded(const String& path) const {
    return unloadedPaths_.Find(path) >= 0;
}

// Those that are unloaded come last.
void EditPluginsDialog::FillList(const String& selectedPath) {
    const VellomarComponentManager& components = owner_.GetPluginComponents();
    list_->Clear();
    shown_.clear();
    for (const bool isUnloaded : {false, true})
        for (const ComponentName& plugin : components.ListComponents()) {
            const String path = plugin.ToPathText();
            if (IsUnloaded(path) != isUnloaded) continue;
            String text = path;
            if (components.IsUserComponent(plugin)) text += ResId(Texts::OfUser).GetString();
            if (isUnloaded) text += ResId(Texts::Unloaded).GetString();
            list_->AddString(text);
            shown_.push_back(plugin);
            if (path == selectedPath) list_->SetSelection(list_->GetCount() - 1);
        }
}

void EditPluginsDialog::Edit(const ComponentName& plugin) {
    PluginList& plugins = owner_.GetPluginList();
    const Plugin* const loaded = plugins.FindByPath(plugin.ToPathText());
    if (!loaded && !IsUnloaded(plugin.ToPathText())) return TellUnreadable(plugin.ToPathText());
    if (!loaded || loaded->IsDllPlugin()) return;
    if (!owner_.GetPluginComponents().MakeUserComponent(plugin)) return;
    EditPluginDialog(this, plugin.ToPathText(), plugins).DoModal();
}

void EditPluginsDialog::Unload(const String& path) {
    if (IsUnloaded(path)) return;
    owner_.GetPluginList().Unload(path);
    unloadedPaths_.Append(path);
}

// One that is loaded is read anew: its file may have been changed outside.
void EditPluginsDialog::Load(const String& path) {
    PluginList& plugins = owner_.GetPluginList();
    const Plugin* const loaded = plugins.FindByPath(path);
    if (loaded && loaded->IsDllPlugin()) return;
    if (loaded) plugins.Unload(path);
    if (!plugins.AddByName(path)) return TellUnreadable(path);
    if (IsUnloaded(path)) unloadedPaths_.RemoveAt(unloadedPaths_.Find(path));
}

void EditPluginsDialog::TellUnreadable(const String& path) {
    ShowMessage(String(ResId(Texts::CannotReadPlugin), path));
}

void EditPluginsDialog::Delete(const ComponentName& plugin) {
    const String path = plugin.ToPathText();
    if (!IsUnloaded(path)) return owner_.GetPluginList().Delete(path);
    VellomarComponentManager& components = owner_.GetPluginComponents();
    if (components.DeleteComponent(plugin) && !components.Exists(plugin))
        unloadedPaths_.RemoveAt(unloadedPaths_.Find(path));
}

void EditPluginsDialog::RunButton(int button) {
    const int selected = list_->GetSelection();
    if (selected < 0) return;
    const ComponentName plugin = shown_[static_cast<size_t>(selected)];
    const String path = plugin.ToPathText();
    if (button == kEdit) Edit(plugin);
    if (button == kDelete) Delete(plugin);
    if (button == kUnload) Unload(path);
    if (button == kLoad) Load(path);
    FillList(path);
}

void EditPluginsDialog::OnListDoubleClicked(GuiListBox*) {
    RunButton(kEdit);
}

bool EditPluginsDialog::OnCommand(int id, int code, HWND) {
    if (id == IDOK || id == IDCANCEL) {
        EndModal(true);
        return true;
    }
    if (id == kNew) {
        NewPluginDialog dialog(this, owner_);
        if (dialog.DoModal()) FillList(dialog.GetPath());
        return true;
    }
    if (id < kEdit || id > kLoad || code != 0) return false;
    RunButton(id);
    return true;
}
