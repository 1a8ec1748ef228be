#pragma once

// Document windows inside a frame: the class "MDICLIENT" and the procedures around it.

#include "platform/types.h"

struct CLIENTCREATESTRUCT {
    HMENU hWindowMenu; // the list of open windows is appended here
    UINT idFirstChild;
};

// WM_MDICREATE, and the creation parameter of an MDI child
struct MDICREATESTRUCT {
    const WCHAR* szClass;
    const WCHAR* szTitle;
    HINSTANCE hOwner;
    int x;
    int y;
    int cx;
    int cy;
    DWORD style;
    LPARAM lParam;
};

constexpr WPARAM MDITILE_VERTICAL = 0;
constexpr WPARAM MDITILE_HORIZONTAL = 1;
constexpr WPARAM MDITILE_SKIPDISABLED = 2;

HWND CreateMDIWindow(const WCHAR* className, const WCHAR* title, DWORD style, int x, int y,
                     int width, int height, HWND client, HINSTANCE instance, LPARAM parameter);
LRESULT DefFrameProc(HWND frame, HWND client, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT DefMDIChildProc(HWND child, UINT message, WPARAM wParam, LPARAM lParam);
struct MSG;
BOOL TranslateMDISysAccel(HWND client, MSG* message);
