#pragma once

#include "platform/menus/popup_menu.h"
#include "platform/messages.h"

#include <memory>
#include <string>

namespace platform {

struct MenuPlace;

// One session with open menus, from the first pop-up or selected bar item to the choice. Keeps the
// message loop going, so that timers and playback go on.
class MenuTracker {
public:
    // `bar` is the window whose bar takes part, if any. All messages go to `owner`.
    MenuTracker(HWND owner, HWND bar, bool notifies);
    ~MenuTracker();
    MenuTracker(const MenuTracker&) = delete;
    MenuTracker& operator=(const MenuTracker&) = delete;
    static MenuTracker* Current();

    void Begin(HMENU menu);
    void OpenBarItem(int index, bool selectFirst);
    void SelectBarItem(int index);
    void OpenPopup(HMENU menu, POINT corner, UINT alignment);
    void Run();
    void Choose(const MenuItem& item, bool isSystemCommand);

    HWND Bar() const { return bar_; }
    HWND Owner() const { return owner_; }
    int BarItem() const { return barItem_; }
    HMENU RootMenu() const { return root_; }
    UINT Chosen() const { return chosen_; }
    bool ChoseSystemCommand() const { return choseSystemCommand_; }
    bool WasChosenByMouse() const { return byMouse_; }

private:
    bool HandleMouse(const MSG& message);
    bool HandleKey(const MSG& message);
    void HandleCharacter(WCHAR character);
    void MoveTo(POINT pointer);
    void Press(const MSG& message);
    void Release(POINT pointer);
    void EnterSelected();
    void OpenSubMenu(bool selectFirst);
    void Close(size_t levels); // keeps so many
    void StepBar(int step);
    void StepLeft();
    void StepRight();
    int BarItemAt(POINT pointer) const;
    PopupMenu* PopupAt(POINT pointer) const;
    void AnnounceOpening(HMENU menu, int placeInParent);
    void AnnounceSelection(const Menu* menu, int index);
    PopupMenu* Top() const { return popups_.empty() ? nullptr : popups_.back().get(); }

    HWND owner_;
    HWND bar_;
    bool notifies_;
    HMENU root_ = nullptr;
    MenuTracker* outer_;
    std::vector<std::unique_ptr<PopupMenu>> popups_;
    int barItem_ = -1;
    bool isDone_ = false;
    bool byMouse_ = false;
    bool ignoresRelease_ = true; // of the press that opened the menu
    POINT openedAt_{};
    UINT chosen_ = 0;
    bool choseSystemCommand_ = false;
};

} // namespace platform
