/*
 * Runs a frame with document windows through maximising, keys, the window menu, tiling and mouse
 * presses. DocumentFrame builds the menu bar and the MDI client, and Open adds documents whose
 * procedure notes activation and closing in the shared records. Messages the frame does not handle
 * go to DefFrameProc, which needs the client to reach the documents. Tests clear the records just
 * before the step they want to look at.
 */
#include "platform/mdi.h"

#include "platform/display/control_commands.h"
#include "platform/menus.h"
#include "platform/window/test_window.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

struct Record {
    HWND window;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
};
std::vector<Record> records;

LRESULT ChildProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // Noted before the default procedure acts, so that a WM_CLOSE is on record although the window
    // is gone afterwards.
    if (message == WM_MDIACTIVATE || message == WM_CLOSE)
        records.push_back({window, message, wParam, lParam});
    return DefMDIChildProc(window, message, wParam, lParam);
}

struct DocumentFrame : TestWindow {
    DocumentFrame() : TestWindow(WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN | WS_VISIBLE) {
        WNDCLASS record{};
        record.lpszClassName = u"TestDocument";
        record.lpfnWndProc = ChildProcedure;
        RegisterClass(&record);
        bar = CreateMenu();
        HMENU window = CreatePopupMenu();
        AppendMenu(window, MF_STRING, 301, u"&Tile");
        AppendMenu(bar, MF_POPUP, reinterpret_cast<UINT_PTR>(CreatePopupMenu()), u"&File");
        AppendMenu(bar, MF_POPUP, reinterpret_cast<UINT_PTR>(window), u"&Window");
        SetMenu(*this, bar);
        SetWindowText(*this, u"Editor");
        // Documents get command numbers from 10000 upwards in the order they are opened. The
        // window menu is left null here and is named by WM_MDISETMENU below.
        CLIENTCREATESTRUCT wish{nullptr, 10000};
        client =
            CreateWindowEx(WS_EX_CLIENTEDGE, u"MDICLIENT", u"", 0x46300000 | WS_VISIBLE, 0, 0, 800,
                           600, *this, reinterpret_cast<HMENU>(uintptr_t{3244}), nullptr, &wish);
        SendMessage(client, WM_MDISETMENU, reinterpret_cast<WPARAM>(bar),
                    reinterpret_cast<LPARAM>(window));
        // The list outlives each test, so every frame starts with an empty one.
        records.clear();
    }
    LRESULT Default(UINT message, WPARAM wParam, LPARAM lParam) override {
        // The client is still null for messages that arrive while the constructor sets the menu
        // and the title.
        return DefFrameProc(TestWindow::Handle(), client, message, wParam, lParam);
    }
    HWND Open(const WCHAR* title) {
        // The style names neither a caption nor visibility: the client adds them, as the first
        // test checks.
        return CreateMDIWindow(u"TestDocument", title, WS_CHILD | WS_CLIPSIBLINGS, 10, 10, 300, 200,
                               client, nullptr, 0);
    }
    std::u16string Title() const {
        WCHAR text[100];
        GetWindowText(TestWindow::Handle(), text, 100);
        return text;
    }
    HWND Active(BOOL* isMaximized = nullptr) const {
        return reinterpret_cast<HWND>(
            SendMessage(client, WM_MDIGETACTIVE, 0, reinterpret_cast<LPARAM>(isMaximized)));
    }
    // Runs the loop with the keys of document windows.
    void Press(const char* key) {
        platform::RunCommand(key);
        MSG message;
        // TranslateMDISysAccel must see a key before it is dispatched, or Ctrl+F4 and Ctrl+F6
        // would reach the document as ordinary keys. The loop ends once the queue is empty.
        while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
            if (!TranslateMDISysAccel(client, &message)) DispatchMessage(&message);
    }
    HMENU bar = nullptr;
    HWND client = nullptr;
};

TEST(Documents, JoinTheFrameWhileMaximised) {
    DocumentFrame frame;
    HWND first = frame.Open(u"First");
    EXPECT_EQ(GetWindowLong(first, GWL_STYLE) & (WS_OVERLAPPEDWINDOW | WS_VISIBLE),
              LONG_PTR{WS_OVERLAPPEDWINDOW | WS_VISIBLE});
    EXPECT_EQ(frame.Active(), first);
    EXPECT_EQ(GetFocus(), first);

    ShowWindow(first, SW_MAXIMIZE);
    // A maximised document puts its system menu in front of the bar, which makes three items of
    // two and moves File and Window one place on.
    EXPECT_EQ(GetMenuItemCount(frame.bar), 3);
    EXPECT_EQ(GetSubMenu(frame.bar, 0), GetSystemMenu(first, FALSE));
    EXPECT_EQ(frame.Title(), u"Editor - [First]");
    RECT client, inside;
    GetClientRect(frame.client, &client);
    GetClientRect(first, &inside);
    EXPECT_EQ(inside.right, client.right);
    EXPECT_EQ(inside.bottom, client.bottom);

    records.clear();
    // A document opened while another is maximised takes over that state, the place in the bar and
    // the activation.
    HWND second = frame.Open(u"Second");
    BOOL isMaximized = FALSE;
    EXPECT_EQ(frame.Active(&isMaximized), second);
    EXPECT_TRUE(isMaximized);
    EXPECT_EQ(GetSubMenu(frame.bar, 0), GetSystemMenu(second, FALSE));
    // The first record of the old document tells of its loss: wParam holds the window left, lParam
    // the one that becomes active.
    auto left = std::find_if(records.begin(), records.end(),
                             [&](auto& one) { return one.window == first; });
    ASSERT_NE(left, records.end());
    EXPECT_EQ(left->wParam, reinterpret_cast<WPARAM>(first));
    EXPECT_EQ(left->lParam, reinterpret_cast<LPARAM>(second));

    SendMessage(frame.client, WM_MDIDESTROY, reinterpret_cast<WPARAM>(second), 0);
    EXPECT_EQ(frame.Active(), first);
    EXPECT_EQ(frame.Title(), u"Editor - [First]");
    // With the last document gone, the bar and the title must be as they were before.
    SendMessage(frame.client, WM_MDIDESTROY, reinterpret_cast<WPARAM>(first), 0);
    EXPECT_EQ(GetMenuItemCount(frame.bar), 2);
    EXPECT_EQ(frame.Title(), u"Editor");
}

