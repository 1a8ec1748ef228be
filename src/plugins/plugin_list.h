#pragma once

#include "core/non_copyable.h"
#include "core/text/utf16_string.h"

#include <memory>
#include <vector>

class FileName;
class Plugin;
class PluginListOwner;
struct ComponentName;
struct PluginFileTypeGroup;

// The plug-ins that are loaded. The first 300 have a command number each, by their place, and can
// have keys, which stay with them; the others run from the menu alone.
class PluginList : NonCopyable {
public:
    explicit PluginList(PluginListOwner& owner);
    ~PluginList();

    PluginListOwner& GetOwner() const { return owner_; }

    int Count() const { return static_cast<int>(plugins_.size()); }
    Plugin* At(int index) const { return plugins_[index].get(); }
    // Each gives the first, and null when there is none.
    Plugin* FindByName(const String& name) const;
    Plugin* FindByPath(const String& path) const; // "Tools/Name"

    // Has it initialise itself, and shows the errors of that. False: it is not valid.
    bool Add(std::unique_ptr<Plugin> plugin);
    void LoadScriptPlugins(); // all that lie among the components
    void LoadDllPlugins();    // all that lie in the plug-ins folder
    // From its file. True when it is loaded afterwards.
    bool AddByName(const String& path);
    void Unload(const String& path); // its file stays
    void Delete(const String& path); // with its file, when it agrees and the user does
    // Without force those that refuse stay, and the answer is false.
    bool TerminateAll(bool force);

    // One that takes a command or a file keeps it from the others. An error in a plug-in is shown.
    bool RunCommand(int commandId, bool fromToolbarPopup);
    bool OpenFile(const FileName& file);
    void AddFileTypes(std::vector<PluginFileTypeGroup>& groups) const;

    void Resized(int width, int height);
    void Moved(int x, int y);
    void DisplayChange(int bitsPerPixel, int width, int height);
    void SetMenuItemChecked(int commandId, bool isOn);
    void SetMenuItemEnabled(int commandId, bool isOn);

private:
    std::unique_ptr<Plugin> LoadScript(const ComponentName& name) const;
    template <typename Call>
    bool Guard(Plugin& plugin, bool openEditor, Call call);
    bool AddWithoutCommand(std::unique_ptr<Plugin> plugin);
    std::unique_ptr<Plugin> LoadLibrary(const String& name) const;
    void Remove(const Plugin& plugin);
    void RegisterCommands();

    PluginListOwner& owner_;
    std::vector<std::unique_ptr<Plugin>> plugins_;
};
