/*
 * Stands in for the application towards the plug-in list, so that plug-ins can be loaded, run and
 * unloaded without a main window. Load writes a plug-in into the component store and has the list
 * read it from there. While plug-ins run, the list calls back through the PluginListOwner methods,
 * and those that matter to tests add a line to the log. Tests then compare that log, in order,
 * with TakeLog.
 */
#pragma once

#include "components/vellomar_component_manager.h"
#include "core/test_home.h"
#include "core/tree/tree_node.h"
#include "gui/dialogs/progress_dialog.h"
#include "gui/gui_window.h"
#include "plugins/plugin_list.h"
#include "plugins/plugin_list_owner.h"
#include "plugins/script_plugin.h"
#include "support/script_fixture.h"
#include "support/test_application.h"

// A program with plug-ins but without windows. It notes what they ask of it, a line each.
class PluginTest : public ScriptTest, public PluginListOwner {
protected:
    PluginTest() {
        // Deletes what the scan lists, so that plug-ins left behind by an earlier test do not add
        // their lines to the log or answer to a name.
        components.Rescan();
        for (const ComponentName& name : components.ListComponents())
            components.DeleteComponent(name, true);
    }
    // Forces out even plug-ins that refuse to go. It happens here because they still call back
    // into this object, whose log and components have to be alive.
    ~PluginTest() override { plugins.TerminateAll(true); }

    // Lays it among the user's plug-ins, and loads it.
    ScriptPlugin* Load(const StringList& categories, const String& name,
                       std::initializer_list<std::pair<const WChar*, const WChar*>> members) {
        TreeNode tree(name);
        for (const auto& [label, value] : members)
            tree.AddChild(String(label), String(value));
        ComponentName component{categories, name};
        // Replace lets a test load a name that is already stored.
        components.CreateComponent(component, tree, VellomarComponentManager::IfExists::Replace,
                                   TreeNodeForm::Text8);
        plugins.AddByName(component.ToPathText());
        // What was just stored is a script plug-in, which makes the cast valid. If the list did
        // not find it, the null pointer passes through the cast, and tests can check for that.
        return static_cast<ScriptPlugin*>(plugins.FindByPath(component.ToPathText()));
    }

    // Empties the log as it returns it, so the next call gives just what happened in between.
    std::string TakeLog() { return std::exchange(log, {}); }

    PluginList& GetPluginList() override { return plugins; }
    VellomarComponentManager& GetPluginComponents() override { return components; }
    DiskFolder GetPluginsFolder() const override { return components.GetUserFolder(); }

    void PluginRunStarting(const String& name) override { Note("start " + Narrow(name)); }
    void PluginRunFinished(const String& name) override { Note("end " + Narrow(name)); }
    void ShowMessage(const String& text) override { Note("message " + Narrow(text)); }
    void ShowPluginError(Plugin& plugin, const String& location, int line,
                         bool openEditor) override {
        // A call that does not ask for the editor leaves no line in the log.
        if (openEditor)
            Note("edit " + Narrow(plugin.GetPath()) + " at " + Narrow(location) + ' ' +
                 std::to_string(line));
    }

    void AddToPluginsMenu(int, const String& text, const StringList& categories) override {
        // Joins categories and text into a path: {"Tools"} and "Blue" are noted as "menu
        // Tools/Blue".
        Note("menu " + Narrow(ComponentName(categories, text).ToPathText()));
    }
    void RemoveFromPluginsMenu(int, const StringList&) override { Note("menu gone"); }
    void AddMenuItems(const std::vector<PluginMenuItem>& items) override {
        for (const PluginMenuItem& item : items)
            Note("item " + Narrow(item.text));
    }
    void RemoveMenuItems(const std::vector<PluginMenuItem>&) override { Note("items gone"); }
    void SetMenuBar(GuiMenu&, int) override {}
    bool HandleMenuCommand(GuiMenu*, int) override { return false; }
    int ShowPopupMenu(GuiMenu&, int, int, int, int) override { return 0; }

    void PluginWindowDestroyed() override {}
    GuiToolbar* GetPluginToolbar() override { return nullptr; }
    // There are no windows, so handles and toolbar are null, and requests for files or instruments
    // are declined.
    HWND GetMainWindowHandle() const override { return nullptr; }
    HWND GetMDIClientHandle() const override { return nullptr; }
    void SetStatusText(const String& text) override { Note("status " + Narrow(text)); }
    void AddResultsMessage(const String& list, const String& text, int, int, int,
                           const String&) override {
        Note("result " + Narrow(list) + ' ' + Narrow(text));
    }
    void UpdateResults() override {}
    void UpdateProgress() override {}
    bool OpenScoreFile(const DiskFile&, bool) override { return false; }
    std::unique_ptr<ProgressDialog> CreateProgressDialog(const String&) override { return nullptr; }
    bool ChooseTransposingInstruments(ScannedInstrumentRecord*, int) override { return false; }

    void Note(const std::string& line) { log += line + '\n'; }

    std::string log;
    TestApplication application;
    GuiWindow window;
    VellomarComponentManager components{ComponentKind::Plugins};
    // Has to stay the last member. It receives this object as its owner, so the log and the
    // components must be built before it and destroyed after it.
    PluginList plugins{*this};
};
