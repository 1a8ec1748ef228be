/*
 * A surface on which the user arranges the real controls of a dialog. MakeWindow creates each
 * control as a child window and puts ItemProcedure before its own procedure, so that
 * HandleItemMessage can turn clicks into selecting, moving, sizing or numbering. In test mode the
 * messages go straight to the controls. The surrounding window steers the surface with its own
 * range of messages, answered in AnswerMessage, and hears of changes through Notify. The order of
 * items_ is the Tab order, and OrderWindows brings the windows into line with it.
 */
#include "plugins/editor/dialog_editor_control.h"

#include "graphics/window_exception.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "gui/surfaces/window_surface.h"
#include "gui/window_classes.h"
#include "platform/base.h"
#include "platform/rectangles.h"
#include "platform/window.h"

#include <algorithm>

namespace {

constexpr int kHandleSize = 7;
constexpr int kDotSize = 2;
constexpr GuiColor kNumberColour = 0x0000FF;

// The handles that size a selected item, by their column and row, in the order in which a small
// control offers them.
struct Handle {
    int hit;
    int column;
    int row;
};
constexpr Handle kHandles[] = {
    {HTTOPLEFT, 0, 0},     {HTTOP, 1, 0},    {HTTOPRIGHT, 2, 0},   {HTRIGHT, 2, 1},
    {HTBOTTOMRIGHT, 2, 2}, {HTBOTTOM, 1, 2}, {HTBOTTOMLEFT, 0, 2}, {HTLEFT, 0, 1},
};

int StartOf(int place, int size) {
    // The near edge, the middle and the far edge. A size of 100 gives 1, 46 and 93, so the last
    // handle ends exactly at 100.
    const int starts[] = {1, (size - kHandleSize) / 2, size - kHandleSize};
    return starts[place];
}

RECT PlaceOf(const Handle& handle, const RECT& client) {
    const int x = StartOf(handle.column, client.right), y = StartOf(handle.row, client.bottom);
    return {x, y, x + kHandleSize, y + kHandleSize};
}

// A half goes down.
int Snapped(int value, int step) {
    // With a step of 8, 12 gives 8, because 2 * 4 is not above 8, and 13 gives 16.
    return step * (value / step + (2 * (value % step) > step ? 1 : 0));
}

void RegisterSurfaceClass() {
    WNDCLASS record{};
    if (GetClassInfo(nullptr, DialogEditorControl::kClassName, &record)) return;
    record.style = CS_DBLCLKS | CS_SAVEBITS;
    record.lpfnWndProc = PlainWindowProcedure;
    record.hInstance = GetModuleHandle(nullptr);
    record.hCursor = LoadCursor(nullptr, IDC_ARROW);
    record.hbrBackground = GetSysColorBrush(COLOR_BTNFACE);
    record.lpszClassName = DialogEditorControl::kClassName;
    RegisterClass(&record);
}

const GuiFont& NumberFont() {
    static const GuiFont font(FontSpec{.faceName = u"Arial"_s, .size = 12});
    return font;
}

} // namespace

DialogEditorControl::DialogEditorControl(EventWindow* parent, int id, int x, int y, int width,
                                         int height)
    : GuiControlWindow(parent, id, NoWindowYet()) {
    // CreateControl names this class, so it has to be registered first.
    RegisterSurfaceClass();
    // WS_EX_CONTROLPARENT lets the Tab key of the surrounding dialog go into the items.
    if (!CreateControl(kClassName, String(), WS_CHILD | WS_VISIBLE, x, y, width, height,
                       WS_EX_CONTROLPARENT))
        throw WindowException(u"Could not create dialog editor");
}

// This cannot be left to the base class: by then the object is no longer a DialogEditorControl, so
// the cast in FindSurface would fail, and procedures_ would be gone.
DialogEditorControl::~DialogEditorControl() {
    DestroyOwnedWindow(); // while the items are still here: their windows ask for them
}

// --- Items

HWND DialogEditorControl::MakeWindow(const DialogEditorItem& item) {
    const HWND window = CreateWindowEx(
        0, item.className.Chars(), item.caption.Chars(), item.style, item.x, item.y, item.width,
        item.height, handle_, reinterpret_cast<HMENU>(static_cast<intptr_t>(item.controlId)),
        GetModuleHandle(nullptr), nullptr);
    if (!window) return nullptr;
    // A child window does not inherit a font, so the item gets that of the window around the
    // surface.
    SendMessage(window, WM_SETFONT,
                static_cast<WPARAM>(SendMessage(GetParent(handle_), WM_GETFONT, 0, 0)), TRUE);
    // Must come before SetWindowPos, since Snap is reached only through ItemProcedure. The item is
    // not in items_ yet, so HandleItemMessage sees the index -1 and reports no move.
    TakeOver(window);
    // As if the user had put it there: it may have to snap.
    SetWindowPos(window, HWND_BOTTOM, item.x, item.y, item.width, item.height, SWP_NOACTIVATE);
    return window;
}

