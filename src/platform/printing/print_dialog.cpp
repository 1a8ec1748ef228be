/*
 * Completes a print request with a mode, device names and a number of copies, then asks the user
 * unless just the defaults are wanted. The question is the caller's own dialog template, run by
 * PrintDialogProcedure, or else a plain message box.
 */
#include "platform/messages.h"
#include "platform/printing/printer_device.h"
#include "platform/printing/system_printers.h"
#include "platform/window.h"

#include <algorithm>

using namespace platform;

namespace {

// Null when there is no memory; otherwise the block starts zeroed and is left unlocked.
HGLOBAL MakeMode() {
    const HGLOBAL memory = GlobalAlloc(GHND, sizeof(DEVMODE));
    if (void* const target = memory ? GlobalLock(memory) : nullptr) {
        *static_cast<DEVMODE*>(target) = PdfPrinter::DefaultMode();
        GlobalUnlock(memory);
    }
    return memory;
}

HGLOBAL MakeNames() {
    const std::vector<SystemPrinter>& printers = GetSystemPrinters();
    const auto chosen = std::ranges::find_if(printers, &SystemPrinter::isDefault);
    // Without a default printer in the system, the one that writes files is named.
    return CreateDeviceNames(chosen == printers.end() ? PdfPrinter::kName : chosen->name.c_str());
}

// What the caller has set already stays.
void FillPrinter(PRINTDLG& request) {
    if (!request.hDevMode) request.hDevMode = MakeMode();
    if (!request.hDevNames) request.hDevNames = MakeNames();
    if (request.nCopies == 0) request.nCopies = 1;
}

// The caller's hook comes first; what it leaves is the two buttons that end every dialog.
intptr_t PrintDialogProcedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    // The request comes with this message alone, so it is kept in the window. Messages before it
    // find null and skip the hook.
    if (message == WM_INITDIALOG) SetWindowLong(dialog, DWL_USER, lParam);
    const auto* request = reinterpret_cast<const PRINTDLG*>(GetWindowLong(dialog, DWL_USER));
    const bool hasHook = request && request->Flags & PD_ENABLEPRINTHOOK && request->lpfnPrintHook;
    if (hasHook) {
        if (const intptr_t answer = request->lpfnPrintHook(dialog, message, wParam, lParam))
            return answer;
    }
    const int id = LOWORD(wParam);
    // TRUE for WM_INITDIALOG lets the system set the focus; FALSE elsewhere leaves the message to
    // its default handling.
    if (message != WM_COMMAND || (id != IDOK && id != IDCANCEL)) return message == WM_INITDIALOG;
    EndDialog(dialog, id);
    return TRUE;
}

} // namespace

BOOL PrintDlg(PRINTDLG* request) {
    if (!request) return FALSE;
    if (request->Flags & PD_RETURNDEFAULT) {
        FillPrinter(*request);
        return TRUE;
    }
    FillPrinter(*request);
    // The result is the button's id from EndDialog. Cancel and a dialog that can't be opened both
    // give FALSE, and what was filled in stays in the request.
    if (request->Flags & PD_ENABLEPRINTTEMPLATE)
        return DialogBoxParam(request->hInstance, request->printTemplate, request->hwndOwner,
                              PrintDialogProcedure, reinterpret_cast<LPARAM>(request)) == IDOK;
    return MessageBox(request->hwndOwner, PdfPrinter::kName, u"Print", MB_OKCANCEL) == IDOK;
}
