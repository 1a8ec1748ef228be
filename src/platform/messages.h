/*
 * Gives the Win32 messages, their records and their parameter values the numbers and layouts that
 * programs for Windows expect. A message is a number with two parameters whose meaning depends on
 * that number: some carry plain values, named in the groups further down, and some carry the
 * address of a record in lParam. The order of the fields matters as well as their names, since
 * code such as PopupMenu fills records by position. Several names share one value, so they can't
 * stand as separate cases of one switch.
 */
#pragma once

// Window messages, the records that travel with them and the values their parameters hold.

#include "platform/types.h"

constexpr UINT WM_NULL = 0x0000;
constexpr UINT WM_CREATE = 0x0001;
constexpr UINT WM_DESTROY = 0x0002;
constexpr UINT WM_MOVE = 0x0003;
constexpr UINT WM_SIZE = 0x0005;
constexpr UINT WM_ACTIVATE = 0x0006;
constexpr UINT WM_SETFOCUS = 0x0007;
constexpr UINT WM_KILLFOCUS = 0x0008;
constexpr UINT WM_ENABLE = 0x000A;
constexpr UINT WM_SETREDRAW = 0x000B;
constexpr UINT WM_SETTEXT = 0x000C;
constexpr UINT WM_GETTEXT = 0x000D;
constexpr UINT WM_GETTEXTLENGTH = 0x000E;
constexpr UINT WM_PAINT = 0x000F;
// A request that a window may refuse, unlike WM_DESTROY, which tells it that it is already going.
constexpr UINT WM_CLOSE = 0x0010;
constexpr UINT WM_QUERYENDSESSION = 0x0011;
// Belongs to the thread's queue, not to a window: it ends the message loop and reaches no window
// procedure.
constexpr UINT WM_QUIT = 0x0012;
// A nonzero answer says that the background is done.
constexpr UINT WM_ERASEBKGND = 0x0014;
constexpr UINT WM_ENDSESSION = 0x0016;
constexpr UINT WM_SHOWWINDOW = 0x0018;
constexpr UINT WM_WININICHANGE = 0x001A;
constexpr UINT WM_ACTIVATEAPP = 0x001C;
constexpr UINT WM_FONTCHANGE = 0x001D;
constexpr UINT WM_CANCELMODE = 0x001F;
constexpr UINT WM_SETCURSOR = 0x0020;
constexpr UINT WM_MOUSEACTIVATE = 0x0021;
constexpr UINT WM_GETMINMAXINFO = 0x0024;
constexpr UINT WM_NEXTDLGCTL = 0x0028;
// lParam points to a DRAWITEMSTRUCT. PopupMenu sends it to the menu's owner with wParam 0.
constexpr UINT WM_DRAWITEM = 0x002B;
// The answer comes back in the MEASUREITEMSTRUCT itself, so this must be sent and not posted: the
// sender reads the record as soon as the call returns.
constexpr UINT WM_MEASUREITEM = 0x002C;
constexpr UINT WM_DELETEITEM = 0x002D;
// Stands with the other owner-draw messages, out of numeric order.
constexpr UINT WM_COMPAREITEM = 0x0039;
constexpr UINT WM_SETFONT = 0x0030;
constexpr UINT WM_GETFONT = 0x0031;
constexpr UINT WM_WINDOWPOSCHANGING = 0x0046;
constexpr UINT WM_WINDOWPOSCHANGED = 0x0047;
constexpr UINT WM_COPYDATA = 0x004A;
constexpr UINT WM_NOTIFY = 0x004E;
constexpr UINT WM_INPUTLANGCHANGE = 0x0051;
constexpr UINT WM_HELP = 0x0053;
constexpr UINT WM_CONTEXTMENU = 0x007B;
constexpr UINT WM_STYLECHANGED = 0x007D;
constexpr UINT WM_DISPLAYCHANGE = 0x007E;
constexpr UINT WM_GETICON = 0x007F;
constexpr UINT WM_SETICON = 0x0080;
// Comes before WM_CREATE, and WM_NCDESTROY after WM_DESTROY, so what is set up in the first can be
// released in the last.
constexpr UINT WM_NCCREATE = 0x0081;
constexpr UINT WM_NCDESTROY = 0x0082;
constexpr UINT WM_NCCALCSIZE = 0x0083;
constexpr UINT WM_NCHITTEST = 0x0084;
constexpr UINT WM_NCPAINT = 0x0085;
constexpr UINT WM_NCACTIVATE = 0x0086;
constexpr UINT WM_GETDLGCODE = 0x0087;
// The mouse messages outside the client area run parallel to those inside: 0x00A0 to 0x00A9 match
// 0x0200 to 0x0209. Their wParam holds a hit-test value, not the MK_ bits, and their position is
// on the screen.
constexpr UINT WM_NCMOUSEMOVE = 0x00A0;
constexpr UINT WM_NCLBUTTONDOWN = 0x00A1;
constexpr UINT WM_NCLBUTTONUP = 0x00A2;
constexpr UINT WM_NCLBUTTONDBLCLK = 0x00A3;
constexpr UINT WM_NCRBUTTONDOWN = 0x00A4;
constexpr UINT WM_NCRBUTTONUP = 0x00A5;
constexpr UINT WM_NCRBUTTONDBLCLK = 0x00A6;
constexpr UINT WM_NCMBUTTONDOWN = 0x00A7;
constexpr UINT WM_NCMBUTTONUP = 0x00A8;
constexpr UINT WM_NCMBUTTONDBLCLK = 0x00A9;
// Marks the start of the key range and equals WM_KEYDOWN; with WM_KEYLAST it serves for range
// tests and filters.
constexpr UINT WM_KEYFIRST = 0x0100;
constexpr UINT WM_KEYDOWN = 0x0100;
constexpr UINT WM_KEYUP = 0x0101;
constexpr UINT WM_CHAR = 0x0102;
// The system variants lie 4 above the plain ones: 0x0100 and 0x0104, 0x0101 and 0x0105, 0x0102 and
// 0x0106.
constexpr UINT WM_SYSKEYDOWN = 0x0104;
constexpr UINT WM_SYSKEYUP = 0x0105;
constexpr UINT WM_SYSCHAR = 0x0106;
constexpr UINT WM_KEYLAST = 0x0109;
constexpr UINT WM_IME_COMPOSITION = 0x010F;
constexpr UINT WM_INITDIALOG = 0x0110;
constexpr UINT WM_COMMAND = 0x0111;
constexpr UINT WM_SYSCOMMAND = 0x0112;
constexpr UINT WM_TIMER = 0x0113;
constexpr UINT WM_HSCROLL = 0x0114;
constexpr UINT WM_VSCROLL = 0x0115;
constexpr UINT WM_INITMENU = 0x0116;
constexpr UINT WM_INITMENUPOPUP = 0x0117;
constexpr UINT WM_MENUSELECT = 0x011F;
constexpr UINT WM_MENUCHAR = 0x0120;
// The six colour messages have consecutive numbers; each passes a device context in wParam and
// takes a background brush as its answer.
constexpr UINT WM_CTLCOLOREDIT = 0x0133;
constexpr UINT WM_CTLCOLORLISTBOX = 0x0134;
constexpr UINT WM_CTLCOLORBTN = 0x0135;
constexpr UINT WM_CTLCOLORDLG = 0x0136;
constexpr UINT WM_CTLCOLORSCROLLBAR = 0x0137;
constexpr UINT WM_CTLCOLORSTATIC = 0x0138;
constexpr UINT WM_MOUSEFIRST = 0x0200;
constexpr UINT WM_MOUSEMOVE = 0x0200;
constexpr UINT WM_LBUTTONDOWN = 0x0201;
constexpr UINT WM_LBUTTONUP = 0x0202;
constexpr UINT WM_LBUTTONDBLCLK = 0x0203;
constexpr UINT WM_RBUTTONDOWN = 0x0204;
constexpr UINT WM_RBUTTONUP = 0x0205;
constexpr UINT WM_RBUTTONDBLCLK = 0x0206;
constexpr UINT WM_MBUTTONDOWN = 0x0207;
constexpr UINT WM_MBUTTONUP = 0x0208;
constexpr UINT WM_MBUTTONDBLCLK = 0x0209;
// Its position is on the screen, while the button messages give client coordinates.
constexpr UINT WM_MOUSEWHEEL = 0x020A;
// Equal to the wheel message, so a range test from WM_MOUSEFIRST takes the wheel in.
constexpr UINT WM_MOUSELAST = 0x020A;
constexpr UINT WM_PARENTNOTIFY = 0x0210;
constexpr UINT WM_ENTERMENULOOP = 0x0211;
constexpr UINT WM_EXITMENULOOP = 0x0212;
constexpr UINT WM_CAPTURECHANGED = 0x0215;
constexpr UINT WM_MDICREATE = 0x0220;
constexpr UINT WM_MDIDESTROY = 0x0221;
constexpr UINT WM_MDIACTIVATE = 0x0222;
constexpr UINT WM_MDIRESTORE = 0x0223;
constexpr UINT WM_MDINEXT = 0x0224;
constexpr UINT WM_MDIMAXIMIZE = 0x0225;
constexpr UINT WM_MDITILE = 0x0226;
constexpr UINT WM_MDICASCADE = 0x0227;
constexpr UINT WM_MDIICONARRANGE = 0x0228;
constexpr UINT WM_MDIGETACTIVE = 0x0229;
constexpr UINT WM_MDISETMENU = 0x0230;
constexpr UINT WM_ENTERSIZEMOVE = 0x0231;
constexpr UINT WM_EXITSIZEMOVE = 0x0232;
constexpr UINT WM_DROPFILES = 0x0233;
constexpr UINT WM_MDIREFRESHMENU = 0x0234;
constexpr UINT WM_IME_CHAR = 0x0286;
// Comes only after tracking has been requested, and once for each request.
constexpr UINT WM_MOUSELEAVE = 0x02A3;
constexpr UINT WM_CUT = 0x0300;
constexpr UINT WM_COPY = 0x0301;
constexpr UINT WM_PASTE = 0x0302;
constexpr UINT WM_CLEAR = 0x0303;
constexpr UINT WM_UNDO = 0x0304;
constexpr UINT WM_QUERYNEWPALETTE = 0x030F;
constexpr UINT WM_PALETTECHANGED = 0x0311;
constexpr UINT WM_APPCOMMAND = 0x0319;
// Up to 0x7FFF one number can mean different things to different classes, so send these only to a
// window whose class is known.
constexpr UINT WM_USER = 0x0400; // messages of window classes start here
constexpr UINT WM_APP = 0x8000;  // messages of a program

