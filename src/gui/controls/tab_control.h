#pragma once

#include "core/text/string_list.h"
#include "gui/controls/subclassed_control.h"

class TabControlCallback {
public:
    virtual void OnTabSelected(int index) = 0;
    virtual void OnTabsDone() {} // the keyboard goes on to the page

protected:
    ~TabControlCallback() = default;
};

// The tabs above a set of pages. Ctrl+Tab and Shift+Tab go through them.
class TabControl : public SubclassedControl {
public:
    TabControl(EventWindow* dialog, int id);
    TabControl(EventWindow* parent, int id, const String& title, int x, int y, int width,
               int height);

    void SetCallback(TabControlCallback* callback) { callback_ = callback; }
    void AddTab(const String& text);
    void AddTabs(const StringList& texts);
    int GetTabCount() const;
    int GetSelection() const;
    void SetSelection(int index);

    // From the size of the pages to that of the control, and back.
    RECT WindowRectForDisplay(int width, int height) const;
    RECT DisplayRectForWindow(int width, int height) const;

    LRESULT OnNotify(int id, NMHDR* notification) override;

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void HandleKey(KeyCode key);
    void Choose(int index);

    TabControlCallback* callback_ = nullptr;
};
