/*
 * Reads a whole number from a dialog field and accepts it from lowest to highest, both included.
 */
#include "dialogs/controls/read_number.h"

#include "core/resources/res_id.h"
#include "gui/dialogs/gui_dialog.h"
#include "texts/dialogs.h"

bool ReadNumber(GuiDialog& dialog, int field, int lowest, int highest, int& number) {
    const int typed = dialog.GetControlText(field).ToInt();
    if (typed < lowest || typed > highest) {
        dialog.ShowMessage(String(ResId(Texts::NumberOutOfRange), String(lowest), String(highest)));
        GuiWindow(dialog, field).SetFocus();
        return false;
    }
    // Written only on success, so the caller's number survives a refused entry.
    number = typed;
    return true;
}
