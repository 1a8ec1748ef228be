#include "dialogs/goto_page_dialog.h"

#include "core/resource_number.h"
#include "platform/dialogs.h"

#include <algorithm>

namespace {

constexpr int kNumber = 100;

String TooHighMessage(int highestPage) {
    const String pages(ResId(1976_text), String(highestPage));
    return ResId(1975_text).GetString() + String(ResId(1977_text), pages);
}

} // namespace

GotoPageDialog::GotoPageDialog(GuiWindow* parent, int highestPage)
    : GuiDialog(ResId(350_dialog), parent), highestPage_(highestPage) {}

void GotoPageDialog::BuildControls() {
    CentreOnParent();
}

// Without a number the dialog stays.
void GotoPageDialog::Accept() {
    const int number = GetControlText(kNumber).ToInt();
    if (number == 0) return;
    if (number > highestPage_) return ShowMessage(TooHighMessage(highestPage_));
    pageNumber_ = std::max(number, -highestPage_);
    EndModal(true);
}

bool GotoPageDialog::OnCommand(int id, int, HWND) {
    if (id == IDOK) Accept();
    if (id == IDCANCEL) EndModal(false);
    return false;
}
