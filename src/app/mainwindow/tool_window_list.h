#pragma once

#include <memory>
#include <vector>

class GuiWindow;
class ToolWindowHost;
class TreeNode;
class VellomarMainWindowCallback;
class VellomarToolWindow;

// The windows around the score: which there are, and which of them the user wants to see.
class ToolWindowList {
public:
    ToolWindowList(ToolWindowHost& host, VellomarMainWindowCallback& followers);
    ~ToolWindowList();

    // By the command that shows and hides it; null when there is no such window.
    VellomarToolWindow* Find(int command) const;
    void Toggle(VellomarToolWindow& window);
    void SetShown(VellomarToolWindow& window, bool isShown);
    std::vector<const GuiWindow*> GetVisible() const;

    // All of them at once, and back as they were.
    void ToggleAll();
    bool AreHidden() const { return areHidden_; }
    void SetAlpha(int alpha, int videoAlpha); // 255: solid

    // As children of the preferences.
    void Load(const TreeNode& preferences);
    void Store(TreeNode& preferences) const;

private:
    VellomarMainWindowCallback& followers_;
    std::vector<std::unique_ptr<VellomarToolWindow>> windows_;
    bool areHidden_ = false;
};
