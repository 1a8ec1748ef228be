#pragma once

#include "core/containers/hash_table.h"
#include "gui/managed_window.h"
#include "gui/scrollbar_callback.h"

#include <functional>
#include <vector>

class DiskFile;
class GuiControlWindow;
class Icon;
class StatusBar;

// Base of the frame and its documents: a window with a toolbar at the top, a status bar at the
// bottom and scroll bars.
class GuiOverlappedWindow : public ManagedWindow, public ScrollbarCallback {
public:
    // Which scroll bars to start with.
    enum ScrollFlag { kHorizontalBar = 0x80, kVerticalBar = 0x100 };

    GuiOverlappedWindow();
    explicit GuiOverlappedWindow(const String& title, int scrollFlags = 0);
    GuiOverlappedWindow(const String& title, const GuiWindow* parent, int x, int y, int width,
                        int height, int scrollFlags);
    ~GuiOverlappedWindow() override;

    void SetToolbar(GuiControlWindow* toolbar) { toolbar_ = toolbar; }
    GuiControlWindow* GetToolbar() const { return toolbar_; }
    void SetStatusBar(StatusBar* bar);
    StatusBar* GetStatusBar() const { return statusBar_; }
    // Gives the bars their places in a client area of that size; for OnSize.
    void LayoutBars(int width, int height);

    // What the status bar says about a menu item while the menu is open.
    void AddMenuHelp(int command, int textId) { menuHelp_.Set(command, textId); }

    void SetScrollPos(bool isHorizontal, int position);
    int GetScrollPos(bool isHorizontal) const;
    void SetScrollRange(bool isHorizontal, int minimum, int maximum, int page);
    void GetScrollRange(bool isHorizontal, int& minimum, int& maximum, int& page) const;
    bool IsActiveWindow() const;
    // When the present message has been handled: for what may close windows that it came from.
    void DoLater(std::function<void()> work);

    virtual void SetIcon(const Icon& icon);
    virtual void ShowScrollBar(bool isHorizontal, bool isShown);

    virtual void OnSettingChange(const String& section);
    virtual bool OnSysCommand(int command); // true: done
    // Changes how large the window is when maximised, and where.
    virtual void GetFullScreenGeometry(POINT& maxSize, POINT& maxPosition, POINT& maxTrackSize,
                                       bool isTopLevel);
    virtual void OnFileDropped(const DiskFile& file);
    virtual void OnMove(int x, int y);
    virtual void OnNonClientMouseMove(int x, int y);
    virtual void OnSetFocus() {}
    virtual void OnKillFocus() {}
    virtual void OnHelp(bool isMenuItem, int id, int contextId);
    virtual void OnAppActivated() {}
    virtual void OnAppDeactivated() {}
    virtual bool OnChildLeftButtonDown(int x, int y);
    virtual bool OnChildRightButtonDown(int x, int y);
    virtual void OnCommandLineReceived(const String& commandLine); // from another copy
    virtual void OnStripCommand() {} // chosen from the menu strip of full-screen mode

    void OnMenuItemSelected(int id) override;
    void OnExitMenuLoop() override;
    void OnScrollBar(GuiScrollBar*, ScrollCode, int) override {}

    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;

protected:
    // Forgets the window that goes, then tells the object, which may be deleted by that.
    void HandleDestroy();

private:
    void ReceiveCopyData(HWND window, LPARAM record);
    void ReceiveCommandLine(HWND window, LPARAM text);
    void TakeDroppedFiles(WPARAM drop);
    void DoWithoutDialog(std::function<void()> work);
    void DoWaitingWork();

    std::vector<std::function<void()>> waitingWork_;
    GuiControlWindow* toolbar_ = nullptr;
    StatusBar* statusBar_ = nullptr;
    TVHashTable<int, int> menuHelp_;
};

// Lets the window's object change the sizes that WM_GETMINMAXINFO asks for.
void AskFullScreenGeometry(HWND window, LPARAM minMaxInfo, bool isTopLevel);
