#pragma once

// The further controls: image lists, tabs, spin arrows, sliders, progress bars, key fields, status
// bars, tool tips and tables. Most tell their parent with WM_NOTIFY and a record that starts with
// NMHDR.

#include "platform/messages.h"
#include "platform/types.h"

void InitCommonControls(); // the classes are always there

// ---- Notifications of all

constexpr int NM_CLICK = -2;
constexpr int NM_DBLCLK = -3;
constexpr int NM_RETURN = -4;
constexpr int NM_RCLICK = -5;
constexpr int NM_SETFOCUS = -7;
constexpr int NM_KILLFOCUS = -8;
constexpr int NM_CUSTOMDRAW = -12;

// NM_CUSTOMDRAW; the parent's answer at CDDS_PREPAINT says what else it wants to hear.
struct NMCUSTOMDRAW {
    NMHDR hdr;
    DWORD dwDrawStage;
    HDC hdc;
    RECT rc;
    DWORD_PTR dwItemSpec;
    UINT uItemState;
    LPARAM lItemlParam;
};
constexpr DWORD CDDS_PREPAINT = 0x00001;
constexpr DWORD CDDS_POSTPAINT = 0x00002;
constexpr DWORD CDDS_ITEMPREPAINT = 0x10001;
constexpr DWORD CDDS_ITEMPOSTPAINT = 0x10002;
constexpr LRESULT CDRF_DODEFAULT = 0x00;
constexpr LRESULT CDRF_SKIPDEFAULT = 0x04;
constexpr LRESULT CDRF_NOTIFYPOSTPAINT = 0x10;
constexpr LRESULT CDRF_NOTIFYITEMDRAW = 0x20;

constexpr UINT CCM_SETUNICODEFORMAT = 0x2005; // texts are always UTF-16 here

// ---- Image lists

constexpr UINT ILC_MASK = 0x01;
constexpr UINT ILC_COLOR24 = 0x18;
constexpr UINT ILC_COLOR32 = 0x20;
constexpr UINT ILD_NORMAL = 0x0;
constexpr UINT ILD_TRANSPARENT = 0x1;
constexpr UINT ILD_BLEND25 = 0x2;
constexpr UINT ILD_BLEND50 = 0x4;
constexpr COLORREF CLR_NONE = 0xFFFFFFFF;
constexpr COLORREF CLR_DEFAULT = 0xFF000000;

HIMAGELIST ImageList_Create(int width, int height, UINT flags, int initial, int grow);
BOOL ImageList_Destroy(HIMAGELIST list);
int ImageList_GetImageCount(HIMAGELIST list);
// Cuts the bitmap into images; the index of the first, -1 when it is too small for one.
int ImageList_AddMasked(HIMAGELIST list, HBITMAP bitmap, COLORREF transparent);
COLORREF ImageList_SetBkColor(HIMAGELIST list, COLORREF colour); // CLR_NONE: transparent
BOOL ImageList_GetIconSize(HIMAGELIST list, int* width, int* height);
BOOL ImageList_Draw(HIMAGELIST list, int index, HDC dc, int x, int y, UINT style);
// A width or height of 0 is the image's own; ILD_BLEND25 mixes in a quarter of `foreground`.
BOOL ImageList_DrawEx(HIMAGELIST list, int index, HDC dc, int x, int y, int width, int height,
                      COLORREF background, COLORREF foreground, UINT style);

// ---- SysTabControl32

constexpr UINT TCM_GETITEMCOUNT = 0x1304;
constexpr UINT TCM_INSERTITEM = 0x133E;
constexpr UINT TCM_DELETEITEM = 0x1308;
constexpr UINT TCM_DELETEALLITEMS = 0x1309;
constexpr UINT TCM_GETITEMRECT = 0x130A;
constexpr UINT TCM_GETCURSEL = 0x130B;
constexpr UINT TCM_SETCURSEL = 0x130C;
constexpr UINT TCM_HITTEST = 0x130D;
constexpr UINT TCM_ADJUSTRECT = 0x1328; // wParam: from display area to window, or back
constexpr UINT TCM_GETITEM = 0x133C;
constexpr UINT TCM_SETITEM = 0x133D;
constexpr int TCN_KEYDOWN = -550;
constexpr int TCN_SELCHANGE = -551;
constexpr int TCN_SELCHANGING = -552;

