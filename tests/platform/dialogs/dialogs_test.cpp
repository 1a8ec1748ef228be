#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/dialogs/dialog_user.h"
#include "platform/display/control_commands.h"
#include "platform/gdi.h"
#include "platform/test_resources.h"
#include "platform/time.h"
#include "platform/window/test_window.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <thread>

namespace {

// A dialog whose messages go to a function of the test.
class TestDialog {
public:
    using Handler = std::function<intptr_t(HWND, UINT, WPARAM, LPARAM)>;

    explicit TestDialog(int number, Handler handler = {}, HWND owner = nullptr)
        : handler_(std::move(handler)) {
        current = this;
        window_ = CreateDialogParam(TestResources(), number, owner, Procedure,
                                    reinterpret_cast<LPARAM>(this));
        if (window_ && !(GetWindowLong(window_, GWL_STYLE) & WS_CHILD))
            ShowWindow(window_, SW_SHOW);
        Loop({});
    }
    ~TestDialog() { DestroyWindow(window_); }

    operator HWND() const { return window_; }
    int Focus() const { return GetDlgCtrlID(GetFocus()); }

    // Keys as the control socket takes them, through the dialog's own key handling.
    void Loop(std::initializer_list<const char*> commands) {
        RunLoop();
        for (const char* command : commands) {
            EXPECT_EQ(platform::RunCommand(command), "ok\n") << command;
            RunLoop();
        }
    }

    std::vector<int> commands; // the ids of BN_CLICKED
    static TestDialog* current;

private:
    static intptr_t Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED)
            current->commands.push_back(LOWORD(wParam));
        return current->handler_ ? current->handler_(window, message, wParam, lParam)
                                 : message == WM_INITDIALOG;
    }
    void RunLoop() {
        MSG message;
        while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
            if (IsDialogMessage(window_, &message)) continue;
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    }

    Handler handler_;
    HWND window_;
};

TestDialog* TestDialog::current;

TEST(Dialogs, KeyboardGoesThroughTheControls) {
    TestDialog dialog(1);
    EXPECT_EQ(dialog.Focus(), 11);
    dialog.Loop({"key tab"});
    EXPECT_EQ(dialog.Focus(), 12);
    dialog.Loop({"key shift+tab"});
    EXPECT_EQ(dialog.Focus(), 11);
    // A label's key leads to the field behind it, a button's presses it.
    dialog.Loop({"key alt+p"});
    EXPECT_EQ(dialog.Focus(), 12);
    dialog.Loop({"key alt+m"});
    EXPECT_EQ(dialog.Focus(), 22);
    EXPECT_EQ(IsDlgButtonChecked(dialog, 22), 1u);
    // Arrow keys choose among radio buttons and stay in their group.
    dialog.Loop({"key alt+o"});
    EXPECT_EQ(IsDlgButtonChecked(dialog, 20), 1u);
    dialog.Loop({"key down"});
    EXPECT_EQ(IsDlgButtonChecked(dialog, 20), 0u);
    EXPECT_EQ(IsDlgButtonChecked(dialog, 21), 1u);
    dialog.Loop({"key down"});
    EXPECT_EQ(dialog.Focus(), 20);
}

TEST(Dialogs, AKeyOfSeveralControlsLeadsFromOneToTheNext) {
    TestDialog dialog(1);
    SetDlgItemText(dialog, 20, u"&Every");
    SetDlgItemText(dialog, 22, u"&Each");
    SetFocus(GetDlgItem(dialog, 11));
    const UINT former = IsDlgButtonChecked(dialog, 22);
    for (const int id : {20, 22, 20}) {
        dialog.Loop({"key alt+e"});
        EXPECT_EQ(dialog.Focus(), id);
    }
    EXPECT_EQ(IsDlgButtonChecked(dialog, 20), 0u);
    EXPECT_EQ(IsDlgButtonChecked(dialog, 22), former);
}

