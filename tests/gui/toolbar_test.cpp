/*
 * Drives a toolbar and bitmap buttons with mouse messages sent straight to their windows, and
 * compares the commands and callbacks that come out. Send runs the window procedure before it
 * returns, so direct effects can be checked at once, while posted ones wait until HandleMessages
 * empties the thread's queue. Owner and Listener write down what they hear, in order, as text.
 */
#include "gui/application/gui_application.h"
#include "gui/application/gui_framework.h"
#include "gui/gui_popup_window.h"
#include "gui/toolbar/gui_toolbar.h"
#include "gui/toolbar/toolbar_owner.h"
#include "platform/window.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace {

struct TestApplication : GuiApplication {
    void Run() override {}
};

struct Owner : ToolbarOwner {
    std::vector<std::string> heard;
    // The kind of click goes into the text, so one list keeps the order of both: "run 12" for the
    // item, "arrow 12" for its arrow.
    bool ToolbarCommand(GuiToolbar*, int command, bool isDropDown) override {
        heard.push_back((isDropDown ? "arrow " : "run ") + std::to_string(command));
        return true;
    }
    // Leaves the list empty, so that the next check sees later commands alone.
    std::vector<std::string> Take() { return std::exchange(heard, {}); }
};

struct Listener : BitmapButtonCallback {
    std::string heard;
    void ButtonPressed(BitmapButton*) override { heard += 'p'; }
    void ButtonReleased(BitmapButton*) override { heard += 'r'; }
};

void Send(const GuiWindow& window, UINT message, int x, int y = 5) {
    SendMessage(window.GetHandle(), message, MK_LBUTTON, MAKELPARAM(x, y));
}

void Click(const GuiWindow& window, int x) {
    Send(window, WM_LBUTTONDOWN, x);
    Send(window, WM_LBUTTONUP, x);
}

void HandleMessages() {
    MSG message;
    // PeekMessage answers false on an empty queue, where GetMessage would wait.
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
        DispatchMessage(&message);
}

class Toolbars : public testing::Test {
protected:
    void SetUp() override { StartGuiFramework(); }
    TestApplication application;
    GuiPopupWindow window{String(), 0, 0, 300, 50, 0};
};

} // namespace

TEST_F(Toolbars, RunTheItemThatWasPressedAndReleased) {
    Owner owner;
    GuiToolbar bar(&window, 1);
    bar.SetOwner(&owner);
    bar.SetHeights(20, 20);
    bar.AddPlainItem(11, u"First", false, false, false);
    bar.AddPlainItem(12, u"Second", false, true, false);
    RECT first{}, second{};
    ASSERT_TRUE(bar.GetItemRect(11, first));
    ASSERT_TRUE(bar.GetItemRect(12, second));
    EXPECT_EQ(first.right - first.left, 42);
    EXPECT_EQ(second.right - second.left, 54);

    using Heard = std::vector<std::string>;
    Click(bar, 5);
    // The arrow takes the last 11 pixels: right - 12 still runs the item, right - 11 reports the
    // arrow.
    Click(bar, second.right - 12);
    Click(bar, second.right - 11);
    EXPECT_EQ(owner.Take(), (Heard{"run 11", "run 12", "arrow 12"}));
    // A press on one item and a release on another runs neither, and a disabled item runs nothing;
    // one Take checks both.
    Send(bar, WM_LBUTTONDOWN, 5);
    Send(bar, WM_LBUTTONUP, second.left + 1);
    bar.EnableItem(11, false);
    Click(bar, 5);
    EXPECT_EQ(owner.Take(), Heard());

    bar.RemoveItem(11);
    EXPECT_FALSE(bar.HasItem(11));
    // Item 12 has moved to the front, so the same x now meets it.
    Click(bar, 5);
    EXPECT_EQ(owner.Take(), Heard{"run 12"});
}

TEST_F(Toolbars, ButtonsKeepTheirStateAndReportTheirClicksLater) {
    Listener listener;
    BitmapButton latching(&window, &listener, 1, 0, 0, BitmapButton::kLatching, {});
    Click(latching, 5);
    EXPECT_TRUE(latching.IsDown());
    EXPECT_EQ(listener.heard, "p");
    // The press was reported directly; the release is a posted message and arrives here.
    HandleMessages();
    EXPECT_EQ(listener.heard, "pr");
    Send(latching, WM_LBUTTONDOWN, 5);
    Send(latching, WM_LBUTTONUP, 50);
    EXPECT_TRUE(latching.IsDown());

    listener.heard.clear();
    BitmapButton push(&window, &listener, 2, 0, 0, BitmapButton::kPressAndRelease, {});
    Send(push, WM_LBUTTONDOWN, 5);
    EXPECT_TRUE(push.IsDown());
    // Leaving while the button is held counts as a release and coming back as a press, so in, out,
    // in and out gives "prpr". Letting go outside adds nothing.
    Send(push, WM_MOUSEMOVE, 50);
    EXPECT_FALSE(push.IsDown());
    Send(push, WM_MOUSEMOVE, 5);
    EXPECT_TRUE(push.IsDown());
    Send(push, WM_MOUSEMOVE, 50);
    Send(push, WM_LBUTTONUP, 50);
    HandleMessages();
    EXPECT_FALSE(push.IsDown());
    EXPECT_EQ(listener.heard, "prpr");
}

// The mouse is needed there: a menu may have opened over the button.
TEST_F(Toolbars, AHotButtonLetsGoOfTheMouseBelowAnotherWindow) {
    window.Show();
    BitmapButton button(&window, nullptr, 1, 0, 0, BitmapButton::kPush, {});
    button.Show();
    Send(button, WM_MOUSEMOVE, 5);
    EXPECT_TRUE(button.HasCapture());
    // Covers the same rectangle as the first window, so the next move has the same coordinates but
    // another window on top.
    GuiPopupWindow above(String(), 0, 0, 300, 50, 0);
    above.Show();
    Send(button, WM_MOUSEMOVE, 5);
    EXPECT_FALSE(button.HasCapture());
}
