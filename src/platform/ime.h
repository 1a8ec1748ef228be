#pragma once

// Input methods that compose text from several keys. No window has a context for one: what the
// desktop's own method has so far is shown by text fields (WM_IME_COMPOSITION), and its result
// arrives as WM_CHAR.

#include "platform/types.h"

using HIMC = struct InputContext*;

constexpr UINT WM_IME_ENDCOMPOSITION = 0x010E; // to a text field: forget it
constexpr DWORD GCS_RESULTSTR = 0x0800;

HIMC ImmGetContext(HWND window); // null: no input method
BOOL ImmReleaseContext(HWND window, HIMC context);
HIMC ImmAssociateContext(HWND window, HIMC context); // the previous one
LONG ImmGetCompositionString(HIMC context, DWORD kind, void* text, DWORD size);
BOOL ImmGetOpenStatus(HIMC context);
BOOL ImmSetOpenStatus(HIMC context, BOOL open);
BOOL ImmGetConversionStatus(HIMC context, DWORD* conversion, DWORD* sentence);
BOOL ImmSetConversionStatus(HIMC context, DWORD conversion, DWORD sentence);
UINT ImmGetVirtualKey(HWND window); // the key that the input method took
