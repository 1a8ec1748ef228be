#pragma once

#include "app/plugins/plugin_run_watch.h"
#include "app/plugins/plugin_windows.h"
#include "commands/command_table.h"
#include "components/vellomar_component_manager.h"
#include "core/text/string_list.h"
#include "interpreter/sk_interpreter.h"
#include "plugins/plugin_list.h"
#include "plugins/plugin_list_owner.h"

#include <optional>

class ScriptRun;

// The plug-ins of the main window, and what they can ask of it.
class PluginHost : public PluginListOwner, private CommandTableNameMapper, NonCopyable {
public:
    explicit PluginHost(VellomarMainWindow& window);
    ~PluginHost();

    void Load(); // all that are installed
    bool IsRunning() const { return runs_ > 0; }

    // The commands of plug-ins, and those about plug-ins.
    static bool CarriesOut(int command);
    bool DoCommand(int command);
    bool RunMenuItem(int commandId); // asks the user first
    // The user had not saved it when the run began: no script throws that away unasked.
    bool WasChangedBeforeRun(const Score& score) const;
    // A script is about to ask or tell the user something.
    void WindowOpens() {
        if (watch_) watch_->WindowOpens();
    }
    // A script has made its changes known.
    void ScoreShown() {
        if (watch_) watch_->ShowChanges();
    }

    PluginList& GetPluginList() override { return list_; }
    VellomarComponentManager& GetPluginComponents() override { return components_; }
    DiskFolder GetPluginsFolder() const override;

    void PluginRunStarting(const String& name) override;
    void PluginRunFinished(const String& name) override;
    void ShowMessage(const String& text) override;
    void ShowPluginError(Plugin& plugin, const String& location, int line,
                         bool openEditor) override;

    void AddToPluginsMenu(int commandId, const String& text, const StringList& categories) override;
    void RemoveFromPluginsMenu(int commandId, const StringList& categories) override;
    void AddMenuItems(const std::vector<PluginMenuItem>& items) override;
    void RemoveMenuItems(const std::vector<PluginMenuItem>& items) override;
    void SetMenuBar(GuiMenu& menu, int windowMenu) override;
    bool HandleMenuCommand(GuiMenu* menu, int commandId) override;
    int ShowPopupMenu(GuiMenu& menu, int alignment, int flags, int x, int y) override;

    void PluginWindowDestroyed() override;
    GuiToolbar* GetPluginToolbar() override;
    HWND GetMainWindowHandle() const override;
    HWND GetMDIClientHandle() const override;
    void SetStatusText(const String& text) override;
    void AddResultsMessage(const String& score, const String& stave, int kind, int bar, int beat,
                           const String& message) override;
    void UpdateResults() override;
    void UpdateProgress() override;
    bool OpenScoreFile(const DiskFile& file, bool isTemporary) override;
    std::unique_ptr<ProgressDialog> CreateProgressDialog(const String& title) override;
    bool ChooseTransposingInstruments(ScannedInstrumentRecord* records, int count) override;

private:
    bool MapCommandName(int command, String& name) const override;
    void EditPlugins();
    void EndRun(const String& name);

    VellomarMainWindow& window_;
    VellomarComponentManager components_;
    skInterpreter interpreter_;
    PluginWindows windows_;
    PluginList list_{*this}; // its plug-ins are known to the interpreter
    StringList unloaded_;    // by the user, until the program ends: their paths
    int runs_ = 0;           // one inside the other
    std::unique_ptr<ScriptRun> run_;
    std::vector<const Score*> changedBeforeRun_;
    std::optional<PluginRunWatch> watch_;
};
