#include "dialogs/stop_plugin_dialog.h"

#include "core/resource_number.h"
#include "platform/dialogs.h"

StopPluginDialog::StopPluginDialog(GuiWindow* parent) : GuiDialog(ResId(1955_dialog), parent) {
    StopPluginDialog::Create();
    CentreOnParent();
}

bool StopPluginDialog::OnCommand(int id, int, HWND) {
    if (id == IDOK) isStopRequested_ = true;
    return false;
}
