/*
 * Owns the loaded plug-ins in one ordered vector and passes commands, files and window events on
 * to them. New ones come in through AddWithoutCommand, which refuses invalid ones, stores the
 * others and then initialises them. Guard stands around initialising and running commands, and
 * turns exceptions into messages. The public methods that change the vector finish by handing the
 * command table a fresh list, except for a forced TerminateAll.
 */
#include "plugins/plugin_list.h"

#include "commands/command_table.h"
#include "components/vellomar_component_manager.h"
#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/logging/logger.h"
#include "core/logging/logging.h"
#include "core/resources/res_id.h"
#include "core/tree/tree_node.h"
#include "interpreter/sk_parse_exception.h"
#include "interpreter/sk_runtime_exception.h"
#include "plugins/libraries/dll_plugin.h"
#include "plugins/plugin_list_owner.h"
#include "plugins/script_plugin.h"
#include "texts/plugins.h"

#include <algorithm>

PluginList::PluginList(PluginListOwner& owner) : owner_(owner) {}

// Defined here, where Plugin is a complete type: the header only declares it, and unique_ptr needs
// the whole type to delete one.
PluginList::~PluginList() = default;

// --- Finding ---

Plugin* PluginList::FindByName(const String& name) const {
    for (const auto& plugin : plugins_)
        if (plugin->GetName() == name) return plugin.get();
    return nullptr;
}

// The path includes the folders, so it tells apart two plug-ins of the same name in different
// ones.
Plugin* PluginList::FindByPath(const String& path) const {
    for (const auto& plugin : plugins_)
        if (plugin->GetPath() == path) return plugin.get();
    return nullptr;
}

// --- Coming and going ---

// Calls what can end with an error of a script, and shows it. False after one.
template <typename Call>
bool PluginList::Guard(Plugin& plugin, bool openEditor, Call call) {
    const auto report = [&](const String& text, const String& location, int line) {
        owner_.ShowMessage(text);
        owner_.ShowPluginError(plugin, location, line, openEditor);
    };
    try {
        return call();
    } catch (const skParseException& errors) {
        // The text describes the whole exception, but the place shown is that of its first error.
        report(errors.Describe(), errors.front().methodName, errors.front().line);
    } catch (const skRuntimeException& error) {
        report(error.Describe(), error.GetMethodName(), error.GetLine());
    } catch (...) {
        owner_.ShowMessage(ResId(Texts::PluginStoppedByError).GetString());
    }
    // The caller can't tell an error from a call that itself answered false.
    return false;
}

bool PluginList::AddWithoutCommand(std::unique_ptr<Plugin> plugin) {
    if (!plugin || !plugin->IsValid()) return false;
    // Taken before the move, which leaves the pointer null. The object stays where it is when the
    // vector grows, so the reference holds.
    Plugin& added = *plugin;
    plugins_.push_back(std::move(plugin));
    // The answer is dropped: a plug-in whose initialising fails stays in the list and counts as
    // added.
    Guard(added, false, [&] { return added.Initialise(); });
    return true;
}

bool PluginList::Add(std::unique_ptr<Plugin> plugin) {
    const bool isAdded = AddWithoutCommand(std::move(plugin));
    if (isAdded) RegisterCommands();
    return isAdded;
}

std::unique_ptr<Plugin> PluginList::LoadScript(const ComponentName& name) const {
    const VellomarComponentManager& components = owner_.GetPluginComponents();
    std::unique_ptr<TreeNode> members = components.LoadComponentTree(name);
    // Null is a fit answer here, since AddWithoutCommand refuses it like an invalid plug-in.
    if (!members) return nullptr;
    return std::make_unique<ScriptPlugin>(owner_, name, components.GetFile(name).GetPathString(),
                                          std::move(members));
}

void PluginList::LoadScriptPlugins() {
    for (const ComponentName& name : owner_.GetPluginComponents().ListComponents())
        AddWithoutCommand(LoadScript(name));
    // Once after the loop, as each call rebuilds the whole table.
    RegisterCommands();
}

std::unique_ptr<Plugin> PluginList::LoadLibrary(const String& name) const {
    const DiskFile file(owner_.GetPluginsFolder(), name,
                        ResId(Texts::PluginLibraryExtension).GetString());
    return file.Exists() ? std::make_unique<DllPlugin>(owner_, name, file.GetPathString())
                         : nullptr;
}

