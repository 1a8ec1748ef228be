// The calls that reach a dialog's controls by number.

#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/dialogs/dialog_state.h"
#include "platform/window.h"

// Looks only at direct children, so a control inside a page has to be asked for with the page as
// the dialog. When several share a number, as labels with -1 do, the first one is found.
HWND GetDlgItem(HWND dialog, int id) {
    HWND child = dialog ? GetWindow(dialog, GW_CHILD) : nullptr;
    while (child && GetDlgCtrlID(child) != id)
        child = GetWindow(child, GW_HWNDNEXT);
    if (!child) SetLastError(ERROR_CONTROL_ID_NOT_FOUND);
    return child;
}

int GetDlgCtrlID(HWND control) {
    return static_cast<int>(GetWindowLong(control, GWL_ID));
}

BOOL SetDlgItemText(HWND dialog, int id, const WCHAR* text) {
    return SetWindowText(GetDlgItem(dialog, id), text);
}

UINT GetDlgItemText(HWND dialog, int id, WCHAR* text, int capacity) {
    // Ended before the search, so the caller reads an empty text when the control doesn't exist.
    if (capacity > 0) *text = 0;
    HWND item = GetDlgItem(dialog, id);
    return item ? static_cast<UINT>(GetWindowText(item, text, capacity)) : 0;
}

LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam) {
    HWND item = GetDlgItem(dialog, id);
    return item ? SendMessage(item, message, wParam, lParam) : 0;
}

BOOL CheckDlgButton(HWND dialog, int id, UINT state) {
    HWND item = GetDlgItem(dialog, id);
    if (!item) return FALSE;
    SendMessage(item, BM_SETCHECK, state, 0);
    return TRUE;
}

// Both ends belong to the range. Numbers without a control are skipped, and a checked number
// outside the range clears all of them.
BOOL CheckRadioButton(HWND dialog, int first, int last, int checked) {
    for (int id = first; id <= last; ++id)
        CheckDlgButton(dialog, id, id == checked ? BST_CHECKED : BST_UNCHECKED);
    return TRUE;
}

UINT IsDlgButtonChecked(HWND dialog, int id) {
    return static_cast<UINT>(SendDlgItemMessage(dialog, id, BM_GETCHECK, 0, 0));
}

// Horizontal units are quarters of the average letter width, vertical ones eighths of the font
// height. With a base of 8 by 16, the point (10, 10) becomes (20, 20).
BOOL MapDialogRect(HWND dialog, RECT* rectangle) {
    const auto* state = platform::DialogState::Of(dialog);
    if (!state) return FALSE;
    const SIZE base = state->units;
    *rectangle = {MulDiv(rectangle->left, base.cx, 4), MulDiv(rectangle->top, base.cy, 8),
                  MulDiv(rectangle->right, base.cx, 4), MulDiv(rectangle->bottom, base.cy, 8)};
    return TRUE;
}
