/*
 * Passes the clipboard calls on to the one ClipboardStore and adds the checks and error codes:
 * emptying, setting and reading need an open clipboard, while asking for a format or a shared
 * picture does not.
 */
#include "platform/clipboard.h"

#include "platform/base.h"
#include "platform/clipboard/clipboard_store.h"

using platform::ClipboardStore;

// The owner window is not used, and a second open without a close between fails.
BOOL OpenClipboard(HWND) {
    if (ClipboardStore::Get().Open()) return TRUE;
    SetLastError(ERROR_ACCESS_DENIED);
    return FALSE;
}

BOOL CloseClipboard() {
    return ClipboardStore::Get().Close();
}

BOOL EmptyClipboard() {
    if (!ClipboardStore::Get().IsOpen()) {
        SetLastError(ERROR_ACCESS_DENIED);
        return FALSE;
    }
    ClipboardStore::Get().Empty();
    return TRUE;
}

HANDLE SetClipboardData(UINT format, HANDLE data) {
    if (!data || !ClipboardStore::Get().IsOpen()) {
        // A null handle is reported first, even when the clipboard is closed as well.
        SetLastError(data ? ERROR_ACCESS_DENIED : ERROR_INVALID_HANDLE);
        return nullptr;
    }
    ClipboardStore::Get().Set(format, static_cast<HGLOBAL>(data));
    return data;
}

HANDLE GetClipboardData(UINT format) {
    if (!ClipboardStore::Get().IsOpen()) {
        SetLastError(ERROR_ACCESS_DENIED);
        return nullptr;
    }
    return ClipboardStore::Get().Data(format);
}

BOOL IsClipboardFormatAvailable(UINT format) {
    return ClipboardStore::Get().Has(format);
}

BOOL IsClipboardPictureShared() {
    return ClipboardStore::Get().IsPictureShared();
}
