/*
 * Checks that a tool tip comes and goes with the text of the place under the mouse. The control
 * has a text for its left half and an empty one for the rest, and the test looks for a visible tip
 * among the windows of the desktop.
 */
#include "gui/application/gui_framework.h"
#include "gui/custom_control.h"
#include "gui/gui_popup_window.h"
#include "platform/window.h"

#include <gtest/gtest.h>

namespace {

// Explains its left half.
struct Explained : CustomControl {
    explicit Explained(EventWindow* parent) : CustomControl(parent, u"All", 1, 0, 0, 100, 20) {}
    String GetToolTipText(POINT at) override { return at.x < 50 ? u"Left" : u""; }
};

// The tip that shows, null for none.
HWND ShownTip() {
    // Tips are top-level windows, so they are found among the desktop's children and not below the
    // control.
    for (HWND each = GetWindow(GetDesktopWindow(), GW_CHILD); each;
         each = GetWindow(each, GW_HWNDNEXT)) {
        WChar name[30];
        GetClassName(each, name, 30);
        if (IsWindowVisible(each) && String(name) == u"tooltips_class32") return each;
    }
    return nullptr;
}

} // namespace

TEST(ToolTipControl, TracksTheTextOfEachPlace) {
    StartGuiFramework();
    GuiPopupWindow window(String(), 0, 0, 200, 50, 0);
    window.Show();
    Explained control(&window);
    control.SetToolTip(true);
    const auto moveTo = [&](int x) {
        // The message is sent as well, so the control has handled the move before the next check.
        SetCursorPos(x, 5);
        SendMessage(control.GetHandle(), WM_MOUSEMOVE, 0, MAKELPARAM(x, 5));
    };
    moveTo(10);
    ASSERT_TRUE(ShownTip());
    const RECT place = GuiWindow(ShownTip()).GetScreenRectangle();
    EXPECT_EQ(place.left, 25);
    EXPECT_EQ(place.top, 20);
    moveTo(60);
    EXPECT_FALSE(ShownTip());
    moveTo(20);
    EXPECT_TRUE(ShownTip());
    SendMessage(control.GetHandle(), WM_MOUSELEAVE, 0, 0);
    EXPECT_FALSE(ShownTip());

    control.RemoveToolTip(); // the control goes on without it
    moveTo(10);
    EXPECT_FALSE(ShownTip());
}