TEST(Documents, FillTheFrameAtEverySize) {
    DocumentFrame frame;
    HWND document = frame.Open(u"First");
    ShowWindow(document, SW_MAXIMIZE);
    for (const SIZE size : {SIZE{500, 300}, SIZE{790, 560}}) {
        // Only the client is moved. The maximised document has to follow it by itself, to smaller
        // and to larger sizes.
        MoveWindow(frame.client, 0, 0, size.cx, size.cy, TRUE);
        RECT client, inside;
        GetClientRect(frame.client, &client);
        GetClientRect(document, &inside);
        EXPECT_EQ(inside.right, client.right);
        EXPECT_EQ(inside.bottom, client.bottom);
    }
    ShowWindow(document, SW_RESTORE);
    RECT place;
    GetWindowRect(document, &place);
    // The width is the one given by Open, untouched by the sizes taken while maximised.
    EXPECT_EQ(place.right - place.left, 300); // as before
}

TEST(Documents, ObeyTheirKeys) {
    DocumentFrame frame;
    HWND first = frame.Open(u"First");
    frame.Open(u"Second");
    HWND third = frame.Open(u"Third");
    // Third is active as the last one opened. The next one after it is First, and the shifted key
    // leads back to Third.
    frame.Press("key ctrl+f6");
    EXPECT_EQ(frame.Active(), first);
    frame.Press("key ctrl+shift+f6");
    EXPECT_EQ(frame.Active(), third);
    records.clear();
    frame.Press("key ctrl+f4");
    ASSERT_FALSE(records.empty());
    EXPECT_EQ(records[0].message, WM_CLOSE);
    EXPECT_FALSE(IsWindow(third));
    EXPECT_EQ(frame.Active(), first); // it lay below
}

TEST(Documents, AreListedInTheWindowMenu) {
    DocumentFrame frame;
    HWND first = frame.Open(u"Rock & Roll");
    frame.Open(u"Second");
    HMENU menu = GetSubMenu(frame.bar, 1);
    // Tile, a separator and the two documents.
    ASSERT_EQ(GetMenuItemCount(menu), 4);
    WCHAR text[50];
    GetMenuString(menu, 10000, text, 50, MF_BYCOMMAND);
    // The ampersand of the title is doubled, or it would underline the next character instead of
    // being shown. The number in front is the access key.
    EXPECT_EQ(std::u16string(text), u"&1 Rock && Roll");
    EXPECT_EQ(GetMenuState(menu, 10001, MF_BYCOMMAND) & MF_CHECKED, MF_CHECKED);
    // The command goes to the frame, and DefFrameProc turns it into an activation of the document
    // with that number.
    SendMessage(frame, WM_COMMAND, 10000, 0);
    EXPECT_EQ(frame.Active(), first);
}

TEST(Documents, TileOverTheWholeArea) {
    DocumentFrame frame;
    HWND windows[] = {frame.Open(u"1"), frame.Open(u"2")};
    SendMessage(frame.client, WM_MDITILE, MDITILE_VERTICAL, 0);
    RECT area, one, two;
    GetClientRect(frame.client, &area);
    GetWindowRect(windows[0], &one);
    GetWindowRect(windows[1], &two);
    // Screen positions are compared with each other and only their differences with the client's
    // area, so it does not matter where the frame stands.
    EXPECT_EQ(one.right, two.left);
    EXPECT_EQ(two.right - one.left, area.right);
    EXPECT_EQ(one.bottom - one.top, area.bottom);
}

TEST(Documents, PressingOneActivatesIt) {
    DocumentFrame frame;
    HWND first = frame.Open(u"First");
    HWND second = frame.Open(u"Second");
    // Both documents open at the same place, so the second must move aside or it would cover the
    // control.
    MoveWindow(second, 400, 10, 200, 200, TRUE);
    // The press hits a child of the document, not the document itself, and still has to activate
    // it.
    TestWindow control(WS_CHILD | WS_VISIBLE, first, {0, 0, 50, 50});
    RECT place;
    GetWindowRect(control, &place);
    std::string click =
        "click " + std::to_string(place.left + 5) + " " + std::to_string(place.top + 5);
    Drive({click.c_str()});
    EXPECT_EQ(frame.Active(), first);
    // The press that activates is not used up by that.
    EXPECT_EQ(control.Count(WM_LBUTTONDOWN), 1);
}

} // namespace
