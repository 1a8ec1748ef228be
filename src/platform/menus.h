#pragma once

// Menu bars, pop-up menus and accelerator tables. Where a call takes an item, MF_BYPOSITION makes
// it a place from 0; else it is a command id that is searched in sub-menus too.

#include "platform/types.h"

constexpr UINT MF_BYCOMMAND = 0x0000;
constexpr UINT MF_BYPOSITION = 0x0400;
constexpr UINT MF_STRING = 0x0000;
constexpr UINT MF_ENABLED = 0x0000;
constexpr UINT MF_UNCHECKED = 0x0000;
constexpr UINT MF_GRAYED = 0x0001;
constexpr UINT MF_DISABLED = 0x0002;
constexpr UINT MF_BITMAP = 0x0004;
constexpr UINT MF_CHECKED = 0x0008;
constexpr UINT MF_POPUP = 0x0010; // the item's id is the handle of its sub-menu
constexpr UINT MF_MENUBARBREAK = 0x0020;
constexpr UINT MF_MENUBREAK = 0x0040;
constexpr UINT MF_HILITE = 0x0080;
constexpr UINT MF_OWNERDRAW = 0x0100;
constexpr UINT MF_SEPARATOR = 0x0800;
constexpr UINT MF_SYSMENU = 0x2000;
constexpr UINT MF_MOUSESELECT = 0x8000;

constexpr UINT MIIM_STATE = 0x0001;
constexpr UINT MIIM_ID = 0x0002;
constexpr UINT MIIM_SUBMENU = 0x0004;
constexpr UINT MIIM_TYPE = 0x0010;
constexpr UINT MIIM_DATA = 0x0020;
constexpr UINT MIIM_STRING = 0x0040;
constexpr UINT MIIM_FTYPE = 0x0100;
constexpr UINT MFS_GRAYED = 0x0003;
constexpr UINT MFS_CHECKED = 0x0008;
constexpr UINT MFT_RADIOCHECK = 0x0200;

struct MENUITEMINFO {
    UINT cbSize;
    UINT fMask;
    UINT fType;
    UINT fState;
    UINT wID;
    HMENU hSubMenu;
    HBITMAP hbmpChecked;
    HBITMAP hbmpUnchecked;
    UINT_PTR dwItemData;
    WCHAR* dwTypeData;
    UINT cch; // room for the text coming in, its length going out
    HBITMAP hbmpItem;
};

constexpr DWORD MIM_BACKGROUND = 0x0002;
struct MENUINFO {
    DWORD cbSize;
    DWORD fMask;
    DWORD dwStyle;
    UINT cyMax;
    HBRUSH hbrBack;
    DWORD dwContextHelpID;
    UINT_PTR dwMenuData;
};

HMENU CreateMenu();
HMENU CreatePopupMenu();
BOOL DestroyMenu(HMENU menu); // with its sub-menus
BOOL IsMenu(HMENU menu);

// `content` is a text, or the item data of an owner-drawn item.
BOOL InsertMenu(HMENU menu, UINT before, UINT flags, UINT_PTR idOrMenu, const WCHAR* content);
BOOL AppendMenu(HMENU menu, UINT flags, UINT_PTR idOrMenu, const WCHAR* content);
BOOL ModifyMenu(HMENU menu, UINT item, UINT flags, UINT_PTR idOrMenu, const WCHAR* content);
BOOL DeleteMenu(HMENU menu, UINT item, UINT flags); // destroys the item's sub-menu
BOOL RemoveMenu(HMENU menu, UINT item, UINT flags); // leaves it alone

// Both answer the old state, or -1 when there is no such item.
DWORD EnableMenuItem(HMENU menu, UINT item, UINT flags);
DWORD CheckMenuItem(HMENU menu, UINT item, UINT flags);

int GetMenuItemCount(HMENU menu);
UINT GetMenuItemID(HMENU menu, int position); // -1 for an item with a sub-menu
UINT GetMenuState(HMENU menu, UINT item, UINT flags);
BOOL GetMenuItemInfo(HMENU menu, UINT item, BOOL byPosition, MENUITEMINFO* info);
BOOL SetMenuItemInfo(HMENU menu, UINT item, BOOL byPosition, const MENUITEMINFO* info);
int GetMenuString(HMENU menu, UINT item, WCHAR* text, int capacity, UINT flags);
HMENU GetSubMenu(HMENU menu, int position);

HMENU GetMenu(HWND window);
BOOL SetMenu(HWND window, HMENU menu);
BOOL DrawMenuBar(HWND window);
HMENU GetSystemMenu(HWND window, BOOL revert);
BOOL GetMenuInfo(HMENU menu, MENUINFO* info);
BOOL SetMenuInfo(HMENU menu, const MENUINFO* info);

constexpr UINT TPM_LEFTBUTTON = 0x0000;
constexpr UINT TPM_RIGHTBUTTON = 0x0002;
constexpr UINT TPM_LEFTALIGN = 0x0000;
constexpr UINT TPM_CENTERALIGN = 0x0004;
constexpr UINT TPM_RIGHTALIGN = 0x0008;
constexpr UINT TPM_TOPALIGN = 0x0000;
constexpr UINT TPM_VCENTERALIGN = 0x0010;
constexpr UINT TPM_BOTTOMALIGN = 0x0020;
constexpr UINT TPM_NONOTIFY = 0x0080;
constexpr UINT TPM_RETURNCMD = 0x0100;
// With TPM_RETURNCMD the answer is the chosen id or 0, and no WM_COMMAND is posted.
BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner,
                    const RECT* unused);

// One shortcut: with FVIRTKEY `key` is a key code, else a character.
struct ACCEL {
    BYTE fVirt;
    WORD key;
    WORD cmd;
};
constexpr BYTE FVIRTKEY = 0x01;
constexpr BYTE FSHIFT = 0x04;
constexpr BYTE FCONTROL = 0x08;
constexpr BYTE FALT = 0x10;

HACCEL CreateAcceleratorTable(const ACCEL* entries, int count);
BOOL DestroyAcceleratorTable(HACCEL table);
int CopyAcceleratorTable(HACCEL table, ACCEL* entries,
                         int capacity); // answers the count without room
struct MSG;
int TranslateAccelerator(HWND window, HACCEL table, MSG* message);
