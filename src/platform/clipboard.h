#pragma once

// The clipboard. Text goes to and comes from other programs; pictures go to them.

#include "platform/types.h"

constexpr UINT CF_TEXT = 1;         // code page 1252, converted from and to CF_UNICODETEXT
constexpr UINT CF_DIB = 8;          // a picture's header and rows
constexpr UINT CF_UNICODETEXT = 13; // zero-terminated, lines end with CR LF
constexpr UINT CF_ENHMETAFILE = 14;

BOOL OpenClipboard(HWND owner);
BOOL CloseClipboard();
BOOL EmptyClipboard();
HANDLE SetClipboardData(UINT format, HANDLE data); // owns `data` when it answers it
HANDLE GetClipboardData(UINT format);              // stays the clipboard's
BOOL IsClipboardFormatAvailable(UINT format);
BOOL IsClipboardPictureShared(); // whether others can have the last picture that was put there