constexpr UINT TCIF_TEXT = 0x1;
constexpr UINT TCIF_PARAM = 0x8;
struct TCITEM {
    UINT mask;
    DWORD dwState;
    DWORD dwStateMask;
    WCHAR* pszText;
    int cchTextMax;
    int iImage;
    LPARAM lParam;
};

struct NMTCKEYDOWN {
    NMHDR hdr;
    WORD wVKey;
    UINT flags; // lParam of the key message
};

// ---- msctls_updown32: the upper (or right) arrow gives -1, more while it is held

constexpr DWORD UDS_HORZ = 0x40;
constexpr int UDN_DELTAPOS = -722;

struct NMUPDOWN {
    NMHDR hdr;
    int iPos;
    int iDelta;
};

// ---- msctls_trackbar32: the user's moves reach the parent as scroll messages

constexpr DWORD TBS_HORZ = 0x00;
constexpr DWORD TBS_VERT = 0x02;
constexpr DWORD TBS_NOTICKS = 0x10;
constexpr UINT TBM_GETPOS = 0x0400;
constexpr UINT TBM_GETRANGEMIN = 0x0401;
constexpr UINT TBM_GETRANGEMAX = 0x0402;
constexpr UINT TBM_SETPOS = 0x0405;
constexpr UINT TBM_SETRANGE = 0x0406; // two 16-bit halves
constexpr UINT TBM_SETTICFREQ = 0x0414;
constexpr UINT TBM_SETPAGESIZE = 0x0415;
constexpr UINT TB_LINEUP = 0;
constexpr UINT TB_LINEDOWN = 1;
constexpr UINT TB_PAGEUP = 2;
constexpr UINT TB_PAGEDOWN = 3;
constexpr UINT TB_THUMBPOSITION = 4;
constexpr UINT TB_THUMBTRACK = 5;
constexpr UINT TB_TOP = 6;
constexpr UINT TB_BOTTOM = 7;
constexpr UINT TB_ENDTRACK = 8;

// ---- msctls_progress32: 0 to 100 at first

constexpr UINT PBM_SETRANGE = 0x0401; // two unsigned 16-bit halves
constexpr UINT PBM_SETPOS = 0x0402;
constexpr UINT PBM_DELTAPOS = 0x0403;
constexpr UINT PBM_SETRANGE32 = 0x0406;
constexpr UINT PBM_GETPOS = 0x0408;

// ---- msctls_hotkey32: the key in the low byte, the keys held with it in the next

constexpr UINT HKM_SETHOTKEY = 0x0401;
constexpr UINT HKM_GETHOTKEY = 0x0402;
constexpr BYTE HOTKEYF_SHIFT = 1;
constexpr BYTE HOTKEYF_CONTROL = 2;
constexpr BYTE HOTKEYF_ALT = 4;
constexpr BYTE HOTKEYF_EXT = 8;

// ---- msctls_statusbar32: places itself at the parent's bottom on every WM_SIZE

constexpr DWORD SBARS_SIZEGRIP = 0x0100;
constexpr UINT SB_GETTEXTLENGTH = 0x040C;
constexpr UINT SB_GETTEXT = 0x040D;
constexpr UINT SB_SETTEXT = 0x040B;  // part and how it is framed; part 255 is the simple text
constexpr UINT SB_SETPARTS = 0x0404; // right edges, -1: to the end
constexpr UINT SB_GETPARTS = 0x0406;
constexpr UINT SB_SIMPLE = 0x0409; // one text in place of the parts
constexpr UINT SB_GETRECT = 0x040A;
constexpr UINT SB_SIMPLEID = 0x00FF;
constexpr UINT SBT_NOBORDERS = 0x0100;
constexpr UINT SBT_POPOUT = 0x0200;

