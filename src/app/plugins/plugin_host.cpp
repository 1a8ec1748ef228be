/*
 * Connects the plug-ins to the main window: it loads them, routes their commands and menu items,
 * and brackets their runs. A command number goes through DoCommand and RunMenuItem to the plug-in
 * list, and what the list needs of the window comes back through the methods of PluginListOwner.
 * PluginRunStarting and PluginRunFinished have to be called in pairs because they count nested
 * runs. The outermost pair creates and ends the ScriptRun and the watch through which the user can
 * stop it.
 */
#include "app/plugins/plugin_host.h"

#include "app/application/vellomar_application.h"
#include "app/mainwindow/main_menu.h"
#include "app/mainwindow/main_toolbar.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/playback/vellomar_main_window_play.h"
#include "app/scripting/application_object.h"
#include "commands/command.h"
#include "commands/vellomar_command_set.h"
#include "core/logging/file_logger.h"
#include "core/resources/res_id.h"
#include "core/resources/resource.h"
#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "document/score.h"
#include "gui/dialogs/progress_dialog.h"
#include "gui/frame/mdi_client_window.h"
#include "gui/frame/status_bar.h"
#include "gui/window_procedure.h"
#include "platform/window.h"
#include "plugins/editor/edit_plugin_dialog.h"
#include "plugins/editor/edit_plugins_dialog.h"
#include "plugins/libraries/plugin_menu.h"
#include "plugins/plugin.h"
#include "scripting/script_constants.h"
#include "scripting/script_run.h"
#include "texts/plugins.h"
#include "view/score_view.h"

#include <algorithm>
#include <exception>

// windows_ receives *this before list_ is constructed, so the constructor of PluginWindows may do
// no more than keep the reference.
PluginHost::PluginHost(VellomarMainWindow& window)
    : window_(window), components_(ComponentKind::Plugins, &window.GetNotAgainMessages()),
      windows_(window, *this) {
    interpreter_.SetTraceCallback(&windows_);
    interpreter_.SetGlobal(u"Vellomar"_s, skRValue::Borrow(&window.GetScriptObject()));
    skInterpreter::SetCurrent(&interpreter_);
    LoadScriptConstants(LoadTreeNodeResource(ResId(150_tree)).get(), interpreter_);
    CommandTable::Get().SetNameMapper(this);
}

PluginHost::~PluginHost() {
    // Comes first, while the interpreter is still current and no member has been destroyed yet.
    list_.TerminateAll(true);
    CommandTable::Get().SetNameMapper(nullptr);
    skInterpreter::SetCurrent(nullptr);
}

void PluginHost::Load() {
    VellomarApplication::StartupLog(u"Loading plugins from " + GetPluginsFolder().GetPathString());
    components_.Rescan();
    list_.LoadScriptPlugins();
    list_.LoadDllPlugins();
    VellomarApplication::StartupLog(u"Plugins loaded");
}

DiskFolder PluginHost::GetPluginsFolder() const {
    return components_.GetUserFolder();
}

// As the preferences list them: "Blue Notes (Plug-in 1)".
bool PluginHost::MapCommandName(int command, String& name) const {
    // The number of a command is its place in the list: FirstPlugin + 2 gives index 2 and needs at
    // least three plug-ins. For unused numbers the name stays as it came in.
    const int index = command - Command::FirstPlugin;
    if (index < 0 || command > Command::LastPlugin || index >= list_.Count()) return false;
    name = list_.At(index)->GetName() + u" (" + name + u')';
    return true;
}

// --- Commands ---

bool PluginHost::CarriesOut(int command) {
    // Has to cover what DoCommand handles, since that takes every number it doesn't recognise for
    // the command of a plug-in.
    return (command >= Command::FirstPlugin && command <= Command::LastPlugin) ||
           command == Command::RunScript || command == Command::EditPlugins ||
           command == Command::PluginTraceWindow;
}

bool PluginHost::DoCommand(int command) {
    if (command == Command::PluginTraceWindow)
        windows_.ShowTrace();
    else if (command == Command::RunScript)
        windows_.ShowScriptLine();
    else if (command == Command::EditPlugins)
        EditPlugins();
    else
        return RunMenuItem(CommandTable::Get().GetId(command));
    return true;
}

void PluginHost::EditPlugins() {
    EditPluginsDialog(&window_, *this, unloaded_).DoModal();
    window_.SetCommandSet(window_.GetCommandSet()->GetName()); // keys stay with their plug-ins
}

// A plug-in may change anything: what plays has to end first.
bool PluginHost::RunMenuItem(int commandId) {
    // IsRunning is tested first, so nobody is asked during a run. A running plug-in and a refusal
    // both give false.
    if (IsRunning() || !window_.AskYesNoNotAgain(ResId(Texts::RunPluginWithoutFullUndo)))
        return false;
    VellomarMainWindowPlay& play = window_.GetPlay();
    // Only after the user has agreed, so that a refusal leaves the music playing.
    if (play.IsPlaying()) play.Stop();
    return list_.RunCommand(commandId, false);
}

// --- Runs ---

