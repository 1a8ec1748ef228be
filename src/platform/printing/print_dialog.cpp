#include "platform/messages.h"
#include "platform/printing/printer_device.h"
#include "platform/window.h"

#include <algorithm>
#include <cstring>
#include <string_view>

using namespace platform;

namespace {

HGLOBAL CopyToMemory(const void* record, size_t size) {
    const HGLOBAL memory = GlobalAlloc(GHND, size);
    if (void* target = memory ? GlobalLock(memory) : nullptr) {
        std::memcpy(target, record, size);
        GlobalUnlock(memory);
    }
    return memory;
}

HGLOBAL MakeNames() {
    const std::u16string_view texts[] = {PdfPrinter::kDriver, PdfPrinter::kName, PdfPrinter::kPort};
    std::u16string all(sizeof(DEVNAMES) / sizeof(WCHAR), u'\0');
    WORD offsets[3];
    for (int i = 0; i < 3; ++i) {
        offsets[i] = static_cast<WORD>(all.size());
        all.append(texts[i]).push_back(u'\0');
    }
    const DEVNAMES names{offsets[0], offsets[1], offsets[2], 1};
    std::memcpy(all.data(), &names, sizeof names);
    return CopyToMemory(all.data(), all.size() * sizeof(WCHAR));
}

// What the caller has set already stays.
void FillPrinter(PRINTDLG& request) {
    const DEVMODE mode = PdfPrinter::DefaultMode();
    if (!request.hDevMode) request.hDevMode = CopyToMemory(&mode, sizeof mode);
    if (!request.hDevNames) request.hDevNames = MakeNames();
    if (request.nCopies == 0) request.nCopies = 1;
}

// The caller's hook comes first; what it leaves is the two buttons that end every dialog.
intptr_t PrintDialogProcedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) SetWindowLong(dialog, DWL_USER, lParam);
    const auto* request = reinterpret_cast<const PRINTDLG*>(GetWindowLong(dialog, DWL_USER));
    const bool hasHook = request && request->Flags & PD_ENABLEPRINTHOOK && request->lpfnPrintHook;
    if (hasHook) {
        if (const intptr_t answer = request->lpfnPrintHook(dialog, message, wParam, lParam))
            return answer;
    }
    const int id = LOWORD(wParam);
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
    if (request->Flags & PD_ENABLEPRINTTEMPLATE)
        return DialogBoxParam(request->hInstance, request->printTemplate, request->hwndOwner,
                              PrintDialogProcedure, reinterpret_cast<LPARAM>(request)) == IDOK;
    return MessageBox(request->hwndOwner, PdfPrinter::kName, u"Print", MB_OKCANCEL) == IDOK;
}
