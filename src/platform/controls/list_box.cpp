/*
 * Implements a list box with single, multiple and extended selection, scrolling, type-ahead and
 * owner drawing. Messages pass through a chain: HandleItems for the entries, then Handle for
 * input, HandleSelection, HandleRequest and at last Control. Mouse, keyboard and typed letters
 * meet in Choose, which alters the selection and notifies the owner, while SetCurrent does so
 * silently. The current entry, the anchor of a range and the top row are indexes into items_, so
 * whatever changes the entries has to adjust them. The virtual methods let a combo box's list
 * answer differently.
 */
#include "platform/controls/list_box.h"

#include <algorithm>

#include "platform/controls.h"
#include "platform/controls/font_measure.h"
#include "platform/controls/look.h"
#include "platform/fonts.h"
#include "platform/gdi.h"
#include "platform/time.h"
#include "platform/window.h"

namespace platform {

namespace {

constexpr UINT_PTR kDragTimer = 0xD7A6;
constexpr UINT kDragTime = 60; // milliseconds between rows while the pointer is outside
constexpr int kTextLeft = 3;

} // namespace

void ListBox::Created(const CREATESTRUCT&) {
    FontChanged();
}

void ListBox::FontChanged() {
    // The font gives the first height; an owner may replace it. The scroll bar comes last because
    // the number of visible rows depends on the result.
    rowHeight_ = FontHeight(Font()) + 1;
    if (IsOwnerDrawn()) MeasureByOwner();
    UpdateScrollBar();
}

void ListBox::MeasureByOwner() {
    rowHeight_ = AskRowHeight(ODT_LISTBOX, rowHeight_);
}

bool ListBox::IsSorted() const {
    return Has(LBS_SORT);
}

bool ListBox::IsOwnerDrawn() const {
    return Style() & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE);
}

bool ListBox::HasTexts() const {
    return !IsOwnerDrawn() || Has(LBS_HASSTRINGS);
}

bool ListBox::IsMultiple() const {
    return Style() & (LBS_MULTIPLESEL | LBS_EXTENDEDSEL);
}

// ---- Entries

int ListBox::Insert(int index, LPARAM text) {
    ItemList::Item item;
    // Without texts the parameter is not a pointer but the owner's value, and must not be read as
    // a string.
    if (HasTexts())
        item.text = text ? reinterpret_cast<const WCHAR*>(text) : u"";
    else
        item.data = text;
    items_.Insert(index, std::move(item));
    // The current entry keeps its place in the list's sense: if 2 is current and one is inserted
    // at 1, it becomes 3.
    if (current_ >= index) ++current_;
    UpdateScrollBar();
    Redraw();
    return index;
}

void ListBox::Delete(int index) {
    items_.Delete(index);
    if (current_ == index && !IsMultiple()) current_ = -1;
    // With 3 current, deleting 1 makes it 2. In a multiple list, deleting 3 itself leaves the
    // index on the entry that follows, or moves it to 2 if 3 was the last.
    if (current_ > index || current_ >= items_.Count()) --current_;
    UpdateScrollBar();
    Redraw();
}

void ListBox::Reset() {
    items_.Clear();
    current_ = -1;
    anchor_ = top_ = 0;
    UpdateScrollBar();
    Redraw();
}

LRESULT ListBox::HandleItems(UINT message, WPARAM wParam, LPARAM lParam, bool& isKnown) {
    const int index = static_cast<int>(wParam);
    const auto* text = reinterpret_cast<const WCHAR*>(lParam);
    // The flag is needed because 0 and -1 are valid results and cannot mean that the message is
    // unknown.
    isKnown = true;
    switch (message) {
    case LB_ADDSTRING:
        // Only texts can be put in order; entries without them go to the end even in a sorted
        // list.
        return Insert(
            IsSorted() && HasTexts() ? items_.PlaceFor(text ? text : u"") : items_.Count(), lParam);
    case LB_INSERTSTRING:
        // A negative index appends, as does one equal to the count; anything larger is refused.
        // Sorting plays no part here.
        if (index > items_.Count()) return LB_ERR;
        return Insert(index < 0 ? items_.Count() : index, lParam);
    case LB_DELETESTRING:
        if (!items_.Has(index)) return LB_ERR;
        Delete(index);
        return items_.Count();
    case LB_RESETCONTENT:
        Reset();
        return 0;
    case LB_GETCOUNT:
        return items_.Count();
    case LB_GETTEXTLEN:
        return items_.Has(index) ? static_cast<LRESULT>(items_[index].text.size()) : LB_ERR;
    case LB_GETTEXT:
        if (!items_.Has(index)) return LB_ERR;
        // Without texts the buffer receives the owner's value itself.
        if (!HasTexts()) return *reinterpret_cast<LPARAM*>(lParam) = items_[index].data, 0;
        // The caller's buffer has to hold the text and one more character for the terminator.
        std::ranges::copy(items_[index].text, reinterpret_cast<WCHAR*>(lParam));
        reinterpret_cast<WCHAR*>(lParam)[items_[index].text.size()] = 0;
        return static_cast<LRESULT>(items_[index].text.size());
    case LB_GETITEMDATA:
        return items_.Has(index) ? items_[index].data : LB_ERR;
    case LB_SETITEMDATA:
        if (!items_.Has(index)) return LB_ERR;
        items_[index].data = lParam;
        return 0;
    case LB_FINDSTRING:
        return items_.FindStart(text, index);
    case LB_FINDSTRINGEXACT:
        return items_.FindWhole(text, index);
    default:
        isKnown = false;
        return 0;
    }
}

