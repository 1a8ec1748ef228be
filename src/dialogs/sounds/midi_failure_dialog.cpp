/*
 * Shows a message and, on closing, notes whether the user ticked the box against further warnings.
 */
#include "dialogs/sounds/midi_failure_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

namespace {

enum Control { kMessage = 100, kDontWarn = 101 };

} // namespace

MIDIFailureDialog::MIDIFailureDialog(GuiWindow* parent, const String& message)
    : GuiDialog(ResId(750_dialog), parent), message_(message) {}

void MIDIFailureDialog::BuildControls() {
    SetControlText(kMessage, message_);
    CentreOnParent();
}

bool MIDIFailureDialog::OnCommand(int id, int, HWND) {
    // OK and Cancel do the same, so the tick counts either way.
    if (id != IDOK && id != IDCANCEL) return false;
    isLastWarning_ = IsButtonChecked(kDontWarn);
    EndModal(true);
    return false;
}
