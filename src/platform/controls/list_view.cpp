#include "platform/controls/list_view.h"

#include <algorithm>
#include <cstddef>

#include "platform/common_controls.h"
#include "platform/controls/font_measure.h"
#include "platform/controls/look.h"
#include "platform/controls/text/text_clipboard.h"
#include "platform/gdi.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"

namespace platform {

namespace {

constexpr int kRowPadding = 4; // of height around the text

} // namespace

void ListView::Created(const CREATESTRUCT&) {
    const DWORD shown = Has(LVS_NOCOLUMNHEADER) ? 0 : WS_VISIBLE;
    header_ = CreateWindowEx(0, u"SysHeader32", nullptr, WS_CHILD | shown, 0, 0, 0, 0, Window(),
                             nullptr, nullptr, nullptr);
    Of<ListHeader>(header_)->SetOwner(this);
    FontChanged();
}

void ListView::FontChanged() {
    SendMessage(header_, WM_SETFONT, reinterpret_cast<WPARAM>(Font()), FALSE);
    rowHeight_ = FontHeight(Font()) + kRowPadding;
    if (Has(LVS_OWNERDRAWFIXED)) rowHeight_ = AskRowHeight(ODT_LISTVIEW, rowHeight_);
    Arrange();
}

// ---- Columns

int ListView::ColumnLeft(int column) const {
    int left = 0;
    for (int i = 0; i < column; ++i)
        left += columns_[static_cast<size_t>(i)].width;
    return left;
}

void ListView::Resize(int column, int width) {
    columns_[static_cast<size_t>(column)].width = width;
    Arrange();
    UpdateWindow(Window());
}

void ListView::ClickTitle(int column) {
    NMLISTVIEW record{};
    record.iItem = -1;
    record.iSubItem = column;
    Notify(LVN_COLUMNCLICK, record);
}

void ListView::SetColumn(ListColumn& column, const LVCOLUMN& wanted) {
    if (wanted.mask & LVCF_FMT) column.format = wanted.fmt & 3;
    if (wanted.mask & LVCF_WIDTH) column.width = std::max(wanted.cx, 0);
    if (wanted.mask & LVCF_TEXT) column.title = wanted.pszText ? wanted.pszText : u"";
    if (wanted.mask & LVCF_SUBITEM) column.subItem = wanted.iSubItem;
    Arrange();
}

LRESULT ListView::HandleColumns(UINT message, WPARAM wParam, LPARAM lParam, bool& isKnown) {
    const auto index = static_cast<size_t>(wParam);
    const bool isColumn = index < columns_.size();
    isKnown = true;
    switch (message) {
    case LVM_INSERTCOLUMN: {
        const size_t place = std::min(index, columns_.size());
        const auto added =
            columns_.insert(columns_.begin() + static_cast<std::ptrdiff_t>(place), {{}});
        for (Row& row : rows_)
            if (row.cells.size() > place)
                row.cells.insert(row.cells.begin() + static_cast<std::ptrdiff_t>(place), Cell());
        SetColumn(*added, *reinterpret_cast<const LVCOLUMN*>(lParam));
        return static_cast<LRESULT>(place);
    }
    case LVM_SETCOLUMN:
        if (isColumn) SetColumn(columns_[index], *reinterpret_cast<const LVCOLUMN*>(lParam));
        return isColumn;
    case LVM_GETCOLUMN: {
        if (!isColumn) return FALSE;
        auto& target = *reinterpret_cast<LVCOLUMN*>(lParam);
        const ListColumn& column = columns_[index];
        target.fmt = column.format;
        target.cx = column.width;
        target.iSubItem = column.subItem;
        if (target.mask & LVCF_TEXT)
            CopyOut(column.title, target.pszText,
                    static_cast<size_t>(std::max(target.cchTextMax, 0)));
        return TRUE;
    }
    case LVM_DELETECOLUMN:
        if (!isColumn) return FALSE;
        columns_.erase(columns_.begin() + static_cast<std::ptrdiff_t>(index));
        for (Row& row : rows_)
            if (row.cells.size() > index)
                row.cells.erase(row.cells.begin() + static_cast<std::ptrdiff_t>(index));
        Arrange();
        return TRUE;
    case LVM_GETCOLUMNWIDTH:
        return isColumn ? columns_[index].width : 0;
    case LVM_SETCOLUMNWIDTH:
        if (isColumn) Resize(static_cast<int>(index), std::max<int>(GET_X_LPARAM(lParam), 0));
        return isColumn;
    case LVM_GETHEADER:
        return reinterpret_cast<LRESULT>(header_);
    default:
        isKnown = false;
        return 0;
    }
}

// ---- Rows

int ListView::Insert(const LVITEM& item) {
    const int index = std::clamp(item.iItem, 0, RowCount());
    rows_.insert(rows_.begin() + index, Row());
    LVITEM placed = item;
    placed.iItem = index;
    placed.iSubItem = 0;
    Set(placed);
    UpdateScrollBars();
    return index;
}

bool ListView::Delete(int row) {
    if (!HasRow(row)) return false;
    NMLISTVIEW record{};
    record.iItem = row;
    record.lParam = rows_[static_cast<size_t>(row)].data;
    Notify(LVN_DELETEITEM, record);
    if (!HasRow(row)) return true;
    rows_.erase(rows_.begin() + row);
    UpdateScrollBars();
    Redraw();
    return true;
}

void ListView::SetText(int row, int column, const WCHAR* text) {
    if (!HasRow(row) || column < 0) return;
    std::vector<Cell>& cells = rows_[static_cast<size_t>(row)].cells;
    if (cells.size() <= static_cast<size_t>(column)) cells.resize(static_cast<size_t>(column) + 1);
    Cell& cell = cells[static_cast<size_t>(column)];
    cell.isAsked = text == LPSTR_TEXTCALLBACK;
    cell.text = text && !cell.isAsked ? text : u"";
    const RECT place = CellPlace(row, column);
    InvalidateRect(Window(), &place, FALSE);
}

std::u16string ListView::TextOf(int row, int column) const {
    const Row& found = rows_[static_cast<size_t>(row)];
    if (static_cast<size_t>(column) >= found.cells.size()) return {};
    const Cell& cell = found.cells[static_cast<size_t>(column)];
    if (!cell.isAsked) return cell.text;
    WCHAR text[260] = {};
    NMLVDISPINFO request{};
    request.item.mask = LVIF_TEXT;
    request.item.iItem = row;
    request.item.iSubItem = column;
    request.item.pszText = text;
    request.item.cchTextMax = static_cast<int>(std::size(text));
    request.item.lParam = found.data;
    Notify(LVN_GETDISPINFO, request);
    return request.item.pszText ? request.item.pszText : u"";
}

bool ListView::Set(const LVITEM& item) {
    if (!HasRow(item.iItem)) return false;
    if (item.mask & LVIF_TEXT) SetText(item.iItem, item.iSubItem, item.pszText);
    if (item.mask & LVIF_PARAM) rows_[static_cast<size_t>(item.iItem)].data = item.lParam;
    if (item.mask & LVIF_STATE) SetState(item.iItem, item.state, item.stateMask);
    return true;
}

bool ListView::Get(LVITEM& item) const {
    if (!HasRow(item.iItem)) return false;
    const Row& row = rows_[static_cast<size_t>(item.iItem)];
    if (item.mask & LVIF_TEXT)
        CopyOut(TextOf(item.iItem, item.iSubItem), item.pszText,
                static_cast<size_t>(std::max(item.cchTextMax, 0)));
    if (item.mask & LVIF_PARAM) item.lParam = row.data;
    if (item.mask & LVIF_STATE) item.state = row.state & item.stateMask;
    return true;
}

int ListView::NextRow(int after, UINT states) const {
    for (int row = after + 1; row < RowCount(); ++row)
        if ((rows_[static_cast<size_t>(row)].state & states) == states) return row;
    return -1;
}

LRESULT ListView::HandleRows(UINT message, WPARAM wParam, LPARAM lParam, bool& isKnown) {
    const int row = static_cast<int>(wParam);
    auto* item = reinterpret_cast<LVITEM*>(lParam);
    isKnown = true;
    switch (message) {
    case LVM_GETITEMCOUNT:
        return RowCount();
    case LVM_INSERTITEM:
        return Insert(*item);
    case LVM_SETITEM:
        return Set(*item);
    case LVM_GETITEM:
        return Get(*item);
    case LVM_SETITEMTEXT:
        SetText(row, item->iSubItem, item->pszText);
        return HasRow(row);
    case LVM_GETITEMTEXT:
        if (!HasRow(row)) return 0;
        return CopyOut(TextOf(row, item->iSubItem), item->pszText,
                       static_cast<size_t>(std::max(item->cchTextMax, 0)));
    case LVM_DELETEITEM:
        return Delete(row);
    case LVM_DELETEALLITEMS:
        while (RowCount() > 0)
            Delete(RowCount() - 1);
        return TRUE;
    case LVM_GETNEXTITEM:
        return NextRow(row, static_cast<UINT>(lParam));
    case LVM_GETSELECTEDCOUNT:
        return std::ranges::count_if(rows_,
                                     [](const Row& each) { return each.state & LVIS_SELECTED; });
    case LVM_GETITEMSTATE:
        return HasRow(row) ? rows_[static_cast<size_t>(row)].state & static_cast<UINT>(lParam) : 0;
    case LVM_SETITEMSTATE:
        for (int i = row < 0 ? 0 : row; i < (row < 0 ? RowCount() : row + 1); ++i)
            SetState(i, item->state, item->stateMask);
        return TRUE;
    default:
        isKnown = false;
        return 0;
    }
}

// ---- Selection

void ListView::SetState(int row, UINT state, UINT mask) {
    if (!HasRow(row)) return;
    Row& found = rows_[static_cast<size_t>(row)];
    const UINT before = found.state;
    const UINT wanted = (before & ~mask) | (state & mask);
    if (wanted == before) return;
    // One row alone is focused, and in a single selection one alone selected.
    const UINT alone = wanted & ~before & (LVIS_FOCUSED | (Has(LVS_SINGLESEL) ? LVIS_SELECTED : 0));
    for (int i = 0; alone && i < RowCount(); ++i)
        if (i != row) SetState(i, 0, alone);
    if (!HasRow(row)) return;
    rows_[static_cast<size_t>(row)].state = wanted;
    const RECT place = RowPlace(row);
    InvalidateRect(Window(), &place, FALSE);

    NMLISTVIEW record{};
    record.iItem = row;
    record.uNewState = wanted;
    record.uOldState = before;
    record.uChanged = LVIF_STATE;
    record.lParam = rows_[static_cast<size_t>(row)].data;
    Notify(LVN_ITEMCHANGED, record);
}

void ListView::SelectOnly(int row) {
    for (int i = 0; i < RowCount(); ++i)
        if (i != row) SetState(i, 0, LVIS_SELECTED);
    SetState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
}

void ListView::Choose(int row, bool isShift, bool isControl) {
    const bool isSingle = Has(LVS_SINGLESEL);
    if (!HasRow(row)) {
        if (!isControl && !isShift) SelectOnly(-1);
        return;
    }
    if (isShift && !isSingle) {
        for (int i = 0; i < RowCount(); ++i) {
            const bool isInside = i >= std::min(anchor_, row) && i <= std::max(anchor_, row);
            SetState(i, isInside ? LVIS_SELECTED : 0, LVIS_SELECTED);
        }
        SetState(row, LVIS_FOCUSED, LVIS_FOCUSED);
    } else if (isControl && !isSingle) {
        const UINT other = ~rows_[static_cast<size_t>(row)].state & LVIS_SELECTED;
        SetState(row, other | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
        anchor_ = row;
    } else {
        SelectOnly(row);
        anchor_ = row;
    }
    ShowRow(row);
}

bool ListView::HandleKey(int key, LPARAM flags) {
    NMLVKEYDOWN record{};
    record.wVKey = static_cast<WORD>(key);
    record.flags = static_cast<UINT>(flags);
    Notify(LVN_KEYDOWN, record);
    const int focused = FocusedRow();
    const int page = std::max(VisibleRows() - 1, 1);
    int target;
    switch (key) {
    case VK_UP:
        target = focused - 1;
        break;
    case VK_DOWN:
        target = focused + 1;
        break;
    case VK_PRIOR:
        target = focused - page;
        break;
    case VK_NEXT:
        target = focused + page;
        break;
    case VK_HOME:
        target = 0;
        break;
    case VK_END:
        target = RowCount() - 1;
        break;
    case VK_LEFT:
    case VK_RIGHT:
        ScrollTo(left_ + (key == VK_LEFT ? -rowHeight_ : rowHeight_), top_);
        return true;
    default:
        return false;
    }
    if (RowCount() > 0)
        Choose(std::clamp(target, 0, RowCount() - 1), GetKeyState(VK_SHIFT) < 0, false);
    return true;
}

// The second press of a double click is told as one, not as a click.
void ListView::HandlePress(UINT message, POINT point) {
    SetFocus(Window());
    LVHITTESTINFO hit{};
    hit.pt = point;
    const int row = HitTest(hit);
    const bool isOnRow =
        (extendedStyle_ & LVS_EX_FULLROWSELECT) || Has(LVS_OWNERDRAWFIXED) || hit.iSubItem == 0;
    Choose(isOnRow ? row : -1, GetKeyState(VK_SHIFT) < 0, GetKeyState(VK_CONTROL) < 0);
    NMLISTVIEW record{};
    record.iItem = row;
    record.iSubItem = hit.iSubItem;
    record.ptAction = point;
    Notify(message == WM_LBUTTONDBLCLK ? NM_DBLCLK : NM_CLICK, record);
}

// ---- Messages

LRESULT ListView::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    bool isKnown = false;
    LRESULT result = HandleRows(message, wParam, lParam, isKnown);
    if (!isKnown) result = HandleColumns(message, wParam, lParam, isKnown);
    if (isKnown) return result;

    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SIZE:
        Arrange();
        return 0;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        Redraw();
        Notify(message == WM_SETFOCUS ? NM_SETFOCUS : NM_KILLFOCUS);
        return 0;
    case WM_NOTIFY: // what the header tells
        return SendMessage(Parent(), message, wParam, lParam);
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        HandlePress(message, point);
        return 0;
    case WM_RBUTTONDOWN:
        Notify(NM_RCLICK);
        return 0;
    case WM_KEYDOWN:
        return HandleKey(static_cast<int>(wParam), lParam) ? 0 : Default(message, wParam, lParam);
    case WM_MOUSEWHEEL:
        ScrollTo(left_, top_ - WheelDistance(wParam, 1));
        return 0;
    case WM_VSCROLL:
    case WM_HSCROLL:
        HandleScroll(message == WM_VSCROLL, LOWORD(wParam));
        return 0;
    default:
        return HandleRequest(message, wParam, lParam);
    }
}

