#pragma once

// Dialogs from templates, message boxes and the dialogs for files, folders and colours.

#include "platform/base.h"
#include "platform/types.h"

struct MSG;

// ---- Dialogs: the procedure answers 0 for the default, a WM_CTLCOLOR message with a brush.

constexpr int DWL_MSGRESULT = 0;
constexpr int DWL_DLGPROC = sizeof(intptr_t);
constexpr int DWL_USER = 2 * sizeof(intptr_t);
constexpr UINT DM_GETDEFID = 0x0400; // DC_HASDEFID in the high word, when there is one
constexpr UINT DM_SETDEFID = 0x0401;
constexpr WORD DC_HASDEFID = 0x534B;

constexpr int IDOK = 1;
constexpr int IDCANCEL = 2;
constexpr int IDABORT = 3;
constexpr int IDRETRY = 4;
constexpr int IDIGNORE = 5;
constexpr int IDYES = 6;
constexpr int IDNO = 7;
constexpr int IDCLOSE = 8;
constexpr int IDHELP = 9;

HWND CreateDialogParam(HINSTANCE module, ResourceName name, HWND owner, DLGPROC procedure,
                       LPARAM parameter);
// The value given to EndDialog, -1 without a template.
intptr_t DialogBoxParam(HINSTANCE module, ResourceName name, HWND owner, DLGPROC procedure,
                        LPARAM parameter);
BOOL EndDialog(HWND dialog, intptr_t result);
BOOL IsDialogMessage(HWND dialog, MSG* message); // true: it was a key of the dialog and is done
LRESULT DefDlgProc(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);

HWND GetDlgItem(HWND dialog, int id);
int GetDlgCtrlID(HWND control);
BOOL SetDlgItemText(HWND dialog, int id, const WCHAR* text);
UINT GetDlgItemText(HWND dialog, int id, WCHAR* text, int capacity);
LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam);
BOOL MapDialogRect(HWND dialog, RECT* unitsToPixels);
HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous);
HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous);

// ---- Message boxes

constexpr UINT MB_OK = 0x0000;
constexpr UINT MB_OKCANCEL = 0x0001;
constexpr UINT MB_YESNOCANCEL = 0x0003;
constexpr UINT MB_YESNO = 0x0004;
constexpr UINT MB_RETRYCANCEL = 0x0005;
constexpr UINT MB_ICONERROR = 0x0010;
constexpr UINT MB_ICONQUESTION = 0x0020;
constexpr UINT MB_ICONWARNING = 0x0030;
constexpr UINT MB_ICONINFORMATION = 0x0040;
constexpr UINT MB_DEFBUTTON2 = 0x0100;
constexpr UINT MB_DEFBUTTON3 = 0x0200;
constexpr UINT MB_TASKMODAL = 0x2000;
constexpr UINT MB_SETFOREGROUND = 0x10000;
int MessageBox(HWND owner, const WCHAR* text, const WCHAR* caption, UINT kind); // IDOK ... IDNO

// ---- Files

constexpr DWORD OFN_OVERWRITEPROMPT = 0x00000002;
constexpr DWORD OFN_HIDEREADONLY = 0x00000004;
constexpr DWORD OFN_ENABLEHOOK = 0x00000020;
constexpr DWORD OFN_ALLOWMULTISELECT = 0x00000200;
constexpr DWORD OFN_PATHMUSTEXIST = 0x00000800;
constexpr DWORD OFN_FILEMUSTEXIST = 0x00001000;
constexpr DWORD OFN_EXPLORER = 0x00080000;
constexpr DWORD OFN_ENABLESIZING = 0x00800000;

struct OPENFILENAME {
    DWORD lStructSize;
    HWND hwndOwner;
    HINSTANCE hInstance;
    const WCHAR* lpstrFilter; // name NUL patterns NUL ... NUL
    WCHAR* lpstrCustomFilter;
    DWORD nMaxCustFilter;
    DWORD nFilterIndex; // from 1; also updated on Cancel
    WCHAR* lpstrFile;   // in: a name to start with; out: a path, or folder NUL name NUL ... NUL
    DWORD nMaxFile;     // units
    WCHAR* lpstrFileTitle;
    DWORD nMaxFileTitle;
    const WCHAR* lpstrInitialDir;
    const WCHAR* lpstrTitle;
    DWORD Flags;
    WORD nFileOffset;
    WORD nFileExtension;
    const WCHAR* lpstrDefExt;
    LPARAM lCustData;
    DLGPROC lpfnHook; // gets WM_INITDIALOG with a child window of the dialog
    const WCHAR* lpTemplateName;
};
BOOL GetOpenFileName(OPENFILENAME* request);
BOOL GetSaveFileName(OPENFILENAME* request);
DWORD CommDlgExtendedError(); // why the last of these dialogs failed; 0: cancelled

// ---- Folders and colours

constexpr UINT BIF_RETURNONLYFSDIRS = 0x0001;
constexpr UINT BIF_DONTGOBELOWDOMAIN = 0x0002;
constexpr UINT BIF_STATUSTEXT = 0x0004;
constexpr UINT BIF_EDITBOX = 0x0010;
constexpr UINT BIF_NEWDIALOGSTYLE = 0x0040;
constexpr UINT BFFM_INITIALIZED = 1;
constexpr UINT BFFM_SELCHANGED = 2;
constexpr UINT BFFM_SETSTATUSTEXT = 0x0468;
constexpr UINT BFFM_SETSELECTION = 0x0467;

using BFFCALLBACK = int (*)(HWND dialog, UINT message, LPARAM lParam, LPARAM data);
struct BROWSEINFO {
    HWND hwndOwner;
    void* pidlRoot;
    WCHAR* pszDisplayName;
    const WCHAR* lpszTitle;
    UINT ulFlags;
    BFFCALLBACK lpfn;
    LPARAM lParam;
    int iImage;
};
// An item that SHGetPathFromIDList turns into a path and CoTaskMemFree frees; null on Cancel.
void* SHBrowseForFolder(BROWSEINFO* request);
BOOL SHGetPathFromIDList(const void* item, WCHAR* path);
void CoTaskMemFree(void* memory);

constexpr DWORD CC_RGBINIT = 0x0001;
constexpr DWORD CC_FULLOPEN = 0x0002;
constexpr DWORD CC_ANYCOLOR = 0x0100;
struct CHOOSECOLOR {
    DWORD lStructSize;
    HWND hwndOwner;
    HWND hInstance;
    COLORREF rgbResult;
    COLORREF* lpCustColors; // 16
    DWORD Flags;
    LPARAM lCustData;
    DLGPROC lpfnHook;
    const char* lpTemplateName;
};
BOOL ChooseColorA(CHOOSECOLOR* request);
