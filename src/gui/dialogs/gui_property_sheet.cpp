#include "gui/dialogs/gui_property_sheet.h"

#include "graphics/gui_font.h"
#include "platform/dialogs.h"
#include "platform/fonts.h"
#include "platform/gdi.h"
#include "platform/window.h"

#include <algorithm>

GuiPropertySheet::GuiPropertySheet(GuiWindow* owner, const String& title,
                                   const PropertySheetPageList& pages, const ResId& dialogTemplate,
                                   int initialPage)
    : GuiDialog(dialogTemplate, owner), title_(title), pages_(pages), currentIndex_(initialPage) {}

int GuiPropertySheet::SelectPage(int index) {
    if (pages_.empty()) return 0;
    index = std::clamp(index, 0, static_cast<int>(pages_.size()) - 1);
    PropertySheetPage* const page = pages_[static_cast<size_t>(index)];
    if (page == currentPage_) return index;
    if (!page->IsCreated()) {
        const POINT origin = GetPageAreaOrigin();
        page->CreateAt(origin.x + pageArea_.left, origin.y + pageArea_.top,
                       pageArea_.right - pageArea_.left, pageArea_.bottom - pageArea_.top);
        SetWindowPos(page->GetHandle(), HWND_TOP, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
    PropertySheetPage* const previous = currentPage_;
    currentPage_ = page;
    currentIndex_ = index;
    if (previous) {
        previous->Deactivate();
        previous->Hide();
    }
    page->Activate();
    page->Show();
    SetContextHelpId(page->GetContextHelpId());
    return index;
}

bool GuiPropertySheet::IsCurrentPage(const PropertySheetPage* page) const {
    return page && page == currentPage_;
}

SIZE GuiPropertySheet::GetLargestPageSize() const {
    RECT largest{};
    for (const PropertySheetPage* page : pages_) {
        const SIZE size = page->GetTemplateSize();
        largest.right = std::max<LONG>(largest.right, size.cx);
        largest.bottom = std::max<LONG>(largest.bottom, size.cy);
    }
    MapDialogRect(GetHandle(), &largest);
    return {largest.right, largest.bottom};
}

GuiFont GuiPropertySheet::CreateTitleFont() const {
    LOGFONT record{};
    GetObject(reinterpret_cast<HGDIOBJ>(SendMessage(GetHandle(), WM_GETFONT, 0, 0)), sizeof record,
              &record);
    record.lfWeight = FW_BOLD;
    return GuiFont(record);
}

bool GuiPropertySheet::ApplyPages() {
    bool isDone = true;
    for (PropertySheetPage* page : pages_)
        if (page->IsCreated()) isDone &= page->Apply();
    return isDone;
}

void GuiPropertySheet::CancelPages() {
    for (PropertySheetPage* page : pages_)
        if (page->IsCreated()) page->Cancel();
}
