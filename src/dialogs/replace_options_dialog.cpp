/*
 * Turns a click on one of the dialog's buttons into a Choice and closes the dialog with it.
 */
#include "dialogs/replace_options_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

namespace {

constexpr int kFirstButton = 100; // one for each choice but the last
constexpr int kFile = 110;

} // namespace

ReplaceOptionsDialog::ReplaceOptionsDialog(GuiWindow* parent, const String& fileName)
    : GuiDialog(ResId(990_dialog), parent), fileName_(fileName) {}

void ReplaceOptionsDialog::BuildControls() {
    SetControlText(kFile, fileName_);
    CentreOnParent();
}

bool ReplaceOptionsDialog::OnCommand(int id, int, HWND) {
    // Buttons 100 to 103 follow the order of Choice, so 102 gives 2, kReplaceAll. IDCANCEL lies
    // outside that range and is mapped apart.
    const int button = id - kFirstButton;
    const bool isCancel = id == IDCANCEL;
    if (!isCancel && (button < kReplace || button > kStop)) return false;
    choice_ = isCancel ? kCancel : static_cast<Choice>(button);
    EndModal(true);
    return false;
}
