/*
 * Checks the window functions by what a caller can observe: the messages a window gets, the places
 * and states it reports, and the pixels that painting leaves. A test sets up its windows, drops
 * the messages or paints of their creation where these would disturb, makes a change and compares.
 * Sent messages are recorded by the time the call returns, while painting waits for PumpMessages
 * or UpdateWindow. PaintingWindow fills with one colour, so a change of colour between two paints
 * shows which pixels are new.
 */
#include "platform/window/test_window.h"

#include "platform/display/display.h"
#include "platform/gdi.h"
#include "platform/gdi/region.h"
#include "platform/window/window_tree.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <utility>

namespace {

TEST(Window, RefusesToExistWhenItsCreationIsRefused) {
    WNDCLASS record{};
    record.lpszClassName = u"Refusing";
    record.lpfnWndProc = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        return message == WM_CREATE ? -1 : DefWindowProc(window, message, wParam, lParam);
    };
    ASSERT_TRUE(RegisterClass(&record));
    // Class names are matched without regard to case, so this finds "Refusing". The -1 from
    // WM_CREATE makes the call destroy the window and return null.
    EXPECT_FALSE(CreateWindowEx(0, u"refusing", u"", WS_POPUP, 0, 0, 9, 9, nullptr, nullptr,
                                nullptr, nullptr));
    EXPECT_TRUE(UnregisterClass(u"REFUSING", nullptr)); // no window of it is left
}

TEST(Window, MovesAndSizesWithMessagesInOrder) {
    TestWindow window;
    window.Forget();
    SetWindowPos(window, nullptr, 30, 40, 150, 90, SWP_NOZORDER | SWP_NOACTIVATE);
    EXPECT_EQ(window.Only({WM_WINDOWPOSCHANGING, WM_WINDOWPOSCHANGED, WM_MOVE, WM_SIZE}),
              (std::vector<UINT>{WM_WINDOWPOSCHANGING, WM_WINDOWPOSCHANGED, WM_MOVE, WM_SIZE}));
    // WM_SIZE has to be the very last message. The pop-up has no frame, so the client size it
    // carries is the whole 150 x 90, and the bottom edge below is 40 + 90 = 130.
    EXPECT_EQ(window.messages.back().lParam, MAKELPARAM(150, 90));
    RECT frame;
    GetWindowRect(window, &frame);
    EXPECT_EQ(frame.left, 30);
    EXPECT_EQ(frame.bottom, 130);
}

