/*
 * Lays out, shows and paints one pop-up menu. The constructor measures the items and fixes their
 * rectangles and the window's size, so a caller can read Size() before Open creates the window.
 * places_ holds one client rectangle per item, and hit tests, selection and painting index it by
 * the item's position in the menu. Open stores the object's address in the window, which is how
 * Procedure gets back to Paint. The owner measures and draws owner-drawn items by answering
 * messages.
 */
#include "platform/menus/popup_menu.h"

#include "platform/gdi.h"
#include "platform/gdi/device_context.h"
#include "platform/menus.h"
#include "platform/menus/menu.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"
#include "platform/window/plain_drawing.h"
#include "platform/window/window_class.h"

#include <algorithm>

namespace platform {
namespace {

constexpr int kFrame = 3; // a line and a little air
constexpr int kItemHeight = 21;
constexpr int kSeparatorHeight = 7;
constexpr int kTextLeft = 26; // the check mark stands before it
constexpr int kTextRight = 22;
constexpr int kBeforeShortcut = 24;
constexpr WCHAR kClassName[] = u"#32768";

// Without a tab, find returns npos and the whole text is taken; "Open\tCtrl+O" gives "Open". The
// view points into the item's text and must not outlive it.
std::u16string_view NameOf(const MenuItem& item) {
    return std::u16string_view(item.text).substr(0, item.text.find(u'\t'));
}

std::u16string_view ShortcutOf(const MenuItem& item) {
    size_t tab = item.text.find(u'\t');
    return tab == std::u16string::npos ? std::u16string_view()
                                       : std::u16string_view(item.text).substr(tab + 1);
}

void DrawCheck(HDC dc, const RECT& item, bool isRadio, COLORREF ink) {
    int x = item.left + 8;
    int y = (item.top + item.bottom) / 2;
    if (isRadio) return FillArea(dc, {x + 1, y - 2, x + 6, y + 3}, ink);
    // Each entry shifts one column of the tick, two pixels tall, down from the middle line: down
    // to 2, then up to -3.
    constexpr int kDepths[] = {0, 1, 2, 1, 0, -1, -2, -3}; // the stroke of a tick, left to right
    for (int i = 0; i < 8; i++)
        FillArea(dc, {x + i, y + kDepths[i], x + i + 1, y + kDepths[i] + 2}, ink);
}

void DrawArrow(HDC dc, const RECT& item, COLORREF ink) {
    int x = item.right - 12;
    int y = (item.top + item.bottom) / 2;
    // Four columns 7, 5, 3 and 1 pixels tall make a triangle that points right.
    for (int i = 0; i < 4; i++)
        FillArea(dc, {x + i, y - 3 + i, x + i + 1, y + 4 - i}, ink);
}

} // namespace

PopupMenu::PopupMenu(HMENU menu, HWND owner) : menu_(menu), owner_(owner) {
    LayOut();
}

PopupMenu::~PopupMenu() {
    // The window holds a bare pointer to this object, so it must not outlive it; it may be gone
    // already, destroyed along with its owner.
    if (IsWindow(window_)) DestroyWindow(window_);
}

Menu* PopupMenu::Items() const {
    return FindMenu(menu_);
}

SIZE PopupMenu::Measure(const MenuItem& item) const {
    if (item.type & MF_OWNERDRAW) {
        // The owner writes its size into the record; the usual height stands there beforehand for
        // an owner that sets none.
        MEASUREITEMSTRUCT record{ODT_MENU, 0, item.id, 0, kItemHeight, item.data};
        SendMessage(owner_, WM_MEASUREITEM, 0, reinterpret_cast<LPARAM>(&record));
        return {static_cast<LONG>(record.itemWidth), static_cast<LONG>(record.itemHeight)};
    }
    if (item.IsSeparator()) return {0, kSeparatorHeight};
    // One context, opened at the first measurement and kept for later menus.
    static HDC dc = OpenDisplayDC();
    int shortcut = TextWidth(dc, ShortcutOf(item));
    // A 60 pixel name gives 26 + 60 + 22 = 108; a 40 pixel shortcut adds 40 + 24, so 172.
    int width = kTextLeft + TextWidth(dc, Label(NameOf(item)).text) + kTextRight;
    return {width + (shortcut ? shortcut + kBeforeShortcut : 0), kItemHeight};
}

void PopupMenu::LayOut() {
    Menu* menu = Items();
    if (!menu) return;
    // On a screen 1080 high this is 1074, so a column holds 51 plain items: 3 + 51 * 21 = 1074.
    int room = GetSystemMetrics(SM_CYSCREEN) - 2 * kFrame;
    int x = kFrame, y = kFrame, columnWidth = 0;
    size_t columnStart = 0;
    // A column's width is known only after its last item, so the right edges are filled in here.
    auto endColumn = [&](size_t end) {
        for (size_t i = columnStart; i < end; i++)
            places_[i].right = x + columnWidth;
        columnStart = end;
        x += columnWidth;
        size_ = {x + kFrame, std::max<LONG>(size_.cy, y + kFrame)};
    };
    for (size_t i = 0; i < menu->items.size(); i++) {
        SIZE size = Measure(menu->items[i]);
        const bool isSecondLine =
            i > 0 && menu->items[i].IsSeparator() && menu->items[i - 1].IsSeparator();
        // The second of two separators in a row shrinks to nothing but keeps its rectangle, so
        // that places_ and the menu's items stay in step.
        if (isSecondLine) size.cy = 0;
        bool breaks = menu->items[i].type & (MF_MENUBARBREAK | MF_MENUBREAK);
        // The first item of a column never breaks it, so one taller than the screen can't leave
        // empty columns behind.
        if (i > columnStart && (breaks || y + size.cy > room)) {
            endColumn(i);
            if (menu->items[i].type & MF_MENUBARBREAK) columnLines_.push_back(x++);
            y = kFrame;
            columnWidth = 0;
        }
        places_.push_back({x, y, x, y + size.cy});
        y += size.cy;
        columnWidth = std::max<int>(columnWidth, size.cx);
    }
    endColumn(menu->items.size());
}

void PopupMenu::Open(POINT corner) {
    WindowClass::RegisterSystem(kClassName, CS_DROPSHADOW, Procedure);
    window_ = CreateWindowEx(WS_EX_TOPMOST | WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW, kClassName, u"",
                             WS_POPUP, corner.x, corner.y, size_.cx, size_.cy, owner_, nullptr,
                             nullptr, nullptr);
    // Procedure ignores WM_PAINT until this pointer is set, so it must come before the window is
    // shown and updated.
    SetWindowLong(window_, GWL_USERDATA, reinterpret_cast<LONG_PTR>(this));
    ShowWindow(window_, SW_SHOWNA);
    UpdateWindow(window_);
}

bool PopupMenu::Covers(POINT onScreen) const {
    RECT frame{};
    GetWindowRect(window_, &frame);
    return Contains(frame, onScreen);
}

int PopupMenu::ItemAt(POINT onScreen) const {
    ScreenToClient(window_, &onScreen);
    for (size_t i = 0; i < places_.size(); i++)
        if (Contains(places_[i], onScreen)) return static_cast<int>(i);
    return -1;
}

RECT PopupMenu::ItemOnScreen(int index) const {
    RECT frame{};
    GetWindowRect(window_, &frame);
    // The window has no border, so its client area starts at the corner of its frame.
    return Moved(places_[index], frame.left, frame.top);
}

MenuItem* PopupMenu::SelectedItem() const {
    return FindMenuItem(menu_, static_cast<UINT>(selected_), true).Item();
}

void PopupMenu::Select(int index) {
    MenuItem* item = FindMenuItem(menu_, static_cast<UINT>(index), true).Item();
    // Landing on a separator clears the selection.
    if (item && item->IsSeparator()) index = -1;
    if (index == selected_ || index >= static_cast<int>(places_.size())) return;
    for (int changed : {selected_, index})
        if (changed >= 0) InvalidateRect(window_, &places_[changed], FALSE);
    selected_ = index;
}

void PopupMenu::SelectNext(int step) {
    Menu* menu = Items();
    auto count = static_cast<int>(places_.size());
    // With nothing selected, a step up starts past the end and one down at -1: for 5 items, (5 - 1
    // + 5) % 5 = 4 and (-1 + 1 + 5) % 5 = 0.
    int next = selected_ < 0 && step < 0 ? count : selected_;
    // The count of tries ends the search in a menu of nothing but separators.
    for (int tries = 0; menu && tries < count; tries++) {
        next = (next + step + count) % count;
        if (!menu->items[next].IsSeparator()) return Select(next);
    }
}

void PopupMenu::Paint() {
    PAINTSTRUCT paint;
    HDC dc = BeginPaint(window_, &paint);
    RECT whole{0, 0, size_.cx, size_.cy};
    Menu* menu = Items();
    FillRect(dc, &whole,
             menu && menu->background ? menu->background : GetSysColorBrush(COLOR_MENU));
    FrameRect(dc, &whole, GetSysColorBrush(COLOR_BTNSHADOW));
    for (int x : columnLines_)
        FillArea(dc, {x, kFrame, x + 1, size_.cy - kFrame}, GetSysColor(COLOR_BTNFACE));
    // The menu may have changed since it was laid out, hence the smaller count.
    for (int i = 0; menu && i < static_cast<int>(std::min(places_.size(), menu->items.size())); i++)
        DrawItem(dc, i);
    EndPaint(window_, &paint);
}

void PopupMenu::DrawItem(HDC dc, int index) const {
    const MenuItem& item = Items()->items[index];
    const RECT& place = places_[index];
    bool isSelected = index == selected_;
    if (item.type & MF_OWNERDRAW) return DrawOwnItem(dc, item, place, isSelected);
    if (item.IsSeparator()) {
        if (place.top == place.bottom) return;
        int y = (place.top + place.bottom) / 2;
        return FillArea(dc, {place.left + kTextLeft, y, place.right - 4, y + 1},
                        RGB(0xD0, 0xD0, 0xD0));
    }
    if (isSelected) FillRect(dc, &place, GetSysColorBrush(COLOR_HIGHLIGHT));
    COLORREF ink = GetSysColor(isSelected ? COLOR_HIGHLIGHTTEXT : COLOR_MENUTEXT);
    if (!item.IsEnabled()) ink = isSelected ? RGB(0xB8, 0xCC, 0xE6) : GetSysColor(COLOR_GRAYTEXT);
    // Label and shortcut end 14 and 16 pixels from the right edge, clear of the arrow, which
    // starts at 12.
    RECT text{place.left + kTextLeft, place.top, place.right - kTextRight + 8, place.bottom};
    DrawLabel(dc, text, Label(NameOf(item)), ink);
    DrawTextLine(dc, {text.left, text.top, place.right - kTextRight + 6, text.bottom},
                 ShortcutOf(item), ink, TextPlace::Right);
    if (item.state & MF_CHECKED) DrawCheck(dc, place, item.type & MFT_RADIOCHECK, ink);
    if (item.subMenu) DrawArrow(dc, place, ink);
}

void PopupMenu::DrawOwnItem(HDC dc, const MenuItem& item, const RECT& place,
                            bool isSelected) const {
    UINT state = (isSelected ? ODS_SELECTED : 0) |
                 (item.IsEnabled() ? 0 : ODS_GRAYED | ODS_DISABLED) |
                 (item.state & MF_CHECKED ? ODS_CHECKED : 0);
    // For a menu, the field for the item's window carries the menu handle.
    DRAWITEMSTRUCT record{
        ODT_MENU, 0,     item.id,  ODA_DRAWENTIRE, state, reinterpret_cast<HWND>(menu_),
        dc,       place, item.data};
    // Keeps whatever the owner selects into the context away from the items drawn after it.
    int saved = SaveDC(dc);
    SendMessage(owner_, WM_DRAWITEM, 0, reinterpret_cast<LPARAM>(&record));
    RestoreDC(dc, saved);
}

LRESULT PopupMenu::Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* popup = reinterpret_cast<PopupMenu*>(GetWindowLong(window, GWL_USERDATA));
    if (message == WM_PAINT && popup) return popup->Paint(), 0;
    return DefWindowProc(window, message, wParam, lParam);
}

} // namespace platform