TEST(Dialogs, EnterAndEscape) {
    TestDialog dialog(1);
    dialog.Loop({"key enter", "key esc"});
    EXPECT_EQ(dialog.commands, (std::vector<int>{IDOK, IDCANCEL}));
    // A push button with the focus is pressed in place of the default one, and looks like it.
    SetFocus(GetDlgItem(dialog, 1));
    dialog.Loop({"key tab"});
    EXPECT_EQ(dialog.Focus(), IDCANCEL);
    EXPECT_TRUE(SendDlgItemMessage(dialog, IDCANCEL, WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON);
    EXPECT_FALSE(SendDlgItemMessage(dialog, IDOK, WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON);
    dialog.Loop({"key enter"});
    EXPECT_EQ(dialog.commands.back(), IDCANCEL);
    dialog.Loop({"key tab"});
    EXPECT_TRUE(SendDlgItemMessage(dialog, IDOK, WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON);
    EnableWindow(GetDlgItem(dialog, IDOK), FALSE);
    dialog.commands.clear();
    dialog.Loop({"key enter"});
    EXPECT_TRUE(dialog.commands.empty());
}

TEST(Dialogs, AButtonThatEndsItsOwnUseLeavesTheKeyboard) {
    TestDialog dialog(1, [](HWND window, UINT message, WPARAM wParam, LPARAM) {
        if (message == WM_COMMAND && LOWORD(wParam) == IDOK && HIWORD(wParam) == BN_CLICKED)
            EnableWindow(GetDlgItem(window, IDOK), FALSE);
        return message == WM_INITDIALOG;
    });
    SetFocus(GetDlgItem(dialog, IDOK));
    dialog.Loop({"key space"});
    EXPECT_EQ(dialog.Focus(), 30); // the list, where another press does no harm
    dialog.Loop({"key esc"});
    EXPECT_EQ(dialog.commands, (std::vector<int>{IDOK, IDCANCEL}));
    // Pressed by its letter, it gives the keyboard back to where it was.
    EnableWindow(GetDlgItem(dialog, IDOK), TRUE);
    SetDlgItemText(dialog, IDOK, u"&Delete");
    SetFocus(GetDlgItem(dialog, 11));
    dialog.Loop({"key alt+d"});
    EXPECT_EQ(dialog.commands.back(), IDOK);
    EXPECT_EQ(dialog.Focus(), 11);
}

TEST(Dialogs, UpAndDownHaveTheKeyboardByTurns) {
    constexpr int up = 10, down = 11;
    TestDialog dialog(7, [](HWND window, UINT message, WPARAM wParam, LPARAM) {
        const int pressed = LOWORD(wParam);
        const bool isPress = message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED;
        if (isPress && (pressed == up || pressed == down)) {
            EnableWindow(GetDlgItem(window, up), pressed == down);
            EnableWindow(GetDlgItem(window, down), pressed == up);
        }
        return message == WM_INITDIALOG;
    });
    SetFocus(GetDlgItem(dialog, down));
    dialog.Loop({"key space", "key space", "key space"});
    EXPECT_EQ(dialog.commands, (std::vector<int>{down, up, down}));
}

TEST(Dialogs, EscapeLeavesOneWithoutControls) {
    TestDialog dialog(1, [](HWND window, UINT message, WPARAM, LPARAM) {
        if (message != WM_INITDIALOG) return 0;
        while (HWND control = GetWindow(window, GW_CHILD))
            DestroyWindow(control);
        return 1;
    });
    dialog.Loop({"key esc"});
    EXPECT_EQ(dialog.commands, std::vector<int>{IDCANCEL});
}

TEST(Dialogs, TabReachesPagesInside) {
    TestDialog outer(4);
    TestDialog page(5, {}, outer);
    SetWindowPos(page, HWND_TOP, 10, 40, 0, 0, SWP_NOSIZE | SWP_SHOWWINDOW);
    SetFocus(GetDlgItem(page, 20));
    std::vector<int> order;
    for (int i = 0; i < 4; ++i) {
        outer.Loop({"key tab"});
        order.push_back(outer.Focus());
    }
    EXPECT_EQ(order, (std::vector<int>{21, 10, 11, 20}));
}

TEST(Dialogs, UnitsFollowTheFont) {
    TestDialog dialog(2);
    RECT units{0, 0, 120, 60};
    ASSERT_TRUE(MapDialogRect(dialog, &units));
    RECT client;
    GetClientRect(dialog, &client);
    EXPECT_EQ(client.right, units.right);
    EXPECT_EQ(client.bottom, units.bottom);
    EXPECT_EQ(DialogBoxParam(TestResources(), 999, nullptr, nullptr, 0), -1);
}

TEST(Dialogs, DrawnListsAreMeasuredFirst) {
    std::vector<std::string> order;
    TestDialog dialog(3, [&](HWND, UINT message, WPARAM wParam, LPARAM lParam) -> intptr_t {
        if (message == WM_INITDIALOG) order.push_back("init");
        if (message != WM_MEASUREITEM) return FALSE;
        order.push_back("measure " + std::to_string(wParam));
        reinterpret_cast<MEASUREITEMSTRUCT*>(lParam)->itemHeight = 31;
        return TRUE;
    });
    ASSERT_GE(order.size(), 3u);
    EXPECT_EQ(order.front(), "measure 10");
    EXPECT_EQ(order.back(), "init");
    EXPECT_EQ(SendDlgItemMessage(dialog, 10, LB_GETITEMHEIGHT, 0, 0), 31);
    EXPECT_EQ(SendDlgItemMessage(dialog, 11, CB_GETITEMHEIGHT, 0, 0), 31);
}

// Counts the pixels of a rectangle that have the colour.
int Count(HWND window, const RECT& area, COLORREF colour) {
    HDC dc = GetDC(window);
    int count = 0;
    for (int y = area.top; y < area.bottom; ++y)
        for (int x = area.left; x < area.right; ++x)
            count += GetPixel(dc, x, y) == colour;
    ReleaseDC(window, dc);
    return count;
}

// A program may paint a texture and let its texts and boxes show it.
TEST(Dialogs, TextureShowsBehindTexts) {
    constexpr COLORREF kPaper = RGB(240, 220, 180);
    HBRUSH brush = CreateSolidBrush(kPaper);
    TestDialog dialog(2, [&](HWND window, UINT message, WPARAM wParam, LPARAM) -> intptr_t {
        if (message == WM_ERASEBKGND) return TRUE;
        if (message == WM_CTLCOLORSTATIC) {
            SetBkMode(reinterpret_cast<HDC>(wParam), TRANSPARENT);
            return reinterpret_cast<intptr_t>(GetStockObject(NULL_BRUSH));
        }
        if (message != WM_PAINT) return FALSE;
        PAINTSTRUCT paint;
        HDC dc = BeginPaint(window, &paint);
        RECT client;
        GetClientRect(window, &client);
        FillRect(dc, &client, brush);
        EndPaint(window, &paint);
        return TRUE;
    });
    for (const int id : {10, 11}) {
        HWND control = GetDlgItem(dialog, id);
        RECT area;
        GetClientRect(control, &area);
        const int whole = area.right * area.bottom;
        const int beside = Count(control, area, kPaper);
        EXPECT_GT(beside, whole / 2) << id;
        EXPECT_LT(beside, whole) << "there is no text in " << id;
        // A new text leaves nothing of the old one.
        SetWindowText(control, u"");
        dialog.Loop({});
        const int boxSize = id == 11 ? 13 * 13 : 0;
        EXPECT_GE(Count(control, area, kPaper), whole - boxSize);
    }
    DeleteObject(brush);
}

int g_ticks;
void CountTick(HWND, UINT, UINT_PTR, DWORD) {
    ++g_ticks;
}

// A modal dialog runs a loop of its own; timers and posts of the program go on in it.
TEST(Dialogs, ModalDialogDisablesAllWindowsAndStarvesNobody) {
    const TestWindow tools(WS_POPUP | WS_VISIBLE);
    TestWindow owner(WS_POPUP | WS_VISIBLE);
    g_ticks = 0;
    const UINT_PTR timer = SetTimer(nullptr, 0, 10, CountTick);
    struct Seen {
        bool isAnyEnabled = true;
        HWND owner;
        HWND tools;
        int rounds = 0;
    } seen{true, owner, tools};
    const auto procedure = [](HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) -> intptr_t {
        static Seen* seen;
        if (message == WM_INITDIALOG) {
            seen = reinterpret_cast<Seen*>(lParam);
            SetTimer(dialog, 1, 100, nullptr);
        }
        // A busy machine takes its time.
        if (message == WM_TIMER && (g_ticks >= 5 || ++seen->rounds == 100)) {
            seen->isAnyEnabled = IsWindowEnabled(seen->owner) || IsWindowEnabled(seen->tools);
            SendDlgItemMessage(dialog, IDOK, BM_CLICK, 0, 0);
        }
        if (message == WM_COMMAND && wParam == IDOK) EndDialog(dialog, 42);
        return message == WM_INITDIALOG;
    };
    std::thread poster([&] {
        for (int i = 0; i < 50; ++i)
            PostMessage(owner, WM_APP, 0, 0);
    });
    EXPECT_EQ(DialogBoxParam(TestResources(), 2, owner, procedure, reinterpret_cast<LPARAM>(&seen)),
              42);
    poster.join();
    KillTimer(nullptr, timer);
    EXPECT_FALSE(seen.isAnyEnabled);
    EXPECT_TRUE(IsWindowEnabled(owner) && IsWindowEnabled(tools));
    EXPECT_EQ(GetActiveWindow(), owner.Handle());
    EXPECT_GE(g_ticks, 5);
    EXPECT_EQ(owner.Count(WM_APP), 50);
}

TEST(MessageBox, AnswersByKey) {
    struct Case {
        const char* key;
        UINT kind;
        int answer;
    };
    const Case cases[] = {
        {"key enter", MB_YESNO | MB_ICONQUESTION, IDYES},
        {"key enter", MB_YESNO | MB_DEFBUTTON2, IDNO},
        {"key down down enter", MB_YESNO | MB_ICONQUESTION, IDYES},
        {"key n", MB_YESNOCANCEL | MB_TASKMODAL, IDNO},
        {"key esc", MB_YESNOCANCEL, IDCANCEL},
        {"key esc", MB_OK | MB_ICONERROR, IDOK},
    };
    for (const Case& each : cases) {
        const DialogUser user{each.key};
        EXPECT_EQ(MessageBox(nullptr, u"Save the score?", u"Test", each.kind), each.answer)
            << each.key << " " << each.kind;
    }
}

} // namespace
