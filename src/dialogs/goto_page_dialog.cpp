#include "dialogs/goto_page_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "texts/dialogs.h"

#include <algorithm>

namespace {

constexpr int kNumber = 100;

String TooHighMessage(int pageCount) {
    const String pages(ResId(pageCount == 1 ? Texts::OnePage : Texts::PageCount),
                       String(pageCount));
    return ResId(Texts::NoSuchPage).GetString() + String(ResId(Texts::ScoreHasOnly), pages);
}

} // namespace

GotoPageDialog::GotoPageDialog(GuiWindow* parent, int firstPage, int pageCount)
    : GuiDialog(ResId(350_dialog), parent), firstPage_(firstPage), pageCount_(pageCount) {}

void GotoPageDialog::BuildControls() {
    CentreOnParent();
}

// Without a number the dialog stays.
void GotoPageDialog::Accept() {
    const int number = GetControlText(kNumber).ToInt();
    if (number == 0) return;
    if (number >= firstPage_ + pageCount_) return ShowMessage(TooHighMessage(pageCount_));
    pageNumber_ = std::max(number, firstPage_);
    EndModal(true);
}
