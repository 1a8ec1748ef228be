/*
 * Asks once how scores are to be cut, so that FindFirstPage can then be asked for the page count
 * of each score; it uses the values that Accept took from the controls.
 */
#include "dialogs/layout/cut_pages_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

namespace {

enum Control {
    kFromStart = 103,
    kFromEnd = 104,
    kKept = 105,
    kRemoved = 106,
    kLastPage = 107,
};

} // namespace

CutPagesDialog::CutPagesDialog(GuiWindow* parent) : GuiDialog(ResId(1880_dialog), parent) {}

void CutPagesDialog::BuildControls() {
    CheckButton(kFromStart, true);
    CheckButton(kLastPage, true);
    SetControlText(kKept, u"1"_s);
    SetControlText(kRemoved, u"1"_s);
    CentreOnParent();
}

void CutPagesDialog::Accept() {
    countsFromStart_ = IsButtonChecked(kFromStart);
    cutsLastPage_ = IsButtonChecked(kLastPage);
    kept_ = GetControlText(kKept).ToInt();
    removed_ = GetControlText(kRemoved).ToInt();
    EndModal(true);
}

int CutPagesDialog::FindFirstPage(int pageCount) const {
    const int first = countsFromStart_ ? kept_ : pageCount - removed_;
    // Of 10 pages, keeping 4 gives index 4 and removing 3 gives 7. Keeping 12 is out of range, so
    // the last page, 9, goes if that was chosen.
    if (first >= 0 && first < pageCount) return first;
    return cutsLastPage_ && pageCount > 1 ? pageCount - 1 : -1;
}
