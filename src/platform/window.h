/*
 * Declares the window side of the Win32 interface as plain functions over opaque HWND handles,
 * with typed constants in place of macros. A program registers a WNDCLASS, creates windows by its
 * class name and then loops over GetMessage, TranslateMessage and DispatchMessage, which brings
 * each message to the window's procedure; what that doesn't handle goes on to DefWindowProc.
 * Painting follows the same path: areas are marked as invalid, and the procedure draws them
 * between BeginPaint and EndPaint. Some groups of constants are bits to be combined, such as WS_,
 * SWP_ and RDW_, while others, such as SW_, GWL_, SM_ and COLOR_, are numbers of which one is
 * chosen.
 */
#pragma once

// Windows, their messages and their input. Everything but PostMessage and PostQuitMessage belongs
// to the thread that made the first window.

#include "platform/keys.h"
#include "platform/messages.h"
#include "platform/types.h"

// ---- Styles

constexpr DWORD WS_OVERLAPPED = 0x00000000;
// Shares its bit with WS_MAXIMIZEBOX, as WS_GROUP does with WS_MINIMIZEBOX. The bit alone doesn't
// tell which is meant: in a control it is the tab stop, in a framed window the box in the caption.
constexpr DWORD WS_TABSTOP = 0x00010000;
constexpr DWORD WS_MAXIMIZEBOX = 0x00010000;
constexpr DWORD WS_GROUP = 0x00020000;
constexpr DWORD WS_MINIMIZEBOX = 0x00020000;
constexpr DWORD WS_THICKFRAME = 0x00040000;
constexpr DWORD WS_SYSMENU = 0x00080000;
constexpr DWORD WS_HSCROLL = 0x00100000;
constexpr DWORD WS_VSCROLL = 0x00200000;
constexpr DWORD WS_DLGFRAME = 0x00400000;
constexpr DWORD WS_BORDER = 0x00800000;
// Two bits, 0x00C00000. A test for a caption has to compare the masked style with WS_CAPTION,
// because a window with nothing but WS_BORDER also gives a result other than 0.
constexpr DWORD WS_CAPTION = WS_BORDER | WS_DLGFRAME;
constexpr DWORD WS_MAXIMIZE = 0x01000000;
constexpr DWORD WS_CLIPCHILDREN = 0x02000000;
constexpr DWORD WS_CLIPSIBLINGS = 0x04000000;
constexpr DWORD WS_DISABLED = 0x08000000;
constexpr DWORD WS_VISIBLE = 0x10000000;
constexpr DWORD WS_MINIMIZE = 0x20000000;
constexpr DWORD WS_CHILD = 0x40000000;
// The top bit. In a signed 32-bit number it makes the style negative, so test it with a mask and
// not with a comparison to 0.
constexpr DWORD WS_POPUP = 0x80000000;
// Together 0x00CF0000. None of these bits is WS_VISIBLE, so a window made with this style alone
// starts hidden.
constexpr DWORD WS_OVERLAPPEDWINDOW =
    WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX;
constexpr DWORD WS_POPUPWINDOW = WS_POPUP | WS_BORDER | WS_SYSMENU;

// A number space apart from the WS_ styles: 0x00010000 is WS_EX_CONTROLPARENT here but WS_TABSTOP
// there. These belong in the exStyle parameters and under GWL_EXSTYLE.
constexpr DWORD WS_EX_DLGMODALFRAME = 0x00000001;
constexpr DWORD WS_EX_NOPARENTNOTIFY = 0x00000004;
constexpr DWORD WS_EX_TOPMOST = 0x00000008;
constexpr DWORD WS_EX_ACCEPTFILES = 0x00000010;
constexpr DWORD WS_EX_TRANSPARENT = 0x00000020;
constexpr DWORD WS_EX_MDICHILD = 0x00000040;
constexpr DWORD WS_EX_TOOLWINDOW = 0x00000080;
constexpr DWORD WS_EX_WINDOWEDGE = 0x00000100;
constexpr DWORD WS_EX_CLIENTEDGE = 0x00000200;
constexpr DWORD WS_EX_CONTEXTHELP = 0x00000400;
constexpr DWORD WS_EX_CONTROLPARENT = 0x00010000;
constexpr DWORD WS_EX_STATICEDGE = 0x00020000;
constexpr DWORD WS_EX_LAYERED = 0x00080000;
constexpr DWORD WS_EX_NOACTIVATE = 0x08000000;