TEST(Window, AHandlerMayRewriteTheNewPlace) {
    struct Snapping : TestWindow {
        bool Handle(UINT message, WPARAM, LPARAM lParam, LRESULT&) override {
            // The WINDOWPOS is the caller's request before it is carried out, so the 95 asked for
            // below becomes 100. Returning false still lets the default procedure see the message.
            if (message == WM_WINDOWPOSCHANGING) reinterpret_cast<WINDOWPOS*>(lParam)->x = 100;
            return false;
        }
    } window;
    SetWindowPos(window, nullptr, 95, 40, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    RECT frame;
    GetWindowRect(window, &frame);
    EXPECT_EQ(frame.left, 100);
}

TEST(Window, ShowingAScrollBarSizesTheClientAreaInsideTheCall) {
    TestWindow window;
    window.Forget();
    // Nothing is pumped after this, so the one WM_SIZE must be sent from within the call and not
    // posted.
    ShowScrollBar(window, SB_VERT, TRUE);
    ASSERT_EQ(window.Count(WM_SIZE), 1);
    RECT client;
    GetClientRect(window, &client);
    EXPECT_EQ(client.right, 200 - GetSystemMetrics(SM_CXVSCROLL));
}

TEST(Window, AChildNeverCoversItsParentsFrame) {
    TestWindow parent(WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, nullptr, {10, 20, 210, 120}, 0,
                      WS_EX_CLIENTEDGE);
    // The child reaches past the parent's client area on all four sides. The client edge is 2
    // wide, so in window coordinates the top strip {0, 0, 200, 2} stays the frame's, and nothing
    // of the frame's part may lie inside {2, 2, 198, 98}.
    const TestWindow child(WS_CHILD | WS_VISIBLE, parent, {-10, -10, 300, 200});
    const platform::WindowNode& node = *platform::FindNode(parent);
    const platform::Region visible = platform::VisiblePart(node, platform::Part::Frame, true);
    EXPECT_TRUE(visible.Covers({0, 0, 200, 2}));
    EXPECT_FALSE(visible.Intersects({2, 2, 198, 98}));
}

TEST(Window, TellsTheParentOfItsEndBeforeTheChildren) {
    // Static because a local class cannot use the automatic variables of its function.
    static std::vector<HWND> order;
    struct Noting : TestWindow {
        using TestWindow::TestWindow;
        bool Handle(UINT message, WPARAM, LPARAM, LRESULT&) override {
            // The override hides the Handle without arguments, so that one has to be named through
            // its class.
            if (message == WM_DESTROY) order.push_back(TestWindow::Handle());
            return false;
        }
    };
    Noting parent;
    Noting child(WS_CHILD | WS_VISIBLE, parent);
    HWND first = parent, second = child;
    // Takes the child along, so both destructors find their window gone and do nothing.
    DestroyWindow(parent);
    EXPECT_EQ(order, (std::vector<HWND>{first, second}));
    EXPECT_FALSE(IsWindow(second));
}

TEST(Window, AnOldHandleNeverNamesANewWindow) {
    HWND old;
    {
        TestWindow window;
        old = window;
    }
    // Created right after the first window was destroyed at the end of the block, when its handle
    // would be the easiest to give out again.
    TestWindow window;
    EXPECT_NE(old, window.Handle());
    EXPECT_FALSE(IsWindow(old));
}

TEST(Activation, GoesBeforeTheFocusAndNamesTheOtherWindow) {
    TestWindow first;
    TestWindow second;
    // Focus on a top-level window activates it too, so the switch below goes from the first to the
    // second.
    SetFocus(first);
    first.Forget();
    second.Forget();
    SetActiveWindow(second);
    // WM_ACTIVATEAPP is asked for but not expected: both windows belong to the same application,
    // so it must not come.
    EXPECT_EQ(first.Only({WM_ACTIVATE, WM_KILLFOCUS, WM_ACTIVATEAPP}),
              (std::vector<UINT>{WM_ACTIVATE, WM_KILLFOCUS}));
    EXPECT_EQ(second.Only({WM_ACTIVATE, WM_SETFOCUS}),
              (std::vector<UINT>{WM_ACTIVATE, WM_SETFOCUS}));
    auto lost = std::find_if(first.messages.begin(), first.messages.end(),
                             [](auto& one) { return one.message == WM_KILLFOCUS; });
    ASSERT_NE(lost, first.messages.end());
    // WM_KILLFOCUS carries the window that gets the focus.
    EXPECT_EQ(lost->wParam, reinterpret_cast<WPARAM>(second.Handle()));
}

TEST(Activation, AHiddenWindowHandsItToItsOwner) {
    TestWindow owner;
    // Created after the owner and so above it. Going down the stacking order would find this
    // window first, but the owner has to be preferred.
    TestWindow other;
    TestWindow owned(WS_POPUP | WS_VISIBLE, owner);
    ASSERT_EQ(GetActiveWindow(), owned.Handle());
    ShowWindow(owned, SW_HIDE);
    EXPECT_EQ(GetActiveWindow(), owner.Handle());
}

TEST(Activation, OwnedWindowsStayAboveAndGoWithTheirOwner) {
    TestWindow owner;
    TestWindow owned(WS_POPUP | WS_VISIBLE, owner);
    SetWindowPos(owner, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    // Both windows have the default place, 10 to 210 by 20 to 120, so the point lies in both and
    // the answer tells which is on top.
    EXPECT_EQ(WindowFromPoint({50, 50}), owned.Handle());
    DestroyWindow(owner);
    EXPECT_FALSE(IsWindow(owned));
}

TEST(Frame, FillsTheScreenAndKeepsItsPlacement) {
    TestWindow frame(WS_OVERLAPPEDWINDOW);
    TestWindow tool(WS_POPUP | WS_VISIBLE, frame);
    // Never shown, so that restoring the frame can be seen to bring back only what minimising had
    // hidden.
    TestWindow hiddenTool(WS_POPUP, frame);
    WINDOWPLACEMENT saved{sizeof(saved), 0, SW_SHOWMAXIMIZED, {}, {}, {30, 40, 900, 700}};
    SetWindowPlacement(frame, &saved);
    EXPECT_TRUE(IsZoomed(frame));
    RECT place;
    GetWindowRect(frame, &place);
    EXPECT_EQ(place.right, GetSystemMetrics(SM_CXSCREEN));
    WINDOWPLACEMENT now{};
    GetWindowPlacement(frame, &now);
    EXPECT_EQ(now.showCmd, UINT{SW_SHOWMAXIMIZED});
    // The normal place is kept apart from the current one: the frame fills the screen, yet its
    // right edge for restoring is still 900.
    EXPECT_EQ(now.rcNormalPosition.right, 900);

    frame.Forget();
    ShowWindow(frame, SW_MINIMIZE);
    PumpMessages();
    ASSERT_TRUE(frame.First(WM_SIZE));
    EXPECT_EQ(frame.First(WM_SIZE)->wParam, SIZE_MINIMIZED);
    EXPECT_FALSE(IsWindowVisible(tool));
    ShowWindow(frame, SW_RESTORE);
    PumpMessages();
    EXPECT_TRUE(IsWindowVisible(tool));
    EXPECT_FALSE(IsWindowVisible(hiddenTool));
}

TEST(Frame, ADialogHasTheKeysAgainAfterItsFrameWasMinimised) {
    TestWindow frame(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
    TestWindow dialog(WS_POPUP | WS_VISIBLE, frame);
    // A modal dialog disables its owner in this way. The frame cannot take the activation then, so
    // it has to return to the dialog.
    EnableWindow(frame, FALSE);
    ASSERT_EQ(GetActiveWindow(), dialog.Handle());
    platform::Display::Get().SetState(platform::DisplayState::Minimized);
    PumpMessages();
    ASSERT_FALSE(IsWindowVisible(dialog));
    platform::Display::Get().SetState(platform::DisplayState::Normal);
    PumpMessages();
    EXPECT_EQ(GetActiveWindow(), dialog.Handle());
}

// On a screen of 1000 x 600 a window 200 wide fits up to x = 800, and the dialog, 200 high, up to
// y = 400. The window at -150 was cut by the left edge before, not by the new size, so it stays. A
// window moved in the meantime keeps its new place when the room returns, while the others go back
// to where they were.
TEST(Frame, WhatASmallerScreenCutsComesInsideUntilThereIsRoomAgain) {
    TestWindow frame(WS_OVERLAPPEDWINDOW);
    constexpr DWORD kStyle = WS_POPUP | WS_CAPTION | WS_VISIBLE;
    TestWindow tool(kStyle, frame, {900, 500, 1100, 600}, 0, WS_EX_TOOLWINDOW);
    TestWindow moved(kStyle, frame, {1050, 20, 1250, 120}, 0, WS_EX_TOOLWINDOW);
    TestWindow pushedOverTheEdge(kStyle, frame, {-150, 500, 50, 600}, 0, WS_EX_TOOLWINDOW);
    TestWindow dialog(kStyle, frame, {900, 500, 1100, 700});
    const auto cornerOf = [](HWND window) {
        RECT place;
        GetWindowRect(window, &place);
        return std::pair(place.left, place.top);
    };
    // Read before the first resize, so that the second can bring the old size back.
    const int width = GetSystemMetrics(SM_CXSCREEN), height = GetSystemMetrics(SM_CYSCREEN);
    Drive({"resize 1000 600"});
    EXPECT_EQ(cornerOf(tool), std::pair(800, 500));
    EXPECT_EQ(cornerOf(moved), std::pair(800, 20));
    EXPECT_EQ(cornerOf(pushedOverTheEdge), std::pair(-150, 500));
    EXPECT_EQ(cornerOf(dialog), std::pair(800, 400));
    SetWindowPos(moved, nullptr, 300, 30, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    // The temporary string lives until the end of the whole statement, so Drive can still read it.
    Drive({("resize " + std::to_string(width) + ' ' + std::to_string(height)).c_str()});
    EXPECT_EQ(cornerOf(tool), std::pair(900, 500));
    EXPECT_EQ(cornerOf(moved), std::pair(300, 30));
    EXPECT_EQ(cornerOf(dialog), std::pair(900, 500));
}

// ---- Painting

struct PaintingWindow : TestWindow {
    using TestWindow::TestWindow;
    bool Handle(UINT message, WPARAM, LPARAM, LRESULT& result) override {
        if (message != WM_PAINT) return false;
        HRGN region = CreateRectRgn(0, 0, 0, 0);
        // Has to come before BeginPaint, which validates the window and would leave this region
        // empty.
        GetUpdateRgn(TestWindow::Handle(), region, FALSE);
        RECT box{};
        GetRgnBox(region, &box);
        DeleteObject(region);
        PAINTSTRUCT paint;
        HDC dc = BeginPaint(TestWindow::Handle(), &paint);
        HBRUSH brush = CreateSolidBrush(colour);
        // Larger than the windows here. The device context of BeginPaint is clipped to the invalid
        // area, so pixels outside it keep the colour of an earlier paint.
        RECT all{0, 0, 1000, 1000};
        FillRect(dc, &all, brush);
        DeleteObject(brush);
        // The pair of BeginPaint and EndPaint also ends the request to paint; without it WM_PAINT
        // would come again and again and PumpMessages would not return.
        EndPaint(TestWindow::Handle(), &paint);
        updates.push_back(box);
        result = 0;
        return true;
    }
    std::vector<RECT> updates;
    COLORREF colour = RGB(255, 0, 0);
};

COLORREF PixelAt(HWND window, int x, int y) {
    HDC dc = GetDC(window);
    COLORREF colour = GetPixel(dc, x, y);
    ReleaseDC(window, dc);
    return colour;
}

// Used inside EXPECT_TRUE, because the templates behind EXPECT_EQ would not find an operator from
// this unnamed namespace.
bool operator==(const RECT& a, const RECT& b) {
    return a.left == b.left && a.top == b.top && a.right == b.right && a.bottom == b.bottom;
}

TEST(Painting, AddsInvalidAreasUpAndPaintsThemOnce) {
    PaintingWindow window;
    PumpMessages();
    window.updates.clear();
    RECT one{10, 10, 20, 20}, two{30, 5, 40, 15};
    InvalidateRect(window, &one, FALSE);
    InvalidateRect(window, &two, FALSE);
    PumpMessages();
    ASSERT_EQ(window.updates.size(), 1u);
    // Both areas come with a single WM_PAINT, and the box recorded is the one around them: left 10
    // and bottom 20 from the first, top 5 and right 40 from the second.
    EXPECT_TRUE(window.updates[0] == (RECT{10, 5, 40, 20}));
}

TEST(Painting, HappensBeforeUpdateWindowReturnsAndOnlyWhereInvalid) {
    PaintingWindow window;
    PumpMessages();
    window.colour = RGB(0, 0, 255);
    RECT one{10, 10, 20, 20};
    InvalidateRect(window, &one, FALSE);
    // Paints without the queue being pumped. The point (15, 15) lies in the invalid square and
    // turns blue; (25, 15) lies beside it and keeps the first red.
    UpdateWindow(window);
    EXPECT_EQ(PixelAt(window, 15, 15), RGB(0, 0, 255));
    EXPECT_EQ(PixelAt(window, 25, 15), RGB(255, 0, 0));
}

TEST(Painting, AHiddenChildUncoversJustItsPlace) {
    PaintingWindow parent(WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN);
    PaintingWindow child(WS_CHILD | WS_VISIBLE, parent, {20, 30, 60, 50});
    child.colour = RGB(0, 255, 0);
    PumpMessages();
    EXPECT_EQ(PixelAt(child, 1, 1), RGB(0, 255, 0));
    parent.updates.clear();
    ShowWindow(child, SW_HIDE);
    PumpMessages();
    ASSERT_EQ(parent.updates.size(), 1u);
    EXPECT_TRUE(parent.updates[0] == (RECT{20, 30, 60, 50}));
    // This point was the child's (5, 5) and green, so red shows that the parent painted there.
    EXPECT_EQ(PixelAt(parent, 25, 35), RGB(255, 0, 0));
}

TEST(Painting, ResizingInvalidatesOnlyWhatIsRegained) {
    PaintingWindow window;
    PumpMessages();
    window.updates.clear();
    auto resize = [&](int width) {
        SetWindowPos(window, nullptr, 0, 0, width, 100, SWP_NOMOVE | SWP_NOZORDER);
        PumpMessages();
    };
    // Making the window smaller uncovers nothing in it, so no paint comes; growing back to 200
    // needs only the strip from 150 on.
    resize(150);
    EXPECT_TRUE(window.updates.empty());
    resize(200);
    ASSERT_EQ(window.updates.size(), 1u);
    EXPECT_TRUE(window.updates[0] == (RECT{150, 0, 200, 100}));
}

TEST(Painting, AMovedChildKeepsItsPixels) {
    PaintingWindow parent(WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN);
    PaintingWindow child(WS_CHILD | WS_VISIBLE, parent, {20, 30, 60, 50});
    child.colour = RGB(0, 255, 0);
    PumpMessages();
    child.updates.clear();
    parent.updates.clear();
    SetWindowPos(child, nullptr, 30, 35, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    PumpMessages();
    EXPECT_TRUE(child.updates.empty());
    // The child's last pixel now lies at (69, 54) of the parent, outside the old place, so its
    // green was copied there and not just left standing. The parent has to paint only what the
    // move uncovered, such as (22, 32).
    EXPECT_EQ(PixelAt(child, 39, 19), RGB(0, 255, 0));
    EXPECT_EQ(PixelAt(parent, 22, 32), RGB(255, 0, 0));
    EXPECT_EQ(parent.updates.size(), 1u);
}

TEST(Painting, AParentThatDoesNotClipPaintsUnderItsChildren) {
    PaintingWindow parent;
    PaintingWindow child(WS_CHILD | WS_VISIBLE, parent, {20, 30, 60, 50});
    child.colour = RGB(0, 255, 0);
    PumpMessages();
    // Without WS_CLIPCHILDREN the parent's red goes over the child's place as well, so green at
    // the end shows that the child painted after it.
    InvalidateRect(parent, nullptr, TRUE);
    PumpMessages();
    EXPECT_EQ(PixelAt(parent, 25, 35), RGB(0, 255, 0));
}

TEST(Painting, ScrollingMovesPixelsAndAsksForTheRest) {
    PaintingWindow window;
    PumpMessages();
    window.colour = RGB(0, 0, 255);
    window.updates.clear();
    // Moves everything up by 30, so row 99 lands on row 69 and keeps its red, while rows 70 to 99
    // have no content of their own and are painted blue.
    ScrollWindow(window, 0, -30, nullptr, nullptr);
    PumpMessages();
    ASSERT_EQ(window.updates.size(), 1u);
    EXPECT_TRUE(window.updates[0] == (RECT{0, 70, 200, 100}));
    EXPECT_EQ(PixelAt(window, 5, 69), RGB(255, 0, 0));
    EXPECT_EQ(PixelAt(window, 5, 70), RGB(0, 0, 255));
}

} // namespace
