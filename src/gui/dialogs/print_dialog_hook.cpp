#include "gui/dialogs/print_dialog_hook.h"

#include "gui/dialogs/gui_dialog.h"
#include "gui/window_procedure.h"
#include "platform/dialogs.h"
#include "platform/printing.h"
#include "platform/window.h"

namespace {

GuiDialog* DialogOf(LPARAM record) {
    return reinterpret_cast<GuiDialog*>(reinterpret_cast<const PRINTDLG*>(record)->lCustData);
}

} // namespace

intptr_t PrintDialogHook(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        GuiDialog* const dialog = DialogOf(lParam);
        if (!dialog) return 0;
        try {
            dialog->BindWindow(window);
            return dialog->OnInitDialog();
        } catch (...) {
            ShowCaughtException();
            return TRUE;
        }
    }
    auto* const dialog = static_cast<GuiDialog*>(FindWindowObject(window));
    if (!dialog) return 0;
    if (message == WM_DESTROY) dialog->UnbindWindow();
    if (message != WM_COMMAND && message != WM_PAINT) return 0;
    bool callDefault = true;
    HandleByObject(window, message, wParam, lParam, callDefault);
    return !callDefault;
}
