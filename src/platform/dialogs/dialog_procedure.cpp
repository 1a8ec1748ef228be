// What every dialog window does around the program's own procedure.

#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/dialogs/dialog_state.h"
#include "platform/gdi.h"
#include "platform/window.h"
#include "platform/window/window_class.h"

using platform::DialogState;

namespace {

// Gives each window of the dialog class its default behaviour. Procedure receives a message, hangs
// a new DialogState in the window's extra bytes at WM_NCCREATE and passes the message to
// DefDlgProc. That asks the program's procedure first and turns to DefaultAnswer when it declines.
// The state is found again through DialogState::Of until WM_NCDESTROY, when Discard empties the
// slot.
constexpr const WCHAR* kDialogClass = u"#32770";
constexpr int kStateBytes = DWL_USER + sizeof(LONG_PTR); // behind what programs use

// A range test works because these message numbers are consecutive; WM_CTLCOLORDLG lies within the
// range too.
bool IsColourRequest(UINT message) {
    return message >= WM_CTLCOLOREDIT && message <= WM_CTLCOLORSTATIC;
}

LRESULT EraseDialog(HWND dialog, HDC dc) {
    // The dialog asks itself for the brush, so the program's procedure can choose the background
    // before the default does.
    const LRESULT brush = SendMessage(dialog, WM_CTLCOLORDLG, reinterpret_cast<WPARAM>(dc),
                                      reinterpret_cast<LPARAM>(dialog));
    RECT client;
    GetClientRect(dialog, &client);
    FillRect(dc, &client, reinterpret_cast<HBRUSH>(brush));
    return 1;
}

void Close(HWND dialog) {
    HWND cancel = GetDlgItem(dialog, IDCANCEL);
    // A disabled Cancel button keeps the dialog open, while a missing one does not: the command
    // then goes out with a null handle. Nothing is destroyed here; that is left to whoever handles
    // IDCANCEL.
    if (cancel && !IsWindowEnabled(cancel)) return;
    PostMessage(dialog, WM_COMMAND, IDCANCEL, reinterpret_cast<LPARAM>(cancel));
}

// The focus comes back to the control that had it. A dialog without any has the keys itself.
void TakeFocus(HWND dialog, DialogState& state) {
    HWND control = state.focus;
    // The remembered control may have been destroyed, hidden or disabled since; the first Tab stop
    // then takes its place.
    if (!IsChild(dialog, control) || !IsWindowVisible(control) || !IsWindowEnabled(control))
        control = GetNextDlgTabItem(dialog, nullptr, FALSE);
    if (control)
        platform::FocusControl(control);
    else if (GetFocus() != dialog)
        SetFocus(dialog);
}

void KeepFocus(HWND dialog, DialogState& state) {
    HWND focus = GetFocus();
    if (IsChild(dialog, focus)) state.focus = focus;
}

void MoveFocus(HWND dialog, WPARAM wParam, bool isHandle) {
    platform::FocusControl(isHandle ? reinterpret_cast<HWND>(wParam)
                                    : GetNextDlgTabItem(dialog, GetFocus(), wParam != 0));
}

void Discard(HWND dialog, DialogState* state) {
    // The slot is emptied first, so that Of answers null from here on.
    SetWindowLong(dialog, kStateBytes, 0);
    if (state->ownsFont) DeleteObject(state->font);
    // The loop of a modal dialog still reads how it ended.
    if (!state->isModal) delete state;
}

LRESULT DefaultAnswer(HWND dialog, DialogState& state, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_ERASEBKGND:
        return EraseDialog(dialog, reinterpret_cast<HDC>(wParam));
    case WM_CLOSE:
        Close(dialog);
        return 0;
    case WM_SETFONT:
        state.font = reinterpret_cast<HFONT>(wParam);
        return 0;
    case WM_GETFONT:
        return reinterpret_cast<LRESULT>(state.font);
    case WM_ACTIVATE:
        LOWORD(wParam) == WA_INACTIVE ? KeepFocus(dialog, state) : TakeFocus(dialog, state);
        return 0;
    case WM_SETFOCUS:
        TakeFocus(dialog, state);
        return 0;
    case WM_NEXTDLGCTL:
        MoveFocus(dialog, wParam, LOWORD(static_cast<uintptr_t>(lParam)) != 0);
        return 0;
    case DM_SETDEFID:
        state.defaultId = static_cast<int>(wParam);
        return TRUE;
    case DM_GETDEFID:
        // An id of 1 gives 1 in the low word and DC_HASDEFID in the high word; 0 stands for no
        // default button.
        return state.defaultId
                   ? static_cast<LRESULT>(MAKELONG(static_cast<WORD>(state.defaultId), DC_HASDEFID))
                   : 0;
    default:
        return DefWindowProc(dialog, message, wParam, lParam);
    }
}

LRESULT Procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    // The state must exist before DefDlgProc runs, or this first message would be treated as one
    // for a window that is no dialog.
    if (message == WM_NCCREATE)
        SetWindowLong(dialog, kStateBytes, reinterpret_cast<LONG_PTR>(new DialogState));
    const LRESULT result = DefDlgProc(dialog, message, wParam, lParam);
    DialogState* state = DialogState::Of(dialog);
    if (message == WM_NCDESTROY && state) Discard(dialog, state);
    return result;
}

const bool isRegistered = [] {
    platform::WindowClass::RegisterSystem(kDialogClass, CS_DBLCLKS, Procedure,
                                          kStateBytes + static_cast<int>(sizeof(LONG_PTR)));
    return true;
}();

} // namespace

DialogState* DialogState::Of(HWND dialog) {
    const auto* windowClass = platform::WindowClass::Find(kDialogClass);
    WCHAR name[16];
    // A longer class name is cut to 15 characters and still cannot equal the six of the dialog
    // class.
    if (GetClassName(dialog, name, 16) == 0 || windowClass->name != name) return nullptr;
    return reinterpret_cast<DialogState*>(GetWindowLong(dialog, kStateBytes));
}

LRESULT DefDlgProc(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    DialogState* state = DialogState::Of(dialog);
    if (!state) return DefWindowProc(dialog, message, wParam, lParam);
    const auto procedure = reinterpret_cast<DLGPROC>(GetWindowLong(dialog, DWL_DLGPROC));
    if (procedure) {
        // Clears what an earlier message left, so a procedure that answers TRUE without setting a
        // result yields 0.
        SetWindowLong(dialog, DWL_MSGRESULT, 0);
        const intptr_t answer = procedure(dialog, message, wParam, lParam);
        // For these messages the return value is itself the answer, such as a brush; DWL_MSGRESULT
        // plays no part.
        if (answer && (IsColourRequest(message) || message == WM_INITDIALOG)) return answer;
        // The procedure may have destroyed the dialog, and its slots can then no longer be read.
        if (answer) return IsWindow(dialog) ? GetWindowLong(dialog, DWL_MSGRESULT) : 0;
        if (message == WM_INITDIALOG) return 0;
    }
    return DefaultAnswer(dialog, *state, message, wParam, lParam);
}
