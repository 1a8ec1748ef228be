#pragma once

#include "gui/controls/tab_control.h"
#include "gui/dialogs/gui_property_sheet.h"

#include <memory>

// Hears of the buttons of a tabbed sheet.
class TabsPropertySheetOwner {
public:
    virtual void OnFirstExtraButton() {}
    virtual void OnSecondExtraButton() {}
    virtual void OnPagesApplied() {} // the sheet closes next

protected:
    ~TabsPropertySheetOwner() = default;
};

// A sheet with a tab for each page, and up to two buttons of the owner's beside OK and Cancel.
class TabbedPropertySheet : public GuiPropertySheet, public TabControlCallback {
public:
    struct ExtraButtons { // their labels; a button without one isn't there
        String first;
        String second;
    };

    TabbedPropertySheet(GuiWindow* owner, const String& title, const PropertySheetPageList& pages,
                        int initialPage = 0, const ExtraButtons& buttons = {},
                        TabsPropertySheetOwner* listener = nullptr);

    // For sheets whose pages change things at once: they close by OK alone.
    void DisableCancel() { canCancel_ = false; }

    bool OnInitDialog() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnTabSelected(int index) override;
    void OnTabsDone() override;

private:
    void Arrange();
    void ShowExtraButton(int id, const String& label);

    const ExtraButtons buttons_;
    TabsPropertySheetOwner* const listener_;
    bool canCancel_ = true;
    std::unique_ptr<TabControl> tabs_;
};
