/*
 * Reads the typed number on Accept, stores it and closes with true; a number above the limit is
 * lowered, so 40000 becomes 32767.
 */
#include "dialogs/goto_bar_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

#include <algorithm>

namespace {

constexpr int kNumber = 100;
constexpr int kHighestNumber = 32767;

} // namespace

GotoBarDialog::GotoBarDialog(GuiWindow* parent) : GuiDialog(ResId(340_dialog), parent) {}

void GotoBarDialog::BuildControls() {
    CentreOnParent();
}

void GotoBarDialog::Accept() {
    barNumber_ = std::min(GetControlText(kNumber).ToInt(), kHighestNumber);
    EndModal(true);
}