// Negative coordinates are ordinary places on a screen to the left of the main one, so compare
// with this very value and not with "less than 0".
constexpr int CW_USEDEFAULT = INT32_MIN; // the system chooses the place or the size

// ---- Classes

constexpr UINT CS_VREDRAW = 0x0001;
constexpr UINT CS_HREDRAW = 0x0002;
constexpr UINT CS_DBLCLKS = 0x0008;
constexpr UINT CS_OWNDC = 0x0020;
constexpr UINT CS_NOCLOSE = 0x0200;
constexpr UINT CS_SAVEBITS = 0x0800;
constexpr UINT CS_BYTEALIGNWINDOW = 0x2000;
constexpr UINT CS_GLOBALCLASS = 0x4000;
// Lies above the lower 16 bits; a class style kept in a WORD would lose it.
constexpr UINT CS_DROPSHADOW = 0x20000;

struct WNDCLASS {
    UINT style;
    WNDPROC lpfnWndProc;
    int cbClsExtra;
    // Room for values that GetWindowLong reaches by byte offset. Each is pointer-sized, so in a
    // 64-bit program two of them need 16 bytes and have the indexes 0 and 8.
    int cbWndExtra;
    HINSTANCE hInstance;
    HICON hIcon;
    HCURSOR hCursor;
    // The 1 is added because COLOR_SCROLLBAR is 0 and would look like no brush at all:
    // COLOR_WINDOW, which is 5, is passed as 6.
    HBRUSH hbrBackground; // a brush, or a COLOR_ value + 1
    const WCHAR* lpszMenuName;
    const WCHAR* lpszClassName;
};

// Class names ignore case.
ATOM RegisterClass(const WNDCLASS* windowClass);
BOOL UnregisterClass(const WCHAR* name, HINSTANCE instance);
BOOL GetClassInfo(HINSTANCE instance, const WCHAR* name, WNDCLASS* windowClass);

// ---- Life, place and kinship

HWND CreateWindowEx(DWORD exStyle, const WCHAR* className, const WCHAR* text, DWORD style, int x,
                    int y, int width, int height, HWND parent, HMENU menuOrId, HINSTANCE instance,
                    void* parameter);
BOOL DestroyWindow(HWND window);
BOOL IsWindow(HWND window);

constexpr int SW_HIDE = 0;
constexpr int SW_SHOWNORMAL = 1;
constexpr int SW_SHOWMINIMIZED = 2;
constexpr int SW_SHOWMAXIMIZED = 3;
// The same number as SW_SHOWMAXIMIZED, so a switch can't have a case for both.
constexpr int SW_MAXIMIZE = 3;
constexpr int SW_SHOWNOACTIVATE = 4;
constexpr int SW_SHOW = 5;
constexpr int SW_MINIMIZE = 6;
constexpr int SW_SHOWMINNOACTIVE = 7;
constexpr int SW_SHOWNA = 8;
constexpr int SW_RESTORE = 9;
constexpr int SW_SHOWDEFAULT = 10;

// Most of these switch something off: with flags of 0 the call moves, resizes, restacks and
// activates. To change nothing but the size, pass SWP_NOMOVE, SWP_NOZORDER and SWP_NOACTIVATE,
// together 0x0016.
constexpr UINT SWP_NOSIZE = 0x0001;
constexpr UINT SWP_NOMOVE = 0x0002;
constexpr UINT SWP_NOZORDER = 0x0004;
constexpr UINT SWP_NOREDRAW = 0x0008;
constexpr UINT SWP_NOACTIVATE = 0x0010;
// Needed after a change of the frame styles through SetWindowLong, because the frame is otherwise
// not measured again.
constexpr UINT SWP_FRAMECHANGED = 0x0020;
constexpr UINT SWP_SHOWWINDOW = 0x0040;
constexpr UINT SWP_HIDEWINDOW = 0x0080;
constexpr UINT SWP_NOCOPYBITS = 0x0100;
constexpr UINT SWP_NOOWNERZORDER = 0x0200;
constexpr UINT SWP_NOSENDCHANGING = 0x0400;