// A message as it leaves the queue; `pt` is the pointer on the screen when it was made.
struct MSG {
    // Null for a message posted to the thread and not to a window.
    HWND hwnd;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    DWORD time;
    POINT pt;
};

// WM_CREATE and WM_NCCREATE
struct CREATESTRUCT {
    // The last argument of CreateWindowEx, handed through untouched.
    void* lpCreateParams;
    HINSTANCE hInstance;
    HMENU hMenu;
    HWND hwndParent;
    // Height stands before width and y before x, the reverse of the order in CreateWindowEx.
    int cy;
    int cx;
    int y;
    int x;
    DWORD style;
    const WCHAR* lpszName;
    const WCHAR* lpszClass;
    DWORD dwExStyle;
};

// WM_WINDOWPOSCHANGING, whose handler may rewrite it, and WM_WINDOWPOSCHANGED
struct WINDOWPOS {
    HWND hwnd;
    HWND hwndInsertAfter;
    int x;
    int y;
    int cx;
    int cy;
    // The SWP_ bits; they tell which of the other fields count, so check them before using a
    // position or size.
    UINT flags;
};

// WM_GETMINMAXINFO
struct MINMAXINFO {
    POINT ptReserved;
    POINT ptMaxSize;
    POINT ptMaxPosition;
    POINT ptMinTrackSize;
    POINT ptMaxTrackSize;
};