// Includes the windows inside a control, such as the edit field of a combo box, which would
// otherwise get the mouse and keys directly. The old procedures are kept by window, because
// HandleItemMessage has to call them.
void DialogEditorControl::TakeOver(HWND control) {
    procedures_[control] = reinterpret_cast<WNDPROC>(
        SetWindowLong(control, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(&ItemProcedure)));
    for (HWND part = GetWindow(control, GW_CHILD); part; part = GetWindow(part, GW_HWNDNEXT))
        TakeOver(part);
}

bool DialogEditorControl::AddItem(const DialogEditorItem& item) {
    if (GetItemCount() == kMostItems) return false;
    const HWND window = MakeWindow(item);
    if (!window) return false;
    // The count is taken before the item is added, so the new item gets the last tab number, equal
    // to its index.
    items_.push_back({item, GetItemCount()});
    items_.back().made.window = window;
    Select(GetItemCount() - 1);
    return true;
}

bool DialogEditorControl::ReplaceItem(int index, const DialogEditorItem& item) {
    if (!Has(index)) return false;
    // The new window is made first, so that a failure leaves the old item as it was.
    const HWND window = MakeWindow(item);
    if (!window) return false;
    DialogEditorItem& replaced = items_[static_cast<size_t>(index)].made;
    const HWND old = replaced.window;
    replaced = item;
    // The record must point to the new window before the old one is destroyed. Messages sent
    // during the destruction then no longer find an item.
    replaced.window = window;
    DestroyWindow(old);
    // MakeWindow put the new window at the bottom, behind items that may come later in the order.
    OrderWindows();
    Select(index);
    return true;
}

bool DialogEditorControl::DeleteItem(int index) {
    if (!Has(index)) return false;
    // A copy, since erase removes the record while its window and tab number are still needed.
    const Item deleted = items_[static_cast<size_t>(index)];
    // Done while the index is still valid; this also tells the parent.
    if (selected_ == index) Select(-1);
    items_.erase(items_.begin() + index);
    // Closes the gap, so that the tab numbers still run from 0 without holes: after 1 is deleted,
    // 0, 2, 3 become 0, 1, 2.
    for (Item& item : items_)
        if (item.tabNumber > deleted.tabNumber) --item.tabNumber;
    if (selected_ > index) --selected_;
    // When the focused item itself goes, the one before it takes its place, and 0 stays 0.
    if (focused_ >= index && focused_ > 0) --focused_;
    if (nextTabNumber_ > deleted.tabNumber) --nextTabNumber_;
    DestroyWindow(deleted.made.window);
    return true;
}

bool DialogEditorControl::GetItem(int index, DialogEditorItem& item) const {
    if (!Has(index)) return false;
    item = items_[static_cast<size_t>(index)].made;
    // The stored place is the one the item was made with. Dragging and snapping change only the
    // window, so the window is asked.
    const RECT place = GuiWindow(item.window).GetRectInParent();
    item.x = place.left;
    item.y = place.top;
    item.width = place.right - place.left;
    item.height = place.bottom - place.top;
    return true;
}

bool DialogEditorControl::SetUserData(int index, intptr_t data) {
    if (!Has(index)) return false;
    items_[static_cast<size_t>(index)].made.userData = data;
    return true;
}

// Where items overlap the lowest index wins, in agreement with OrderWindows, which puts earlier
// items further up. The point is in the surface's own coordinates.
int DialogEditorControl::FindItemAt(POINT client) const {
    for (int index = 0; index < GetItemCount(); ++index)
        if (platform::Contains(
                GuiWindow(items_[static_cast<size_t>(index)].made.window).GetRectInParent(),
                client))
            return index;
    return -1;
}

int DialogEditorControl::FindItem(HWND window) const {
    for (int index = 0; index < GetItemCount(); ++index)
        if (items_[static_cast<size_t>(index)].made.window == window) return index;
    return -1;
}

