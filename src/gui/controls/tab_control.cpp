#include "gui/controls/tab_control.h"

#include "platform/common_controls.h"
#include "platform/window.h"

TabControl::TabControl(EventWindow* dialog, int id) : SubclassedControl(dialog, id) {
    Subclass();
}

TabControl::TabControl(EventWindow* parent, int id, const String& title, int x, int y, int width,
                       int height)
    : SubclassedControl(parent, id, NoWindowYet()) {
    CreateControl(u"SysTabControl32", title, WS_CHILD | WS_VISIBLE, x, y, width, height);
    Subclass();
}

void TabControl::AddTab(const String& text) {
    TCITEM item{};
    item.mask = TCIF_TEXT;
    item.pszText = const_cast<WChar*>(text.Chars());
    SendMessage(handle_, TCM_INSERTITEM, static_cast<WPARAM>(GetTabCount()),
                reinterpret_cast<LPARAM>(&item));
}

void TabControl::AddTabs(const StringList& texts) {
    for (const String& text : texts)
        AddTab(text);
}

int TabControl::GetTabCount() const {
    return static_cast<int>(SendMessage(handle_, TCM_GETITEMCOUNT, 0, 0));
}

int TabControl::GetSelection() const {
    return static_cast<int>(SendMessage(handle_, TCM_GETCURSEL, 0, 0));
}

void TabControl::SetSelection(int index) {
    SendMessage(handle_, TCM_SETCURSEL, static_cast<WPARAM>(index), 0);
}

RECT TabControl::WindowRectForDisplay(int width, int height) const {
    RECT area{0, 0, width, height};
    SendMessage(handle_, TCM_ADJUSTRECT, TRUE, reinterpret_cast<LPARAM>(&area));
    return area;
}

RECT TabControl::DisplayRectForWindow(int width, int height) const {
    RECT area{0, 0, width, height};
    SendMessage(handle_, TCM_ADJUSTRECT, FALSE, reinterpret_cast<LPARAM>(&area));
    return area;
}

void TabControl::Choose(int index) {
    SetSelection(index);
    callback_->OnTabSelected(index);
    SetFocus();
}

void TabControl::HandleKey(KeyCode key) {
    const int count = GetTabCount();
    if (count <= 0) return;
    const int current = GetSelection();
    if (key == KeyCode(VK_TAB | KeyCode::kCtrl)) return Choose((current + 1) % count);
    if (key == KeyCode(VK_TAB | KeyCode::kShift))
        return Choose(current > 0 ? current - 1 : count - 1);
    if (key == KeyCode(VK_TAB)) callback_->OnTabsDone();
}

LRESULT TabControl::OnNotify(int, NMHDR* notification) {
    if (!callback_) return 0;
    switch (static_cast<int>(notification->code)) {
    case TCN_SELCHANGE:
        callback_->OnTabSelected(GetSelection());
        callback_->OnTabsDone();
        break;
    case TCN_KEYDOWN: {
        const auto* const record = reinterpret_cast<const NMTCKEYDOWN*>(notification);
        HandleKey(KeyCode::FromKeyMessage(record->wVKey, static_cast<LPARAM>(record->flags)));
        break;
    }
    }
    return 0;
}

LRESULT TabControl::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETDLGCODE) return DLGC_WANTARROWS | DLGC_WANTTAB;
    return SubclassedControl::HandleControlMessage(message, wParam, lParam);
}
