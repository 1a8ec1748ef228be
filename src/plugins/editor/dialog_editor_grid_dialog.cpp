/*
 * Shows the design surface's grid steps, snapping and grid display in four controls and writes
 * them back to the surface only on OK; until then the surface keeps its old settings.
 */
#include "plugins/editor/dialog_editor_grid_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "plugins/editor/dialog_editor_control.h"

namespace {

enum Control { kAcross = 110, kDown = 111, kSnaps = 112, kShows = 113 };

} // namespace

DialogEditorGridDialog::DialogEditorGridDialog(GuiWindow* parent, DialogEditorControl& surface)
    : GuiDialog(ResId(250_dialog), parent), surface_(surface) {}

void DialogEditorGridDialog::BuildControls() {
    const SIZE step = surface_.GetGrid();
    SetControlText(kAcross, String(step.cx));
    SetControlText(kDown, String(step.cy));
    CheckButton(kSnaps, surface_.IsSnapOn());
    CheckButton(kShows, surface_.IsGridShown());
}

bool DialogEditorGridDialog::OnCommand(int id, int, HWND) {
    if (id != IDOK && id != IDCANCEL) return false;
    if (id == IDOK) {
        surface_.SetGrid({GetControlText(kAcross).ToInt(), GetControlText(kDown).ToInt()},
                         IsButtonChecked(kShows));
        surface_.SetSnap(IsButtonChecked(kSnaps));
    }
    // The modal result is true for OK and false for Cancel, which tells the caller whether the
    // settings were written.
    EndModal(id == IDOK);
    return true;
}