// Places in the z-order for SetWindowPos
inline HWND const HWND_TOP = nullptr;
// Small numbers in the shape of handles, with no window behind them: compare with them before a
// handle is used as a pointer. They can't be constexpr, since a constant expression allows no
// reinterpret_cast.
inline HWND const HWND_BOTTOM = reinterpret_cast<HWND>(intptr_t{1});
inline HWND const HWND_TOPMOST = reinterpret_cast<HWND>(intptr_t{-1});
inline HWND const HWND_NOTOPMOST = reinterpret_cast<HWND>(intptr_t{-2});
// An addressee for messages, unlike its neighbours, which are places in the z-order.
inline HWND const HWND_BROADCAST = reinterpret_cast<HWND>(intptr_t{0xFFFF});

// Made to save a window's place and restore it later: rcNormalPosition is the place of the window
// when neither minimized nor maximized, whatever its present state. showCmd is an SW_ value, and
// flags takes WPF_ bits.
struct WINDOWPLACEMENT {
    UINT length;
    UINT flags;
    UINT showCmd;
    POINT ptMinPosition;
    POINT ptMaxPosition;
    RECT rcNormalPosition;
};
constexpr UINT WPF_RESTORETOMAXIMIZED = 2;

BOOL ShowWindow(HWND window, int command);
BOOL SetWindowPos(HWND window, HWND after, int x, int y, int width, int height, UINT flags);
BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint);
BOOL GetWindowPlacement(HWND window, WINDOWPLACEMENT* placement);
BOOL SetWindowPlacement(HWND window, const WINDOWPLACEMENT* placement);
BOOL BringWindowToTop(HWND window);
// Gives corners, while MoveWindow and SetWindowPos take a size: a window from left 100 to right
// 300 is 200 wide. The corners are on the screen, but a child is placed relative to its parent's
// client area, so convert them first.
BOOL GetWindowRect(HWND window, RECT* onScreen);
BOOL GetClientRect(HWND window, RECT* client);
BOOL ClientToScreen(HWND window, POINT* point);
BOOL ScreenToClient(HWND window, POINT* point);
// Either window may be null for the screen. `points` may be the two corners of a RECT.
int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count);
// Grows the rectangle in place. A client area that starts at 0, 0 gets a negative left and top
// when there is a frame, so the width to create the window with is right - left, not right. The
// menu is asked for apart because no style tells of it.
BOOL AdjustWindowRectEx(RECT* clientToWindow, DWORD style, BOOL hasMenu, DWORD exStyle);
HWND WindowFromPoint(POINT onScreen);

constexpr UINT GW_HWNDFIRST = 0;
constexpr UINT GW_HWNDLAST = 1;
constexpr UINT GW_HWNDNEXT = 2; // the one below in the z-order
constexpr UINT GW_HWNDPREV = 3;
constexpr UINT GW_OWNER = 4;
constexpr UINT GW_CHILD = 5; // the topmost child

HWND SetParent(HWND window, HWND parent);
HWND GetParent(HWND window); // the parent of a child, the owner of a pop-up
HWND GetWindow(HWND window, UINT relation);
HWND GetDesktopWindow();
BOOL IsChild(HWND ancestor, HWND window);
BOOL IsWindowVisible(HWND window); // with all its parents
BOOL IsWindowEnabled(HWND window);
BOOL IsIconic(HWND window);
BOOL IsZoomed(HWND window);
BOOL EnableWindow(HWND window, BOOL enable); // answers whether it was disabled before

// ---- Data of a window

constexpr int GWL_WNDPROC = -4;
// These indexes are negative so that they can't meet the offsets of the extra bytes, which start
// at 0.
constexpr int GWL_HINSTANCE = -6;
constexpr int GWL_HWNDPARENT = -8;
constexpr int GWL_ID = -12;
constexpr int GWL_STYLE = -16;
constexpr int GWL_EXSTYLE = -20;
constexpr int GWL_USERDATA = -21;

