/*
 * Checks which handler a window message reaches and with what numbers. RecordingWindow turns each
 * handled call into a line of text, and the test compares these lines with the messages it sent.
 */
#include "gui/application/gui_framework.h"
#include "gui/child_window.h"
#include "gui/gui_popup_window.h"
#include "platform/window.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace {

// A window that writes down what it hears.
class RecordingWindow : public GuiPopupWindow {
public:
    RecordingWindow() : GuiPopupWindow(String(u"Recorder"), 10, 10, 200, 100, 0) {}

    std::vector<std::string> heard;

    void OnSize(int width, int height) override { Note("size", width, height); }
    void OnMouseDown(int button, KeyCode, int x, int) override { Note("down", button, x); }
    void OnMouseUp(int button, KeyCode, int x, int) override { Note("up", button, x); }
    bool OnMouseWheel(KeyCode, int amount, int, int) override {
        Note("wheel", amount);
        return true;
    }

private:
    void Note(std::string what, int a, int b = 0) {
        heard.push_back(what + " " + std::to_string(a) + " " + std::to_string(b));
    }
};

} // namespace

TEST(EventWindow, SortsMessagesToHandlers) {
    StartGuiFramework();
    RecordingWindow window;
    // Drops what the making of the window may have noted, such as its size.
    window.heard.clear();
    // A wheel step of 120 counts as 100, so 60 arrives as 50.
    SendMessage(window.GetHandle(), WM_MOUSEWHEEL, MAKELPARAM(0, 60), 0);
    SendMessage(window.GetHandle(), WM_MOUSEWHEEL, MAKELPARAM(0, -120), 0);
    SendMessage(window.GetHandle(), WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(5, 6));
    // Stays in the queue, as nothing fetches messages here; the expected list has one left click.
    PostMessage(window.GetHandle(), WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(5, 6));
    // Read without its sign, -7 would arrive as 65529.
    SendMessage(window.GetHandle(), WM_RBUTTONDOWN, MK_RBUTTON, MAKELPARAM(-7, 6));
    EXPECT_EQ(window.heard,
              (std::vector<std::string>{"wheel 50 0", "wheel -100 0", "down 1 5", "down 2 -7"}));
}
