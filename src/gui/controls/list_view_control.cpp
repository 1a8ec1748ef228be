#include "gui/controls/list_view_control.h"

#include "gui/controls/list_view_control_callback.h"
#include "gui/surfaces/window_surface.h"
#include "platform/common_controls.h"
#include "platform/window.h"

#include <algorithm>

namespace {

constexpr int kTitlePadding = 24;
constexpr int kSelectionChanged = 1;                                   // what the dialog hears
constexpr int kFormats[] = {LVCFMT_LEFT, LVCFMT_CENTER, LVCFMT_RIGHT}; // by Alignment

KeyCode HeldModifiers() {
    return KeyCode(KeyCode::FromKeyMessage(0, 0).GetValue() & ~KeyCode::kKeyMask);
}

template <class Record>
LPARAM ToParameter(Record& record) {
    return reinterpret_cast<LPARAM>(&record);
}

} // namespace

ListViewControl::ListViewControl(EventWindow* dialog, ListViewControlCallback* callback, int id)
    : SubclassedControl(dialog, id), callback_(callback) {
    Subclass();
}

LRESULT ListViewControl::Ask(UINT message, int index, LPARAM parameter) const {
    return SendMessage(handle_, message, static_cast<WPARAM>(index), parameter);
}

int ListViewControl::WidthOfTitle(const String& title) const {
    WindowSurface surface(handle_);
    return GuiFont(GetFont()).MeasureStringWidth(surface, title) + kTitlePadding;
}

void ListViewControl::SetColumns(const ListViewColumnList& columns) {
    ClearItems();
    for (int column = GetColumnCount() - 1; column >= 0; --column)
        Ask(LVM_DELETECOLUMN, column);
    columns_ = columns;
    for (int index = 0; index < GetColumnCount(); ++index) {
        ListViewColumn& column = columns_[static_cast<size_t>(index)];
        column.width = std::max(column.width, WidthOfTitle(column.title));
        LVCOLUMN record{};
        record.mask = LVCF_FMT | LVCF_WIDTH | LVCF_TEXT | LVCF_SUBITEM;
        record.fmt = kFormats[std::clamp(column.alignment, 0, 2)];
        record.cx = column.width;
        record.pszText = const_cast<WChar*>(column.title.Chars());
        record.iSubItem = index;
        Ask(LVM_INSERTCOLUMN, index, ToParameter(record));
    }
}

int ListViewControl::GetColumnWidth(int column) const {
    return static_cast<int>(Ask(LVM_GETCOLUMNWIDTH, column));
}

void ListViewControl::SetColumnWidth(int column, int width) {
    Ask(LVM_SETCOLUMNWIDTH, column, MAKELPARAM(width, 0));
}

void ListViewControl::InsertItem(int index, intptr_t value) {
    LVITEM item{};
    item.mask = LVIF_PARAM;
    item.iItem = index;
    item.lParam = value;
    Ask(LVM_INSERTITEM, 0, ToParameter(item));
}

intptr_t ListViewControl::GetItemValue(int index) const {
    LVITEM item{};
    item.mask = LVIF_PARAM;
    item.iItem = index;
    return Ask(LVM_GETITEM, 0, ToParameter(item)) ? item.lParam : 0;
}

void ListViewControl::SetItemText(int row, int column, const String& text) {
    if (row > GetItemCount() || column < 0 || column >= GetColumnCount()) return;
    LVITEM item{};
    item.iSubItem = column;
    item.pszText = const_cast<WChar*>(text.Chars());
    Ask(LVM_SETITEMTEXT, row, ToParameter(item));
}

String ListViewControl::GetItemText(int row, int column) const {
    WChar text[512] = {};
    LVITEM item{};
    item.iSubItem = column;
    item.pszText = text;
    item.cchTextMax = 512;
    Ask(LVM_GETITEMTEXT, row, ToParameter(item));
    return text;
}

int ListViewControl::GetItemCount() const {
    return static_cast<int>(Ask(LVM_GETITEMCOUNT));
}

void ListViewControl::ClearItems() {
    Ask(LVM_DELETEALLITEMS);
}

int ListViewControl::GetSelectedIndex() const {
    return static_cast<int>(Ask(LVM_GETNEXTITEM, -1, LVNI_SELECTED));
}

void ListViewControl::SelectItem(int index) {
    LVITEM item{};
    item.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    Ask(LVM_SETITEMSTATE, -1, ToParameter(item));
    if (index < 0) return;
    item.state = item.stateMask;
    Ask(LVM_SETITEMSTATE, index, ToParameter(item));
    ScrollTo(index);
}

void ListViewControl::ScrollTo(int index) {
    Ask(LVM_ENSUREVISIBLE, index);
}

int ListViewControl::GetSelectedCount() const {
    return static_cast<int>(Ask(LVM_GETSELECTEDCOUNT));
}

int ListViewControl::GetItemHeight() const {
    RECT place{LVIR_BOUNDS, 0, 0, 0};
    Ask(LVM_GETITEMRECT, 0, ToParameter(place));
    return place.bottom - place.top;
}

// The platform measures rows when the list is made, before it has an object, and with each font.
void ListViewControl::MeasureRowsAgain() {
    SendMessage(handle_, WM_SETFONT, reinterpret_cast<WPARAM>(GetFont()), FALSE);
}

POINT ListViewControl::GetCellPosition(int row, int column) const {
    POINT place{};
    Ask(LVM_GETITEMPOSITION, row, ToParameter(place));
    for (int before = 0; before < column; ++before)
        place.x += GetColumnWidth(before);
    return place;
}

bool ListViewControl::HitTest(POINT client, int& row, int& column) const {
    LVHITTESTINFO hit{};
    hit.pt = client;
    if (Ask(LVM_SUBITEMHITTEST, 0, ToParameter(hit)) < 0) return false;
    row = hit.iItem;
    column = hit.iSubItem;
    return true;
}

void ListViewControl::NotifyChanged() {
    SendMessage(GetParent(handle_), WM_COMMAND,
                MAKELONG(static_cast<WORD>(GetControlId()), kSelectionChanged), 0);
    if (callback_) callback_->OnListViewSelectionChanged(this);
}

void ListViewControl::Click() {
    ItemClicked(GetCursorPosition(), HeldModifiers());
}

LRESULT ListViewControl::OnNotify(int, NMHDR* notification) {
    switch (static_cast<int>(notification->code)) {
    case LVN_COLUMNCLICK:
        ColumnClicked(reinterpret_cast<const NMLISTVIEW*>(notification)->iSubItem);
        break;
    case LVN_ITEMCHANGED:
        if (callback_) callback_->OnListViewSelectionChanged(this);
        break;
    case NM_DBLCLK:
        Click();
        if (callback_) callback_->OnListViewDoubleClicked(this);
        break;
    case NM_CLICK:
        Click();
        break;
    }
    return 0; // anything else would forbid some changes
}

LRESULT ListViewControl::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_KEYUP && (wParam == VK_LEFT || wParam == VK_RIGHT) && callback_) {
        callback_->OnListViewSelectionChanged(this); // a move through a grid
        callback_->OnListViewSideArrow(this);
    }
    if (message == WM_NOTIFY) {
        auto* const notification = reinterpret_cast<NMHDR*>(lParam);
        if (EventWindow* const sender = FindWindowObject(notification->hwndFrom))
            sender->OnNotify(static_cast<int>(wParam), notification);
    }
    return SubclassedControl::HandleControlMessage(message, wParam, lParam);
}
