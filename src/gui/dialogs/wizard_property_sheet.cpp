#include "gui/dialogs/wizard_property_sheet.h"

namespace {

constexpr int kFrameWidth = 2; // pixels between the frame's edge and the page

} // namespace

WizardPropertySheet::WizardPropertySheet(GuiWindow* owner, const String& title,
                                         const PropertySheetPageList& pages,
                                         const ResId& dialogTemplate, const Controls& controls,
                                         bool finishAlways, int initialPage)
    : GuiPropertySheet(owner, title, pages, dialogTemplate, initialPage), controls_(controls),
      finishAlways_(finishAlways), isFinishRequested_(finishAlways) {}

bool WizardPropertySheet::OnInitDialog() {
    SetText(GetSheetTitle());
    BuildControls();
    const RECT frame = GuiWindow(*this, controls_.frame).GetClientRectangle();
    SetPageArea({0, 0, frame.right - 2 * kFrameWidth, frame.bottom - 2 * kFrameWidth});
    SelectPage(GetIndex());
    UpdateButtons();
    return false; // the button has the focus
}

POINT WizardPropertySheet::GetPageAreaOrigin() {
    const RECT frame = GuiWindow(*this, controls_.frame).GetRectInParent();
    return {frame.left + kFrameWidth, frame.top + kFrameWidth};
}

WizardPropertySheetPage* WizardPropertySheet::GetWizardPage() const {
    return dynamic_cast<WizardPropertySheetPage*>(GetCurrentPage());
}

bool WizardPropertySheet::QueryCurrentPage() {
    WizardPropertySheetPage* const page = GetWizardPage();
    return page && page->Query();
}

void WizardPropertySheet::MoveTo(int index) {
    SelectPage(index);
    PageChanged(index);
    UpdateButtons();
}

bool WizardPropertySheet::Next() {
    WizardPropertySheetPage* const page = GetWizardPage();
    if (!page || !page->CanGoNext()) return false;
    const int next = FindNextPage(GetIndex());
    if (next >= static_cast<int>(GetPages().size())) return true;
    MoveTo(next);
    GetCurrentPage()->ArrivedByNext();
    return GetCurrentPage()->AfterMove();
}

bool WizardPropertySheet::Back() {
    WizardPropertySheetPage* const page = GetWizardPage();
    if (!page || GetIndex() == 0 || !page->CanGoBack()) return false;
    MoveTo(FindPreviousPage(GetIndex()));
    return GetCurrentPage()->AfterMove();
}

void WizardPropertySheet::UpdateButtons() {
    const bool showsFinish = finishAlways_ || isFinishRequested_;
    const bool isLast = FindNextPage(GetIndex()) >= static_cast<int>(GetPages().size());
    const bool wasAskedFor = showsFinish && !finishAlways_;
    ShowControl(controls_.finish, showsFinish);
    ShowControl(controls_.cancel, true);
    EnableControl(controls_.back, GetIndex() > 0 && wereButtonsUpdated_);
    wereButtonsUpdated_ = true;

    bool canGoNext = false;
    if (!wasAskedFor && isLast) {
        isNextAllowed_ &= !finishAlways_;
        canGoNext = isNextAllowed_;
    } else if (!wasAskedFor) {
        canGoNext = finishAlways_ || isNextAllowed_;
        isNextAllowed_ = true;
    }
    EnableControl(controls_.next, canGoNext);
    isFinishRequested_ = false;

    // Enter presses the button that leads on; never one that can't be pressed.
    const bool finishes = showsFinish && (isLast || !canGoNext);
    if (!finishes && !canGoNext) return;
    const int button = finishes ? controls_.finish : controls_.next;
    SetDefaultButton(button);
    GuiWindow(*this, button).SetFocus();
}

bool WizardPropertySheet::OnCommand(int id, int, HWND) {
    if (id != controls_.next && id != controls_.back && id != controls_.finish &&
        id != controls_.cancel)
        return false;
    Run(id);
    if (GetHandle()) Invalidate(true);
    return true;
}

void WizardPropertySheet::Run(int command) {
    if (command == controls_.next) {
        Next();
    } else if (command == controls_.back) {
        Back();
    } else if (command == controls_.cancel) {
        CancelPages();
        EndModal(false);
    } else if (ApplyPages()) {
        EndModal(true);
    }
}
