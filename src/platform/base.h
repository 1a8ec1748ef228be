#pragma once

// Modules and what they hold, memory blocks, code pages, the user's locale and error codes.

#include "platform/types.h"

// ---- Errors: calls that fail answer their failure value and leave the reason here.

constexpr DWORD ERROR_SUCCESS = 0;
constexpr DWORD ERROR_FILE_NOT_FOUND = 2;
constexpr DWORD ERROR_PATH_NOT_FOUND = 3;
constexpr DWORD ERROR_ACCESS_DENIED = 5;
constexpr DWORD ERROR_INVALID_HANDLE = 6;
constexpr DWORD ERROR_NOT_ENOUGH_MEMORY = 8;
constexpr DWORD ERROR_BAD_FORMAT = 11;
constexpr DWORD ERROR_WRITE_FAULT = 29;
constexpr DWORD ERROR_INVALID_PARAMETER = 87;
constexpr DWORD ERROR_DISK_FULL = 112;
constexpr DWORD ERROR_CALL_NOT_IMPLEMENTED = 120;
constexpr DWORD ERROR_INSUFFICIENT_BUFFER = 122;
constexpr DWORD ERROR_MOD_NOT_FOUND = 126;
constexpr DWORD ERROR_PROC_NOT_FOUND = 127;
constexpr DWORD ERROR_ALREADY_EXISTS = 183;
constexpr DWORD ERROR_MORE_DATA = 234;
constexpr DWORD ERROR_NO_MORE_ITEMS = 259;
constexpr DWORD ERROR_INVALID_WINDOW_HANDLE = 1400;
constexpr DWORD ERROR_INVALID_MENU_HANDLE = 1401;
constexpr DWORD ERROR_CANNOT_FIND_WND_CLASS = 1407;
constexpr DWORD ERROR_CLASS_ALREADY_EXISTS = 1410;
constexpr DWORD ERROR_CLASS_DOES_NOT_EXIST = 1411;
constexpr DWORD ERROR_CONTROL_ID_NOT_FOUND = 1421;
constexpr DWORD ERROR_RESOURCE_DATA_NOT_FOUND = 1812;
constexpr DWORD ERROR_RESOURCE_TYPE_NOT_FOUND = 1813;
constexpr DWORD ERROR_RESOURCE_NAME_NOT_FOUND = 1814;

DWORD GetLastError(); // of this thread
void SetLastError(DWORD code);

constexpr DWORD FORMAT_MESSAGE_IGNORE_INSERTS = 0x0200;
constexpr DWORD FORMAT_MESSAGE_FROM_SYSTEM = 0x1000;
// The text of an error code; its length, 0 when it does not fit.
DWORD FormatMessage(DWORD flags, const void* source, DWORD code, DWORD language, WCHAR* text,
                    DWORD capacity, void* arguments);

// ---- Modules: libraries, the program itself (a null name or handle) and resource archives

using FARPROC = void (*)();

HMODULE LoadLibrary(const WCHAR* name);
HMODULE LoadLibraryA(const char* name);
BOOL FreeLibrary(HMODULE module);
HMODULE GetModuleHandle(const WCHAR* name); // of a module that is loaded
DWORD GetModuleFileName(HMODULE module, WCHAR* path, DWORD capacity);
// Modules of the system itself ("USER32") hold the calls that callers look up by name.
FARPROC GetProcAddress(HMODULE module, const char* name);

struct VS_FIXEDFILEINFO {
    DWORD dwSignature;
    DWORD dwStrucVersion;
    DWORD dwFileVersionMS; // major << 16 | minor
    DWORD dwFileVersionLS;
    DWORD dwProductVersionMS;
    DWORD dwProductVersionLS;
    DWORD dwFileFlagsMask;
    DWORD dwFileFlags;
    DWORD dwFileOS;
    DWORD dwFileType;
    DWORD dwFileSubtype;
    DWORD dwFileDateMS;
    DWORD dwFileDateLS;
};

DWORD GetFileVersionInfoSize(const WCHAR* file, DWORD* unused); // 0: the file has no version
BOOL GetFileVersionInfo(const WCHAR* file, DWORD unused, DWORD size, void* block);
BOOL VerQueryValue(const void* block, const WCHAR* query, void** value, UINT* size); // only u"\\"

// ---- Resources: looked up in the module asked, then in every other loaded archive

// The name or type of a resource: a number, or a text, whose digits are a number too.
class ResourceName {
public:
    constexpr ResourceName(int number) : number_(number) {}
    ResourceName(const WCHAR* text);
    constexpr int Number() const { return number_; } // -1: a name that nothing has

private:
    int number_;
};

