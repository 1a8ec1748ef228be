#include "gui/dialogs/embeddable_dialog.h"

#include "platform/window.h"

void EmbeddableDialog::CreateIn(GuiWindow* host) {
    host_ = host;
    GuiDialog::CreateIn(host);
}

bool PropertySectionDialog::OnCommand(int id, int code, HWND control) {
    const GuiWindow* const window = GetHost() ? GetHost()->GetManagedWindow() : nullptr;
    if (!window) return false;
    SendMessage(window->GetHandle(), WM_COMMAND,
                MAKELONG(static_cast<WORD>(id), static_cast<WORD>(code)),
                reinterpret_cast<LPARAM>(control));
    return false;
}