// Values are pointer-sized, also those in the extra bytes, which are numbered from 0.
LONG_PTR GetWindowLong(HWND window, int index);
// Answers with the former value. Whoever replaces GWL_WNDPROC has to keep it and hand messages on
// to it through CallWindowProc.
LONG_PTR SetWindowLong(HWND window, int index, LONG_PTR value);
int GetWindowText(HWND window, WCHAR* text, int capacity);
int GetWindowTextA(HWND window, char* text, int capacity); // in code page 1252
// Doesn't count the terminating zero, but the capacity for GetWindowText does: a text of 5
// characters needs a buffer of 6.
int GetWindowTextLength(HWND window);
BOOL SetWindowText(HWND window, const WCHAR* text);
int GetClassName(HWND window, WCHAR* name, int capacity);
DWORD GetWindowContextHelpId(HWND window);
BOOL SetWindowContextHelpId(HWND window, DWORD id);

constexpr DWORD LWA_ALPHA = 2;
// The window needs WS_EX_LAYERED. With LWA_ALPHA the alpha counts, from 0 for invisible to 255 for
// opaque, and the colour key has no effect.
BOOL SetLayeredWindowAttributes(HWND window, COLORREF key, BYTE alpha, DWORD flags);

// ---- Activation, focus and the pointer

HWND SetFocus(HWND window);
HWND GetFocus();
// Activation belongs to a top-level window, while the focus may lie in one of its children, so
// this and GetFocus often differ.
HWND GetActiveWindow();
HWND SetActiveWindow(HWND window);
HWND GetForegroundWindow();
BOOL SetForegroundWindow(HWND window);
// Until the capture ends, mouse messages go to this window even when the pointer is outside it. A
// drag therefore has to end with ReleaseCapture on every way out, cancelling included.
HWND SetCapture(HWND window);
HWND GetCapture();
BOOL ReleaseCapture();
HCURSOR SetCursor(HCURSOR cursor);
HCURSOR GetCursor();
// Null sets the pointer free again.
BOOL ClipCursor(const RECT* onScreen);
BOOL GetCursorPos(POINT* onScreen);
BOOL SetCursorPos(int x, int y);

// The standard cursors, as numbers for LoadCursor without a module
constexpr WORD IDC_ARROW = 32512;
constexpr WORD IDC_IBEAM = 32513;
constexpr WORD IDC_WAIT = 32514;
constexpr WORD IDC_CROSS = 32515;
constexpr WORD IDC_SIZENWSE = 32642;
constexpr WORD IDC_SIZENESW = 32643;
constexpr WORD IDC_SIZEWE = 32644;
constexpr WORD IDC_SIZENS = 32645;
constexpr WORD IDC_SIZEALL = 32646;
constexpr WORD IDC_NO = 32648;
constexpr WORD IDC_HAND = 32649;
constexpr WORD IDC_HELP = 32651;

struct TRACKMOUSEEVENT {
    DWORD cbSize;
    DWORD dwFlags;
    HWND hwndTrack;
    DWORD dwHoverTime;
};
constexpr DWORD TME_LEAVE = 2;
// Good for one WM_MOUSELEAVE only. A window that wants the next one has to ask again when the
// pointer comes back.
BOOL TrackMouseEvent(TRACKMOUSEEVENT* track);

using HOOKPROC = LRESULT (*)(int code, WPARAM wParam, LPARAM lParam);
constexpr int WH_MOUSE = 7;
constexpr int HC_ACTION = 0;
// Reaches the hook procedure as a pointer in lParam.
struct MOUSEHOOKSTRUCT {
    POINT pt; // on the screen
    HWND hwnd;
    UINT wHitTestCode;
    UINT_PTR dwExtraInfo;
};
// Only the mouse hook of the window thread: called with the message in wParam before it is
// delivered; an answer other than 0 swallows it.
HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE instance, DWORD thread);
// A hook that doesn't swallow the message returns the answer of this call, so that other hooks get
// their turn.
LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM wParam, LPARAM lParam);
BOOL UnhookWindowsHookEx(HHOOK hook);