void PluginHost::PluginRunStarting(const String& name) {
    // A plug-in that runs inside another one raises the count from 1 to 2 and leaves here: it
    // shares the ScriptRun, the watch and the list of changed scores of the outer run.
    if (runs_++ > 0) return;
    windows_.RunStarting();
    run_ = std::make_unique<ScriptRun>(name, window_.GetViewOptions().keepsFingering);
    // These addresses serve only for comparison in WasChangedBeforeRun and are never followed.
    // They stay until the next outermost run begins.
    changedBeforeRun_.clear();
    for (const auto& score : window_.GetScores())
        if (score->GetScore().IsModified()) changedBeforeRun_.push_back(&score->GetScore());
    // Scripts see the score in front as the user does.
    if (const ScoreView* const view = window_.GetCurrentView())
        run_->SetPart(view->GetScore(), view->GetPart().part);
    // The watch notes which windows are open at this moment and disables those later. Windows that
    // the run opens itself are not among them, and the trace window is passed so that it can be
    // left out.
    watch_.emplace(window_, windows_.GetTraceWindow());
    interpreter_.SetStatementStepper(&*watch_);
}

bool PluginHost::WasChangedBeforeRun(const Score& score) const {
    return std::ranges::find(changedBeforeRun_, &score) != changedBeforeRun_.end();
}

// Half of a change is seldom what somebody wants.
void PluginHost::EndRun(const String& name) {
    // The count is above zero only while an exception unwinds the stack. A failing script is thus
    // recognised only if this is called during the unwinding, not after the exception has been
    // caught.
    const bool isBroken = std::uncaught_exceptions() > 0 || watch_->WasStopped();
    // The user is asked only if the run broke off and has changed something. A run that ended
    // normally keeps its changes without a question.
    if (isBroken && run_->HasChanges() &&
        !window_.AskYesNo(String(ResId(Texts::KeepWhatPluginMade), name)))
        run_->TakeBack();
    run_.reset();
    if (isBroken) window_.GetScriptObject().RunFailed();
}

void PluginHost::PluginRunFinished(const String& name) {
    // The counterpart of the early return in PluginRunStarting: from 2 to 1 the outer run goes on,
    // from 1 to 0 everything below is done.
    if (--runs_ > 0) return;
    // The interpreter holds a pointer into watch_, which has to be gone before the watch is
    // destroyed.
    interpreter_.SetStatementStepper(nullptr);
    try {
        // Needs the watch, which knows whether the user stopped the run. An exception must not get
        // out of here: another one may be unwinding already, and the watch still has to be
        // removed.
        EndRun(name);
    } catch (...) {
        ShowCaughtException();
    }
    // Its destructor enables the other windows again and returns the focus, so they stay blocked
    // while EndRun asks its question.
    watch_.reset();
    // What can't be undone has emptied the history after the views heard of it.
    if (auto* const toolbar = dynamic_cast<MainToolbar*>(window_.GetToolbar())) toolbar->Update();
}

void PluginHost::ShowMessage(const String& text) {
    window_.ShowMessage(text);
}

void PluginHost::ShowPluginError(Plugin& plugin, const String& location, int line,
                                 bool openEditor) {
    if (openEditor) EditPluginDialog(&window_, plugin.GetPath(), list_, location, line).DoModal();
}

// --- Menus ---

void PluginHost::AddToPluginsMenu(int commandId, const String& text, const StringList& categories) {
    window_.GetMainMenu().GetPlugins().Add(commandId, text, categories);
}

void PluginHost::RemoveFromPluginsMenu(int commandId, const StringList& categories) {
    window_.GetMainMenu().GetPlugins().Remove(commandId, categories);
}

void PluginHost::AddMenuItems(const std::vector<PluginMenuItem>& items) {
    for (const PluginMenuItem& item : items)
        if (GuiMenu* const menu = window_.GetMainMenu().GetMenuAt(item.menu))
            InsertBeforeLast(*menu, item);
}

// A separator has no id of its own: it goes with the command before it.
void PluginHost::RemoveMenuItems(const std::vector<PluginMenuItem>& items) {
    // Separators go in a first pass, because they are found through the command before them, which
    // the second pass deletes. With a command at position 4, its separator at 5 goes first, then
    // the command itself.
    const PluginMenuItem* previous = nullptr;
    for (const PluginMenuItem& item : items) {
        GuiMenu* const menu = window_.GetMainMenu().GetMenuAt(item.menu);
        // A second separator in a row keeps the same previous command: once the first is deleted,
        // the next one has moved up to the same position.
        if (item.text != u"-")
            previous = &item;
        else if (menu && previous && menu->HasItem(previous->commandId))
            menu->DeleteItemAt(menu->PositionOfId(previous->commandId) + 1);
    }
    for (const PluginMenuItem& item : items) {
        GuiMenu* const menu = window_.GetMainMenu().GetMenuAt(item.menu);
        if (menu && item.text != u"-") menu->DeleteItemAt(menu->PositionOfId(item.commandId));
    }
}

void PluginHost::SetMenuBar(GuiMenu& menu, int windowMenu) {
    window_.SetFrameMenu(&menu, windowMenu);
}

bool PluginHost::HandleMenuCommand(GuiMenu* menu, int commandId) {
    return window_.MenuCommand(menu, commandId);
}

int PluginHost::ShowPopupMenu(GuiMenu& menu, int alignment, int flags, int x, int y) {
    return menu.TrackPopup(window_, static_cast<UINT>(alignment), static_cast<UINT>(flags), x, y);
}
