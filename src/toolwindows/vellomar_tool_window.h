#pragma once

#include "gui/gui_popup_window.h"
#include "toolwindows/main_window_callback.h"
#include "toolwindows/window_anchors.h"

class ToolWindowHost;
class TreeNode;

// Base of the windows around the score: keypad, navigator, mixer ... It follows the view in front
// and hides without one; it stands where the user put it, seen from the main window; and it never
// keeps the keyboard, which stays with the score. Closing only hides it.
class VellomarToolWindow : public GuiPopupWindow, public VellomarMainWindowCallback {
public:
    ~VellomarToolWindow() override;

    int GetCommand() const { return setup_.command; } // shows and hides it
    const WChar* GetSettingsName() const { return setup_.settingsName; }

    // What the user wants; by itself that shows nothing.
    void SetShownByUser(bool isShown) { isShownByUser_ = isShown; }
    // Shows it if it is wanted now, and hides it if not.
    void UpdateVisibility();
    void Show() override; // only with a score, and when the user wants it
    virtual bool StaysDuringPlayback() const { return true; }
    void KeepOnScreen(); // as a whole

    virtual void SavePlacement(TreeNode& node) const;
    virtual void LoadPlacement(const TreeNode& node);

    void ActiveViewChanged(ScoreView* view) override;
    void PlaybackStarted(ScoreView&) override { UpdateVisibility(); }
    void PlaybackFinished(ScoreView&) override { UpdateVisibility(); }
    void RecordingStarted(ScoreView&) override { UpdateVisibility(); }
    void RecordingFinished(ScoreView&) override { UpdateVisibility(); }
    bool OnClose() override;
    void OnExitSizeMove() override;
    bool OnEraseBackground(HDC) override { return true; } // painting covers all

protected:
    static constexpr int kUsualStyle = kCaption | kSystemMenu | kToolWindow;
    struct Setup {
        int command;
        const WChar* settingsName;
        SIZE size{};
        WindowAnchors::Anchor horizontal = WindowAnchors::None;
        WindowAnchors::Anchor vertical = WindowAnchors::None;
        bool isShown = false; // at the first start
        int style = kUsualStyle;
    };
    VellomarToolWindow(ToolWindowHost& host, const Setup& setup);

    ToolWindowHost& GetHost() const { return host_; }
    ScoreView* GetView() const { return view_; } // in front; null: no score is open
    // What it creates shows, not what is selected. Null: the arrow, which creates nothing.
    const Tool* GetToolInUse() const;
    virtual bool CanShow() const { return true; }
    void ReturnFocus() const; // to the score

private:
    void PlaceInitially();

    ToolWindowHost& host_;
    const Setup setup_;
    WindowAnchors anchors_;
    ScoreView* view_ = nullptr;
    bool isShownByUser_;
    bool isPlaced_ = false;
};
