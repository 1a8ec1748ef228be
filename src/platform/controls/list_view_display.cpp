// Where the rows and cells of a list view lie, scrolling and painting.

#include "platform/controls/list_view.h"

#include <algorithm>

#include "platform/common_controls.h"
#include "platform/controls/look.h"
#include "platform/gdi.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"

namespace platform {

namespace {

// Pixels left free on both sides of a cell's text.
constexpr int kTextMargin = 5;

} // namespace

// The rows begin at this height. Unless the style leaves the header out, header_ must already be a
// live window.
int ListView::HeaderHeight() const {
    return Has(LVS_NOCOLUMNHEADER) ? 0 : Of<ListHeader>(header_)->PreferredHeight();
}

// Counts whole rows, so a row cut off at the bottom is left out: 200 pixels with a header of 20
// and rows of 17 give 180 / 17 = 10. The minimum of 1 keeps paging and ShowRow working in a window
// lower than one row.
int ListView::VisibleRows() const {
    return std::max<int>((Client().bottom - HeaderHeight()) / rowHeight_, 1);
}

// Works for rows scrolled out of sight too, whose places then lie outside the client area. With a
// header of 20, top_ 3 and rows of 17, row 5 begins at 20 + 2 * 17 = 54. The width is that of the
// columns, not of the window.
RECT ListView::RowPlace(int row) const {
    const int top = HeaderHeight() + (row - top_) * rowHeight_;
    return {-left_, top, TotalWidth() - left_, top + rowHeight_};
}

RECT ListView::CellPlace(int row, int column) const {
    RECT place = RowPlace(row);
    const int count = static_cast<int>(columns_.size());
    // Columns past the last one are cut to the count, so they give an empty place at the row's
    // right end.
    place.left = ColumnLeft(std::min(column, count)) - left_;
    place.right = ColumnLeft(std::min(column + 1, count)) - left_;
    return place;
}

int ListView::HitTest(LVHITTESTINFO& hit) const {
    hit.iItem = hit.iSubItem = -1;
    hit.flags = LVHT_NOWHERE;
    // The height must be tested before the division below, which rounds towards zero and would
    // take a point just inside the header for the first shown row. The test against the total
    // width is what ends the column search further down.
    if (hit.pt.y < HeaderHeight() || hit.pt.x < -left_ || hit.pt.x >= TotalWidth() - left_)
        return -1;
    const int row = top_ + (hit.pt.y - HeaderHeight()) / rowHeight_;
    if (!HasRow(row)) return -1;
    hit.iItem = row;
    hit.iSubItem = 0;
    // With columns of 100 and 50 and left_ 30, x = 80 passes the first border at 70 and stops
    // before the second at 120, which gives column 1.
    while (ColumnLeft(hit.iSubItem + 1) - left_ <= hit.pt.x)
        ++hit.iSubItem;
    hit.flags = LVHT_ONITEMLABEL;
    return row;
}

// ---- Scrolling

void ListView::Arrange() {
    // Has to come first: it corrects top_ and left_, and a bar that appears or goes changes the
    // client area read next.
    UpdateScrollBars();
    const RECT client = Client();
    // The header moves left with the rows and is widened to make up for it. With left_ 50 and a
    // client width of 300 it is at least 350 wide, so it still reaches the right edge.
    SetWindowPos(header_, nullptr, -left_, 0, std::max<int>(TotalWidth(), client.right + left_),
                 HeaderHeight(), SWP_NOZORDER | SWP_NOACTIVATE);
    Of<ListHeader>(header_)->Refresh();
    Redraw();
}

void ListView::UpdateScrollBars() {
    const RECT client = Client();
    // Rows may have gone or the window may have grown since the last call. The inner maximum keeps
    // the upper limit from falling below the lower one, which std::clamp doesn't allow.
    top_ = std::clamp(top_, 0, std::max(RowCount() - VisibleRows(), 0));
    left_ = std::clamp(left_, 0, std::max<int>(TotalWidth() - client.right, 0));
    constexpr UINT kMask = SIF_RANGE | SIF_PAGE | SIF_POS;
    // The range includes its last value, hence the count less one. With 50 rows and 10 visible,
    // the bar stops at 49 - 10 + 1 = 40, the same limit that top_ has.
    const SCROLLINFO rows{
        sizeof rows, kMask, 0, std::max(RowCount() - 1, 0), static_cast<UINT>(VisibleRows()),
        top_,        0};
    SetScrollInfo(Window(), SB_VERT, &rows, TRUE);
    // The client area is read anew here, as setting the vertical bar may have changed its width.
    const SCROLLINFO pixels{
        sizeof pixels, kMask, 0, std::max(TotalWidth() - 1, 0), static_cast<UINT>(Client().right),
        left_,         0};
    SetScrollInfo(Window(), SB_HORZ, &pixels, TRUE);
}

void ListView::ScrollTo(int left, int top) {
    // These are the limits of UpdateScrollBars. Applying them before the comparison means that
    // scrolling on at an end sends no notifications and repaints nothing.
    top = std::clamp(top, 0, std::max(RowCount() - VisibleRows(), 0));
    left = std::clamp(left, 0, std::max<int>(TotalWidth() - Client().right, 0));
    if (top == top_ && left == left_) return;
    NMLISTVIEW record{};
    Notify(LVN_BEGINSCROLL, record);
    top_ = top;
    left_ = left;
    Arrange();
    Notify(LVN_ENDSCROLL, record);
}

// Scrolls no further than needed: a row above comes to the top, a row below to the bottom. With 10
// visible rows and top_ 0, row 12 makes 12 - 10 + 1 = 3 the new top.
void ListView::ShowRow(int row) {
    if (!HasRow(row)) return;
    if (row < top_) ScrollTo(left_, row);
    if (row >= top_ + VisibleRows()) ScrollTo(left_, row - VisibleRows() + 1);
}

void ListView::HandleScroll(bool isVertical, int code) {
    // Vertical positions count rows and horizontal ones pixels, so a line is one row in the first
    // case and a row's height in pixels in the second.
    const int line = isVertical ? 1 : rowHeight_;
    const int shown = isVertical ? VisibleRows() : Client().right;
    // The last argument is what is shown less one line, so 10 visible rows give 9 and one row
    // stays in view for orientation. It never falls below one line.
    const int position = FindScrollPosition(isVertical, code, line, std::max(shown - line, line));
    isVertical ? ScrollTo(left_, position) : ScrollTo(position, top_);
}

// ---- Painting

LRESULT ListView::TellCustomDraw(DWORD stage, HDC dc, const RECT& place, int row) const {
    NMCUSTOMDRAW record{};
    record.dwDrawStage = stage;
    record.hdc = dc;
    record.rc = place;
    record.dwItemSpec = static_cast<DWORD_PTR>(row);
    // Paint passes -1 for the list as a whole; state and data then stay zero.
    if (HasRow(row)) {
        const Row& found = rows_[static_cast<size_t>(row)];
        record.uItemState = found.state & LVIS_SELECTED ? ODS_SELECTED : 0;
        record.lItemlParam = found.data;
    }
    return Notify(NM_CUSTOMDRAW, record);
}

void ListView::Paint(HDC dc, const RECT& client) {
    FillArea(dc, client, GetSysColor(IsEnabled() ? COLOR_WINDOW : COLOR_3DLIGHT));
    // The answer decides whether the parent is asked again for the single rows below.
    const LRESULT wishes = TellCustomDraw(CDDS_PREPAINT, dc, client, -1);
    for (int row = top_; row < RowCount(); ++row) {
        const RECT place = RowPlace(row);
        // Tests the top edge, so a row that is partly visible at the bottom is still painted.
        if (place.top >= client.bottom) break;
        const bool tellsItems = wishes & CDRF_NOTIFYITEMDRAW;
        if (tellsItems && (TellCustomDraw(CDDS_ITEMPREPAINT, dc, place, row) & CDRF_SKIPDEFAULT))
            continue;
        Has(LVS_OWNERDRAWFIXED) ? PaintByOwner(dc, row, place) : PaintRow(dc, row);
    }
    // Comes last, or the rows would paint over the frame.
    PaintFocus(dc, client);
}

// A selection shows the focus by its colour. Without one a frame does, where the arrows begin.
void ListView::PaintFocus(HDC dc, const RECT& client) const {
    const int focused = FocusedRow();
    // An owner-drawn row learns of the focus through ODS_FOCUS in PaintByOwner, so no second frame
    // is put around it.
    const bool isOwners = Has(LVS_OWNERDRAWFIXED) && focused >= 0;
    if (!HasFocus() || isOwners || NextRow(-1, LVIS_SELECTED) >= 0) return;
    const RECT place = RowCount() == 0 ? client : RowPlace(focused >= 0 ? focused : top_);
    DrawFocusRect(dc, &place);
}

void ListView::PaintRow(HDC dc, int row) {
    const bool isSelected = rows_[static_cast<size_t>(row)].state & LVIS_SELECTED;
    // Without the focus a selection stays hidden unless the style asks for it.
    const bool isShown = isSelected && (HasFocus() || Has(LVS_SHOWSELALWAYS));
    const COLORREF strong = GetSysColor(COLOR_HIGHLIGHT);
    COLORREF ink = TextColour(IsEnabled());
    if (isShown) {
        const bool isWhole = extendedStyle_ & LVS_EX_FULLROWSELECT;
        // Without full row selection the first column alone is filled. A list without the focus
        // gets a pale fill, with 15 percent of the highlight colour.
        FillArea(dc, isWhole ? RowPlace(row) : CellPlace(row, 0),
                 HasFocus() ? strong : Blend(GetSysColor(COLOR_BTNFACE), strong, 15));
    }
    const int count = static_cast<int>(columns_.size());
    for (int column = 0; column < count; ++column) {
        RECT place = CellPlace(row, column);
        // Must match the strong fill above: light text belongs on it, while the pale fill of an
        // unfocused list keeps the normal ink.
        const bool isInverted =
            isShown && HasFocus() && (column == 0 || (extendedStyle_ & LVS_EX_FULLROWSELECT));
        place.left += kTextMargin;
        place.right -= kTextMargin;
        DrawTextLine(dc, place, TextOf(row, column),
                     isInverted ? GetSysColor(COLOR_HIGHLIGHTTEXT) : ink,
                     columns_[static_cast<size_t>(column)].Place(), Font());
    }
    if (!(extendedStyle_ & LVS_EX_GRIDLINES)) return;
    const RECT place = RowPlace(row);
    const COLORREF line = GetSysColor(COLOR_3DLIGHT);
    // The lines lie inside the row and are drawn after the fill and the texts, so they remain
    // visible across a selected row.
    FillArea(dc, {place.left, place.bottom - 1, place.right, place.bottom}, line);
    // Starts at 1 because each line takes the last pixel of the column before it: columns of 100
    // and 50 give lines at 99 and 149 when left_ is 0.
    for (int column = 1; column <= count; ++column) {
        const int x = ColumnLeft(column) - left_ - 1;
        FillArea(dc, {x, place.top, x + 1, place.bottom}, line);
    }
}

// Hands over a whole row at once, not its cells, and the row must exist. SendMessage returns after
// the parent has drawn, so the record can live on the stack.
void ListView::PaintByOwner(HDC dc, int row, const RECT& place) {
    const Row& found = rows_[static_cast<size_t>(row)];
    DRAWITEMSTRUCT item{};
    item.CtlType = ODT_LISTVIEW;
    item.CtlID = static_cast<UINT>(Id());
    item.itemID = static_cast<UINT>(row);
    item.itemAction = ODA_DRAWENTIRE;
    item.itemState = (found.state & LVIS_SELECTED ? ODS_SELECTED : 0) |
                     (HasFocus() && (found.state & LVIS_FOCUSED) ? ODS_FOCUS : 0) |
                     (IsEnabled() ? 0 : ODS_DISABLED);
    item.hwndItem = Window();
    item.hDC = dc;
    item.rcItem = place;
    item.itemData = static_cast<UINT_PTR>(found.data);
    SendMessage(Parent(), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
}

} // namespace platform
