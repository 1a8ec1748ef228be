#pragma once

// The desktop around the program: other programs, dropped files, a second copy of this one.

#include "platform/types.h"

// ---- Opening things: files and web addresses in the program that the desktop has for them

constexpr uintptr_t SE_ERR_NOASSOC = 31;
// Only the verb "open". Above 32: it was started. "notepad" with a file shows that file.
HINSTANCE ShellExecute(HWND window, const WCHAR* verb, const WCHAR* file, const WCHAR* parameters,
                       const WCHAR* folder, int show);

// ---- Files dropped on a window (WM_DROPFILES)

using HDROP = struct DroppedFiles*;
void DragAcceptFiles(HWND window, BOOL accept);
// The length of a file's path; the count of files for the index 0xFFFFFFFF.
UINT DragQueryFile(HDROP drop, UINT index, WCHAR* path, UINT capacity);
BOOL DragQueryPoint(HDROP drop, POINT* client);
void DragFinish(HDROP drop);

// ---- Another copy of the program, marked by an event with a name (see CreateEvent)

HANDLE OpenEvent(DWORD access, BOOL inherit, const WCHAR* name); // null: nobody has made it
// A top-level window by its class: of this program, or else of the one whose event was opened. The
// handle of a window there takes GetWindowTextA, SendMessageTimeout with WM_COPYDATA and
// BringWindowToTop. Rests for a moment when there is none, since callers ask again at once.
HWND FindWindowA(const char* className, const char* title);
constexpr UINT SMTO_BLOCK = 1;
// 0: no answer in time.
LRESULT SendMessageTimeout(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT flags,
                           UINT milliseconds, DWORD_PTR* result);
