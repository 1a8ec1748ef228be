/*
 * Checks how keys and mouse actions reach windows as messages. Text commands play the user,
 * TestWindow records what arrives, and the tests count or compare the records, calling Forget
 * first where earlier messages would disturb. After Drive the results are looked at directly;
 * after RunCommand a test handles the queue itself, which lets it give several commands or take
 * messages out before any window sees them.
 */
#include "platform/controls.h"
#include "platform/display/control_commands.h"
#include "platform/menus.h"
#include "platform/window/test_window.h"

#include <gtest/gtest.h>

namespace {

// Bit 24 of a key message's lParam marks the extended keys. It tells Enter on the number pad from
// the main one, and the separate arrows from those on the pad.
constexpr LPARAM kExtended = 1 << 24;
constexpr LPARAM kAlt = 1 << 29;

struct KeyCase {
    const char* name;
    UINT message;
    WPARAM key;
    bool extended;
    std::u16string text;
};

// Passes over the modifiers, because "ctrl+s" also brings a key message for Ctrl itself. The
// result points into the window's list, so it is good only until the list changes; nullptr means
// that no such key arrived.
const TestWindow::Message* FirstKey(const TestWindow& window, UINT message) {
    for (auto& one : window.messages)
        if (one.message == message && one.wParam != VK_CONTROL && one.wParam != VK_MENU &&
            one.wParam != VK_SHIFT)
            return &one;
    return nullptr;
}

// Counts WM_SYSCHAR too, so the x of "alt+x" is part of the text. Each message adds one UTF-16
// unit.
std::u16string Written(const TestWindow& window) {
    std::u16string text;
    for (auto& one : window.messages)
        if (one.message == WM_CHAR || one.message == WM_SYSCHAR)
            text += static_cast<WCHAR>(one.wParam);
    return text;
}

TEST(Keys, ArriveWithTheirCodesAndCharacters) {
    TestWindow window;
    SetFocus(window);
    // Ctrl with a letter writes a control character: S is 0x53, less 0x40 gives 0x13. Alt
    // combinations and F10 arrive as WM_SYSKEYDOWN instead of WM_KEYDOWN.
    const KeyCase cases[] = {
        {"numenter", WM_KEYDOWN, VK_RETURN, true, u"\r"},
        {"enter", WM_KEYDOWN, VK_RETURN, false, u"\r"},
        {"num4", WM_KEYDOWN, 0x64, false, u"4"},
        {"left", WM_KEYDOWN, 0x25, true, u""},
        {"ctrl+-", WM_KEYDOWN, VK_OEM_MINUS, false, u""},
        {"a", WM_KEYDOWN, 'A', false, u"a"},
        {"shift+a", WM_KEYDOWN, 'A', false, u"A"},
        {"ctrl+s", WM_KEYDOWN, 'S', false, u"\x13"},
        {"alt+x", WM_SYSKEYDOWN, 'X', false, u"x"},
        {"f10", WM_SYSKEYDOWN, VK_F10, false, u""},
    };
    for (const KeyCase& one : cases) {
        // Otherwise FirstKey could find the key of the case before.
        window.Forget();
        Drive({(std::string("key ") + one.name).c_str()});
        const auto* key = FirstKey(window, one.message);
        ASSERT_TRUE(key) << one.name;
        EXPECT_EQ(key->wParam, one.key) << one.name;
        EXPECT_EQ(static_cast<bool>(key->lParam & kExtended), one.extended) << one.name;
        EXPECT_EQ(Written(window), one.text) << one.name;
    }
    // Switches Num Lock off, after which the pad's 4 acts as the left arrow, 0x25 instead of 0x64.
    // It still lacks the extended bit and writes nothing.
    Drive({"key numlock"});
    window.Forget();
    Drive({"key num4"});
    const auto* key = FirstKey(window, WM_KEYDOWN);
    ASSERT_TRUE(key);
    EXPECT_EQ(key->wParam, 0x25u);
    EXPECT_FALSE(key->lParam & kExtended);
    EXPECT_EQ(Written(window), u"");
    // Switches Num Lock on again, the state that the cases above rely on.
    Drive({"key numlock"});
}

TEST(Keys, ThatAShortcutUsesUpWriteNothing) {
    TestWindow window;
    SetFocus(window);
    // With FVIRTKEY alone, the shortcut is the bare A key without modifiers.
    const ACCEL entry{FVIRTKEY, 'A', 77};
    HACCEL table = CreateAcceleratorTable(&entry, 1);
    platform::RunCommand("text ab");
    MSG message;
    // A key that the table uses up must not get to TranslateMessage, which would make a character
    // of it. So the a turns into WM_COMMAND and only the b is written.
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
        if (!TranslateAccelerator(window, table, &message)) {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    DestroyAcceleratorTable(table);
    EXPECT_EQ(Written(window), u"b");
    EXPECT_EQ(window.Count(WM_COMMAND), 1);
}

TEST(Keys, TextWithoutAKeyArrivesWhole) {
    TestWindow window;
    SetFocus(window);
    Drive({"text Dvořák \xF0\x9D\x84\x9E"}); // a G clef takes two units
    // The clef arrives as two character messages, 0xD834 and 0xDD1E, which Written joins again in
    // their order.
    EXPECT_EQ(Written(window), u"Dvořák \U0001D11E");
}

// They would answer the question whether to save.
TEST(Keys, ComeBeforeTheCloseThatFollowedThem) {
    struct Closing : TestWindow {
        bool Handle(UINT message, WPARAM, LPARAM, LRESULT&) override {
            // Takes the text at the moment of the close, so characters that came later would be
            // missing from it.
            if (message == WM_CLOSE) typedBefore = Written(*this);
            return message == WM_CLOSE;
        }
        std::u16string typedBefore;
    };
    const TestWindow progress; // whose messages alone are handled meanwhile
    Closing window;
    SetFocus(window);
    platform::RunCommand("text and");
    platform::RunCommand("quit");
    MSG message;
    // A loop that asks for the messages of one window must not be given the close of another.
    // Finding nothing, or a message of another kind, is fine.
    EXPECT_FALSE(PeekMessage(&message, progress, 0, 0, PM_REMOVE) && message.message == WM_CLOSE);
    PumpMessages();
    EXPECT_EQ(window.typedBefore, u"and");
    EXPECT_EQ(window.Count(WM_CLOSE), 1);
}

TEST(Keys, HaveTheNamesThatCallersTranslate) {
    const std::pair<int, std::u16string> cases[] = {{VK_PRIOR, u"PGUP"},
                                                    {'A', u"A"},
                                                    {VK_OEM_MINUS, u"-"},
                                                    {VK_F1 + 4, u"F5"},
                                                    {VK_CONTROL, u"CTRL"}};
    for (auto& [key, name] : cases) {
        WCHAR text[32];
        bool extended = key == VK_PRIOR;
        // Builds the lParam of a key message: the scan code from bit 16 on, the extended flag in
        // bit 24. Page Up shares its scan code with the 9 of the number pad, so it needs the flag
        // to be told apart.
        LONG parameter =
            static_cast<LONG>(MapVirtualKey(key, MAPVK_VK_TO_VSC) << 16 | (extended ? 1 << 24 : 0));
        GetKeyNameText(parameter, text, 32);
        EXPECT_EQ(text, name);
    }
}

TEST(Mouse, DoubleClicksOnlyWhereTheClassAsksForThem) {
    constexpr UINT kUpAndDown[] = {WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK};
    std::vector<UINT> wanted(std::begin(kUpAndDown), std::end(kUpAndDown));
    TestWindow plain;
    Drive({"click 50 50 left double"});
    EXPECT_EQ(plain.Only(wanted),
              (std::vector<UINT>{WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDOWN, WM_LBUTTONUP}));
    // With CS_DBLCLKS the second press alone changes to WM_LBUTTONDBLCLK; both releases stay
    // ordinary.
    TestWindow asking(WS_POPUP | WS_VISIBLE, nullptr, {10, 20, 210, 120}, CS_DBLCLKS);
    Drive({"click 50 50 left double"});
    EXPECT_EQ(asking.Only(wanted),
              (std::vector<UINT>{WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_LBUTTONUP}));
}

TEST(Mouse, GoesToTheHolderOfTheCapture) {
    TestWindow window;
    TestWindow other(WS_POPUP | WS_VISIBLE, nullptr, {300, 20, 400, 120});
    SetCapture(window);
    window.Forget();
    Drive({"move 5 15"});
    ReleaseCapture();
    ASSERT_EQ(window.Count(WM_MOUSEMOVE), 1);
    // Positions count from the window's corner at (10, 20), so the point (5, 15) outside it gives
    // -5 for both. Whoever reads them has to take each half as a signed 16-bit number.
    EXPECT_EQ(window.First(WM_MOUSEMOVE)->lParam, MAKELPARAM(-5, -5));
    // While a window holds the capture, nobody is asked for a cursor.
    EXPECT_EQ(window.Count(WM_SETCURSOR), 0);
}

TEST(Mouse, BelievesTheHitCodeOfAChild) {
    struct Grip : TestWindow {
        using TestWindow::TestWindow;
        // HTCAPTION makes the whole child act as a title bar, so that a press anywhere in it
        // starts moving it.
        bool Handle(UINT message, WPARAM, LPARAM, LRESULT& result) override {
            result = HTCAPTION;
            return message == WM_NCHITTEST;
        }
    };
    TestWindow parent(WS_POPUP | WS_VISIBLE, nullptr, {0, 0, 400, 400});
    Grip child(WS_CHILD | WS_VISIBLE, parent, {10, 10, 50, 50});
    // The entire drag is queued before any of it is handled, because the loop that moves a window
    // keeps control until the button is released.
    platform::RunCommand("move 20 20");
    platform::RunCommand("press left");
    platform::RunCommand("move 50 60");
    platform::RunCommand("release left");
    PumpMessages();
    RECT frame;
    GetWindowRect(child, &frame);
    // The pointer went from (20, 20) to (50, 60), so the corner moves by 30 and 40 from (10, 10).
    EXPECT_EQ(frame.left, 40);
    EXPECT_EQ(frame.top, 50);
    EXPECT_EQ(child.Count(WM_EXITSIZEMOVE), 1);
}

TEST(Mouse, WheelGoesToTheFocusAndUp) {
    TestWindow parent;
    TestWindow child(WS_CHILD | WS_VISIBLE, parent, {0, 0, 50, 50});
    SetFocus(child);
    Drive({"wheel -2"});
    ASSERT_EQ(child.Count(WM_MOUSEWHEEL), 1);
    EXPECT_EQ(parent.Count(WM_MOUSEWHEEL), 1);
    // A notch counts 120, so two backwards are -240. HIWORD is unsigned, and without the cast the
    // value would come out as 65296.
    EXPECT_EQ(static_cast<int16_t>(HIWORD(parent.First(WM_MOUSEWHEEL)->wParam)), -240);
}

TEST(Mouse, WheelTurnsTheListUnderThePointer) {
    TestWindow parent;
    TestWindow child(WS_CHILD | WS_VISIBLE, parent, {0, 0, 50, 50});
    const HWND list = CreateWindowEx(0, u"LISTBOX", u"", WS_CHILD | WS_VISIBLE, 50, 0, 100, 60,
                                     parent, nullptr, nullptr, nullptr);
    // Many more entries than fit into 60 pixels of height, since a list that shows everything
    // couldn't scroll.
    for (int i = 0; i < 50; ++i)
        SendMessage(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(u"Flute"));
    SetFocus(child);
    Drive({"move 60 20", "wheel -1"});
    EXPECT_EQ(child.Count(WM_MOUSEWHEEL), 0);
    EXPECT_GT(SendMessage(list, LB_GETTOPINDEX, 0, 0), 0);
}

TEST(Mouse, RightClickAsksForTheContextMenuUpTheParents) {
    TestWindow parent;
    TestWindow child(WS_CHILD | WS_VISIBLE, parent, {0, 0, 50, 50});
    Drive({"click 20 30 right"});
    ASSERT_EQ(parent.Count(WM_CONTEXTMENU), 1);
    EXPECT_EQ(parent.Count(WM_PARENTNOTIFY), 2); // its making, and the press
    // WM_CONTEXTMENU carries screen coordinates, so the numbers of the click come back unchanged,
    // whichever window gets the message.
    EXPECT_EQ(parent.First(WM_CONTEXTMENU)->lParam, MAKELPARAM(20, 30));
}

TEST(Mouse, PressesCanBeTakenOutOfTheQueueByRange) {
    TestWindow window;
    platform::RunCommand("move 50 50");
    platform::RunCommand("press left");
    platform::RunCommand("press right");
    MSG message;
    // The range holds a single message, so the left press stays queued although it came first. The
    // right press is taken out here and never dispatched to the window.
    ASSERT_TRUE(PeekMessage(&message, window, WM_RBUTTONDOWN, WM_RBUTTONDOWN, PM_REMOVE));
    EXPECT_EQ(message.message, WM_RBUTTONDOWN);
    platform::RunCommand("release left");
    platform::RunCommand("release right");
    PumpMessages();
    EXPECT_EQ(window.Count(WM_LBUTTONDOWN), 1);
    EXPECT_EQ(window.Count(WM_RBUTTONDOWN), 0);
}

TEST(Mouse, LeavesATrackedWindowOnce) {
    TestWindow window;
    TestWindow other(WS_POPUP | WS_VISIBLE, nullptr, {300, 20, 400, 120});
    Drive({"move 50 50"});
    TRACKMOUSEEVENT track{sizeof(track), TME_LEAVE, window, 0};
    TrackMouseEvent(&track);
    // The first move stays inside, the second leaves, and the third is already outside. Tracking
    // ends with the message it sends, so there is only one.
    Drive({"move 60 50", "move 350 50", "move 351 50"});
    EXPECT_EQ(window.Count(WM_MOUSELEAVE), 1);
    // The pointer is already elsewhere, so this request brings the second leave message without
    // another crossing.
    TrackMouseEvent(&track);
    track.hwndTrack = other; // one at a time
    TrackMouseEvent(&track);
    Drive({"move 352 50"});
    EXPECT_EQ(window.Count(WM_MOUSELEAVE), 2);
    EXPECT_EQ(other.Count(WM_MOUSELEAVE), 0);
}

TEST(Mouse, ADisabledWindowGetsNothing) {
    TestWindow owner;
    TestWindow dialog(WS_POPUP | WS_VISIBLE, owner, {300, 20, 400, 120});
    EnableWindow(owner, FALSE);
    // Leaves no window active, so that the check below shows what the click itself activates.
    SetActiveWindow(nullptr);
    owner.Forget();
    Drive({"click 50 50"});
    EXPECT_EQ(owner.Count(WM_LBUTTONDOWN), 0);
    // A click on the disabled owner brings up the dialog that it owns, not the owner.
    EXPECT_EQ(GetActiveWindow(), dialog.Handle());
    EnableWindow(owner, TRUE);
}

std::vector<WPARAM> hooked;
LRESULT Hook(int code, WPARAM message, LPARAM lParam) {
    hooked.push_back(message);
    // A result other than 0 swallows the message: the right press is listed in hooked but doesn't
    // reach the window. Everything else is passed on.
    if (message == WM_RBUTTONDOWN) return 1;
    return CallNextHookEx(nullptr, code, message, lParam);
}

TEST(Mouse, HookSeesEverythingAndMaySwallow) {
    TestWindow window;
    HHOOK hook = SetWindowsHookEx(WH_MOUSE, Hook, nullptr, 0);
    SetCapture(window);
    Drive({"click 50 50", "click 50 50 right"});
    ReleaseCapture();
    UnhookWindowsHookEx(hook);
    // Comes after the hook's removal and so must be missing from the list, which holds a move, a
    // press and a release for each of the two clicks.
    Drive({"move 51 50"});
    EXPECT_EQ(hooked, (std::vector<WPARAM>{WM_MOUSEMOVE, WM_LBUTTONDOWN, WM_LBUTTONUP, WM_MOUSEMOVE,
                                           WM_RBUTTONDOWN, WM_RBUTTONUP}));
    EXPECT_EQ(window.Count(WM_RBUTTONDOWN), 0);
}

} // namespace
