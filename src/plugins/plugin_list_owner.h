#pragma once

#include "core/text/utf16_string.h"
#include "platform/types.h"

#include <memory>
#include <vector>

class DiskFile;
class DiskFolder;
class GuiMenu;
class GuiToolbar;
class GuiWindow;
class Plugin;
class PluginList;
class ProgressDialog;
class StringList;
class VellomarComponentManager;
struct ScannedInstrumentRecord;

// An item that a library adds to one of the main menus; the text "-" is a separator.
struct PluginMenuItem {
    int menu; // the menu's place in the menu bar
    int commandId;
    String text;
};

// The program as plug-ins reach it.
class PluginListOwner {
public:
    virtual PluginList& GetPluginList() = 0;
    virtual VellomarComponentManager& GetPluginComponents() = 0;
    virtual DiskFolder GetPluginsFolder() const = 0; // the user's

    // --- Runs. PluginRun calls these two. ---

    // The name is that of the step that can be undone. A run inside another one belongs to it.
    virtual void PluginRunStarting(const String& name) = 0;
    virtual void PluginRunFinished(const String& name) = 0;
    virtual void ShowMessage(const String& text) = 0;
    // The location is a method's full name: "Tools/Name::Method". Lines count from 0.
    virtual void ShowPluginError(Plugin& plugin, const String& location, int line,
                                 bool openEditor) = 0;

    // --- Menus ---

    // The categories are sub-menus of the Plug-ins menu, which come and go with their commands.
    virtual void AddToPluginsMenu(int commandId, const String& text,
                                  const StringList& categories) = 0;
    virtual void RemoveFromPluginsMenu(int commandId, const StringList& categories) = 0;
    virtual void AddMenuItems(const std::vector<PluginMenuItem>& items) = 0;
    virtual void RemoveMenuItems(const std::vector<PluginMenuItem>& items) = 0;
    virtual void SetMenuBar(GuiMenu& menu, int windowMenu) = 0;
    virtual bool HandleMenuCommand(GuiMenu* menu, int commandId) = 0;
    virtual int ShowPopupMenu(GuiMenu& menu, int alignment, int flags, int x, int y) = 0;

    // --- What libraries ask for ---

    virtual void PluginWindowDestroyed() = 0;
    virtual GuiToolbar* GetPluginToolbar() = 0; // null: there is none
    virtual HWND GetMainWindowHandle() const = 0;
    virtual HWND GetMDIClientHandle() const = 0;
    virtual void SetStatusText(const String& text) = 0;
    // Kind 0 is an error, 1 a warning. A bar or beat below 0 is left out.
    virtual void AddResultsMessage(const String& score, const String& stave, int kind, int bar,
                                   int beat, const String& message) = 0;
    virtual void UpdateResults() = 0;
    virtual void UpdateProgress() = 0;
    virtual bool OpenScoreFile(const DiskFile& file, bool isTemporary) = 0;
    virtual std::unique_ptr<ProgressDialog> CreateProgressDialog(const String& title) = 0;
    virtual bool ChooseTransposingInstruments(ScannedInstrumentRecord* records, int count) = 0;

protected:
    ~PluginListOwner() = default;
};