// WM_NCCALCSIZE: the first rectangle comes in as the window's and goes out as the client area's,
// both in the coordinates of the parent.
struct NCCALCSIZE_PARAMS {
    // This layout goes with a nonzero wParam. With zero, lParam points to a single RECT, which
    // lies where the first of these would.
    RECT rgrc[3];
    WINDOWPOS* lppos;
};

// WM_NOTIFY: every notification record starts with this.
struct NMHDR {
    HWND hwndFrom;
    UINT_PTR idFrom;
    UINT code;
};

// WM_DRAWITEM. The handler draws into hDC within rcItem; PopupMenu saves and restores the context
// around the message.
struct DRAWITEMSTRUCT {
    UINT CtlType;
    UINT CtlID;
    UINT itemID;
    UINT itemAction;
    UINT itemState;
    // For ODT_MENU this is the menu handle in disguise, as PopupMenu::DrawOwnItem fills it; don't
    // use it as a window then.
    HWND hwndItem;
    HDC hDC;
    RECT rcItem;
    UINT_PTR itemData;
};

// WM_MEASUREITEM. The sender fills in the identity of the item and the handler writes itemWidth
// and itemHeight.
struct MEASUREITEMSTRUCT {
    UINT CtlType;
    UINT CtlID;
    UINT itemID;
    UINT itemWidth;
    UINT itemHeight;
    UINT_PTR itemData;
};