// -1 clears the selection. The redraw removes the old handles as well as showing the new ones.
// Setting the focus leads to WM_SETFOCUS, where HandleItemMessage notes the focused item. The
// parent is told even if the index is the same as before.
void DialogEditorControl::Select(int index) {
    selected_ = index;
    RedrawItems();
    if (Has(index)) ::SetFocus(items_[static_cast<size_t>(index)].made.window);
    Notify(kSelectionChanged);
}

void DialogEditorControl::Notify(Notification code) const {
    // In the form of a standard control: id in the low word, code in the high word, window in
    // lParam. SendMessage returns only when the parent has dealt with it.
    SendMessage(GetParent(handle_), WM_COMMAND, MAKELONG(static_cast<WORD>(GetControlId()), code),
                reinterpret_cast<LPARAM>(handle_));
}

void DialogEditorControl::RedrawItems() const {
    RedrawWindow(handle_, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

// --- Modes

void DialogEditorControl::SetGrid(SIZE step, bool isShown) {
    grid_ = step;
    isGridShown_ = isShown;
    Invalidate();
}

void DialogEditorControl::SetTestMode(bool isOn) {
    isTesting_ = isOn;
    RedrawItems();
}

void DialogEditorControl::SetTabOrderMode(bool isOn) {
    // The numbers must be applied before the loop below overwrites them with the indexes.
    // Switching the mode on while it is on starts the numbering afresh.
    if (isNumbering_ && !isOn) ApplyTabNumbers();
    isNumbering_ = isOn;
    nextTabNumber_ = 0;
    for (int index = 0; index < GetItemCount(); ++index)
        items_[static_cast<size_t>(index)].tabNumber = index;
    RedrawItems();
}

// Swapping keeps each number in use once. With A, B, C at 0, 1, 2, a click on C gives C 0 and A 2;
// a click on A then gives A 1 and B 2, so the order is C, A, B. After the last number it starts
// again at 0.
void DialogEditorControl::TakeNextTabNumber(int index) {
    Item& item = items_[static_cast<size_t>(index)];
    const auto other = std::ranges::find(items_, nextTabNumber_, &Item::tabNumber);
    std::swap(item.tabNumber, other->tabNumber);
    nextTabNumber_ = (nextTabNumber_ + 1) % GetItemCount();
    RedrawItems();
}

void DialogEditorControl::ApplyTabNumbers() {
    // Sorting changes the indexes, so the selection is remembered by its window. With none
    // selected, FindItem gets null and returns -1.
    const HWND selected =
        Has(selected_) ? items_[static_cast<size_t>(selected_)].made.window : nullptr;
    std::ranges::stable_sort(items_, {}, &Item::tabNumber);
    selected_ = FindItem(selected);
    OrderWindows();
}

// Tab follows the order of the windows.
void DialogEditorControl::OrderWindows() const {
    // Each window goes below those before it, so the first item ends up on top and the last at the
    // bottom.
    for (const Item& item : items_)
        SetWindowPos(item.made.window, HWND_BOTTOM, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

// --- The surface's own messages

LRESULT DialogEditorControl::AnswerMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // Orders that can fail answer 0 when done and -1 when not. The questions return their value
    // directly.
    const auto answer = [](bool isDone) { return isDone ? 0 : -1; };
    const int index = static_cast<int>(wParam);
    auto* const item = reinterpret_cast<DialogEditorItem*>(lParam);
    switch (message) {
    case kAddItem:
        return answer(AddItem(*item));
    case kReplaceItem:
        return answer(ReplaceItem(index, *item));
    case kGetItem:
        return answer(GetItem(index, *item));
    case kFindItem:
        // wParam 1 means that lParam points to a place; otherwise lParam is a window.
        return wParam == 1 ? FindItemAt(*reinterpret_cast<POINT*>(lParam))
                           : FindItem(reinterpret_cast<HWND>(lParam));
    case kDeleteItem:
        return answer(DeleteItem(index));
    case kHasSelection:
        return selected_ >= 0;
    case kGetItemCount:
        return GetItemCount();
    case kGetFocusedItem:
        return focused_;
    case kSetTestMode:
        return SetTestMode(wParam), 0;
    case kGetSelectedItem:
        return selected_;
    case kSetGrid:
        // The step is packed into lParam, width in the low word and height in the high word, as
        // kGetGrid returns it.
        return SetGrid({LOWORD(lParam), HIWORD(lParam)}, wParam), 0;
    case kGetGrid:
        return MAKELONG(static_cast<WORD>(grid_.cx), static_cast<WORD>(grid_.cy));
    case kIsGridShown:
        return isGridShown_;
    case kSetSnap:
        return SetSnap(wParam), 0;
    case kIsSnapOn:
        return isSnapping_;
    case kSetTabOrderMode:
        return SetTabOrderMode(wParam), 0;
    case kIsInTabOrderMode:
        return isNumbering_;
    case kIsInTestMode:
        return isTesting_;
    case kSetUserData:
        return answer(SetUserData(index, lParam));
    }
    return 0;
}

LRESULT DialogEditorControl::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                           bool& callDefault) {
    // The surface's messages must be numbered without gaps, with kAddItem first and kSetUserData
    // last, or some would miss AnswerMessage.
    if (message < kAddItem || message > kSetUserData)
        return GuiControlWindow::HandleMessage(window, message, wParam, lParam, callDefault);
    callDefault = false;
    return AnswerMessage(message, wParam, lParam);
}

void DialogEditorControl::OnPaint(WindowPaintSurface& surface) {
    // At such a small step the dots would touch, and a step of 0 would divide by zero below.
    if (!isGridShown_ || grid_.cx <= kDotSize || grid_.cy <= kDotSize) return;
    const RECT& area = surface.GetPaintRect();
    const GuiColor colour = GetSystemColour(COLOR_WINDOWTEXT);
    // Starts at the grid line at or before the painted area, so that partial repaints meet the
    // same dots: from 21 with a step of 8 it starts at 16.
    for (int y = area.top / grid_.cy * grid_.cy; y < area.bottom; y += grid_.cy)
        for (int x = area.left / grid_.cx * grid_.cx; x < area.right; x += grid_.cx)
            surface.FillRect(RECT{x, y, x + kDotSize, y + kDotSize}, colour);
}

void DialogEditorControl::OnMouseUp(int button, KeyCode, int, int) {
    // A click on the bare surface clears the selection.
    if (button == kLeftButton) Select(-1);
}

// --- The items' messages, before the controls get them

DialogEditorControl* DialogEditorControl::FindSurface(HWND control) {
    DialogEditorControl* surface = nullptr;
    // Goes up through all parents, because the window may be a part inside a control.
    for (HWND parent = GetParent(control); parent && !surface; parent = GetParent(parent))
        surface = dynamic_cast<DialogEditorControl*>(FindWindowObject(parent));
    return surface;
}

LRESULT DialogEditorControl::ItemProcedure(HWND window, UINT message, WPARAM wParam,
                                           LPARAM lParam) {
    // ItemProcedure is static and has no object, so the surface is looked up for each message.
    DialogEditorControl* const surface = FindSurface(window);
    return surface ? surface->HandleItemMessage(window, message, wParam, lParam)
                   : DefWindowProc(window, message, wParam, lParam);
}

LRESULT DialogEditorControl::HandleItemMessage(HWND window, UINT message, WPARAM wParam,
                                               LPARAM lParam) {
    // Copied, because WM_NCDESTROY erases the entry and still has to be passed on. The erasing
    // stands before the check for test mode so that it happens in both modes.
    const WNDPROC procedure = procedures_[window];
    const auto pass = [&] { return CallWindowProc(procedure, window, message, wParam, lParam); };
    if (message == WM_NCDESTROY) procedures_.erase(window);
    if (isTesting_) return pass();

    HWND itemWindow = window;
    // Climbs from a part to the direct child of the surface, which is the window that items_
    // knows.
    while (GetParent(itemWindow) != handle_)
        itemWindow = GetParent(itemWindow);
    const int index = FindItem(itemWindow);
    const bool isFrameMessage =
        message == WM_NCHITTEST || (message >= WM_NCLBUTTONDOWN && message <= WM_NCMBUTTONDBLCLK);
    // A part hands its frame messages to the whole item, so that the user drags the combo box and
    // not its edit field. The coordinates are those of the screen and need no conversion.
    if (itemWindow != window && isFrameMessage)
        return SendMessage(itemWindow, message, wParam, lParam);

    switch (message) {
    case WM_NCHITTEST:
        // No point of an item counts as its client area, so Windows sends the WM_NC button
        // messages handled below, and the control does not react as it would in use.
        return HitTest(index, {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
    case WM_NCLBUTTONDOWN:
        // Passing it on lets Windows move or size the item, according to the hit code.
        return PressItem(index) ? 0 : pass();
    case WM_NCLBUTTONDBLCLK:
        return 0; // as for a click, which came before
    case WM_NCRBUTTONDOWN:
        if (isNumbering_) return 0;
        // Selected first, so that the parent finds the right item when it asks in answer to the
        // notification.
        Select(index);
        return Notify(kRightClicked), 0;
    case WM_NCRBUTTONUP:
    case WM_KEYDOWN: // nobody types into what is only designed
    case WM_KEYUP:
    case WM_CHAR:
        return 0;
    case WM_GETMINMAXINFO:
        // An item cannot be dragged smaller than one handle.
        reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = {kHandleSize, kHandleSize};
        return 0;
    case WM_WINDOWPOSCHANGING:
        // Parts keep their place inside the control and are not snapped.
        if (itemWindow == window) Snap(window, *reinterpret_cast<WINDOWPOS*>(lParam));
        return pass();
    case WM_SETFOCUS:
        // The index is that of the whole item, so focus in one of its parts counts too.
        if (index >= 0) focused_ = index;
        return pass();
    case WM_MOVE:
    case WM_SIZE: {
        const LRESULT answer = pass();
        if (itemWindow == window && index >= 0) {
            // The handles sit at the edges, so the whole item is painted anew when its size
            // changes.
            InvalidateRect(window, nullptr, TRUE);
            Notify(kMovedOrSized);
        }
        return answer;
    }
    case WM_PAINT: {
        // The control paints first, or it would cover the marks.
        const LRESULT answer = pass();
        DrawMarks(index);
        return answer;
    }
    }
    return pass();
}

int DialogEditorControl::HitTest(int index, POINT onScreen) const {
    // As a caption, the whole item can be taken hold of and moved. Only a selected item has
    // handles.
    if (isNumbering_ || index != selected_ || index < 0) return HTCAPTION;
    const GuiWindow item(items_[static_cast<size_t>(index)].made.window);
    const POINT at = item.ScreenToClientPoint(onScreen);
    const RECT client = item.GetClientRectangle();
    // In a small control the handles overlap and the first in the table wins.
    for (const Handle& handle : kHandles)
        if (platform::Contains(PlaceOf(handle, client), at)) return handle.hit;
    return HTCAPTION;
}

// True means that the click is used up. False lets the drag begin, also right after the item was
// selected by the same click.
bool DialogEditorControl::PressItem(int index) {
    if (index < 0) return true;
    if (isNumbering_) {
        TakeNextTabNumber(index);
        return true;
    }
    if (index != selected_) Select(index);
    return false;
}

void DialogEditorControl::Snap(HWND item, WINDOWPOS& place) const {
    constexpr UINT kUnchanged = SWP_NOMOVE | SWP_NOSIZE;
    // A call that changes only the order of the windows, as in OrderWindows, carries both flags
    // and is left alone.
    const bool isChanged = (place.flags & kUnchanged) != kUnchanged;
    if (!isSnapping_ || !isChanged || grid_.cx <= 0 || grid_.cy <= 0) return;
    const RECT now = GuiWindow(item).GetRectInParent();
    // With this flag the fields for the place need not hold it. They are filled in because moving
    // and sizing snap both place and size.
    if (place.flags & SWP_NOMOVE) place.x = now.left, place.y = now.top;
    if (place.flags & SWP_NOSIZE) place.cx = now.right - now.left, place.cy = now.bottom - now.top;
    place.x = Snapped(place.x, grid_.cx);
    place.y = Snapped(place.y, grid_.cy);
    // With a step of 8 a width of 3 would give 0, and becomes 8.
    place.cx = std::max<int>(Snapped(place.cx, grid_.cx), grid_.cx); // never too small to be caught
    place.cy = std::max<int>(Snapped(place.cy, grid_.cy), grid_.cy);
    // Windows would ignore the snapped values if the flags stayed set.
    place.flags &= ~kUnchanged;
}

void DialogEditorControl::DrawMarks(int index) const {
    // While numbering, every item gets a mark, otherwise just the selected one.
    if (!Has(index) || (!isNumbering_ && index != selected_)) return;
    const Item& item = items_[static_cast<size_t>(index)];
    WindowSurface surface(item.made.window);
    if (isNumbering_) {
        // Tab numbers count from 0 but are shown from 1.
        const String number(item.tabNumber + 1);
        const TextExtent size = NumberFont().MeasureString(surface, number);
        // The text starts at 1, so the 2 extra pixels leave a margin of one on either side.
        surface.FillRect(RECT{0, 0, size.width + 2, size.height}, GuiColors::White);
        surface.DrawString(1, NumberFont().GetAscent(), number, NumberFont(), kNumberColour);
        return;
    }
    const RECT client = GuiWindow(item.made.window).GetClientRectangle();
    for (const Handle& handle : kHandles)
        surface.FillRect(PlaceOf(handle, client), GetSystemColour(COLOR_WINDOWTEXT));
}
