/*
 * Builds an MDI frame with a menu bar, a tool window and two documents, then pumps messages until
 * the frame is gone. Menu choices and the Ctrl+N shortcut both arrive at the frame as WM_COMMAND
 * and are carried out by one switch. The MDI client is kept in a file-wide variable, because the
 * frame procedure, the message loop and the opening of documents all need it. It must exist before
 * the first document is opened.
 */
#include "platform/display/demo_program.h"

#include "platform/dialogs.h"
#include "platform/fonts.h"
#include "platform/gdi.h"
#include "platform/mdi.h"
#include "platform/menus.h"
#include "platform/window.h"

#include <string>
#include <string_view>

namespace {

// Null until the client is created. The frame procedure already runs while the frame is being
// created and passes on the null it finds here.
HWND documentClient = nullptr;
HACCEL shortcuts = nullptr;

constexpr int kNew = 101, kClose = 102, kQuit = 103, kUndo = 201, kRulers = 301, kTile = 401,
              kAbout = 501;

void PaintDocument(HWND window) {
    PAINTSTRUCT paint;
    HDC dc = BeginPaint(window, &paint);
    RECT client;
    GetClientRect(window, &client);
    FillRect(dc, &client, GetSysColorBrush(COLOR_WINDOW));
    for (int stave = 0; stave < 6; stave++)
        for (int line = 0; line < 5; line++) {
            int y = 60 + stave * 90 + line * 8;
            MoveToEx(dc, 40, y, nullptr);
            LineTo(dc, client.right - 40, y);
        }
    WCHAR title[100];
    int length = GetWindowText(window, title, 100);
    SetBkMode(dc, TRANSPARENT);
    TextOut(dc, 40, 20, title, length);
    EndPaint(window, &paint);
}

// What is not painted here must go to DefMDIChildProc and not to DefWindowProc, since activating,
// maximizing and the window list depend on it.
LRESULT DocumentProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_PAINT) return PaintDocument(window), 0;
    return DefMDIChildProc(window, message, wParam, lParam);
}

void OpenDocument() {
    // The count outlives the call and does not go down when a document closes, so the first call
    // gives "Sonata 1" and the third "Sonata 3".
    static int number = 0;
    std::u16string title = u"Sonata " + std::u16string(1, static_cast<WCHAR>(u'1' + number++));
    CreateMDIWindow(u"DemoDocument", title.c_str(), WS_CHILD | WS_HSCROLL | WS_VSCROLL,
                    CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, documentClient,
                    nullptr, 0);
}

// Ids without a case here, such as those of the window list from 10000 on, pass through untouched
// and are left to DefFrameProc.
void RunCommand(HWND frame, int id) {
    HMENU menu = GetMenu(frame);
    switch (id) {
    case kNew:
        return OpenDocument();
    case kQuit:
        // Quitting takes the same way as the close button: WM_CLOSE destroys the frame, and
        // WM_DESTROY then posts the end of the loop.
        SendMessage(frame, WM_CLOSE, 0, 0);
        return;
    case kRulers: {
        // The check mark in the menu is the only record of this setting, so it is read back before
        // it is turned over.
        bool isOn = GetMenuState(menu, kRulers, MF_BYCOMMAND) & MF_CHECKED;
        CheckMenuItem(menu, kRulers, isOn ? MF_UNCHECKED : MF_CHECKED);
        return;
    }
    case kAbout:
        MessageBox(frame, u"Close \"Sonata 2\" without saving the changes?", u"Demo",
                   MB_YESNOCANCEL | MB_ICONQUESTION);
        return;
    case kTile:
        SendMessage(documentClient, WM_MDITILE, MDITILE_VERTICAL, 0);
    }
}

LRESULT FrameProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND) RunCommand(window, LOWORD(wParam));
    if (message == WM_DESTROY) PostQuitMessage(0);
    // Handled messages are passed on too. DefFrameProc activates a document chosen from the window
    // list and fits the client to a resized frame.
    return DefFrameProc(window, documentClient, message, wParam, lParam);
}

