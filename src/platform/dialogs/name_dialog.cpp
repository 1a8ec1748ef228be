/*
 * Asks for one line of text in a small modal dialog. AskForName keeps a Request on its stack and
 * passes its address to Procedure, which stores it with the dialog, has Fill make the controls and
 * writes the answer back on OK. The request has to outlive the dialog, which holds because
 * RunDialog returns only when the dialog is over.
 */
#include "platform/dialogs/name_dialog.h"

#include "platform/controls.h"
#include "platform/controls/window_text.h"
#include "platform/dialogs.h"
#include "platform/dialogs/dialog_controls.h"
#include "platform/dialogs/dialog_state.h"
#include "platform/dialogs/dialog_template.h"
#include "platform/window.h"

namespace platform {

namespace {

constexpr int kField = 100;

struct Request {
    // Not copied, so the text has to stay valid while the dialog is built.
    const WCHAR* question;
    std::u16string answer;
};

void Fill(HWND dialog, const WCHAR* question) {
    SetClientSize(dialog, {300, 106});
    AddControl(dialog, u"STATIC", question, 0, -1, {14, 14, 286, 28});
    AddControl(dialog, u"EDIT", u"", WS_TABSTOP | ES_AUTOHSCROLL, kField, {14, 32, 286, 53},
               WS_EX_CLIENTEDGE);
    AddControl(dialog, u"BUTTON", u"OK", WS_TABSTOP | BS_DEFPUSHBUTTON, IDOK, {130, 69, 205, 92});
    AddControl(dialog, u"BUTTON", u"Cancel", WS_TABSTOP, IDCANCEL, {211, 69, 286, 92});
    SendMessage(dialog, DM_SETDEFID, IDOK, 0);
}

intptr_t Procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        SetWindowLong(dialog, DWL_USER, lParam);
        Fill(dialog, reinterpret_cast<const Request*>(lParam)->question);
        return TRUE;
    }
    if (message != WM_COMMAND || HIWORD(wParam) != BN_CLICKED) return FALSE;
    auto* request = reinterpret_cast<Request*>(GetWindowLong(dialog, DWL_USER));
    // Only OK stores the text; any other button leaves the answer empty.
    if (LOWORD(wParam) == IDOK) request->answer = TextOf(GetDlgItem(dialog, kField));
    EndDialog(dialog, LOWORD(wParam));
    return TRUE;
}

} // namespace

std::u16string AskForName(HWND owner, const WCHAR* title, const WCHAR* question) {
    DialogTemplate plan;
    plan.style = WS_POPUP | WS_CAPTION | WS_SYSMENU;
    plan.exStyle = WS_EX_DLGMODALFRAME;
    plan.title = title;
    Request request{question, {}};
    HWND dialog =
        BuildDialog(plan, nullptr, owner, Procedure, reinterpret_cast<LPARAM>(&request), true);
    // When the dialog could not be made, the empty answer reads like a cancel.
    if (dialog) RunDialog(dialog, owner);
    return request.answer;
}

} // namespace platform
