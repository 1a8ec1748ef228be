#include "dialogs/controls/read_number.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "gui/dialogs/gui_dialog.h"

bool ReadNumber(GuiDialog& dialog, int field, int lowest, int highest, int& number) {
    const int typed = dialog.GetControlText(field).ToInt();
    if (typed < lowest || typed > highest) {
        dialog.ShowMessage(String(ResId(1978_text), String(lowest), String(highest)));
        GuiWindow(dialog, field).SetFocus();
        return false;
    }
    number = typed;
    return true;
}