// ---- Keyboard

int16_t GetKeyState(int key); // as of the message being handled: negative = down, odd = locked
// The state at this moment, which can be ahead of the message being handled. For a key combined
// with the message, such as Shift with a click, GetKeyState fits.
int16_t GetAsyncKeyState(int key);
constexpr UINT MAPVK_VK_TO_VSC = 0;
constexpr UINT MAPVK_VSC_TO_VK = 1;
constexpr UINT MAPVK_VK_TO_CHAR = 2;
UINT MapVirtualKey(UINT code, UINT kind);
// Takes the lParam of a key message, with the scan code from bit 16 up. For a key without a
// message, shift the result of MapVirtualKey: scan code 0x1C becomes 0x001C0000.
int GetKeyNameText(LONG keyMessageParameter, WCHAR* name, int capacity);
HANDLE GetKeyboardLayout(DWORD thread);

// ---- Painting

struct PAINTSTRUCT {
    HDC hdc;
    BOOL fErase; // the background still has to be erased
    RECT rcPaint;
};

// Several flags come in opposite pairs, such as RDW_INVALIDATE and RDW_VALIDATE. RDW_ERASE works
// only along with RDW_INVALIDATE: to erase and repaint at once, pass both with RDW_UPDATENOW,
// together 0x0105.
constexpr UINT RDW_INVALIDATE = 0x0001;
constexpr UINT RDW_INTERNALPAINT = 0x0002;
constexpr UINT RDW_ERASE = 0x0004;
constexpr UINT RDW_VALIDATE = 0x0008;
constexpr UINT RDW_NOINTERNALPAINT = 0x0010;
constexpr UINT RDW_NOERASE = 0x0020;
constexpr UINT RDW_NOCHILDREN = 0x0040;
constexpr UINT RDW_ALLCHILDREN = 0x0080;
constexpr UINT RDW_UPDATENOW = 0x0100;
constexpr UINT RDW_ERASENOW = 0x0200;
constexpr UINT RDW_FRAME = 0x0400;
constexpr UINT RDW_NOFRAME = 0x0800;

// Only marks the area, so several calls can end in one WM_PAINT. A null rectangle means the whole
// client area; UpdateWindow has the marked part painted without waiting.
BOOL InvalidateRect(HWND window, const RECT* client, BOOL erase);
BOOL InvalidateRgn(HWND window, HRGN client, BOOL erase);
BOOL ValidateRect(HWND window, const RECT* client);
BOOL UpdateWindow(HWND window);
BOOL RedrawWindow(HWND window, const RECT* client, HRGN region, UINT flags);
BOOL ScrollWindow(HWND window, int dx, int dy, const RECT* scrolled, const RECT* clip);
BOOL LockWindowUpdate(HWND window);
// Also takes the area off the list of what is to be painted. A handler for WM_PAINT that leaves
// this call out is sent the message over and over. The DC is valid until EndPaint.
HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
BOOL EndPaint(HWND window, const PAINTSTRUCT* paint);
int GetUpdateRgn(HWND window, HRGN region, BOOL erase);
BOOL GetUpdateRect(HWND window, RECT* client, BOOL erase);
// DCs draw on the window at once; a null window means the whole screen, for measuring only.
HDC GetDC(HWND window);
HDC GetWindowDC(HWND window); // the frame too, with the window's corner as origin
// For DCs from GetDC and GetWindowDC; those from BeginPaint go back through EndPaint.
int ReleaseDC(HWND window, HDC dc);

// ---- Scroll bars