// ---- tooltips_class32: tools are windows, rectangles of windows, or tracked by the program

constexpr DWORD TTS_ALWAYSTIP = 0x1;
constexpr DWORD TTS_NOPREFIX = 0x2;
constexpr UINT TTF_IDISHWND = 0x0001; // uId is the tool's window
constexpr UINT TTF_SUBCLASS = 0x0010; // the tip watches the tool's window itself
constexpr UINT TTF_TRACK = 0x0020;
constexpr UINT TTF_ABSOLUTE = 0x0080;
constexpr UINT TTM_ACTIVATE = 0x0401;
constexpr UINT TTM_SETDELAYTIME = 0x0403;
constexpr UINT TTM_RELAYEVENT = 0x0407; // lParam: a MSG
constexpr UINT TTM_TRACKACTIVATE = 0x0411;
constexpr UINT TTM_TRACKPOSITION = 0x0412;
constexpr UINT TTM_SETMAXTIPWIDTH = 0x0418;
constexpr UINT TTM_POP = 0x041C;
constexpr UINT TTM_ADDTOOL = 0x0432;
constexpr UINT TTM_DELTOOL = 0x0433;
constexpr UINT TTM_NEWTOOLRECT = 0x0434;
constexpr UINT TTM_UPDATETIPTEXT = 0x0439;
constexpr WPARAM TTDT_AUTOMATIC = 0;
constexpr WPARAM TTDT_RESHOW = 1;
constexpr WPARAM TTDT_AUTOPOP = 2;
constexpr WPARAM TTDT_INITIAL = 3;
constexpr int TTN_GETDISPINFO = -530;
inline WCHAR* const LPSTR_TEXTCALLBACK = reinterpret_cast<WCHAR*>(intptr_t{-1});

struct TOOLINFO {
    UINT cbSize;
    UINT uFlags;
    HWND hwnd;
    UINT_PTR uId;
    RECT rect;
    HINSTANCE hinst;
    WCHAR* lpszText;
    LPARAM lParam;
};

struct NMTTDISPINFO {
    NMHDR hdr;
    WCHAR* lpszText;
    WCHAR szText[80];
    HINSTANCE hinst;
    UINT uFlags;
    LPARAM lParam;
};

// ---- SysListView32: rows and columns, with a header

