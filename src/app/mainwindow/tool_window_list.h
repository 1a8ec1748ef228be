#pragma once

#include "toolwindows/tool_window_host.h"

#include <memory>
#include <vector>

class TreeNode;
class VellomarMainWindow;

// The windows around the score: which there are, which of them the user wants to see, and what they
// get of the main window.
class ToolWindowList : public ToolWindowHost {
public:
    explicit ToolWindowList(VellomarMainWindow& window);
    virtual ~ToolWindowList();

    // By the command that shows and hides it; null when there is no such window.
    VellomarToolWindow* Find(int command) const;
    void Toggle(VellomarToolWindow& window);
    void SetShown(VellomarToolWindow& window, bool isShown);
    bool IsShown(int command) const; // by the command; also the one that hides all
    std::vector<const GuiWindow*> GetVisible() const;

    // All of them at once, and back as they were.
    void ToggleAll();
    void SetAlpha(int alpha, int videoAlpha); // 255: solid

    // As children of the preferences.
    void Load(const TreeNode& preferences);
    void Store(TreeNode& preferences) const;

    GuiWindow& GetFrame() override;
    ScoreViewOwner& GetViewOwner() override;
    TransportHost& GetTransport() override;
    SamplerManager& GetSamplePlayer() const override;
    PlaybackPreferences& GetPlaybackPreferences() override;
    PartsHost& GetPartsHost() override;
    NotAgainMessages& GetNotAgainMessages() override;
    bool CarriesOut(int command) const override;
    OpenScore* FindScore(const ScoreView& view) const override;
    VideoClip* GetFilm(const OpenScore& score) const override;
    RECT GetToolWindowArea() const override;
    void AddObserver(VellomarMainWindowCallback& observer) override;
    void RemoveObserver(VellomarMainWindowCallback& observer) override;
    void ShowToolWindow(VellomarToolWindow& window) override { SetShown(window, true); }
    void HideToolWindow(VellomarToolWindow& window) override { SetShown(window, false); }
    bool AreToolWindowsHidden() const override { return areHidden_; }

private:
    VellomarMainWindow& window_;
    bool areHidden_ = false;
    std::vector<std::unique_ptr<VellomarToolWindow>> windows_; // they ask the list until they go
};
