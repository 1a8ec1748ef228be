#include "gui/dialogs/list_property_sheet.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"
#include "platform/window.h"

namespace {

constexpr int kList = 10000;
constexpr int kFrame = 10001;
constexpr int kTitle = 10004;

constexpr int kMargin = 8;     // pixels, as all here
constexpr int kGap = 14;       // between the list and the pages
constexpr int kFrameWidth = 2; // between the frame's edge and the page
constexpr int kButtonGap = 15;

} // namespace

ListPropertySheet::ListPropertySheet(GuiWindow* owner, const String& title,
                                     const PropertySheetPageList& pages, int initialPage,
                                     int listWidth)
    : GuiPropertySheet(owner, title, pages, ResId(5002_dialog), initialPage),
      listWidth_(listWidth > 0 ? listWidth : kUsualListWidth) {}

ListPropertySheet::~ListPropertySheet() = default;

bool ListPropertySheet::OnInitDialog() {
    SetText(GetSheetTitle());
    BuildControls();
    list_ = std::make_unique<GuiListBox>(this, this, kList);
    titleFont_ = CreateTitleFont();
    SendMessage(GetControl(kTitle), WM_SETFONT, reinterpret_cast<WPARAM>(titleFont_.GetHFONT(1)),
                FALSE);
    Arrange();
    for (const PropertySheetPage* page : GetPages())
        list_->AddString(page->GetTitle());
    list_->SetSelection(GetIndex());
    ShowPage(GetIndex());
    list_->SetFocus();
    return false;
}

void ListPropertySheet::Arrange() {
    const SIZE page = GetLargestPageSize();
    GuiWindow title(*this, kTitle), frame(*this, kFrame), ok(*this, IDOK), cancel(*this, IDCANCEL);
    const int left = kMargin + listWidth_ + kGap;
    const int top = kMargin + title.GetHeight() + kMargin / 2;
    const int frameHeight = page.cy + 2 * kFrameWidth;
    const int right = left + page.cx + 2 * kFrameWidth;
    const int buttonTop = top + frameHeight + kMargin;

    title.SetBounds(left + kFrameWidth, kMargin, page.cx, title.GetHeight());
    list_->SetBounds(kMargin, kMargin, listWidth_, top + frameHeight - kMargin);
    frame.SetBounds(left, top, right - left, frameHeight);
    SetPageArea({0, 0, page.cx, page.cy});
    cancel.SetPosition(right - cancel.GetWidth(), buttonTop);
    ok.SetPosition(right - cancel.GetWidth() - kButtonGap - ok.GetWidth(), buttonTop);
    SetClientSize(right + kMargin, buttonTop + ok.GetHeight() + kMargin);
}

POINT ListPropertySheet::GetPageAreaOrigin() {
    const RECT frame = GuiWindow(*this, kFrame).GetRectInParent();
    return {frame.left + kFrameWidth, frame.top + kFrameWidth};
}

void ListPropertySheet::ShowPage(int index) {
    SelectPage(index);
    if (GetCurrentPage()) SetControlText(kTitle, GetCurrentPage()->GetTitle());
}

void ListPropertySheet::OnListSelectionChanged(GuiListBox* list) {
    if (list != list_.get() || list->GetSelection() < 0) return;
    ShowPage(list->GetSelection());
    Invalidate();
    list->SetFocus();
}

bool ListPropertySheet::OnCommand(int id, int, HWND) {
    if (id == IDOK) {
        ApplyPages();
        EndModal(true);
    } else if (id == IDCANCEL) {
        CancelPages();
        EndModal(false);
    }
    return false;
}
