#include "dialogs/stop_plugin_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "platform/window.h"

namespace {

constexpr int kEnable = 1000;

} // namespace

StopPluginDialog::StopPluginDialog(GuiWindow* parent, std::function<void()> whenStopped)
    : GuiDialog(ResId(1955_dialog), parent), whenStopped_(std::move(whenStopped)) {
    StopPluginDialog::Create();
    CentreOnParent();
    // Messages and dialogs of the plug-in stand in the middle.
    MoveWithinWorkArea(GetScreenRectangle().left, parent->GetScreenRectangle().top);
}

// The message arrives when the modal window is there.
void StopPluginDialog::StayUsable() {
    PostMessage(GetHandle(), WM_COMMAND, kEnable, 0);
}

bool StopPluginDialog::OnCommand(int id, int, HWND) {
    if (id == kEnable) {
        Enable(true);
        return true;
    }
    if (id != IDOK) return false;
    isStopRequested_ = true;
    whenStopped_();
    return false;
}