// An item with null for its text becomes a separator.
HMENU PopUp(std::initializer_list<std::pair<int, const WCHAR*>> items) {
    HMENU menu = CreatePopupMenu();
    for (auto [id, text] : items)
        AppendMenu(menu, text ? MF_STRING : MF_SEPARATOR, id, text);
    return menu;
}

void Register(const WCHAR* name, WNDPROC procedure) {
    WNDCLASS record{};
    record.style = CS_HREDRAW | CS_VREDRAW; // staves reach to the edge
    record.lpszClassName = name;
    record.lpfnWndProc = procedure;
    record.hbrBackground = GetSysColorBrush(COLOR_BTNFACE);
    RegisterClass(&record);
}

} // namespace

int RunDemoProgram() {
    Register(u"DemoFrame", FrameProcedure);
    Register(u"DemoDocument", DocumentProcedure);
    Register(u"DemoTool", DefWindowProc);
    HMENU bar = CreateMenu();
    auto add = [bar](HMENU menu, const WCHAR* text) {
        AppendMenu(bar, MF_POPUP, reinterpret_cast<UINT_PTR>(menu), text);
    };
    add(PopUp({{kNew, u"&New\tCtrl+N"},
               {kClose, u"&Close\tCtrl+F4"},
               {0, nullptr},
               {kQuit, u"&Quit"}}),
        u"&File");
    add(PopUp({{kUndo, u"&Undo\tCtrl+Z"}}), u"&Edit");
    add(PopUp({{kRulers, u"&Rulers"}, {302, u"&Hidden objects"}}), u"&View");
    // This menu is kept in a variable because the MDI client is told below to list its documents
    // in it.
    HMENU windows = PopUp({{kTile, u"&Tile"}});
    add(windows, u"&Window");
    add(PopUp({{kAbout, u"&About..."}}), u"&Help");
    // The bar finds items of its submenus by their command ids, so they must have been added
    // before this.
    EnableMenuItem(bar, kUndo, MF_GRAYED);
    CheckMenuItem(bar, 302, MF_CHECKED);

    HWND frame = CreateWindowEx(0, u"DemoFrame", u"Demo", WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN,
                                CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, nullptr,
                                bar, nullptr, nullptr);
    RECT client;
    GetClientRect(frame, &client);
    // Documents get ids from 10000 upwards, far from the command ids above.
    CLIENTCREATESTRUCT wish{windows, 10000};
    documentClient =
        CreateWindowEx(WS_EX_CLIENTEDGE, u"MDICLIENT", u"", WS_CHILD | WS_CLIPCHILDREN | WS_VISIBLE,
                       0, 0, client.right, client.bottom, frame, nullptr, nullptr, &wish);
    ShowWindow(frame, SW_SHOW);
    CreateWindowEx(WS_EX_TOOLWINDOW, u"DemoTool", u"Keypad",
                   WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE, 500, 200, 160, 200, frame,
                   nullptr, nullptr, nullptr);
    OpenDocument();
    OpenDocument();
    const ACCEL entry{FVIRTKEY | FCONTROL, 'N', kNew};
    shortcuts = CreateAcceleratorTable(&entry, 1);

    MSG message;
    while (GetMessage(&message, nullptr, 0, 0)) {
        // The MDI keys, such as Ctrl+F4, are tried first, then the table with Ctrl+N. A key that
        // either one takes must not be dispatched as well, or it would act twice.
        if (TranslateMDISysAccel(documentClient, &message) ||
            TranslateAccelerator(frame, shortcuts, &message))
            continue;
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    DestroyAcceleratorTable(shortcuts);
    // GetMessage ends the loop at WM_QUIT, whose wParam is the 0 given to PostQuitMessage.
    return static_cast<int>(message.wParam);
}