constexpr int SB_HORZ = 0;
constexpr int SB_VERT = 1;
constexpr int SB_CTL = 2; // the window is a scroll-bar control
constexpr int SB_BOTH = 3;
constexpr UINT SIF_RANGE = 0x01;
constexpr UINT SIF_PAGE = 0x02;
constexpr UINT SIF_POS = 0x04;
constexpr UINT SIF_DISABLENOSCROLL = 0x08;
constexpr UINT SIF_TRACKPOS = 0x10;
// Leaves out SIF_DISABLENOSCROLL, which names no field but asks for a bar that is greyed instead
// of hidden when there is nothing to scroll.
constexpr UINT SIF_ALL = SIF_RANGE | SIF_PAGE | SIF_POS | SIF_TRACKPOS;
struct SCROLLINFO {
    UINT cbSize;
    UINT fMask;
    int nMin;
    int nMax;
    UINT nPage;
    int nPos;
    int nTrackPos;
};
int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw);
BOOL GetScrollInfo(HWND window, int bar, SCROLLINFO* info);
int SetScrollPos(HWND window, int bar, int position, BOOL redraw);
int GetScrollPos(HWND window, int bar);
BOOL SetScrollRange(HWND window, int bar, int minimum, int maximum, BOOL redraw);
BOOL ShowScrollBar(HWND window, int bar, BOOL show);
BOOL EnableScrollBar(HWND window, UINT bar, UINT disabledArrows);

// ---- Messages

constexpr UINT PM_NOREMOVE = 0;
constexpr UINT PM_REMOVE = 1;

