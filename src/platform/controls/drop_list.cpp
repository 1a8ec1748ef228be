/*
 * Runs the list of a combo box on top of ListBox. Questions of style are answered from the combo
 * box's window, and owner drawing is passed on in its name. While the list is dropped down, Handle
 * takes the mouse itself: moving selects silently, and releasing the button over an entry reports
 * the choice. In a combo box of the simple kind all messages go to ListBox.
 */
#include "platform/controls/drop_list.h"

#include "platform/controls.h"
#include "platform/window.h"

namespace platform {

void DropList::Created(const CREATESTRUCT& creation) {
    // This must come before ListBox::Created, which measures the rows and for that asks
    // IsOwnerDrawn, which reads the style of combo_.
    combo_ = static_cast<HWND>(creation.lpCreateParams);
    ListBox::Created(creation);
}

DWORD DropList::ComboStyle() const {
    return static_cast<DWORD>(GetWindowLong(combo_, GWL_STYLE));
}

bool DropList::IsSorted() const {
    return ComboStyle() & CBS_SORT;
}

bool DropList::IsOwnerDrawn() const {
    return ComboStyle() & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE);
}

bool DropList::HasTexts() const {
    return !IsOwnerDrawn() || (ComboStyle() & CBS_HASSTRINGS);
}

bool DropList::IsDropped() const {
    // The kinds are numbers, not flags: CBS_DROPDOWNLIST is 3 and contains the bit of CBS_SIMPLE,
    // 1, so the masked value has to be compared as a whole.
    return (ComboStyle() & CBS_TYPEMASK) != CBS_SIMPLE;
}

void DropList::DrawByOwner(DRAWITEMSTRUCT& item) {
    item.CtlType = ODT_COMBOBOX;
    item.CtlID = static_cast<UINT>(GetWindowLong(combo_, GWL_ID));
    item.hwndItem = combo_;
    SendMessage(GetParent(combo_), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
}

LRESULT DropList::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!IsDropped()) return ListBox::Handle(message, wParam, lParam);
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_MOUSEACTIVATE:
        return MA_NOACTIVATE;
    case WM_SHOWWINDOW:
        wasEntered_ = false;
        return ListBox::Handle(message, wParam, lParam);
    case WM_MOUSEMOVE: {
        const int index = ItemAt(point);
        wasEntered_ |= index >= 0;
        // SetCurrent does not notify, so the combo box hears nothing until the button is released.
        if (index >= 0 && index != Current()) SetCurrent(index);
        return 0;
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        PressWhileDropped(point);
        return 0;
    case WM_LBUTTONUP:
        ReleaseWhileDropped(point);
        return 0;
    default:
        return ListBox::Handle(message, wParam, lParam);
    }
}

void DropList::PressWhileDropped(POINT point) {
    wasEntered_ = true;
    // A press on an entry waits for the release, which makes the choice.
    if (ItemAt(point) >= 0) return;
    POINT onScreen = point;
    ClientToScreen(Window(), &onScreen);
    const LPARAM place = MAKELPARAM(onScreen.x, onScreen.y);
    const LRESULT hit = SendMessage(Window(), WM_NCHITTEST, 0, place);
    if (hit != HTVSCROLL) {
        SendMessage(Parent(), CB_SHOWDROPDOWN, FALSE, 0);
        return;
    }
    // The scroll bar follows the mouse itself; then the list has it again.
    ReleaseCapture();
    // The list may have been hidden by the time this returns, and a hidden window must not take
    // the mouse.
    SendMessage(Window(), WM_NCLBUTTONDOWN, HTVSCROLL, place);
    if (IsWindowVisible(Window())) SetCapture(Window());
}

// The press that opened the list may end above it and then leaves it open.
void DropList::ReleaseWhileDropped(POINT point) {
    if (ItemAt(point) >= 0)
        NotifyCommand(LBN_SELCHANGE);
    else if (wasEntered_ && GetCapture() == Window())
        wasEntered_ = false;
}

} // namespace platform
