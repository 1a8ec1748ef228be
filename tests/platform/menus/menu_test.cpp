/*
 * Drives menus by simulated keys and clicks and checks which messages their owner gets. MenuFrame
 * builds a bar with File, Edit and a nested Recent menu, and drops the messages of its own making,
 * so that tests see just what they cause. RunCommand feeds the input and PumpMessages then
 * delivers what was posted, so commands are counted after it. TrackPopupMenu runs a loop of its
 * own and needs its input queued beforehand.
 */
#include "platform/menus.h"

#include "platform/display/control_commands.h"
#include "platform/window/test_window.h"

#include <gtest/gtest.h>

namespace {

struct MenuFrame : TestWindow {
    MenuFrame() : TestWindow(WS_POPUP | WS_VISIBLE, nullptr, {0, 0, 600, 400}) {
        HMENU file = CreatePopupMenu();
        AppendMenu(file, MF_STRING, 101, u"&Open...\tCtrl+O");
        AppendMenu(file, MF_SEPARATOR, 0, nullptr);
        AppendMenu(file, MF_STRING | MF_GRAYED, 102, u"&Save");
        HMENU recent = CreatePopupMenu();
        AppendMenu(recent, MF_STRING, 103, u"&First");
        // Recent stands at position 3, as the separator counts as an item too.
        AppendMenu(file, MF_POPUP, reinterpret_cast<UINT_PTR>(recent), u"&Recent");
        HMENU edit = CreatePopupMenu();
        AppendMenu(edit, MF_STRING | MF_CHECKED, 201, u"&Undo");
        bar = CreateMenu();
        AppendMenu(bar, MF_POPUP, reinterpret_cast<UINT_PTR>(file), u"&File");
        AppendMenu(bar, MF_POPUP, reinterpret_cast<UINT_PTR>(edit), u"&Edit");
        SetMenu(*this, bar);
        SetFocus(*this);
        // Posted messages have to arrive before Forget, or they would turn up in the counts of a
        // test.
        PumpMessages();
        Forget();
    }
    std::vector<WPARAM> Commands() const {
        std::vector<WPARAM> ids;
        // The whole wParam is kept: its high word is 0 for a choice in a menu and 1 for an
        // accelerator.
        for (auto& one : messages)
            if (one.message == WM_COMMAND) ids.push_back(one.wParam);
        return ids;
    }
    HMENU bar;
};

TEST(Menu, FindsItemsInSubMenusByIdAndLeavesPopUpsOut) {
    MenuFrame frame;
    // The answer is the state before the call, so the second call reports the grey set by the
    // first.
    EXPECT_EQ(EnableMenuItem(frame.bar, 103, MF_GRAYED), MF_ENABLED);
    EXPECT_EQ(EnableMenuItem(frame.bar, 103, MF_ENABLED), MF_GRAYED);
    EXPECT_EQ(CheckMenuItem(frame.bar, 999, MF_CHECKED), DWORD(-1));
    // An item that opens a menu has no command number and answers -1.
    EXPECT_EQ(GetMenuItemID(frame.bar, 0), UINT(-1));
    HMENU recent = GetSubMenu(GetSubMenu(frame.bar, 0), 3);
    ASSERT_TRUE(IsMenu(recent));
    // DeleteMenu destroys the menu below the item as well, which is why its handle is dead
    // afterwards.
    DeleteMenu(GetSubMenu(frame.bar, 0), 3, MF_BYPOSITION);
    EXPECT_FALSE(IsMenu(recent));
}

TEST(Menu, OpensByMouseAndPostsTheChoiceAfterItClosed) {
    MenuFrame frame;
    // A press opens it, a second one chooses the first item below.
    platform::RunCommand("click 10 10");
    platform::RunCommand("click 20 33");
    PumpMessages();
    // Only picks these kinds out of the messages and keeps their order: the command must come
    // after the end of the menu loop.
    EXPECT_EQ(
        frame.Only({WM_ENTERMENULOOP, WM_INITMENU, WM_INITMENUPOPUP, WM_EXITMENULOOP, WM_COMMAND}),
        (std::vector<UINT>{WM_ENTERMENULOOP, WM_INITMENU, WM_INITMENUPOPUP, WM_EXITMENULOOP,
                           WM_COMMAND}));
    EXPECT_EQ(frame.Commands(), std::vector<WPARAM>{101});
}

struct KeyCase {
    std::vector<const char*> keys;
    std::vector<WPARAM> commands;
};

TEST(Menu, ObeysTheKeyboard) {
    // A disabled item does nothing and leaves the menu open, so two escapes follow: one for the
    // pop-up, one for the bar. After F10 the three downs reach Open, Save and Recent, passing over
    // the separator, then right opens Recent at First and enter gives 103. In the last case escape
    // closes Edit but stays in the bar, so that F alone opens File.
    const KeyCase cases[] = {
        {{"alt+f", "o"}, {101}},
        {{"alt+f", "s", "escape", "escape"}, {}}, // disabled
        {{"alt+f", "r", "f"}, {103}},
        {{"alt", "right", "down", "enter"}, {201}},
        {{"f10", "down", "down", "down", "right", "enter"}, {103}},
        {{"alt", "alt"}, {}},
        {{"alt+f", "right", "enter"}, {201}},
        {{"alt+e", "escape", "f", "enter"}, {101}},
    };
    for (const KeyCase& one : cases) {
        MenuFrame frame;
        std::string name;
        for (const char* key : one.keys) {
            platform::RunCommand(std::string("key ") + key);
            name += std::string(key) + " ";
        }
        PumpMessages();
        EXPECT_EQ(frame.Commands(), one.commands) << name;
        // However the menu was left, its loop has ended as often as it began and the mouse is free
        // again.
        EXPECT_EQ(frame.Count(WM_ENTERMENULOOP), frame.Count(WM_EXITMENULOOP)) << name;
        EXPECT_EQ(GetCapture(), nullptr) << name;
    }
}

TEST(Menu, StaysClosedAfterAnAltClick) {
    // The click uses the Alt key up, so its release must not open the bar. A repeated key press
    // after the click must not count as a new one.
    for (const bool isHeldOn : {false, true}) { // then the key repeats itself
        MenuFrame frame;
        platform::RunCommand("keydown alt");
        platform::RunCommand("click 400 300");
        if (isHeldOn) platform::RunCommand("keydown alt");
        platform::RunCommand("keyup alt");
        platform::RunCommand("key escape");
        PumpMessages();
        EXPECT_EQ(frame.Count(WM_ENTERMENULOOP), 0) << isHeldOn;
    }
}

TEST(Menu, OffersNothingBelowADialog) {
    MenuFrame frame;
    // While the frame is disabled the choice is refused and posts nothing. The enabled round then
    // finds exactly one command, as none is left from the first.
    for (const bool isEnabled : {false, true}) {
        EnableWindow(frame, isEnabled);
        EXPECT_EQ(platform::RunCommand("choose 101") == "ok\n", isEnabled);
        PumpMessages();
        EXPECT_EQ(frame.Commands().size(), isEnabled ? 1u : 0u);
    }
}

TEST(Menu, EndsItsSelectionMessagesOnce) {
    MenuFrame frame;
    for (const char* key : {"key alt+f", "key down", "key escape", "key escape"})
        platform::RunCommand(key);
    PumpMessages();
    int ends = 0;
    // A high word of 0xFFFF marks the message that ends the selection. It must come once, although
    // two escapes close the menu step by step.
    for (auto& one : frame.messages)
        if (one.message == WM_MENUSELECT) ends += HIWORD(one.wParam) == 0xFFFF;
    EXPECT_EQ(ends, 1);
    EXPECT_GE(frame.Count(WM_MENUSELECT), 3);
}

TEST(Menu, PopUpAnswersTheChosenCommand) {
    TestWindow window;
    SetFocus(window);
    HMENU menu = CreatePopupMenu();
    AppendMenu(menu, MF_STRING, 7, u"&Cut");
    AppendMenu(menu, MF_STRING, 8, u"&Paste");
    // Queued before the menu opens, since TrackPopupMenu returns only when its loop has ended.
    platform::RunCommand("key p");
    // TPM_RETURNCMD gives the number of the item as the result, so no WM_COMMAND may follow.
    EXPECT_EQ(TrackPopupMenu(menu, TPM_RETURNCMD, 60, 60, 0, window, nullptr), 8);
    PumpMessages();
    EXPECT_EQ(window.Count(WM_COMMAND), 0);
    DestroyMenu(menu);
}

TEST(Menu, APressBesideItReachesWhatLiesBelow) {
    MenuFrame frame;
    platform::RunCommand("click 10 10");
    platform::RunCommand("click 400 300");
    PumpMessages();
    EXPECT_EQ(frame.Commands().size(), 0u);
    // The press on the bar does not count here. The one beside the menu closes it and is then
    // delivered to the frame.
    EXPECT_EQ(frame.Count(WM_LBUTTONDOWN), 1);
}

TEST(Menu, MeasuresAndDrawsItemsOfTheOwner) {
    struct Drawing : TestWindow {
        bool Handle(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) override {
            if (message == WM_MEASUREITEM) {
                auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
                item.itemWidth = 90;
                item.itemHeight = 33;
            } else if (message == WM_DRAWITEM) {
                auto& item = *reinterpret_cast<DRAWITEMSTRUCT*>(lParam);
                // Zero tells the owner that a menu asks, not a control.
                EXPECT_EQ(wParam, 0u);
                EXPECT_EQ(item.itemID, 9u);
                height = item.rcItem.bottom - item.rcItem.top;
            } else {
                return false;
            }
            result = TRUE;
            return true;
        }
        int height = 0;
    } window;
    SetFocus(window);
    HMENU menu = CreatePopupMenu();
    AppendMenu(menu, MF_OWNERDRAW, 9, nullptr);
    platform::RunCommand("key escape");
    TrackPopupMenu(menu, 0, 60, 60, 0, window, nullptr);
    // The height answered to WM_MEASUREITEM must come back in the rectangle of WM_DRAWITEM.
    EXPECT_EQ(window.height, 33);
    DestroyMenu(menu);
}

TEST(Accelerators, BringTheMenuUpToDateAndUseDisabledKeysUp) {
    MenuFrame frame;
    const ACCEL entries[] = {{FVIRTKEY | FCONTROL, 'O', 101}, {FVIRTKEY | FCONTROL, 'S', 102}};
    HACCEL table = CreateAcceleratorTable(entries, 2);
    auto press = [&](const char* key) {
        platform::RunCommand(key);
        int translated = 0;
        MSG message;
        while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
            translated += TranslateAccelerator(frame, table, &message);
        return translated;
    };
    EXPECT_EQ(press("key ctrl+o"), 1);
    // Save is grey: the key counts as translated but sends no command, so it does not go on to the
    // window as typing.
    EXPECT_EQ(press("key ctrl+s"), 1);
    // Shift is not part of the entry, so the key does not match.
    EXPECT_EQ(press("key ctrl+shift+o"), 0);
    EXPECT_EQ(frame.Commands(), std::vector<WPARAM>{MAKELONG(101, 1)});
    // The menu that holds the command is announced before each of the two matching keys, the
    // disabled one included, so that its owner can update the items first.
    EXPECT_EQ(frame.Count(WM_INITMENUPOPUP), 2);
    DestroyAcceleratorTable(table);
}

} // namespace