// ---- Selection

void ListBox::SelectRange(int first, int last, bool isSelected) {
    // The ends may come in either order and are cut to the list: 5 and 2 in a list of four select
    // 2 and 3. In an empty list the loop does not run.
    for (int i = std::max(std::min(first, last), 0);
         i <= std::min(std::max(first, last), items_.Count() - 1); ++i)
        items_[i].isSelected = isSelected;
    Redraw();
}

void ListBox::SelectOnly(int index) {
    // An index of -1 therefore clears the whole selection, which Choose uses before it selects a
    // range.
    SelectRange(0, items_.Count() - 1, false);
    if (items_.Has(index)) items_[index].isSelected = true;
}

int ListBox::SelectedCount() const {
    int count = 0;
    for (int i = 0; i < items_.Count(); ++i)
        count += items_[i].isSelected;
    return count;
}

void ListBox::SetCurrent(int index) {
    // An index outside the list means no current entry; the anchor then falls back to 0, so that a
    // range always has a start.
    current_ = items_.Has(index) ? index : -1;
    anchor_ = std::max(current_, 0);
    if (!IsMultiple()) SelectOnly(current_);
    if (current_ >= 0) ShowItem(current_);
    Redraw();
}

// What a click or the keyboard does to the selection.
void ListBox::Choose(int index, bool isShift, bool isControl) {
    if (!items_.Has(index)) return;
    if (!IsMultiple()) {
        // Choosing the current entry again changes nothing and is not reported.
        if (index == current_) return;
        SetCurrent(index);
        return ReportChange();
    }
    // A list with LBS_MULTIPLESEL toggles at each choice, an extended one only with Ctrl. The
    // toggled entry becomes the start of the next range.
    if (Has(LBS_MULTIPLESEL) || (isControl && !isShift)) {
        items_[index].isSelected = !items_[index].isSelected;
        anchor_ = index;
    } else if (isShift) {
        // Shift alone replaces the selection, with Ctrl it adds to it. The anchor stays where it
        // is: from 2, Shift with 5 selects 2 to 5, and then Shift with 3 leaves 2 and 3.
        if (!isControl) SelectOnly(-1);
        SelectRange(anchor_, index, true);
    } else {
        SelectOnly(index);
        anchor_ = index;
    }
    current_ = index;
    ShowItem(index);
    Redraw();
    ReportChange();
}

void ListBox::ReportChange() {
    if (Has(LBS_NOTIFY)) NotifyCommand(LBN_SELCHANGE);
}

// ---- Rows

int ListBox::VisibleRows() const {
    // Rows that are cut off do not count: a height of 100 with rows of 16 gives 6. The minimum of
    // 1 keeps paging and scrolling going in a window with no height.
    return std::max<int>(Client().bottom / rowHeight_, 1);
}

RECT ListBox::ItemPlace(int index) const {
    const int top = (index - top_) * rowHeight_;
    return {0, top, Client().right, top + rowHeight_};
}

int ListBox::ItemAt(POINT client) const {
    const RECT area = Client();
    // A negative y has to be caught before the division, which rounds towards zero and would turn
    // -5 into the top row.
    if (client.x < 0 || client.x >= area.right || client.y < 0 || client.y >= area.bottom)
        return -1;
    const int index = top_ + client.y / rowHeight_;
    return items_.Has(index) ? index : -1;
}

void ListBox::ScrollTo(int top) {
    // The last page stays full: with 20 entries and 6 visible rows the top row goes no further
    // than 14.
    top = std::clamp(top, 0, std::max(items_.Count() - VisibleRows(), 0));
    if (top == top_) return;
    top_ = top;
    UpdateScrollBar();
    Redraw();
}

