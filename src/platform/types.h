#pragma once

// The basic types of the platform calls. Texts are UTF-16; whatever travels as a message parameter
// or as window data is pointer-sized, because objects travel there.

#include <cstdint>

using BOOL = int;
using BYTE = uint8_t;
using WORD = uint16_t;
using DWORD = uint32_t;
using UINT = uint32_t;
using INT = int32_t;
using LONG = int32_t;
using ATOM = uint16_t;
using WCHAR = char16_t;
using COLORREF = uint32_t; // 0x00BBGGRR; a 0x02 in the top byte is ignored

using UINT_PTR = uintptr_t;
using LONG_PTR = intptr_t;
using DWORD_PTR = uintptr_t;
using WPARAM = uintptr_t;
using LPARAM = intptr_t;
using LRESULT = intptr_t;

constexpr BOOL FALSE = 0;
constexpr BOOL TRUE = 1;

// Handles are opaque. Those of drawing objects convert to HGDIOBJ.
using HANDLE = void*;
using HGDIOBJ = void*;
using HGLOBAL = struct GlobalMemory*;
using HMODULE = struct LoadedImage*;
using HINSTANCE = HMODULE;
using HRSRC = struct ResourceEntry*;
using HWND = struct WindowObject*;
using HMENU = struct MenuObject*;
using HACCEL = struct AcceleratorTable*;
using HICON = struct CursorObject*;
using HCURSOR = HICON;
using HHOOK = struct HookObject*;
using HMONITOR = struct MonitorObject*;
using HIMAGELIST = struct ImageListObject*;
using HKEY = struct RegistryKey*;
using HDC = struct DeviceContext*;
using HPEN = struct PenObject*;
using HBRUSH = struct BrushObject*;
using HFONT = struct FontObject*;
using HBITMAP = struct BitmapObject*;
using HRGN = struct RegionObject*;
using HPALETTE = struct PaletteObject*;
using HENHMETAFILE = struct MetafileObject*;

using WNDPROC = LRESULT (*)(HWND, UINT, WPARAM, LPARAM);
using DLGPROC = intptr_t (*)(HWND, UINT, WPARAM, LPARAM);
using TIMERPROC = void (*)(HWND, UINT, UINT_PTR, DWORD);

struct POINT {
    LONG x;
    LONG y;
};

struct SIZE {
    LONG cx;
    LONG cy;
};

// Covers left <= x < right and top <= y < bottom.
struct RECT {
    LONG left;
    LONG top;
    LONG right;
    LONG bottom;
};

constexpr WORD LOWORD(uintptr_t value) {
    return static_cast<WORD>(value);
}
constexpr WORD HIWORD(uintptr_t value) {
    return static_cast<WORD>(value >> 16);
}
constexpr BYTE LOBYTE(uintptr_t value) {
    return static_cast<BYTE>(value);
}
constexpr BYTE HIBYTE(uintptr_t value) {
    return static_cast<BYTE>(value >> 8);
}
constexpr DWORD MAKELONG(WORD low, WORD high) {
    return low | static_cast<DWORD>(high) << 16;
}
constexpr LPARAM MAKELPARAM(int low, int high) {
    return static_cast<LPARAM>(MAKELONG(static_cast<WORD>(low), static_cast<WORD>(high)));
}
// Coordinates packed into a parameter are signed.
constexpr int GET_X_LPARAM(LPARAM value) {
    return static_cast<int16_t>(value);
}
constexpr int GET_Y_LPARAM(LPARAM value) {
    return static_cast<int16_t>(value >> 16);
}
constexpr COLORREF RGB(int red, int green, int blue) {
    return static_cast<COLORREF>(red | green << 8 | blue << 16);
}
