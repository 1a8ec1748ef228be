#include "gui/dialogs/tabbed_property_sheet.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

#include <algorithm>

namespace {

constexpr int kTabs = 3;
constexpr int kFirstExtra = 10006;
constexpr int kSecondExtra = 10007;

constexpr int kMargin = 8; // pixels, as all here
constexpr int kButtonGap = 6;

} // namespace

TabbedPropertySheet::TabbedPropertySheet(GuiWindow* owner, const String& title,
                                         const PropertySheetPageList& pages, int initialPage,
                                         const ExtraButtons& buttons,
                                         TabsPropertySheetOwner* listener)
    : GuiPropertySheet(owner, title, pages, ResId(5000_dialog), initialPage), buttons_(buttons),
      listener_(listener) {}

bool TabbedPropertySheet::OnInitDialog() {
    SetText(GetSheetTitle());
    BuildControls();
    tabs_ = std::make_unique<TabControl>(this, kTabs);
    for (const PropertySheetPage* page : GetPages())
        tabs_->AddTab(page->GetTitle());
    ShowExtraButton(kFirstExtra, buttons_.first);
    ShowExtraButton(kSecondExtra, buttons_.second);
    ShowControl(IDCANCEL, canCancel_);
    Arrange();
    SelectPage(GetIndex());
    tabs_->SetSelection(GetIndex());
    tabs_->SetCallback(this);
    OnTabsDone();
    return false;
}

void TabbedPropertySheet::ShowExtraButton(int id, const String& label) {
    SetControlText(id, label);
    ShowControl(id, label.IsNotEmpty());
}

void TabbedPropertySheet::Arrange() {
    GuiWindow ok(*this, IDOK), cancel(*this, IDCANCEL);
    GuiWindow first(*this, kFirstExtra), second(*this, kSecondExtra);
    int allButtons = ok.GetWidth() + kButtonGap + cancel.GetWidth();
    if (buttons_.first.IsNotEmpty()) allButtons += first.GetWidth() + kButtonGap;
    if (buttons_.second.IsNotEmpty()) allButtons += second.GetWidth() + kButtonGap;
    const SIZE page = GetLargestPageSize();
    const RECT around = tabs_->WindowRectForDisplay(page.cx, page.cy);
    const int width = std::max<int>(around.right - around.left, allButtons);
    const int height = around.bottom - around.top;
    tabs_->SetBounds(kMargin, kMargin, width, height);
    const int left = kMargin - around.left;
    const int top = kMargin - around.top;
    SetPageArea({left, top, left + page.cx, top + page.cy});

    const int buttonTop = kMargin + height + kMargin;
    const int right = kMargin + width;
    const int cancelWidth = canCancel_ ? cancel.GetWidth() + kButtonGap : 0;
    cancel.SetPosition(right - cancel.GetWidth(), buttonTop);
    ok.SetPosition(right - cancelWidth - ok.GetWidth(), buttonTop);
    first.SetPosition(kMargin, buttonTop);
    const int firstWidth = buttons_.first.IsNotEmpty() ? first.GetWidth() + kButtonGap : 0;
    second.SetPosition(kMargin + firstWidth, buttonTop);
    SetClientSize(right + kMargin, buttonTop + ok.GetHeight() + kMargin);
}

void TabbedPropertySheet::OnTabSelected(int index) {
    SelectPage(index);
}

void TabbedPropertySheet::OnTabsDone() {
    if (!GetCurrentPage()) return;
    const HWND first = GetNextDlgTabItem(GetCurrentPage()->GetHandle(), nullptr, FALSE);
    if (first) GuiWindow(first).SetFocus();
}

bool TabbedPropertySheet::OnCommand(int id, int, HWND) {
    if (id == kFirstExtra && listener_) listener_->OnFirstExtraButton();
    if (id == kSecondExtra && listener_) listener_->OnSecondExtraButton();
    if (id == IDCANCEL && !canCancel_) id = IDOK; // there is nothing to take back
    if (id == IDOK && ApplyPages()) {
        if (listener_) listener_->OnPagesApplied();
        EndModal(true);
    }
    if (id == IDCANCEL) {
        CancelPages();
        EndModal(false);
    }
    return false;
}