void ListBox::ShowItem(int index) {
    if (index < top_) ScrollTo(index);
    // Scrolls just far enough to make the entry the lowest full row: with 6 rows from 0 on, entry
    // 8 moves the top to 3.
    if (index >= top_ + VisibleRows()) ScrollTo(index - VisibleRows() + 1);
}

void ListBox::UpdateScrollBar() {
    // Entries may have gone or the window may have grown, so the top row is brought back into
    // range before it is shown.
    top_ = std::clamp(top_, 0, std::max(items_.Count() - VisibleRows(), 0));
    // The bar is left alone only if there is none and all rows fit. Once it exists it has to be
    // updated even when the list gets short.
    if (!Has(WS_VSCROLL) && items_.Count() <= VisibleRows()) return;
    const SCROLLINFO info{sizeof info,
                          SIF_RANGE | SIF_PAGE | SIF_POS,
                          0,
                          std::max(items_.Count() - 1, 0),
                          static_cast<UINT>(VisibleRows()),
                          top_,
                          0};
    SetScrollInfo(Window(), SB_VERT, &info, TRUE);
}

void ListBox::HandleScroll(int code) {
    ScrollTo(FindScrollPosition(true, code, 1, VisibleRows()));
}

// ---- Messages

LRESULT ListBox::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    bool isKnown = false;
    const LRESULT result = HandleItems(message, wParam, lParam, isKnown);
    if (isKnown) return result;

    const int index = static_cast<int>(wParam);
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SIZE:
        UpdateScrollBar();
        Redraw();
        return 0;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        // A word half typed does not go on after the focus has changed.
        typed_.Forget();
        Redraw();
        if (Has(LBS_NOTIFY)) NotifyCommand(message == WM_SETFOCUS ? LBN_SETFOCUS : LBN_KILLFOCUS);
        return 0;
    case WM_LBUTTONDOWN:
        Press(point);
        return 0;
    case WM_LBUTTONDBLCLK:
        if (ItemAt(point) >= 0 && Has(LBS_NOTIFY)) NotifyCommand(LBN_DBLCLK);
        return 0;
    case WM_MOUSEMOVE:
        if (isDragging_) Drag(point);
        return 0;
    case WM_TIMER: {
        POINT pointer;
        // A timer message carries no position, so the pointer is asked for. This keeps the list
        // scrolling while the pointer rests beyond an edge.
        GetCursorPos(&pointer);
        ScreenToClient(Window(), &pointer);
        if (wParam == kDragTimer && isDragging_) Drag(pointer);
        return 0;
    }
    case WM_LBUTTONUP:
        // Giving up the mouse brings WM_CAPTURECHANGED, which ends the drag as well; ending it
        // twice does no harm.
        if (isDragging_) ReleaseCapture();
        EndDrag();
        return 0;
    case WM_CAPTURECHANGED:
        EndDrag();
        return 0;
    case WM_KEYDOWN:
        return HandleKey(index) ? 0 : Default(message, wParam, lParam);
    case WM_CHAR:
        HandleCharacter(static_cast<WCHAR>(wParam));
        return 0;
    case WM_MOUSEWHEEL:
        ScrollTo(top_ - WheelDistance(wParam, 1));
        return 0;
    case WM_VSCROLL:
        HandleScroll(LOWORD(wParam));
        return 0;
    default:
        return HandleSelection(message, wParam, lParam);
    }
}

// What the owner of the control asks and wants of what is selected.
LRESULT ListBox::HandleSelection(UINT message, WPARAM wParam, LPARAM lParam) {
    const int index = static_cast<int>(wParam);
    switch (message) {
    case LB_GETCURSEL:
        return current_;
    case LB_SETCURSEL:
        SetCurrent(index);
        return current_ == index ? index : LB_ERR;
    case LB_SELECTSTRING: {
        const int found = items_.FindStart(reinterpret_cast<const WCHAR*>(lParam), index);
        if (found >= 0) SetCurrent(found);
        return found;
    }
    case LB_GETSEL:
        return items_.Has(index) ? items_[index].isSelected : LB_ERR;
    case LB_SETSEL: { // the flag comes first
        const int item = static_cast<int>(lParam);
        // Here -1 stands for all entries, so it is let through although it is no index.
        if (!IsMultiple() || (item != -1 && !items_.Has(item))) return LB_ERR;
        item == -1 ? SelectRange(0, items_.Count() - 1, wParam != 0)
                   : SelectRange(item, item, wParam != 0);
        return 0;
    }
    case LB_SELITEMRANGEEX: {
        if (!IsMultiple()) return LB_ERR;
        const int last = static_cast<int>(lParam);
        // The order of the ends carries the meaning: 2 and 5 select these entries, 5 and 2
        // deselect them.
        SelectRange(index, last, index <= last);
        return 0;
    }
    case LB_GETSELCOUNT:
        return IsMultiple() ? SelectedCount() : LB_ERR;
    case LB_GETSELITEMS: {
        if (!IsMultiple()) return LB_ERR;
        auto* chosen = reinterpret_cast<int*>(lParam);
        int count = 0;
        // The first parameter is the room in the caller's array, which bounds what is written.
        for (int i = 0; i < items_.Count() && count < index; ++i)
            if (items_[i].isSelected) chosen[count++] = i;
        return count;
    }
    default:
        return HandleRequest(message, wParam, lParam);
    }
}

