/*
 * Turns the three button ids that a derived dialog supplies into calls of its virtual methods,
 * then hands every command on to GuiDialog.
 */
#include "dialogs/styles/styles_dialog.h"

#include "platform/dialogs.h"

StylesDialog::StylesDialog(const ResId& dialog, GuiWindow* parent, const Buttons& buttons)
    : GuiDialog(dialog, parent), buttons_(buttons) {}

bool StylesDialog::OnCommand(int id, int code, HWND control) {
    if (id == buttons_.makeNew)
        MakeNew();
    else if (id == buttons_.edit)
        EditSelected();
    else if (id == buttons_.deleteSelected)
        DeleteSelected();
    return GuiDialog::OnCommand(id, code, control);
}