// What the owner of the control asks and wants of it.
LRESULT ListView::HandleRequest(UINT message, WPARAM wParam, LPARAM lParam) {
    const int row = static_cast<int>(wParam);
    switch (message) {
    case LVM_GETITEMRECT: {
        auto& place = *reinterpret_cast<RECT*>(lParam);
        const bool isLabel = place.left == LVIR_LABEL && !columns_.empty();
        place = isLabel ? CellPlace(row, 0) : RowPlace(row);
        return HasRow(row);
    }
    case LVM_GETSUBITEMRECT: { // the column comes in as the top
        auto& place = *reinterpret_cast<RECT*>(lParam);
        const int column = place.top;
        if (!HasRow(row) || column < 0 || column >= static_cast<int>(columns_.size())) return FALSE;
        place = CellPlace(row, column);
        return TRUE;
    }
    case LVM_GETITEMPOSITION: {
        const RECT place = RowPlace(row);
        *reinterpret_cast<POINT*>(lParam) = {place.left, place.top};
        return HasRow(row);
    }
    case LVM_HITTEST:
    case LVM_SUBITEMHITTEST:
        return HitTest(*reinterpret_cast<LVHITTESTINFO*>(lParam));
    case LVM_ENSUREVISIBLE:
        ShowRow(row);
        return HasRow(row);
    case LVM_SCROLL:
        ScrollTo(left_ + row, top_ + static_cast<int>(lParam) / rowHeight_);
        return TRUE;
    case LVM_REDRAWITEMS:
        Redraw();
        return TRUE;
    case LVM_GETTOPINDEX:
        return top_;
    case LVM_SETEXTENDEDLISTVIEWSTYLE: {
        const DWORD previous = extendedStyle_;
        const DWORD mask = wParam ? static_cast<DWORD>(wParam) : ~DWORD{0};
        extendedStyle_ = (previous & ~mask) | (static_cast<DWORD>(lParam) & mask);
        Redraw();
        return previous;
    }
    case LVM_GETEXTENDEDLISTVIEWSTYLE:
        return extendedStyle_;
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

} // namespace platform