constexpr int RT_CURSOR = 1;
constexpr int RT_BITMAP = 2; // a picture's header and rows, without the file header
constexpr int RT_ICON = 3;
constexpr int RT_MENU = 4;
constexpr int RT_DIALOG = 5;
constexpr int RT_STRING = 6;
constexpr int RT_ACCELERATOR = 9;
constexpr int RT_TREENODE = 256; // also u"TreeNode"
constexpr int RT_WAVE = 257;     // also u"WAVE"

HRSRC FindResource(HMODULE module, ResourceName name, ResourceName type);
HGLOBAL LoadResource(HMODULE module, HRSRC resource);
void* LockResource(HGLOBAL resource); // read only; lives as long as the module
DWORD SizeofResource(HMODULE module, HRSRC resource);

// From now on the texts and other resources that the program names by ResId come from this module,
// and then from the others.
void UseResourceLibrary(HMODULE library);

int LoadString(HINSTANCE module, UINT number, WCHAR* text, int capacity); // its length, 0: missing
HMENU LoadMenu(HINSTANCE module, ResourceName name);
HACCEL LoadAccelerators(HINSTANCE module, ResourceName name);
HCURSOR LoadCursor(HINSTANCE module, ResourceName name); // without a module also IDC_ARROW ...
HICON LoadIcon(HINSTANCE module, ResourceName name);     // without a module also IDI_WARNING ...
BOOL DrawIcon(HDC dc, int x, int y, HICON icon);
BOOL DestroyIcon(HICON icon);
BOOL DestroyCursor(HCURSOR cursor);

constexpr int IDI_APPLICATION = 32512;
constexpr int IDI_ERROR = 32513;
constexpr int IDI_QUESTION = 32514;
constexpr int IDI_WARNING = 32515;
constexpr int IDI_INFORMATION = 32516;

// ---- Memory blocks that travel by handle

constexpr UINT GMEM_MOVEABLE = 0x0002;
constexpr UINT GMEM_ZEROINIT = 0x0040;
constexpr UINT GHND = GMEM_MOVEABLE | GMEM_ZEROINIT;

HGLOBAL GlobalAlloc(UINT flags, UINT_PTR size);
HGLOBAL GlobalReAlloc(HGLOBAL block, UINT_PTR size, UINT flags); // null: the old block stays
void* GlobalLock(HGLOBAL block);
BOOL GlobalUnlock(HGLOBAL block); // whether it is still locked
UINT_PTR GlobalSize(HGLOBAL block);
HGLOBAL GlobalFree(HGLOBAL block); // null when it is gone

int MulDiv(int number, int numerator, int denominator); // halves go away from zero; -1: overflow

// ---- Texts in code pages; file names never go through one

constexpr UINT CP_ACP = 0; // 1252
constexpr UINT CP_SHIFT_JIS = 932;
constexpr UINT CP_WESTERN = 1252;
constexpr UINT CP_MAC_ROMAN = 10000;
constexpr UINT CP_MAC_JAPANESE = 10001;
constexpr UINT CP_UTF8 = 65001;

// Lengths count units, -1: up to and with the zero. Without room for the result: the size needed.
int MultiByteToWideChar(UINT codePage, DWORD flags, const char* text, int length, WCHAR* wide,
                        int capacity);
int WideCharToMultiByte(UINT codePage, DWORD flags, const WCHAR* wide, int length, char* text,
                        int capacity, const char* substitute, BOOL* substituted);
BOOL IsDBCSLeadByteEx(UINT codePage, BYTE byte);

// ---- The user's locale

constexpr DWORD LOCALE_USER_DEFAULT = 0x0400;
constexpr DWORD NORM_IGNORECASE = 1;
constexpr int CSTR_LESS_THAN = 1;
constexpr int CSTR_EQUAL = 2;
constexpr int CSTR_GREATER_THAN = 3;
// Dictionary order: letters first, then accents, then case (small before capital).
int CompareString(DWORD locale, DWORD flags, const WCHAR* first, int firstLength,
                  const WCHAR* second, int secondLength);

constexpr DWORD CT_CTYPE1 = 1;
constexpr WORD C1_UPPER = 0x0001;
constexpr WORD C1_LOWER = 0x0002;
constexpr WORD C1_DIGIT = 0x0004;
constexpr WORD C1_SPACE = 0x0008;
constexpr WORD C1_PUNCT = 0x0010;
constexpr WORD C1_CNTRL = 0x0020;
constexpr WORD C1_BLANK = 0x0040;
constexpr WORD C1_XDIGIT = 0x0080;
constexpr WORD C1_ALPHA = 0x0100;
BOOL GetStringType(DWORD kind, const WCHAR* text, int length, WORD* classes);

constexpr DWORD LOCALE_SMONTHNAME1 = 0x0038; // the other months follow
constexpr DWORD LOCALE_SENGCOUNTRY = 0x1002;
constexpr DWORD LOCALE_IDEFAULTANSICODEPAGE = 0x1004;
int GetLocaleInfo(DWORD locale, DWORD kind, WCHAR* text, int capacity); // length with the zero
