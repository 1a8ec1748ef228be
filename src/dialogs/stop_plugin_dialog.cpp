#include "dialogs/stop_plugin_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "platform/window.h"

namespace {

constexpr int kEnable = 1000;
constexpr int kBelowTop = 60; // pixels: messages stand in the middle

} // namespace

StopPluginDialog::StopPluginDialog(GuiWindow* parent, std::function<void()> whenStopped)
    : GuiDialog(ResId(1955_dialog), parent), whenStopped_(std::move(whenStopped)) {
    StopPluginDialog::Create();
    CentreOnParent();
}

// The message arrives when the modal window has disabled all others.
void StopPluginDialog::StandBesideNextWindow() {
    const RECT own = GetScreenRectangle();
    const RECT parent = GetParentWindow()->GetScreenRectangle();
    MoveWithinWorkArea(own.left, parent.top + kBelowTop);
    ShowWindow(GetHandle(), SW_SHOWNOACTIVATE);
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
