// What controls tell their parent, and what they keep to themselves.

#include "platform/common_controls.h"
#include "platform/controls.h"
#include "platform/gdi.h"
#include "platform/window/test_window.h"

#include <gtest/gtest.h>

#include <string>

namespace {

using Codes = std::vector<int>;

// Gives each test a visible parent window that records its messages. Make puts a control into it,
// Drive or Send acts on the control, and Commands then tells which notification codes reached the
// parent.
class ControlsTest : public testing::Test {
protected:
    // The window's client area starts at (100, 100) on the screen. Drive takes screen coordinates,
    // so a control placed at (10, 10) is hit from (110, 110) on.
    ControlsTest() : parent(WS_POPUP | WS_VISIBLE, nullptr, {100, 100, 500, 400}) {}

    // Takes the place as edges within the parent, not as a size. Pending messages are pumped and
    // then forgotten, so what the creation itself sends does not count in a test.
    HWND Make(const WCHAR* className, DWORD style, RECT place, const WCHAR* text = u"") {
        HWND control =
            CreateWindowEx(0, className, text, WS_CHILD | WS_VISIBLE | style, place.left, place.top,
                           place.right - place.left, place.bottom - place.top, parent,
                           reinterpret_cast<HMENU>(uintptr_t{kId}), nullptr, nullptr);
        PumpMessages();
        parent.Forget();
        return control;
    }
    // The codes of the WM_COMMAND messages since the last call.
    Codes Commands() {
        // The low word of wParam is the control's id and the high word the code. Forgetting drops
        // the other recorded messages as well, so Count has to be asked before Commands.
        Codes codes;
        for (const auto& message : parent.messages)
            if (message.message == WM_COMMAND && LOWORD(message.wParam) == kId)
                codes.push_back(HIWORD(message.wParam));
        parent.Forget();
        return codes;
    }
    std::u16string Text(HWND window) {
        WCHAR text[100];
        GetWindowText(window, text, 100);
        return text;
    }
    LRESULT Send(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return SendMessage(window, message, wParam, lParam);
    }
    // A text pointer does not turn into an LPARAM by itself, hence an overload of its own.
    LRESULT Send(HWND window, UINT message, WPARAM wParam, const WCHAR* text) {
        return SendMessage(window, message, wParam, reinterpret_cast<LPARAM>(text));
    }

