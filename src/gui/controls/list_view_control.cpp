/*
 * Keeps a report list with titled columns and passes its events on. SetColumns has to come first,
 * as SetItemText refuses columns that it did not set; then InsertItem makes a row with its value
 * and SetItemText fills the cells. The platform's notifications arrive in OnNotify, which calls
 * the virtual click handlers for derived classes and the callback for the listener. NotifyChanged
 * is the way for code to report a change by itself, to the dialog as well as to the listener.
 */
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
    // Key 0 stands for no key, and the mask drops the key part, so only the modifiers are left.
    return KeyCode(KeyCode::FromKeyMessage(0, 0).GetValue() & ~KeyCode::kKeyMask);
}

} // namespace

ListViewControl::ListViewControl(EventWindow* dialog, ListViewControlCallback* callback, int id)
    : ReportListControl(dialog, id), callback_(callback) {
    Subclass();
}

int ListViewControl::WidthOfTitle(const String& title) const {
    WindowSurface surface(handle_);
    return GuiFont(GetFont()).MeasureStringWidth(surface, title) + kTitlePadding;
}

void ListViewControl::SetColumns(const ListViewColumnList& columns) {
    ClearItems();
    // The count still comes from the old columns_, so this must run before the new list is stored.
    // Going from last to first keeps the remaining indexes valid.
    for (int column = GetColumnCount() - 1; column >= 0; --column)
        Ask(LVM_DELETECOLUMN, column);
    columns_ = columns;
    for (int index = 0; index < GetColumnCount(); ++index) {
        ListViewColumn& column = columns_[static_cast<size_t>(index)];
        // The given width is a lower limit: with 50 given and a title 60 wide, the column gets 60
        // + 24 = 84. The result is kept in columns_ too.
        column.width = std::max(column.width, WidthOfTitle(column.title));
        LVCOLUMN record{};
        record.mask = LVCF_FMT | LVCF_WIDTH | LVCF_TEXT | LVCF_SUBITEM;
        // The alignment is a plain int, so it is clamped to stay inside the table.
        record.fmt = kFormats[std::clamp(column.alignment, 0, 2)];
        record.cx = column.width;
        record.pszText = const_cast<WChar*>(column.title.Chars());
        // Ties the column to the cell index that SetItemText and GetItemText use.
        record.iSubItem = index;
        AskWith(LVM_INSERTCOLUMN, index, record);
    }
}

void ListViewControl::InsertItem(int index, intptr_t value) {
    LVITEM item{};
    item.mask = LVIF_PARAM;
    item.iItem = index;
    item.lParam = value;
    AskWith(LVM_INSERTITEM, 0, item);
}

intptr_t ListViewControl::GetItemValue(int index) const {
    LVITEM item{};
    item.mask = LVIF_PARAM;
    item.iItem = index;
    // A failed request also gives 0, so a caller cannot tell it from a stored 0.
    return AskWith(LVM_GETITEM, 0, item) ? item.lParam : 0;
}

void ListViewControl::SetItemText(int row, int column, const String& text) {
    if (row > GetItemCount() || column < 0 || column >= GetColumnCount()) return;
    LVITEM item{};
    item.iSubItem = column;
    item.pszText = const_cast<WChar*>(text.Chars());
    AskWith(LVM_SETITEMTEXT, row, item);
}

String ListViewControl::GetItemText(int row, int column) const {
    WChar text[512] = {};
    LVITEM item{};
    item.iSubItem = column;
    item.pszText = text;
    // The closing zero counts, so a longer text comes back cut to 511 characters.
    item.cchTextMax = 512;
    AskWith(LVM_GETITEMTEXT, row, item);
    return text;
}

void ListViewControl::ClearItems() {
    Ask(LVM_DELETEALLITEMS);
}

int ListViewControl::GetSelectedIndex() const {
    // The search starts before the first row and returns the first selected one, even if several
    // are.
    return static_cast<int>(Ask(LVM_GETNEXTITEM, -1, LVNI_SELECTED));
}

void ListViewControl::SelectItem(int index) {
    LVITEM item{};
    item.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    // Index -1 addresses all rows: with an empty state and both bits in the mask, this clears the
    // old selection and focus first. For a negative index that is all there is to do.
    AskWith(LVM_SETITEMSTATE, -1, item);
    if (index < 0) return;
    item.state = item.stateMask;
    AskWith(LVM_SETITEMSTATE, index, item);
    ScrollTo(index);
}

void ListViewControl::ScrollTo(int index) {
    Ask(LVM_ENSUREVISIBLE, index);
}

// The platform measures rows when the list is made, before it has an object, and with each font.
void ListViewControl::MeasureRowsAgain() {
    SendMessage(handle_, WM_SETFONT, reinterpret_cast<WPARAM>(GetFont()), FALSE);
}

void ListViewControl::NotifyChanged() {
    // The dialog hears first, in the form of a control's WM_COMMAND, but with 0 in place of the
    // window handle.
    SendMessage(GetParent(handle_), WM_COMMAND,
                MAKELONG(static_cast<WORD>(GetControlId()), kSelectionChanged), 0);
    if (callback_) callback_->OnListViewSelectionChanged(this);
}

void ListViewControl::Click() {
    // The place and the modifiers are those of this moment; the notification's own are not used.
    ItemClicked(GetCursorPosition(), HeldModifiers());
}

LRESULT ListViewControl::OnNotify(int, NMHDR* notification) {
    switch (static_cast<int>(notification->code)) {
    case LVN_COLUMNCLICK:
        ColumnClicked(reinterpret_cast<const NMLISTVIEW*>(notification)->iSubItem);
        break;
    case LVN_ITEMCHANGED:
        // The kind of change is not looked at, and one new selection can change several rows, so
        // the listener may be called more than once and should ask for the current state.
        if (callback_) callback_->OnListViewSelectionChanged(this);
        break;
    case NM_DBLCLK:
        // The first click of a double click comes as NM_CLICK, so ItemClicked runs once for each
        // of the two, and before the listener hears of the double click.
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
    // The key goes on to the list in any case; the listener only hears of it.
    return ReportListControl::HandleControlMessage(message, wParam, lParam);
}
