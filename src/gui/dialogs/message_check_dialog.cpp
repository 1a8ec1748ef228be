#include "gui/dialogs/message_check_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

namespace {

constexpr int kMessageText = 100;
constexpr int kDoNotShowAgain = 101;

} // namespace

MessageCheckDialog::MessageCheckDialog(GuiWindow* parent, const String& caption,
                                       const String& message)
    : GuiDialog(ResId(1360_dialog), parent), caption_(caption), message_(message) {}

bool MessageCheckDialog::OnInitDialog() {
    SetText(caption_);
    SetControlText(kMessageText, message_);
    return true;
}

bool MessageCheckDialog::OnCommand(int id, int, HWND) {
    if (id == IDCANCEL) EndModal(false);
    if (id != IDOK) return false;
    if (IsButtonChecked(kDoNotShowAgain)) keepsShowing_ = false;
    EndModal(true);
    return false;
}