    // Controls made by Make share this id, so Commands cannot tell two of them apart.
    static constexpr int kId = 77;
    TestWindow parent;
};

TEST_F(ControlsTest, EveryClassMakesAWindow) {
    for (const WCHAR* name :
         {u"BUTTON", u"STATIC", u"EDIT", u"COMBOBOX", u"LISTBOX", u"ScrollBar", u"SysTabControl32",
          u"msctls_updown32", u"msctls_trackbar32", u"msctls_progress32", u"msctls_hotkey32",
          u"msctls_statusbar32", u"tooltips_class32", u"RichEdit20W", u"SysListView32"}) {
        HWND control = Make(name, 0, {10, 10, 110, 110});
        EXPECT_TRUE(IsWindow(control));
        DestroyWindow(control);
        EXPECT_FALSE(IsWindow(control));
    }
}

TEST_F(ControlsTest, EditReportsEachChangeOnce) {
    HWND edit = Make(u"EDIT", ES_MULTILINE | ES_AUTOHSCROLL, {10, 10, 200, 100});
    SetWindowText(edit, u"one\r\ntwo");
    // Replacing the whole text is one change, however many lines it has.
    EXPECT_EQ(Commands(), Codes{EN_CHANGE});
    Send(edit, EM_SETSEL, 5, 8); // a line end counts as two
    // The first line takes 0 to 2 and its end 3 and 4, so 5 to 8 covers "two".
    Send(edit, EM_REPLACESEL, TRUE, u"TWO");
    EXPECT_EQ(Commands(), Codes{EN_CHANGE});
    EXPECT_EQ(Text(edit), u"one\r\nTWO");
    EXPECT_EQ(Send(edit, EM_LINEINDEX, 1), 5);
    // EM_LINELENGTH takes a character position, not a line number: 6 lies within "TWO".
    EXPECT_EQ(Send(edit, EM_LINELENGTH, 6), 3);
    SetFocus(edit);
    // Drops the notice about the focus, so that the next check sees the typing alone.
    Commands();
    Drive({"text a"});
    EXPECT_EQ(Commands(), Codes{EN_CHANGE});
    EXPECT_EQ(Text(edit), u"one\r\nTWOa");
    // The first undo takes back the typed a, the second the replacement of "two".
    Drive({"key ctrl+z", "key ctrl+z"});
    EXPECT_EQ(Text(edit), u"one\r\ntwo");
    // 9 lies beyond the text's end at 8, so a value that was never written would be noticed.
    DWORD start = 9;
    DWORD end = 9;
    Send(edit, EM_SETSEL, 0, -1);
    Send(edit, EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
    EXPECT_EQ(start, 0u);
    EXPECT_EQ(end, 8u);
}

TEST_F(ControlsTest, EditCutsAndPastesByKeys) {
    HWND edit = Make(u"EDIT", ES_AUTOHSCROLL, {10, 10, 200, 30}, u"Allegro assai");
    SetFocus(edit);
    // The word selection includes the blank after it, so "Allegro " is cut and pasted behind
    // "assai".
    Drive({"key home", "key ctrl+shift+right", "key ctrl+x", "key end", "key ctrl+v"});
    EXPECT_EQ(Text(edit), u"assaiAllegro ");
    // The first key removes the trailing blank; the remaining "assaiAllegro" is one word and goes
    // at once.
    Drive({"key backspace", "key ctrl+backspace"});
    EXPECT_EQ(Text(edit), u"");
}

TEST_F(ControlsTest, ComboBoxReportsOnlyTheUser) {
    HWND combo = Make(u"COMBOBOX", CBS_DROPDOWN | CBS_SORT, {10, 10, 160, 200});
    for (const WCHAR* text : {u"viola", u"Alto", u"cello"})
        Send(combo, CB_ADDSTRING, 0, text);
    // Sorting ignores case and gives Alto, cello, viola. A start of -1 searches from the top, and
    // CELLO matches entry 1.
    EXPECT_EQ(Send(combo, CB_FINDSTRINGEXACT, static_cast<WPARAM>(-1), u"CELLO"), 1);
    EXPECT_EQ(Send(combo, CB_SETCURSEL, 2), 2);
    EXPECT_EQ(Text(combo), u"viola");
    // Adding and selecting by message is the program's doing and is not reported back.
    EXPECT_EQ(Commands(), Codes{});

    RECT field;
    GetWindowRect(combo, &field);
    EXPECT_LT(field.bottom - field.top, 30) << "the given height is the opened one's";
    // The arrow sits at the right end of the field, so 8 pixels in from the edge hits it.
    const std::string arrow =
        "click " + std::to_string(field.right - 8) + " " + std::to_string(field.top + 10);
    Drive({arrow.c_str()});
    EXPECT_EQ(Commands(), (Codes{CBN_SETFOCUS, CBN_DROPDOWN}));
    // The list opens right below the field, so 6 pixels under it lies the first entry.
    const std::string first =
        "click " + std::to_string(field.left + 20) + " " + std::to_string(field.bottom + 6);
    Drive({first.c_str()});
    // The list closes before the new selection is reported, and handlers may depend on that order.
    EXPECT_EQ(Commands(), (Codes{CBN_CLOSEUP, CBN_SELCHANGE}));
    EXPECT_EQ(Text(combo), u"Alto");
    EXPECT_EQ(Send(combo, CB_GETCURSEL), 0);

    Drive({"text x"});
    EXPECT_EQ(Commands(), Codes{CBN_EDITCHANGE});
    EXPECT_EQ(Send(combo, CB_GETCURSEL), CB_ERR) << "the text is no entry's";
}

TEST_F(ControlsTest, OpenComboBoxTakesKeysAndEscapes) {
    HWND combo = Make(u"COMBOBOX", CBS_DROPDOWNLIST, {10, 10, 160, 200});
    for (const WCHAR* text : {u"one", u"two", u"three"})
        Send(combo, CB_ADDSTRING, 0, text);
    SetFocus(combo);
    Commands();
    // With the list closed, an arrow key selects at once and reports it.
    Drive({"key down"});
    EXPECT_EQ(Commands(), Codes{CBN_SELCHANGE});
    // Moving through the open list is not reported, and Escape brings back "one" without any
    // CBN_SELCHANGE.
    Drive({"key f4", "key down", "key down", "key esc"});
    EXPECT_EQ(Commands(), (Codes{CBN_DROPDOWN, CBN_CLOSEUP}));
    EXPECT_EQ(Text(combo), u"one");
    // From "one" two steps down lead to "three"; the change is reported once, after closing.
    Drive({"key f4", "key down", "key down", "key enter"});
    EXPECT_EQ(Commands(), (Codes{CBN_DROPDOWN, CBN_CLOSEUP, CBN_SELCHANGE}));
    EXPECT_EQ(Text(combo), u"three");
    Drive({"text o"});
    EXPECT_EQ(Text(combo), u"one");
    Drive({"text t", "text t"}); // from one to the next
    EXPECT_EQ(Text(combo), u"three");
    // Different letters typed in a row join into a prefix, which leads past "three" to "two".
    Drive({"text two"});
    EXPECT_EQ(Text(combo), u"two");
    // Db stands before D and Dm7 before Dm, so taking the first entry with a matching start would
    // choose wrongly.
    for (const WCHAR* text : {u"Db", u"D", u"Dm7", u"Dm"})
        Send(combo, CB_ADDSTRING, 0, text);
    Drive({"text D"}); // whole entries come first
    EXPECT_EQ(Text(combo), u"D");
    // No entry starts with m; it joins the D typed just before.
    Drive({"text m"});
    EXPECT_EQ(Text(combo), u"Dm");
}

TEST_F(ControlsTest, ListBoxSelectsRanges) {
    HWND list = Make(u"LISTBOX", LBS_NOTIFY | LBS_EXTENDEDSEL | LBS_NOINTEGRALHEIGHT | WS_VSCROLL,
                     {10, 10, 150, 80});
    for (int i = 0; i < 20; ++i)
        Send(list, LB_ADDSTRING, 0, std::u16string(1, static_cast<WCHAR>(u'a' + i)).c_str());
    // Both ends of the range belong to it, so 2 to 5 selects four entries.
    EXPECT_EQ(Send(list, LB_SELITEMRANGEEX, 2, 5), 0);
    EXPECT_EQ(Send(list, LB_GETSELCOUNT), 4);
    EXPECT_EQ(Commands(), Codes{});
    const int row = static_cast<int>(Send(list, LB_GETITEMHEIGHT));
    // Gives the screen position of a row's middle; it holds as long as the list is not scrolled.
    const auto at = [&](int index) {
        return std::to_string(130) + " " + std::to_string(110 + index * row + row / 2);
    };
    // The plain click drops the earlier range and sets the anchor at 1, and the click with Shift
    // extends from there to 3. The temporary strings live until Drive returns.
    Drive({("click " + at(1)).c_str(), "keydown shift", ("click " + at(3)).c_str(), "keyup shift"});
    EXPECT_EQ(Commands(), (Codes{LBN_SETFOCUS, LBN_SELCHANGE, LBN_SELCHANGE}));
    int chosen[20];
    EXPECT_EQ(Send(list, LB_GETSELITEMS, 20, reinterpret_cast<LPARAM>(chosen)), 3);
    EXPECT_EQ(chosen[0], 1);
    EXPECT_EQ(chosen[2], 3);
    // The point lies far below the 80 pixel high list, which a non-zero high word reports.
    const LRESULT outside = Send(list, LB_ITEMFROMPOINT, 0, MAKELPARAM(5, 500));
    EXPECT_NE(HIWORD(static_cast<uintptr_t>(outside)), 0);
}

TEST_F(ControlsTest, UpperSpinArrowStepsMinusOne) {
    HWND arrows = Make(u"msctls_updown32", 0, {10, 10, 30, 40});
    // Keeps the step of each notification. The record behind lParam belongs to the sender, so the
    // value is copied while the message is handled.
    struct Parent : TestWindow {
        using TestWindow::TestWindow;
        bool Handle(UINT message, WPARAM, LPARAM lParam, LRESULT&) override {
            if (message == WM_NOTIFY) deltas.push_back(reinterpret_cast<NMUPDOWN*>(lParam)->iDelta);
            return false;
        }
        std::vector<int> deltas;
    } other(WS_POPUP | WS_VISIBLE);
    SetParent(arrows, other);
    // The control is 30 pixels high, so y = 3 is in the upper arrow and y = 27 in the lower.
    Send(arrows, WM_LBUTTONDOWN, 0, MAKELPARAM(5, 3));
    Send(arrows, WM_LBUTTONUP, 0, MAKELPARAM(5, 3));
    Send(arrows, WM_LBUTTONDOWN, 0, MAKELPARAM(5, 27));
    Send(arrows, WM_LBUTTONUP, 0, MAKELPARAM(5, 27));
    EXPECT_EQ(other.deltas, (std::vector<int>{-1, 1}));
    // The local window ends before the fixture's parent does, so the control goes back first.
    SetParent(arrows, parent);
}

// A window procedure is a plain function without data of its own, so the procedure it replaced is
// kept here. It must be set before SwallowPresses forwards anything.
WNDPROC g_previous;
LRESULT SwallowPresses(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // Returning without forwarding hides the press from the button; other messages take the usual
    // path.
    if (message == WM_LBUTTONDOWN) return 0;
    return CallWindowProc(g_previous, window, message, wParam, lParam);
}

TEST_F(ControlsTest, SwallowedPressDoesNothing) {
    HWND button = Make(u"BUTTON", BS_AUTOCHECKBOX, {10, 10, 110, 30}, u"Box");
    g_previous = reinterpret_cast<WNDPROC>(
        SetWindowLong(button, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(SwallowPresses)));
    Drive({"move 120 118", "press left"});
    EXPECT_FALSE(Send(button, BM_GETSTATE) & BST_PUSHED);
    // A release without a press before it must not count as a click, and the focus has not moved
    // either.
    Drive({"release left"});
    EXPECT_EQ(Commands(), Codes{});
    EXPECT_EQ(Send(button, BM_GETCHECK), BST_UNCHECKED);

    SetWindowLong(button, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(g_previous));
    Drive({"press left"});
    EXPECT_TRUE(Send(button, BM_GETSTATE) & BST_PUSHED);
    Drive({"release left"});
    // The press takes the focus and the release makes the click, hence this order.
    EXPECT_EQ(Commands(), (Codes{BN_SETFOCUS, BN_CLICKED}));
    EXPECT_EQ(Send(button, BM_GETCHECK), BST_CHECKED);
}

TEST_F(ControlsTest, StaticLetsTheMouseThroughUnlessAsked) {
    HWND text = Make(u"STATIC", 0, {10, 10, 110, 30}, u"Text");
    Drive({"move 120 118"});
    // Moving the mouse first and forgetting its messages leaves just those of the click.
    parent.Forget();
    Drive({"click 120 118"});
    EXPECT_EQ(parent.Count(WM_LBUTTONDOWN), 1);
    // The style is looked at when the mouse arrives, so changing it on a living control takes
    // effect.
    SetWindowLong(text, GWL_STYLE, GetWindowLong(text, GWL_STYLE) | SS_NOTIFY);
    parent.Forget();
    Drive({"click 120 118"});
    // This stands before Commands, which would empty the list and make the count meaningless.
    EXPECT_EQ(parent.Count(WM_LBUTTONDOWN), 0);
    EXPECT_EQ(Commands(), Codes{STN_CLICKED});
}

TEST_F(ControlsTest, SliderReportsScrolling) {
    HWND slider = Make(u"msctls_trackbar32", TBS_NOTICKS, {0, 0, 111, 30});
    Send(slider, TBM_SETRANGE, TRUE, MAKELPARAM(0, 50));
    Send(slider, TBM_SETPOS, TRUE, 25);
    EXPECT_EQ(parent.Count(WM_HSCROLL), 0);
    Send(slider, WM_LBUTTONDOWN, 0, MAKELPARAM(55, 15));
    // The thumb travels 100 of the 111 pixels for 50 steps, two pixels each, so 20 pixels to the
    // right turn 25 into 35.
    Send(slider, WM_MOUSEMOVE, 0, MAKELPARAM(75, 15));
    EXPECT_EQ(Send(slider, TBM_GETPOS), 35);
    EXPECT_EQ(LOWORD(parent.messages.back().wParam), TB_THUMBTRACK);
    Send(slider, WM_LBUTTONUP, 0, MAKELPARAM(75, 15));
    EXPECT_EQ(LOWORD(parent.messages.back().wParam), TB_ENDTRACK);
}

TEST_F(ControlsTest, TabDisplayAreaBothWays) {
    HWND tabs = Make(u"SysTabControl32", 0, {0, 0, 200, 100});
    const RECT window{0, 0, 200, 100};
    RECT place = window;
    // FALSE turns the window's rectangle into the area below the tabs, TRUE goes the other way;
    // one after the other must lead back to the start.
    Send(tabs, TCM_ADJUSTRECT, FALSE, reinterpret_cast<LPARAM>(&place));
    EXPECT_GT(place.top, 15);
    Send(tabs, TCM_ADJUSTRECT, TRUE, reinterpret_cast<LPARAM>(&place));
    EXPECT_EQ(place.top, window.top);
    EXPECT_EQ(place.right, window.right);
}

} // namespace
