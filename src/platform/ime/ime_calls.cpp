/*
 * Answers the input-method calls as if no window had a context: null, zero or FALSE, with output
 * pointers left unwritten.
 */
#include "platform/ime.h"

#include "platform/keys.h"

HIMC ImmGetContext(HWND) {
    return nullptr;
}

BOOL ImmReleaseContext(HWND, HIMC) {
    return FALSE;
}

HIMC ImmAssociateContext(HWND, HIMC) {
    return nullptr;
}

LONG ImmGetCompositionString(HIMC, DWORD, void*, DWORD) {
    return 0;
}

BOOL ImmGetOpenStatus(HIMC) {
    return FALSE;
}

BOOL ImmSetOpenStatus(HIMC, BOOL) {
    return FALSE;
}

BOOL ImmGetConversionStatus(HIMC, DWORD*, DWORD*) {
    return FALSE;
}

BOOL ImmSetConversionStatus(HIMC, DWORD, DWORD) {
    return FALSE;
}

// The answer is fixed, as no key is remembered here.
UINT ImmGetVirtualKey(HWND) {
    return VK_PROCESSKEY;
}
