#pragma once

#include "app/plugins/plugins_menu.h"
#include "graphics/gui_brush.h"
#include "gui/menus/gui_menu.h"
#include "toolwindows/main_window_callback.h"

class RecentFiles;
class ScoreView;
class VellomarCommandSet;
class VellomarMainWindow;

// The editor's menu bar. It follows the score in front: what can be done is enabled, what is on is
// checked, and undo and redo name their step.
class MainMenu : public GuiMenu, public VellomarMainWindowCallback {
public:
    explicit MainMenu(VellomarMainWindow& window);

    static constexpr int kWindowMenu = 9; // lists the open windows

    void UpdateCommandStates(); // a score came or went, or another set of shortcuts is in use
    // What depends on the score, before the user sees it.
    void UpdateOpenMenu(HMENU popup);
    void UpdateRecentFiles(const RecentFiles& files);
    void ShowCreateMenu(ScoreView& view); // at the pointer
    PluginsMenu& GetPlugins() { return *plugins_; }
    GuiMenu* GetMenuAt(int place) const; // null when the bar has no such place
    void CheckCommand(int command, bool isOn);
    void EnableCommand(int command, bool isOn);

    // What would change a score is grey while it is played.
    void ActiveViewChanged(ScoreView*) override { UpdateCommandStates(); }
    void PlaybackStarted(ScoreView&) override { UpdateCommandStates(); }
    void PlaybackFinished(ScoreView&) override { UpdateCommandStates(); }
    void RecordingStarted(ScoreView&) override { ShowRecording(true); }
    void RecordingFinished(ScoreView&) override { ShowRecording(false); }

private:
    void RemoveWithSeparator(int menu, int command);
    void UpdateEditMenu(const ScoreView* view);
    void UpdateChecks(const ScoreView* view);
    void UpdatePartItems(const ScoreView* view);
    void UpdateStyleMenus(const ScoreView& view);
    void EnableSubMenus(bool isOn);
    void ShowRecording(bool isRecording);
    void SetStepText(int command, int textId, const String* step);
    void SetCommandText(int command, const String& text);

    VellomarMainWindow& window_;
    bool isRecording_ = false;
    GuiBrush background_{0xE2E2E2}; // between those of the title and of the toolbar
    // By their places in the bar, which shift while a document is maximised: the bar then begins
    // with its system menu.
    std::vector<std::unique_ptr<GuiMenu>> menus_;
    std::unique_ptr<PluginsMenu> plugins_;
};
