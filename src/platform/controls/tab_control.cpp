/*
 * Runs a row of tabs above a framed page and keeps one of them current. User input enters through
 * Handle and changes the choice in Choose, which asks and informs the owner; the owner's own
 * messages go on to HandleRequest, which changes tabs_ and current_ without such notices. current_
 * is an index into tabs_, or -1 for none, and Insert and Delete shift it along with the tabs.
 * Places are not stored but computed from the texts and the font whenever painting or a hit test
 * needs them.
 */
#include "platform/controls/tab_control.h"

#include <algorithm>

#include "platform/common_controls.h"
#include "platform/controls/font_measure.h"
#include "platform/controls/look.h"
#include "platform/controls/text/text_clipboard.h"
#include "platform/gdi.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"

namespace platform {

namespace {

constexpr int kTabPadding = 9; // on each side of a tab's text
constexpr int kTabExtraHeight = 8;
constexpr int kDisplayMargin = 4; // from the frame to the display area

// The system colours are asked for at each use, so a changed colour scheme shows with the next
// paint.
COLORREF PageColour() {
    return GetSysColor(COLOR_BTNFACE);
}

COLORREF FrameColour() {
    return Blend(GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_BTNFACE), 10);
}

} // namespace

int TabControl::TabHeight() const {
    return FontHeight(Font()) + kTabExtraHeight;
}

int TabControl::TabWidth(const Tab& tab) const {
    return TextSize(Font(), tab.text).cx + 2 * kTabPadding;
}

// Needs a valid index, since it reads that tab's width. Each tab begins on the last column of the
// one before: widths of 50 and 60 give 0 to 50 and 49 to 109.
RECT TabControl::TabPlace(int index) const {
    int left = 0;
    for (int i = 0; i < index; ++i)
        left += TabWidth(tabs_[static_cast<size_t>(i)]) - 1; // neighbours share a line
    return {left, 0, left + TabWidth(tabs_[static_cast<size_t>(index)]), TabHeight()};
}

int TabControl::TabAt(POINT point) const {
    // In the column that two neighbours share, the left one wins because it is tested first.
    for (int i = 0; i < Count(); ++i)
        if (Contains(TabPlace(i), point)) return i;
    return -1;
}

void TabControl::Choose(int index) {
    // Callers may pass any number, such as -1 from TabAt or a step past either end. A click on the
    // current tab sends no notices.
    if (index < 0 || index >= Count() || index == current_) return;
    // A nonzero answer from the owner forbids the change. At this point TCM_GETCURSEL still
    // returns the old tab.
    if (Notify(TCN_SELCHANGING)) return;
    // Must be set before TCN_SELCHANGE, because the owner typically asks for the current tab while
    // handling it.
    current_ = index;
    Redraw();
    Notify(TCN_SELCHANGE);
}

void TabControl::Set(Tab& tab, const TCITEM& item) {
    // Only the fields named in the mask are touched, so an owner can change the text and keep the
    // data. A null text becomes an empty one.
    if (item.mask & TCIF_TEXT) tab.text = item.pszText ? item.pszText : u"";
    if (item.mask & TCIF_PARAM) tab.data = item.lParam;
    Redraw();
}

void TabControl::Get(const Tab& tab, TCITEM& item) const {
    if (item.mask & TCIF_TEXT)
        CopyOut(tab.text, item.pszText, static_cast<size_t>(std::max(item.cchTextMax, 0)));
    if (item.mask & TCIF_PARAM) item.lParam = tab.data;
}

LRESULT TabControl::Insert(int index, const TCITEM& item) {
    // An index past the end appends, and a negative one inserts at the front.
    index = std::clamp(index, 0, Count());
    Set(*tabs_.insert(tabs_.begin() + index, Tab()), item);
    // Keeps the same tab current when one arrives at or before its place: with tab 1 current, an
    // insertion at 0 makes it 2. If none was current, -1 becomes 0, so the first tab of an empty
    // control is chosen at once.
    if (current_ < 0 || index <= current_) ++current_;
    return index;
}

LRESULT TabControl::Delete(int index) {
    if (index < 0 || index >= Count()) return FALSE;
    tabs_.erase(tabs_.begin() + index);
    // With tab 2 current, deleting tab 0 leaves the same tab current as 1. Deleting the current
    // tab passes the choice to its left neighbour, or to none (-1) if it was tab 0. No notice is
    // sent.
    if (index <= current_) --current_;
    Redraw();
    return TRUE;
}

// Between the window's rectangle and that of the area inside its frame.
void TabControl::AdjustRect(bool isForDisplay, RECT& place) const {
    // True means that the given rectangle is the display area and grows to the window's; false
    // shrinks the window's. With tabs 23 high, {4, 27, 196, 96} grows to {0, 0, 200, 100}, and
    // back.
    const int sign = isForDisplay ? -1 : 1;
    place.left += sign * kDisplayMargin;
    place.top += sign * (TabHeight() + kDisplayMargin);
    place.right -= sign * kDisplayMargin;
    place.bottom -= sign * kDisplayMargin;
}

