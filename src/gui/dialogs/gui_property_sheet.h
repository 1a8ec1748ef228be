#pragma once

#include "gui/dialogs/property_sheet_page.h"

class GuiFont;

// Base of the dialogs that show one of several pages at a time. The pages stay the caller's, who
// usually makes them after the sheet and before DoModal:
//
//     PropertySheetPageList pages;
//     ListPropertySheet sheet(this, title, pages);
//     FirstPage first(&sheet);
//     pages = {&first};
//     sheet.DoModal();
class GuiPropertySheet : public GuiDialog {
public:
    GuiPropertySheet(GuiWindow* owner, const String& title, const PropertySheetPageList& pages,
                     const ResId& dialogTemplate, int initialPage = 0);

    int SelectPage(int index); // answers the current page's
    // Also after the sheet has closed; -1 when no page was shown.
    int GetCurrentPageIndex() const { return currentPage_ ? currentIndex_ : -1; }
    bool IsCurrentPage(const PropertySheetPage* page) const;

    bool OnInitDialog() override { return true; }

protected:
    virtual void PageChanged(int /*index*/) {}               // after a wizard's step
    virtual POINT GetPageAreaOrigin() { return {}; }         // pixels from the sheet's corner
    void SetPageArea(const RECT& area) { pageArea_ = area; } // from that origin

    const PropertySheetPageList& GetPages() const { return pages_; }
    PropertySheetPage* GetCurrentPage() const { return currentPage_; }
    int GetIndex() const { return currentIndex_; } // the initial one before a page is shown
    const String& GetSheetTitle() const { return title_; }
    SIZE GetLargestPageSize() const; // pixels
    GuiFont CreateTitleFont() const;

    // Only pages that were shown have values to store or to drop.
    virtual bool ApplyPages(); // all of them; whether every one agreed
    void CancelPages();

private:
    const String title_;
    const PropertySheetPageList& pages_;
    int currentIndex_;
    PropertySheetPage* currentPage_ = nullptr;
    RECT pageArea_{};
};
