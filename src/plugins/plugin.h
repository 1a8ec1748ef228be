#pragma once

#include "components/component_name.h"
#include "core/files/file_name.h"
#include "core/non_copyable.h"

#include <vector>

class PluginListOwner;

// The files that a library opens, as groups of the Open dialog. The two lists run side by side.
struct PluginFileTypeGroup {
    String name;
    StringList extensions; // without dots
    StringList descriptions;
};

// What users add to the editor's commands: a script, or a library in C. Most plug-ins care for few
// of the calls.
class Plugin : NonCopyable {
public:
    Plugin(PluginListOwner& owner, const ComponentName& name, const FileName& file);
    virtual ~Plugin() = default;

    const String& GetName() const { return name_.name; }
    // The folders below that of the plug-ins: the sub-menus that its command stands in.
    const StringList& GetCategories() const { return name_.folders; }
    const ComponentName& GetComponentName() const { return name_; }
    String GetPath() const { return name_.ToPathText(); } // "Tools/Name"
    const FileName& GetFile() const { return file_; }
    PluginListOwner& GetOwner() const { return owner_; }

    virtual bool IsDllPlugin() const = 0;
    virtual bool IsValid() const { return true; } // the list takes no other
    virtual bool Initialise() { return true; }
    virtual bool Terminate(bool /*force*/) { return true; } // false: it has to stay
    // True: the command is one of this plug-in.
    virtual bool RunCommand(int /*commandId*/, bool /*fromToolbarPopup*/) { return false; }
    virtual bool Uninstall() { return true; } // true: its file may be deleted

    virtual bool OpenFile(const FileName&) { return false; } // true: it has opened it
    virtual void AddFileTypes(std::vector<PluginFileTypeGroup>&) const {}

    // The main window's.
    virtual void Resized(int /*width*/, int /*height*/) {}
    virtual void Moved(int /*x*/, int /*y*/) {}
    virtual void DisplayChange(int /*bitsPerPixel*/, int /*width*/, int /*height*/) {}
    virtual void SetMenuItemChecked(int /*commandId*/, bool) {}
    virtual void SetMenuItemEnabled(int /*commandId*/, bool) {}

    int GetCommandId() const { return commandId_; } // of its menu item
    void SetCommandId(int id) { commandId_ = id; }

protected:
    void SetFile(const FileName& file) { file_ = file; }

private:
    PluginListOwner& owner_;
    const ComponentName name_;
    FileName file_;
    int commandId_;
};
