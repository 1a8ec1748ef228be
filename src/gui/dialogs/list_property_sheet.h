#pragma once

#include "graphics/gui_font.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_property_sheet.h"

#include <memory>

class GuiListBox;

// A sheet with a list of its pages at the left.
class ListPropertySheet : public GuiPropertySheet, public ListBoxCallback {
public:
    static constexpr int kUsualListWidth = 150; // pixels

    ListPropertySheet(GuiWindow* owner, const String& title, const PropertySheetPageList& pages,
                      int initialPage = 0, int listWidth = kUsualListWidth);
    ~ListPropertySheet() override;

    bool OnInitDialog() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;

protected:
    POINT GetPageAreaOrigin() override;

private:
    void Arrange();
    void ShowPage(int index);

    const int listWidth_;
    GuiFont titleFont_;
    std::unique_ptr<GuiListBox> list_;
};
