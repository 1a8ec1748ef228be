#pragma once

#include "core/non_copyable.h"
#include "gui/gui_popup_window.h"
#include "platform/window.h"

class MDIFrameWindow;

// The small window at the upper edge of the screen that shows the frame's menu in full-screen mode.
class FullScreenStrip : public GuiPopupWindow {
public:
    explicit FullScreenStrip(MDIFrameWindow& frame);
    ~FullScreenStrip() override;

    void ShowMenu();
    void HideMenu();
    bool IsShown() const { return isShown_; }
    bool IsMenuOpen() const { return isMenuOpen_; }
    bool IsAt(POINT onScreen) const;

    void OnEnterMenuLoop() override { isMenuOpen_ = true; }
    void OnExitMenuLoop() override { isMenuOpen_ = false; }
    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;

private:
    MDIFrameWindow& frame_;
    bool isShown_ = false;
    bool isMenuOpen_ = false;
};

// The frame on the whole screen, without its menu bar, for as long as the object lives.
class FullScreenMode : NonCopyable {
public:
    explicit FullScreenMode(MDIFrameWindow& frame);
    ~FullScreenMode();

    bool IsMenuShown() const { return strip_.IsShown(); }
    void HideMenu() { strip_.HideMenu(); }

private:
    static LRESULT WatchMouse(int code, WPARAM message, LPARAM record);
    void FollowMouse(UINT message, const MOUSEHOOKSTRUCT& mouse);
    void ShowFrameBorders(bool isShown);

    MDIFrameWindow& frame_;
    FullScreenStrip strip_;
    WINDOWPLACEMENT placement_{}; // before
    HHOOK hook_ = nullptr;
    bool isButtonDown_ = false;
};
