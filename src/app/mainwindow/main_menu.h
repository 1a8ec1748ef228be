#pragma once

#include "gui/menus/gui_menu.h"

class RecentFiles;
class VellomarCommandSet;
class VellomarMainWindow;

// The editor's menu bar. It follows the score in front: what can be done is enabled, what is on is
// checked, and undo and redo name their step.
class MainMenu : public GuiMenu {
public:
    explicit MainMenu(VellomarMainWindow& window);

    static constexpr int kWindowMenu = 9; // lists the open windows

    void UpdateCommandStates(); // a score came or went, or another set of shortcuts is in use
    void UpdateEditMenu();
    void UpdateRecentFiles(const RecentFiles& files);
    void CheckCommand(int command, bool isOn);
    void EnableCommand(int command, bool isOn);

private:
    void SetStepText(int command, int textId, const String* step);

    VellomarMainWindow& window_;
};