void PluginList::LoadDllPlugins() {
    // The scanning program puts it there for itself.
    const String scanner = u"Quorvatek Pictorune"_s;
    const DiskFolder folder = owner_.GetPluginsFolder();
    for (const DiskFile& file :
         folder.ListFiles({ResId(Texts::PluginLibraryExtension).GetString()})) {
        const String name = file.GetNameWithoutExtension();
        if (name == scanner) continue;
        const bool isAdded =
            AddWithoutCommand(std::make_unique<DllPlugin>(owner_, name, file.GetPathString()));
        if (CompositeLogger* const log = GetStartupLogger())
            log->WriteLine(name + (isAdded ? u" plugin loaded" : u" plugin NOT loaded"));
    }
    // Sorts the whole list, scripts too, without regard to case: "alpha" stands before "Beta".
    // Equal names keep their order. Each plug-in keeps the command number it was made with.
    std::ranges::stable_sort(plugins_, [](const auto& a, const auto& b) {
        return a->GetName().ToUpper() < b->GetName().ToUpper();
    });
    RegisterCommands();
}

bool PluginList::AddByName(const String& path) {
    if (FindByPath(path)) return true;
    // Scripts come before libraries. Once a script has this path, its result is final, and no
    // library is tried even if loading it fails.
    for (const ComponentName& name : owner_.GetPluginComponents().ListComponents())
        if (name.ToPathText() == path) return Add(LoadScript(name));
    return Add(LoadLibrary(path));
}

void PluginList::Remove(const Plugin& plugin) {
    // The plug-in has to be in the list, since erasing at the end is undefined. Both callers get
    // it from FindByPath. This destroys it, so their pointer is dead afterwards.
    plugins_.erase(std::find_if(plugins_.begin(), plugins_.end(),
                                [&](const auto& each) { return each.get() == &plugin; }));
}

void PluginList::Unload(const String& path) {
    if (Plugin* const plugin = FindByPath(path)) {
        plugin->Terminate(false);
        Remove(*plugin);
    }
    RegisterCommands();
}

void PluginList::Delete(const String& path) {
    Plugin* const plugin = FindByPath(path);
    // The order matters: libraries are ruled out first, then the plug-in is asked, and only then
    // is the file deleted. The plug-in leaves the list only if all of that succeeds.
    if (plugin && !plugin->IsDllPlugin() && plugin->Uninstall() &&
        owner_.GetPluginComponents().DeleteComponent(plugin->GetComponentName())) {
        // Has to come before AddByName, which would otherwise find the old one under this path and
        // load nothing.
        Remove(*plugin);
        AddByName(path); // one that came with the program stood behind the user's
    }
    RegisterCommands();
}

bool PluginList::TerminateAll(bool force) {
    if (force) {
        // Nobody is asked here; what has to be cleaned up is left to the destructors.
        plugins_.clear();
        return true;
    }
    // Asks in order and stops at the first refusal. If the third of five refuses, the first two
    // go, three stay and the answer is false; the last two were not asked.
    const auto refusing = std::find_if(plugins_.begin(), plugins_.end(),
                                       [](const auto& each) { return !each->Terminate(false); });
    plugins_.erase(plugins_.begin(), refusing);
    RegisterCommands();
    return plugins_.empty();
}

void PluginList::RegisterCommands() {
    std::vector<CommandTable::PluginCommand> commands;
    for (const auto& plugin : plugins_)
        commands.push_back({plugin->GetCommandId(), plugin->GetPath()});
    // Replaces the earlier list as a whole, so commands of plug-ins that have gone drop out.
    CommandTable::Get().SetPluginCommands(std::move(commands));
}

// --- What all are told ---

bool PluginList::RunCommand(int commandId, bool fromToolbarPopup) {
    // After an error Guard answers false, so the command goes on to the next plug-in.
    for (const auto& plugin : plugins_)
        if (Guard(*plugin, true, [&] { return plugin->RunCommand(commandId, fromToolbarPopup); }))
            return true;
    return false;
}

bool PluginList::OpenFile(const FileName& file) {
    // Stops at the first that opens the file.
    return std::any_of(plugins_.begin(), plugins_.end(),
                       [&](const auto& each) { return each->OpenFile(file); });
}

void PluginList::AddFileTypes(std::vector<PluginFileTypeGroup>& groups) const {
    for (const auto& plugin : plugins_)
        plugin->AddFileTypes(groups);
}

void PluginList::Resized(int width, int height) {
    for (const auto& plugin : plugins_)
        plugin->Resized(width, height);
}

void PluginList::Moved(int x, int y) {
    for (const auto& plugin : plugins_)
        plugin->Moved(x, y);
}

void PluginList::DisplayChange(int bitsPerPixel, int width, int height) {
    for (const auto& plugin : plugins_)
        plugin->DisplayChange(bitsPerPixel, width, height);
}

// Goes to all of them, because the list does not record whose item a command is.
void PluginList::SetMenuItemChecked(int commandId, bool isOn) {
    for (const auto& plugin : plugins_)
        plugin->SetMenuItemChecked(commandId, isOn);
}

void PluginList::SetMenuItemEnabled(int commandId, bool isOn) {
    for (const auto& plugin : plugins_)
        plugin->SetMenuItemEnabled(commandId, isOn);
}