// The same of the rows and their places.
LRESULT ListBox::HandleRequest(UINT message, WPARAM wParam, LPARAM lParam) {
    const int index = static_cast<int>(wParam);
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case LB_GETTOPINDEX:
        return top_;
    case LB_SETTOPINDEX:
        ScrollTo(index);
        return 0;
    case LB_GETCARETINDEX:
        return std::max(current_, 0);
    case LB_SETCARETINDEX:
        // With single selection the current entry is also the selected one, so the message only
        // scrolls to the row.
        if (IsMultiple() && items_.Has(index)) current_ = index;
        ShowItem(index);
        return 0;
    case LB_GETITEMHEIGHT:
        return rowHeight_;
    case LB_SETITEMHEIGHT:
        // Row numbers are found by dividing by this height, so it must not become 0.
        rowHeight_ = std::max(static_cast<int>(LOWORD(static_cast<uintptr_t>(lParam))), 1);
        UpdateScrollBar();
        Redraw();
        return 0;
    case LB_GETITEMRECT:
        *reinterpret_cast<RECT*>(lParam) = ItemPlace(index);
        return items_.Has(index) ? 0 : LB_ERR;
    case LB_ITEMFROMPOINT: {
        // The low word gets the nearest entry even for a point outside; the high word is then 1.
        const int nearest =
            std::clamp(top_ + point.y / rowHeight_, 0, std::max(items_.Count() - 1, 0));
        return static_cast<LRESULT>(MAKELONG(static_cast<WORD>(nearest), ItemAt(point) < 0));
    }
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

void ListBox::Press(POINT point) {
    SetFocus(Window());
    SetCapture(Window());
    isDragging_ = true;
    SetTimer(Window(), kDragTimer, kDragTime, nullptr);
    // Choose may notify the owner and comes last, when the drag is fully set up and a loss of the
    // mouse can end it. Beside the entries the index is -1, which Choose ignores.
    Choose(ItemAt(point), GetKeyState(VK_SHIFT) < 0, GetKeyState(VK_CONTROL) < 0);
}

// Dragging goes on choosing; beyond an edge it scrolls.
void ListBox::Drag(POINT point) {
    // With the top row at 4 and 6 full rows the last one is 9. A pointer above the window then
    // leads to 3 and one below it to 10, and choosing that entry scrolls by one row.
    const int last = std::min(top_ + VisibleRows(), items_.Count()) - 1;
    int index = std::min(top_ + point.y / rowHeight_, last);
    if (point.y < 0) index = std::max(top_ - 1, 0);
    if (point.y >= Client().bottom) index = std::min(last + 1, items_.Count() - 1);
    // The timer calls this again and again, so an unchanged entry stops here. In a list with
    // LBS_MULTIPLESEL dragging would toggle each row it crosses.
    if (index == current_ || Has(LBS_MULTIPLESEL)) return;
    // In an extended list this acts like Shift and stretches the range from where the press set
    // the anchor.
    Choose(index, Has(LBS_EXTENDEDSEL), false);
}

void ListBox::EndDrag() {
    isDragging_ = false;
    KillTimer(Window(), kDragTimer);
}

// Where a key leads from the current entry; -1 for other keys.
int ListBox::TargetOf(int key) const {
    const int last = items_.Count() - 1;
    // Paging moves one row less than is visible, so that a row of the old page stays in sight.
    const int page = std::max(VisibleRows() - 1, 1);
    switch (key) {
    case VK_UP:
    case VK_LEFT:
        return std::max(current_ - 1, 0);
    case VK_DOWN:
    case VK_RIGHT:
        // With no current entry this gives 0, the first one; in an empty list it gives -1, as for
        // a key that does not move.
        return std::min(current_ + 1, last);
    case VK_PRIOR:
        return std::max(current_ - page, 0);
    case VK_NEXT:
        return std::min(current_ + page, last);
    case VK_HOME:
        return std::min(0, last);
    case VK_END:
        return last;
    default:
        return -1;
    }
}

void ListBox::Move(int key) {
    const int target = TargetOf(key);
    // Moves without notifying the owner, unlike HandleKey.
    if (target >= 0) SetCurrent(target);
}

bool ListBox::HandleKey(int key) {
    const int target = TargetOf(key);
    if (target < 0) return false;
    if (Has(LBS_MULTIPLESEL)) { // the keyboard moves, the space bar chooses
        current_ = target;
        ShowItem(target);
        Redraw();
        return true;
    }
    Choose(target, GetKeyState(VK_SHIFT) < 0, false);
    return true;
}

// The space bar chooses; letters find the entry that starts with them.
void ListBox::HandleCharacter(WCHAR character) {
    // While a word is being typed the space belongs to it, so that entries with several words can
    // be found.
    if (character == u' ' && !typed_.IsGoingOn()) {
        // Passing Ctrl makes an extended list toggle the entry too and keep the others.
        if (IsMultiple()) Choose(current_, false, true);
        return;
    }
    // Enter, Tab and other control characters start no search.
    if (character < u' ') return;
    const int found = typed_.Add(character, items_, current_);
    if (found >= 0) Choose(found, false, false);
}

// ---- Painting

void ListBox::Paint(HDC dc, const RECT& client) {
    const HBRUSH paper = AskColours(WM_CTLCOLORLISTBOX, dc);
    FillRect(dc, &client, paper);
    for (int i = top_; i < items_.Count(); ++i) {
        const RECT place = ItemPlace(i);
        // The test looks at the upper edge, so a row cut off at the bottom is still painted.
        if (place.top >= client.bottom) break;
        PaintItem(dc, i, place, paper);
    }
    if (!HasFocus() || current_ >= 0) return;
    const RECT place = items_.Count() > 0 ? ItemPlace(top_) : client; // where the arrows begin
    DrawFocusRect(dc, &place);
}

void ListBox::PaintItem(HDC dc, int index, const RECT& place, HBRUSH paper) {
    const ItemList::Item& entry = items_[index];
    const bool isFocused = HasFocus() && index == current_;
    if (IsOwnerDrawn()) {
        // The owner gets the state of the entry and draws all of it; nothing is filled or written
        // here for the row.
        DRAWITEMSTRUCT item{};
        item.CtlType = ODT_LISTBOX;
        item.CtlID = static_cast<UINT>(Id());
        item.itemID = static_cast<UINT>(index);
        item.itemAction = ODA_DRAWENTIRE;
        item.itemState = (entry.isSelected ? ODS_SELECTED : 0) | (isFocused ? ODS_FOCUS : 0) |
                         (IsEnabled() ? 0 : ODS_DISABLED);
        item.hwndItem = Window();
        item.hDC = dc;
        item.rcItem = place;
        item.itemData = static_cast<UINT_PTR>(entry.data);
        return DrawByOwner(item);
    }
    // If the list does not look active, a selected row gets only 15 percent of the highlight
    // colour mixed into the button face and keeps the normal text colour.
    const bool isStrong = entry.isSelected && LooksActive();
    COLORREF ink = TextColour(IsEnabled());
    if (entry.isSelected) {
        const COLORREF strong = GetSysColor(COLOR_HIGHLIGHT);
        FillArea(dc, place, isStrong ? strong : Blend(GetSysColor(COLOR_BTNFACE), strong, 15));
        if (isStrong) ink = GetSysColor(COLOR_HIGHLIGHTTEXT);
    } else {
        FillRect(dc, &place, paper);
    }
    SetTextColor(dc, ink);
    SetBkMode(dc, TRANSPARENT);
    // Centres the text in the row: a height of 20 with a font of 16 leaves 2 pixels above it.
    const int top = place.top + (rowHeight_ - FontHeight(Font())) / 2;
    SelectObject(dc, Font());
    ExtTextOut(dc, kTextLeft, top, ETO_CLIPPED, &place, entry.text.data(),
               static_cast<UINT>(entry.text.size()), nullptr);
    // With single selection the highlight already shows where the focus is.
    if (isFocused && IsMultiple()) DrawFocusRect(dc, &place);
}

void ListBox::DrawByOwner(DRAWITEMSTRUCT& item) {
    // SendMessage returns only after the owner has drawn, so the caller's local structure lives
    // long enough.
    SendMessage(Parent(), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
}

} // namespace platform
