#include "platform/common_controls.h"
#include "platform/time.h"
#include "platform/window/test_window.h"

#include <gtest/gtest.h>

namespace {

class ToolTipTest : public testing::Test {
protected:
    ToolTipTest()
        : owner(WS_POPUP | WS_VISIBLE, nullptr, {100, 100, 300, 300}),
          tip(CreateWindowEx(0, u"tooltips_class32", nullptr, WS_POPUP | TTS_ALWAYSTIP, 0, 0, 0, 0,
                             owner, nullptr, nullptr, nullptr)) {
        SendMessage(tip, TTM_SETDELAYTIME, TTDT_INITIAL, 1);
        SendMessage(tip, TTM_SETDELAYTIME, TTDT_RESHOW, 1);
    }
    ~ToolTipTest() override { DestroyWindow(tip); }

    void Tell(UINT message, UINT flags, UINT_PTR id, const WCHAR* text, RECT area = {},
              WPARAM wParam = 0) {
        TOOLINFO info{sizeof info, flags, owner, id, area, nullptr, const_cast<WCHAR*>(text), 0};
        SendMessage(tip, message, wParam, reinterpret_cast<LPARAM>(&info));
    }
    bool IsShownAt(const char* move) {
        Drive({move});
        Sleep(5);
        PumpMessages();
        return IsWindowVisible(tip);
    }

    TestWindow owner;
    HWND tip;
};

TEST_F(ToolTipTest, ShowsOverRectanglesWithText) {
    Tell(TTM_ADDTOOL, TTF_SUBCLASS, 1, u"First", {0, 0, 50, 50});
    Tell(TTM_ADDTOOL, TTF_SUBCLASS, 2, u"", {50, 0, 100, 50});
    EXPECT_FALSE(IsShownAt("move 250 250"));
    EXPECT_TRUE(IsShownAt("move 120 120"));
    EXPECT_FALSE(IsShownAt("move 170 120")) << "an empty text shows nothing";
    Tell(TTM_UPDATETIPTEXT, 0, 2, u"Second");
    IsShownAt("move 250 250");
    EXPECT_TRUE(IsShownAt("move 170 120"));
    Drive({"press left", "release left"});
    EXPECT_FALSE(IsShownAt("move 172 120")) << "after a press only another tool has a tip";
    EXPECT_TRUE(IsShownAt("move 120 120"));
    Tell(TTM_DELTOOL, 0, 1, nullptr);
    EXPECT_FALSE(IsShownAt("move 121 120"));
}

// As the menu bar of the full screen, which comes when the pointer reaches the upper edge.
TEST_F(ToolTipTest, GoesWhenAWindowCoversItsTool) {
    Tell(TTM_ADDTOOL, TTF_SUBCLASS, 1, u"First", {0, 0, 100, 100});
    ASSERT_TRUE(IsShownAt("move 120 180"));
    static HWND menu;
    const TestWindow bar(WS_POPUP, nullptr, {100, 100, 300, 120});
    menu = bar;
    static HHOOK hook;
    hook = SetWindowsHookEx(
        WH_MOUSE,
        [](int code, WPARAM message, LPARAM record) -> LRESULT {
            ShowWindow(menu, SW_SHOWNOACTIVATE);
            return CallNextHookEx(hook, code, message, record);
        },
        nullptr, 0);
    EXPECT_FALSE(IsShownAt("move 120 110"));
    UnhookWindowsHookEx(hook);
}

TEST_F(ToolTipTest, TrackedTipStandsWhereTold) {
    const auto id = reinterpret_cast<UINT_PTR>(owner.Handle());
    constexpr UINT kTracked = TTF_IDISHWND | TTF_TRACK | TTF_ABSOLUTE;
    Tell(TTM_ADDTOOL, kTracked, id, u"");
    SendMessage(tip, TTM_TRACKPOSITION, 0, MAKELPARAM(400, 200));
    Tell(TTM_TRACKACTIVATE, kTracked, id, nullptr, {}, TRUE);
    EXPECT_FALSE(IsWindowVisible(tip));
    Tell(TTM_UPDATETIPTEXT, kTracked, id, u"Bar 12");
    Tell(TTM_TRACKACTIVATE, kTracked, id, nullptr, {}, TRUE);
    EXPECT_TRUE(IsWindowVisible(tip));
    RECT place;
    GetWindowRect(tip, &place);
    EXPECT_EQ(place.left, 400);
    EXPECT_EQ(place.top, 200);
    Tell(TTM_TRACKACTIVATE, kTracked, id, nullptr, {}, FALSE);
    EXPECT_FALSE(IsWindowVisible(tip));
}

} // namespace
