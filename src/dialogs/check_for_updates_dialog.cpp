/*
 * Offers Now, Later and Never, with Now checked at first; choice_ starts as Now too, so Accept
 * only has to look at the other two buttons.
 */
#include "dialogs/check_for_updates_dialog.h"

#include "core/resources/resource_number.h"

namespace {

enum Control { kNow = 1001, kLater = 1002, kNever = 1003 };

} // namespace

CheckForUpdatesDialog::CheckForUpdatesDialog(GuiWindow* parent)
    : GuiDialog(ResId(2934_dialog), parent) {}

void CheckForUpdatesDialog::BuildControls() {
    CheckButton(kNow, true);
}

void CheckForUpdatesDialog::Accept() {
    if (IsButtonChecked(kLater)) choice_ = Choice::Later;
    if (IsButtonChecked(kNever)) choice_ = Choice::Never;
    EndModal(true);
}
