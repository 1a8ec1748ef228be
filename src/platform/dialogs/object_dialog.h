#pragma once

#include "platform/dialogs/dialog_state.h"
#include "platform/dialogs/dialog_template.h"
#include "platform/window.h"

namespace platform {

// Runs a dialog whose work an object does: Fill(dialog) makes its controls, and Handle(message,
// wParam, lParam) gets what comes then. True when the user accepted it.
template <class Window>
bool RunObjectDialog(Window& window, const WCHAR* title, HWND owner) {
    const auto procedure = [](HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) -> intptr_t {
        if (message == WM_INITDIALOG) {
            SetWindowLong(dialog, DWL_USER, lParam);
            reinterpret_cast<Window*>(lParam)->Fill(dialog);
            return TRUE;
        }
        auto* self = reinterpret_cast<Window*>(GetWindowLong(dialog, DWL_USER));
        return self && self->Handle(message, wParam, lParam);
    };
    DialogTemplate plan;
    plan.style = WS_POPUP | WS_CAPTION | WS_SYSMENU;
    plan.exStyle = WS_EX_DLGMODALFRAME;
    plan.title = title;
    HWND dialog =
        BuildDialog(plan, nullptr, owner, procedure, reinterpret_cast<LPARAM>(&window), true);
    return dialog && RunDialog(dialog, owner) == IDOK;
}

} // namespace platform