constexpr DWORD LVS_REPORT = 0x0001;
constexpr DWORD LVS_SINGLESEL = 0x0004;
constexpr DWORD LVS_SHOWSELALWAYS = 0x0008;
constexpr DWORD LVS_OWNERDRAWFIXED = 0x0400;
constexpr DWORD LVS_NOCOLUMNHEADER = 0x4000;
constexpr DWORD LVS_NOSORTHEADER = 0x8000;
constexpr DWORD LVS_EX_GRIDLINES = 0x01;
constexpr DWORD LVS_EX_FULLROWSELECT = 0x20;
constexpr UINT LVM_GETITEMCOUNT = 0x1004;
constexpr UINT LVM_DELETEITEM = 0x1008;
constexpr UINT LVM_DELETEALLITEMS = 0x1009;
constexpr UINT LVM_GETNEXTITEM = 0x100C;
constexpr UINT LVM_GETITEMRECT = 0x100E;
constexpr UINT LVM_GETITEMPOSITION = 0x1010;
constexpr UINT LVM_HITTEST = 0x1012;
constexpr UINT LVM_ENSUREVISIBLE = 0x1013;
constexpr UINT LVM_SCROLL = 0x1014;
constexpr UINT LVM_REDRAWITEMS = 0x1015;
constexpr UINT LVM_DELETECOLUMN = 0x101C;
constexpr UINT LVM_GETCOLUMNWIDTH = 0x101D;
constexpr UINT LVM_SETCOLUMNWIDTH = 0x101E;
constexpr UINT LVM_GETHEADER = 0x101F;
constexpr UINT LVM_GETTOPINDEX = 0x1027;
constexpr UINT LVM_SETITEMSTATE = 0x102B;
constexpr UINT LVM_GETITEMSTATE = 0x102C;
constexpr UINT LVM_GETSELECTEDCOUNT = 0x1032;
constexpr UINT LVM_SETEXTENDEDLISTVIEWSTYLE = 0x1036;
constexpr UINT LVM_GETEXTENDEDLISTVIEWSTYLE = 0x1037;
constexpr UINT LVM_GETSUBITEMRECT = 0x1038;
constexpr UINT LVM_SUBITEMHITTEST = 0x1039;
constexpr UINT LVM_GETITEM = 0x104B;
constexpr UINT LVM_SETITEM = 0x104C;
constexpr UINT LVM_INSERTITEM = 0x104D;
constexpr UINT LVM_GETCOLUMN = 0x105F;
constexpr UINT LVM_SETCOLUMN = 0x1060;
constexpr UINT LVM_INSERTCOLUMN = 0x1061;
constexpr UINT LVM_GETITEMTEXT = 0x1073;
constexpr UINT LVM_SETITEMTEXT = 0x1074;
constexpr int LVN_ITEMCHANGING = -100;
constexpr int LVN_ITEMCHANGED = -101;
constexpr int LVN_DELETEITEM = -103;
constexpr int LVN_COLUMNCLICK = -108;
constexpr int LVN_KEYDOWN = -155;
constexpr int LVN_GETDISPINFO = -177;
constexpr int LVN_BEGINSCROLL = -180;
constexpr int LVN_ENDSCROLL = -181;
constexpr int HDN_BEGINTRACK = -326;
constexpr int HDN_BEGINDRAG = -310;
constexpr UINT LVIF_TEXT = 0x1;
constexpr UINT LVIF_PARAM = 0x4;
constexpr UINT LVIF_STATE = 0x8;
constexpr UINT LVIS_FOCUSED = 0x1;
constexpr UINT LVIS_SELECTED = 0x2;
constexpr UINT LVCF_FMT = 0x1;
constexpr UINT LVCF_WIDTH = 0x2;
constexpr UINT LVCF_TEXT = 0x4;
constexpr UINT LVCF_SUBITEM = 0x8;
constexpr UINT LVNI_FOCUSED = 0x1;
constexpr UINT LVNI_SELECTED = 0x2;
constexpr UINT LVHT_NOWHERE = 0x1;
constexpr UINT LVHT_ONITEMLABEL = 0x4;
constexpr int LVCFMT_LEFT = 0;
constexpr int LVCFMT_RIGHT = 1;
constexpr int LVCFMT_CENTER = 2;
constexpr int LVIR_BOUNDS = 0;
constexpr int LVIR_LABEL = 2;

struct LVITEM {
    UINT mask;
    int iItem;
    int iSubItem;
    UINT state;
    UINT stateMask;
    WCHAR* pszText; // LPSTR_TEXTCALLBACK: the parent is asked with LVN_GETDISPINFO
    int cchTextMax;
    int iImage;
    LPARAM lParam;
};

struct LVCOLUMN {
    UINT mask;
    int fmt;
    int cx;
    WCHAR* pszText;
    int cchTextMax;
    int iSubItem;
};

struct LVHITTESTINFO {
    POINT pt;
    UINT flags;
    int iItem;
    int iSubItem;
};

struct NMLISTVIEW {
    NMHDR hdr;
    int iItem;
    int iSubItem;
    UINT uNewState;
    UINT uOldState;
    UINT uChanged;
    POINT ptAction;
    LPARAM lParam;
};

struct NMLVDISPINFO {
    NMHDR hdr;
    LVITEM item;
};

struct NMLVKEYDOWN {
    NMHDR hdr;
    WORD wVKey;
    UINT flags;
};

struct NMHEADER {
    NMHDR hdr;
    int iItem;
    int iButton;
    void* pitem;
};
