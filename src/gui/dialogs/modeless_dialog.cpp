#include "gui/dialogs/modeless_dialog.h"

#include "platform/dialogs.h"
#include "platform/window.h"

ModelessDialog::ModelessDialog(const ResId& dialogTemplate, GuiWindow* parent)
    : GuiDialog(dialogTemplate, parent) {
    if (GuiApplication* const application = GetApplication()) application->AddMessageFilter(this);
}

ModelessDialog::~ModelessDialog() {
    if (GuiApplication* const application = GetApplication())
        application->RemoveMessageFilter(this);
}

void ModelessDialog::ShowInFront() {
    if (!IsLiveWindow()) {
        Create();
        CentreOnParent();
    }
    Show();
    SetForegroundWindow(GetHandle());
}

bool ModelessDialog::FilterMessage(MSG& message) {
    return !IsVisible() || !IsDialogMessage(GetHandle(), &message);
}