// WM_COPYDATA. The receiver may read lpData only while it handles the message, and must copy what
// it wants to keep.
struct COPYDATASTRUCT {
    UINT_PTR dwData;
    DWORD cbData;
    void* lpData;
};

struct HELPINFO {
    UINT cbSize;
    int iContextType; // HELPINFO_WINDOW or HELPINFO_MENUITEM
    int iCtrlId;
    // A window or a menu, depending on iContextType.
    HANDLE hItemHandle;
    DWORD_PTR dwContextId;
    POINT MousePos;
};
constexpr int HELPINFO_WINDOW = 1;
constexpr int HELPINFO_MENUITEM = 2;

// CtlType, itemAction and itemState of owner-drawn items
constexpr UINT ODT_MENU = 1;
constexpr UINT ODT_LISTBOX = 2;
constexpr UINT ODT_COMBOBOX = 3;
constexpr UINT ODT_BUTTON = 4;
constexpr UINT ODT_STATIC = 5;
constexpr UINT ODT_LISTVIEW = 102;
constexpr UINT ODA_DRAWENTIRE = 1;
constexpr UINT ODA_SELECT = 2;
constexpr UINT ODA_FOCUS = 4;
// These are bits and combine: PopupMenu sends 0x02 | 0x04 = 0x06 for a disabled item, and 0x07
// when it is selected too.
constexpr UINT ODS_SELECTED = 0x01;
constexpr UINT ODS_GRAYED = 0x02;
constexpr UINT ODS_DISABLED = 0x04;
constexpr UINT ODS_CHECKED = 0x08;
constexpr UINT ODS_FOCUS = 0x10;
constexpr UINT ODS_DEFAULT = 0x20;

// WM_SIZE, wParam
constexpr WPARAM SIZE_RESTORED = 0;
constexpr WPARAM SIZE_MINIMIZED = 1;
constexpr WPARAM SIZE_MAXIMIZED = 2;

// WM_ACTIVATE, low word of wParam
constexpr WPARAM WA_INACTIVE = 0;
constexpr WPARAM WA_ACTIVE = 1;
constexpr WPARAM WA_CLICKACTIVE = 2;

// WM_MOUSEACTIVATE, answers
constexpr LRESULT MA_ACTIVATE = 1;
// The two "eat" answers also throw the mouse message away, so the click that activates a window
// does nothing else.
constexpr LRESULT MA_ACTIVATEANDEAT = 2;
constexpr LRESULT MA_NOACTIVATE = 3;
constexpr LRESULT MA_NOACTIVATEANDEAT = 4;

// WM_NCHITTEST, answers
constexpr int HTERROR = -2;
// Some answers are negative, so a hit-test result has to be read as a signed number.
constexpr int HTTRANSPARENT = -1;
constexpr int HTNOWHERE = 0;
constexpr int HTCLIENT = 1;
constexpr int HTCAPTION = 2;
constexpr int HTSYSMENU = 3;
constexpr int HTGROWBOX = 4;
constexpr int HTMENU = 5;
constexpr int HTHSCROLL = 6;
constexpr int HTVSCROLL = 7;
constexpr int HTMINBUTTON = 8;
constexpr int HTMAXBUTTON = 9;
// The eight sizing edges and corners are consecutive, 10 to 17, which allows a range test.
constexpr int HTLEFT = 10;
constexpr int HTRIGHT = 11;
constexpr int HTTOP = 12;
constexpr int HTTOPLEFT = 13;
constexpr int HTTOPRIGHT = 14;
constexpr int HTBOTTOM = 15;
constexpr int HTBOTTOMLEFT = 16;
constexpr int HTBOTTOMRIGHT = 17;
constexpr int HTBORDER = 18;
constexpr int HTCLOSE = 20;
constexpr int HTHELP = 21;

