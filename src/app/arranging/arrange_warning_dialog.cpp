/*
 * Shows two texts and then closes with the same result for OK and Cancel, so a caller learns
 * nothing from the answer.
 */
#include "app/arranging/arrange_warning_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "texts/arranging.h"

namespace {

constexpr int kWhat = 1007;
constexpr int kHow = 1008;

} // namespace

ArrangeWarningDialog::ArrangeWarningDialog(GuiWindow* parent)
    : GuiDialog(ResId(262_dialog), parent) {}

void ArrangeWarningDialog::BuildControls() {
    SetControlText(kWhat, ResId(Texts::NothingToArrange).GetString());
    SetControlText(kHow, ResId(Texts::HowToArrange).GetString());
    CentreOnParent();
}

bool ArrangeWarningDialog::OnCommand(int id, int, HWND) {
    if (id == IDOK || id == IDCANCEL) EndModal(true);
    // No other command is handled, and none is passed to the base class.
    return false;
}
