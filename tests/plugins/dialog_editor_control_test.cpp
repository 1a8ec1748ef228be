/*
 * Exercises the surface on which dialogs are designed, with real windows but without a user. The
 * fixture puts a DialogEditorControl into a popup window that records the notification codes it
 * receives. Tests add buttons, send them mouse and window messages directly, and read the state
 * back through GetItem. Items are addressed by their index, which is also their place in the tab
 * order, so deleting or renumbering changes what an index means.
 */
#include "gui/application/gui_framework.h"
#include "gui/gui_popup_window.h"
#include "platform/controls.h"
#include "platform/window.h"
#include "plugins/editor/dialog_editor_control.h"

#include <gtest/gtest.h>

namespace {

class DesignSurface : public testing::Test {
protected:
    class Window : public GuiPopupWindow {
    public:
        Window() : GuiPopupWindow(String(), 0, 0, 400, 300, 0) {}
        bool OnCommand(int, int code, HWND) override {
            // Codes are appended as decimal digits with nothing between them, so "24" stands for
            // code 2 followed by code 4.
            heard += String(code);
            return true;
        }
        String heard;
    };

    void SetUp() override {
        StartGuiFramework();
        window_ = std::make_unique<Window>();
        surface_ = std::make_unique<DialogEditorControl>(window_.get(), 100, 0, 0, 400, 300);
        window_->Show();
    }
    void TearDown() override {
        // The surface goes first, since it was given a plain pointer to the window and its own
        // window is a child of that one.
        surface_.reset();
        window_.reset();
    }

    // Returns false when the surface refuses the item; the test that fills the surface uses this
    // to stop.
    bool Add(const WChar* caption, int x, int y, int width = 100, int height = 25) {
        return surface_->AddItem({.className = u"BUTTON"_s,
                                  .caption = caption,
                                  .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP,
                                  .x = x,
                                  .y = y,
                                  .width = width,
                                  .height = height});
    }
    DialogEditorItem Get(int index) const {
        DialogEditorItem item;
        // An ASSERT cannot be used in a function that returns a value. After a failure the test
        // goes on with a default item.
        EXPECT_TRUE(surface_->GetItem(index, item));
        return item;
    }
    String Captions() const {
        String captions;
        for (int index = 0; index < surface_->GetItemCount(); ++index)
            captions += Get(index).caption;
        return captions;
    }
    // Sends the press that Windows reports for a title bar. While designing, items answer hit
    // tests with HTCAPTION, so this is how a click on them arrives.
    void ClickFrame(int index) const {
        SendMessage(Get(index).window, WM_NCLBUTTONDOWN, HTCAPTION, 0);
    }

    std::unique_ptr<Window> window_;
    std::unique_ptr<DialogEditorControl> surface_;
};

} // namespace

TEST_F(DesignSurface, ItemsSnapToTheGrid) {
    surface_->SetSnap(true);
    // The grid has steps of 10: x goes from 15 to 10, y from 16 to 20, the width from 104 to 100
    // and the height from 25 to 20.
    ASSERT_TRUE(Add(u"A", 15, 16, 104, 25)); // a half goes down
    const DialogEditorItem placed = Get(0);
    EXPECT_EQ(placed.x, 10);
    EXPECT_EQ(placed.y, 20);
    EXPECT_EQ(placed.width, 100);
    EXPECT_EQ(placed.height, 20);

    // Moves the window past the surface's own methods, as dragging does. Snapping must still
    // happen: 47 becomes 50 and 31 becomes 30.
    SetWindowPos(placed.window, nullptr, 47, 31, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    EXPECT_EQ(Get(0).x, 50);
    EXPECT_EQ(Get(0).y, 30);
    SetWindowPos(placed.window, nullptr, 0, 0, 1, 1, SWP_NOMOVE | SWP_NOZORDER);
    EXPECT_EQ(Get(0).width, 10); // one of no size could not be caught again
}

TEST_F(DesignSurface, ClicksNumberTheItemsAnew) {
    for (const WChar* caption : {u"a", u"b", u"c"})
        Add(caption, 10, 10);
    surface_->SetTabOrderMode(true);
    ClickFrame(2); // takes the number of the first, which takes that of the third
    surface_->SetTabOrderMode(false);
    EXPECT_EQ(Captions(), u"cba");
    // GW_CHILD gives the child at the top of the z-order, which dialogs follow for Tab.
    // Renumbering therefore has to move the windows as well as the entries in the list.
    const HWND first = GetWindow(surface_->GetHandle(), GW_CHILD);
    EXPECT_EQ(surface_->FindItem(first), 0); // Tab goes the same way
    EXPECT_EQ(surface_->GetSelectedItem(), 0);
}

TEST_F(DesignSurface, KeepsManyItemsInOrder) {
    // The loop ends when AddItem refuses, so a surface without a limit would keep this test
    // running.
    while (Add(u"x", 10, 10)) {
    }
    EXPECT_EQ(surface_->GetItemCount(), DialogEditorControl::kMostItems);
    surface_->SetTabOrderMode(true);
    // Exchanges an item far down a full list with the first. This needs room for at least 99
    // items, and none may get lost on the way.
    ClickFrame(98);
    surface_->SetTabOrderMode(false);
    EXPECT_EQ(surface_->GetItemCount(), DialogEditorControl::kMostItems);
}

TEST_F(DesignSurface, ReplacesAndDeletesItemsInTheirPlace) {
    for (const WChar* caption : {u"a", u"b", u"c"})
        Add(caption, 10, 10);
    DialogEditorItem item = Get(1);
    item.caption = u"B";
    EXPECT_TRUE(surface_->ReplaceItem(1, item));
    EXPECT_EQ(Captions(), u"aBc");
    // No window can be created from an unregistered class. The replacement has to fail before the
    // old control is destroyed, so item 1 must still have a living window.
    item.className = u"No such class";
    EXPECT_FALSE(surface_->ReplaceItem(1, item));
    EXPECT_TRUE(IsWindow(Get(1).window));
    EXPECT_TRUE(surface_->DeleteItem(0));
    // Two items are left after the first deletion, at 0 and 1, so index 2 is out of range and must
    // be refused.
    EXPECT_FALSE(surface_->DeleteItem(2));
    EXPECT_EQ(Captions(), u"Bc");
    EXPECT_EQ(surface_->GetSelectedItem(), 0);
}

TEST_F(DesignSurface, ControlsWorkOnlyWhileTheyAreTried) {
    Add(u"a", 10, 10);
    const HWND item = Get(0).window;
    // The point lies outside the item, which covers 100 by 25 from (10, 10), and the answer is
    // still HTCAPTION: while designing, the position does not matter. In test mode the button
    // answers for itself, here with a point inside it.
    EXPECT_EQ(SendMessage(item, WM_NCHITTEST, 0, MAKELPARAM(200, 200)), HTCAPTION);
    // Emptied so that what adding the item may have reported does not mix with the codes of the
    // click.
    window_->heard = String();
    SendMessage(item, WM_NCRBUTTONDOWN, HTCAPTION, 0);
    EXPECT_EQ(window_->heard, u"24"); // selected, then clicked
    surface_->SetTestMode(true);
    EXPECT_EQ(SendMessage(item, WM_NCHITTEST, 0, MAKELPARAM(15, 15)), HTCLIENT);
}