// Answer: 0 at WM_QUIT, else 1. A null window means every window; a range of 0 to 0 every message.
BOOL GetMessage(MSG* message, HWND window, UINT first, UINT last);
// Doesn't wait: the answer is 0 when nothing is there. WM_QUIT counts as a message like others, so
// a loop has to look for it in the message itself. With PM_NOREMOVE the next call finds the same
// message again.
BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove);
// Makes character messages out of key messages, so it has to come before DispatchMessage.
BOOL TranslateMessage(const MSG* message);
LRESULT DispatchMessage(const MSG* message);
// Returns only when the window has handled the message, so pointers to local data may travel in
// it. PostMessage returns at once, and what its parameters point to has to live on until the
// message is handled.
LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
BOOL PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
void PostQuitMessage(int exitCode);
LRESULT CallWindowProc(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT DefWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
DWORD GetMessageTime();
// A place on the screen packed into 32 bits, to be read with GET_X_LPARAM and GET_Y_LPARAM: LOWORD
// would turn an x of -5 into 65531.
DWORD GetMessagePos();

// ---- What the system is like

constexpr int SM_CXSCREEN = 0;
constexpr int SM_CYSCREEN = 1;
constexpr int SM_CXVSCROLL = 2;
constexpr int SM_CYHSCROLL = 3;
constexpr int SM_CYCAPTION = 4;
constexpr int SM_CXBORDER = 5;
constexpr int SM_CYBORDER = 6;
constexpr int SM_CXDLGFRAME = 7;
constexpr int SM_CYDLGFRAME = 8;
// Another name for the number of SM_CXDLGFRAME; the same holds for the two heights.
constexpr int SM_CXFIXEDFRAME = 7;
constexpr int SM_CYFIXEDFRAME = 8;
constexpr int SM_CXICON = 11;
constexpr int SM_CYICON = 12;
constexpr int SM_CXCURSOR = 13;
constexpr int SM_CYCURSOR = 14;
constexpr int SM_CYMENU = 15;
constexpr int SM_CXFULLSCREEN = 16;
constexpr int SM_CYFULLSCREEN = 17;
constexpr int SM_CYVSCROLL = 20;
constexpr int SM_CXHSCROLL = 21;
constexpr int SM_SWAPBUTTON = 23;
constexpr int SM_CXMIN = 28;
constexpr int SM_CYMIN = 29;
constexpr int SM_CXFRAME = 32;
constexpr int SM_CYFRAME = 33;
constexpr int SM_CXDOUBLECLK = 36;
constexpr int SM_CYDOUBLECLK = 37;
constexpr int SM_CXEDGE = 45;
constexpr int SM_CYEDGE = 46;
constexpr int SM_CXSMICON = 49;
constexpr int SM_CYSMICON = 50;
constexpr int SM_CYSMCAPTION = 51;
constexpr int SM_CXMENUCHECK = 71;
constexpr int SM_CYMENUCHECK = 72;
constexpr int SM_MOUSEWHEELPRESENT = 75;
// The corner of the rectangle around all screens, which needn't be 0: a second screen 1920 wide to
// the left of the main one makes it -1920. The right edge is this plus SM_CXVIRTUALSCREEN.
constexpr int SM_XVIRTUALSCREEN = 76;
constexpr int SM_YVIRTUALSCREEN = 77;
constexpr int SM_CXVIRTUALSCREEN = 78;
constexpr int SM_CYVIRTUALSCREEN = 79;
constexpr int SM_CMONITORS = 80;
int GetSystemMetrics(int metric);

constexpr int COLOR_SCROLLBAR = 0;
constexpr int COLOR_BACKGROUND = 1;
constexpr int COLOR_ACTIVECAPTION = 2;
constexpr int COLOR_INACTIVECAPTION = 3;
constexpr int COLOR_MENU = 4;
constexpr int COLOR_WINDOW = 5;
constexpr int COLOR_WINDOWFRAME = 6;
constexpr int COLOR_MENUTEXT = 7;
constexpr int COLOR_WINDOWTEXT = 8;
constexpr int COLOR_CAPTIONTEXT = 9;
constexpr int COLOR_APPWORKSPACE = 12;
constexpr int COLOR_HIGHLIGHT = 13;
constexpr int COLOR_HIGHLIGHTTEXT = 14;
constexpr int COLOR_BTNFACE = 15;
constexpr int COLOR_BTNSHADOW = 16;
constexpr int COLOR_GRAYTEXT = 17;
constexpr int COLOR_BTNTEXT = 18;
constexpr int COLOR_INACTIVECAPTIONTEXT = 19;
constexpr int COLOR_BTNHIGHLIGHT = 20;
constexpr int COLOR_3DDKSHADOW = 21;
constexpr int COLOR_3DLIGHT = 22;
constexpr int COLOR_INFOTEXT = 23;
constexpr int COLOR_INFOBK = 24;
COLORREF GetSysColor(int color);
HBRUSH GetSysColorBrush(int color); // belongs to the system

constexpr UINT SPI_GETNONCLIENTMETRICS = 0x0029; // NONCLIENTMETRICS, in platform/metrics.h
constexpr UINT SPI_GETWORKAREA = 0x0030;         // RECT
constexpr UINT SPI_GETHIGHCONTRAST = 0x0042;     // HIGHCONTRAST
constexpr UINT SPI_GETFONTSMOOTHING = 0x004A;    // BOOL
constexpr UINT SPI_SETFONTSMOOTHING = 0x004B;
constexpr UINT SPI_GETWHEELSCROLLLINES = 0x0068;  // UINT
constexpr UINT SPI_GETFONTSMOOTHINGTYPE = 0x200A; // UINT
struct HIGHCONTRAST {
    UINT cbSize;
    DWORD dwFlags; // bit 0: on
    WCHAR* lpszDefaultScheme;
};
// The action decides what data has to point to, as noted beside the constants, and the compiler
// can't check it. SPI_SETFONTSMOOTHING takes its setting in value instead.
BOOL SystemParametersInfo(UINT action, UINT value, void* data, UINT flags);

// Set cbSize before the call. rcWork is rcMonitor without the taskbar and the like, and both are
// in screen coordinates, so they start at 0, 0 only on the main screen.
struct MONITORINFO {
    DWORD cbSize;
    RECT rcMonitor;
    RECT rcWork;
    DWORD dwFlags;
};
// The three flags decide what a window that touches no screen gets. With this one the answer can
// be null and has to be checked.
constexpr DWORD MONITOR_DEFAULTTONULL = 0;
constexpr DWORD MONITOR_DEFAULTTOPRIMARY = 1;
constexpr DWORD MONITOR_DEFAULTTONEAREST = 2;
HMONITOR MonitorFromWindow(HWND window, DWORD flags);
BOOL GetMonitorInfoA(HMONITOR monitor, MONITORINFO* info);
// In milliseconds. The second click also has to fall within SM_CXDOUBLECLK and SM_CYDOUBLECLK
// around the first.
UINT GetDoubleClickTime();