// WM_SYSCOMMAND: wParam with its low four bits taken off
constexpr WPARAM SC_SIZE = 0xF000;
// The system uses the low bits itself, so compare after masking: 0xF012 & 0xFFF0 = 0xF010, a move.
constexpr WPARAM SC_MOVE = 0xF010;
constexpr WPARAM SC_MINIMIZE = 0xF020;
constexpr WPARAM SC_MAXIMIZE = 0xF030;
constexpr WPARAM SC_NEXTWINDOW = 0xF040;
constexpr WPARAM SC_PREVWINDOW = 0xF050;
constexpr WPARAM SC_CLOSE = 0xF060;
constexpr WPARAM SC_VSCROLL = 0xF070;
constexpr WPARAM SC_HSCROLL = 0xF080;
constexpr WPARAM SC_MOUSEMENU = 0xF090;
constexpr WPARAM SC_KEYMENU = 0xF100;
constexpr WPARAM SC_RESTORE = 0xF120;
constexpr WPARAM SC_SCREENSAVE = 0xF140;
constexpr WPARAM SC_MONITORPOWER = 0xF170;
constexpr WPARAM SC_CONTEXTHELP = 0xF180;

// Mouse messages, wParam
constexpr WPARAM MK_LBUTTON = 0x01;
// Bits again: the left button with Shift held gives 0x01 | 0x04 = 0x05.
constexpr WPARAM MK_RBUTTON = 0x02;
constexpr WPARAM MK_SHIFT = 0x04;
constexpr WPARAM MK_CONTROL = 0x08;
constexpr WPARAM MK_MBUTTON = 0x10;
// One notch of the wheel. The signed high word of wParam may hold several notches or a fraction of
// one, so add the parts up.
constexpr int WHEEL_DELTA = 120;

// Scroll messages, low word of wParam; the high word holds 16 bits of the position.
constexpr UINT SB_LINEUP = 0;
// Horizontal and vertical names share their numbers; the message itself tells the direction.
constexpr UINT SB_LINELEFT = 0;
constexpr UINT SB_LINEDOWN = 1;
constexpr UINT SB_LINERIGHT = 1;
constexpr UINT SB_PAGEUP = 2;
constexpr UINT SB_PAGELEFT = 2;
constexpr UINT SB_PAGEDOWN = 3;
constexpr UINT SB_PAGERIGHT = 3;
constexpr UINT SB_THUMBPOSITION = 4;
constexpr UINT SB_THUMBTRACK = 5;
constexpr UINT SB_TOP = 6;
constexpr UINT SB_LEFT = 6;
constexpr UINT SB_BOTTOM = 7;
constexpr UINT SB_RIGHT = 7;
constexpr UINT SB_ENDSCROLL = 8;

// WM_GETDLGCODE, answers
constexpr LRESULT DLGC_WANTARROWS = 0x0001;
constexpr LRESULT DLGC_WANTTAB = 0x0002;
constexpr LRESULT DLGC_WANTALLKEYS = 0x0004;
// Same bit as DLGC_WANTALLKEYS.
constexpr LRESULT DLGC_WANTMESSAGE = 0x0004;
constexpr LRESULT DLGC_HASSETSEL = 0x0008;
constexpr LRESULT DLGC_DEFPUSHBUTTON = 0x0010;
constexpr LRESULT DLGC_UNDEFPUSHBUTTON = 0x0020;
constexpr LRESULT DLGC_RADIOBUTTON = 0x0040;
constexpr LRESULT DLGC_WANTCHARS = 0x0080;
constexpr LRESULT DLGC_STATIC = 0x0100;
constexpr LRESULT DLGC_BUTTON = 0x2000;

// WM_SETICON, wParam
constexpr WPARAM ICON_SMALL = 0;
constexpr WPARAM ICON_BIG = 1;

// WM_APPCOMMAND: HIWORD(lParam) without its top four bits
constexpr int APPCOMMAND_MEDIA_NEXTTRACK = 11;
constexpr int APPCOMMAND_MEDIA_PREVIOUSTRACK = 12;
constexpr int APPCOMMAND_MEDIA_STOP = 13;
constexpr int APPCOMMAND_MEDIA_PLAY_PAUSE = 14;
// The dropped bits tell which kind of device sent the command: a high word of 0x800B gives 0x00B =
// 11, the next track.
constexpr int GET_APPCOMMAND_LPARAM(LPARAM value) {
    return HIWORD(value) & 0x0FFF;
}
