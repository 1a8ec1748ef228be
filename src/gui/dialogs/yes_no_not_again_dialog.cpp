#include "gui/dialogs/yes_no_not_again_dialog.h"

#include "core/resource_number.h"
#include "platform/dialogs.h"

namespace {

enum Control { kQuestion = 100, kDoNotAskAgain = 101 };

} // namespace

YesNoNotAgainDialog::YesNoNotAgainDialog(GuiWindow* parent, const String& title,
                                         const String& question)
    : GuiDialog(ResId(1310_dialog), parent), title_(title), question_(question) {}

bool YesNoNotAgainDialog::OnInitDialog() {
    SetText(title_);
    SetControlText(kQuestion, question_);
    return true;
}

bool YesNoNotAgainDialog::OnCommand(int id, int, HWND) {
    if (id != IDOK && id != IDCANCEL) return false;
    asksAgain_ = !IsButtonChecked(kDoNotAskAgain);
    EndModal(id == IDOK);
    return true;
}