LRESULT TabControl::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    // Meaningful only for the mouse messages, whose lParam holds a position.
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (TabAt(point) >= 0) SetFocus(Window());
        Choose(TabAt(point));
        return 0;
    case WM_KEYDOWN: {
        NMTCKEYDOWN record{};
        record.wVKey = static_cast<WORD>(wParam);
        record.flags = static_cast<UINT>(lParam);
        // The owner hears of every key, before an arrow key can change the tab.
        Notify(TCN_KEYDOWN, record);
        // There is no wrapping: at the first or last tab the neighbour's index is out of range and
        // Choose ignores it.
        if (wParam == VK_LEFT) Choose(current_ - 1);
        if (wParam == VK_RIGHT) Choose(current_ + 1);
        return 0;
    }
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
    case WM_SIZE:
        // The focus matters to painting, as it colours the stripe on the current tab.
        Redraw();
        return 0;
    default:
        return HandleRequest(message, wParam, lParam);
    }
}

// What the owner of the control asks and wants of it.
LRESULT TabControl::HandleRequest(UINT message, WPARAM wParam, LPARAM lParam) {
    const int index = static_cast<int>(wParam);
    const bool isTab = index >= 0 && index < Count();
    switch (message) {
    case TCM_GETITEMCOUNT:
        return Count();
    case TCM_GETCURSEL:
        return current_;
    case TCM_SETCURSEL: {
        const int previous = current_;
        // An index without a tab clears the choice. Unlike Choose, this neither asks nor informs
        // the owner, who made the request.
        current_ = isTab ? index : -1;
        Redraw();
        return previous;
    }
    case TCM_INSERTITEM:
        return Insert(index, *reinterpret_cast<const TCITEM*>(lParam));
    case TCM_SETITEM:
        if (isTab) Set(tabs_[wParam], *reinterpret_cast<const TCITEM*>(lParam));
        return isTab;
    case TCM_GETITEM:
        if (isTab) Get(tabs_[wParam], *reinterpret_cast<TCITEM*>(lParam));
        return isTab;
    case TCM_DELETEITEM:
        return Delete(index);
    case TCM_DELETEALLITEMS:
        tabs_.clear();
        current_ = -1;
        Redraw();
        return TRUE;
    case TCM_GETITEMRECT:
        if (isTab) *reinterpret_cast<RECT*>(lParam) = TabPlace(index);
        return isTab;
    case TCM_HITTEST:
        return TabAt(*reinterpret_cast<const POINT*>(lParam)); // the record starts with the point
    case TCM_ADJUSTRECT:
        AdjustRect(wParam != 0, *reinterpret_cast<RECT*>(lParam));
        return 0;
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

// Inside the frame lie the page's controls, over which nothing may be painted.
void TabControl::Paint(HDC dc, const RECT& client) {
    // Limited to the row of tabs, to leave the page area alone.
    PrepareCorners(WM_CTLCOLORSTATIC, dc, {0, 0, client.right, TabHeight()});
    for (int i = 0; i < Count(); ++i)
        if (i != current_) PaintTab(dc, i);
    // The frame's top line lies on the tabs' last row, with tabs 23 high on row 22. It is drawn
    // over the other tabs, and the current tab comes last to cover its own stretch of the line.
    DrawGroupFrame(dc, {0, TabHeight() - 1, client.right, client.bottom});
    if (current_ >= 0) PaintTab(dc, current_);
}

void TabControl::PaintTab(HDC dc, int index) {
    const bool isCurrent = index == current_;
    RECT place = TabPlace(index);
    // Tabs in the background start two rows lower, so the current one stands out.
    if (!isCurrent) place.top += 2;
    const COLORREF paper =
        isCurrent ? PageColour() : Blend(PageColour(), GetSysColor(COLOR_BTNSHADOW), 25);
    FillArea(dc, {place.left, place.top, place.right, place.top + 1}, FrameColour());
    FillArea(dc, {place.left, place.top, place.left + 1, place.bottom}, FrameColour());
    FillArea(dc, {place.right - 1, place.top, place.right, place.bottom}, FrameColour());
    // The current tab opens into the page below it.
    FillArea(dc, {place.left + 1, place.top + 1, place.right - 1, place.bottom}, paper);
    // Drawn after the outline and the paper, whose first two rows it covers.
    if (isCurrent)
        FillArea(dc, {place.left, place.top, place.right, place.top + 2},
                 GetSysColor(HasFocus() ? COLOR_HIGHLIGHT : COLOR_3DDKSHADOW));
    DrawTextLine(dc, place, tabs_[static_cast<size_t>(index)].text, TextColour(IsEnabled()),
                 TextPlace::Centre, Font());
}

} // namespace platform
