/*
 * Ties windows to Control objects and gives these their common message handling, painting and talk
 * with the parent. The object is made at WM_NCCREATE and bound to the window's extra bytes; from
 * then on Dispatch passes each message to the virtual Handle, and deletes the object once the
 * window is gone and no handler is running. What a subclass does not handle itself it can pass to
 * Control::Handle, which ends in DefWindowProc.
 */
#include "platform/controls/control.h"

#include "platform/controls.h"
#include "platform/gdi.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"
#include "platform/window/window_class.h"

namespace platform {

void Control::RegisterClass(const WCHAR* className, UINT style, WNDPROC procedure) {
    // The extra bytes hold the one pointer that Bind writes and Find reads at index 0.
    WindowClass::RegisterSystem(className, style, procedure, sizeof(Control*));
}

Control* Control::Find(HWND window) {
    return reinterpret_cast<Control*>(GetWindowLong(window, 0));
}

void Control::Bind(HWND window) {
    window_ = window;
    SetWindowLong(window, 0, reinterpret_cast<LONG_PTR>(this));
}

// A handler may destroy the window that it works for: the object then goes when the last message
// is done.
LRESULT Control::Dispatch(Control* control, HWND window, UINT message, WPARAM wParam,
                          LPARAM lParam) {
    // There is no object before WM_NCCREATE, nor after WM_NCDESTROY has cleared the pointer.
    if (!control) return DefWindowProc(window, message, wParam, lParam);
    ++control->depth_;
    // Runs before Handle sees WM_CREATE, so a subclass finds its parts made by then.
    if (message == WM_CREATE) control->Created(*reinterpret_cast<const CREATESTRUCT*>(lParam));
    const LRESULT result = control->Handle(message, wParam, lParam);
    if (message == WM_NCDESTROY) {
        SetWindowLong(window, 0, 0);
        control->isGone_ = true;
    }
    // If a handler at depth 1 destroys its window, WM_NCDESTROY runs at depth 2 and falls back to
    // 1, so nothing is deleted yet. The outer call reaches 0 and deletes. The result is a local,
    // as the object may be gone by the return.
    if (--control->depth_ == 0 && control->isGone_) delete control;
    return result;
}

LRESULT Control::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT: {
        PAINTSTRUCT paint;
        HDC dc = BeginPaint(window_, &paint);
        const HGDIOBJ font = SelectObject(dc, Font());
        Paint(dc, Client());
        SelectObject(dc, font);
        EndPaint(window_, &paint);
        return 0;
    }
    case WM_ERASEBKGND:
        return 1; // Paint covers everything
    case WM_SETFONT:
        // Only the handle is kept; the font stays the sender's to delete, and has to outlive its
        // use here.
        font_ = reinterpret_cast<HFONT>(wParam);
        FontChanged();
        if (lParam) Redraw();
        return 0;
    case WM_GETFONT:
        return reinterpret_cast<LRESULT>(font_);
    case WM_ENABLE:
        Redraw();
        return 0;
    default:
        return Default(message, wParam, lParam);
    }
}

LRESULT Control::Default(UINT message, WPARAM wParam, LPARAM lParam) {
    return DefWindowProc(window_, message, wParam, lParam);
}

HWND Control::Parent() const {
    return GetParent(window_);
}

int Control::Id() const {
    return static_cast<int>(GetWindowLong(window_, GWL_ID));
}

DWORD Control::Style() const {
    return static_cast<DWORD>(GetWindowLong(window_, GWL_STYLE));
}

bool Control::IsEnabled() const {
    return IsWindowEnabled(window_);
}

bool Control::HasFocus() const {
    return GetFocus() == window_;
}

RECT Control::Client() const {
    RECT client;
    GetClientRect(window_, &client);
    return client;
}

HFONT Control::Font() const {
    return font_ ? font_ : InterfaceFont();
}

void Control::Redraw() {
    if (!isClear_) {
        InvalidateRect(window_, nullptr, FALSE);
        return;
    }
    // What shows through has to be painted again first, and that is the parent's.
    RECT place;
    GetWindowRect(window_, &place);
    // With a null source window this turns the rectangle's two corners from screen into parent
    // coordinates, which RedrawWindow expects.
    MapWindowPoints(nullptr, Parent(), reinterpret_cast<POINT*>(&place), 2);
    RedrawWindow(Parent(), &place, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

int Control::AskRowHeight(UINT controlType, int usual) const {
    // The usual height goes in as the preset answer, so a parent that ignores the message leaves
    // it standing.
    MEASUREITEMSTRUCT item{controlType,
                           static_cast<UINT>(Id()),
                           0,
                           static_cast<UINT>(Client().right),
                           static_cast<UINT>(usual),
                           0};
    SendMessage(Parent(), WM_MEASUREITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
    const int height = static_cast<int>(item.itemHeight);
    return height > 0 ? height : usual;
}

int Control::WheelDistance(WPARAM wParam, int line) {
    UINT lines = 0;
    SystemParametersInfo(SPI_GETWHEELSCROLLLINES, 0, &lines, 0);
    // Multiplies before dividing so that part notches count: with 3 lines of 16, a notch of 120
    // gives 48 and a half notch of 60 gives 24. The cast keeps the sign, negative for scrolling
    // down.
    return static_cast<int16_t>(HIWORD(wParam)) * static_cast<int>(lines) * line / WHEEL_DELTA;
}

int Control::FindScrollPosition(bool isVertical, int code, int line, int page) const {
    SCROLLINFO info{sizeof info, SIF_ALL, 0, 0, 0, 0, 0};
    GetScrollInfo(window_, isVertical ? SB_VERT : SB_HORZ, &info);
    switch (code) {
    case SB_LINEUP:
        return info.nPos - line;
    case SB_LINEDOWN:
        return info.nPos + line;
    case SB_PAGEUP:
        return info.nPos - page;
    case SB_PAGEDOWN:
        return info.nPos + page;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        // Taken from the scroll bar, since the message itself carries only 16 bits of the
        // position.
        return info.nTrackPos;
    case SB_TOP:
        return 0;
    case SB_BOTTOM:
        return info.nMax;
    default:
        return info.nPos;
    }
}

LRESULT Control::NotifyCommand(int code) const {
    // The id is in the low word and the code in the high word, as ComboBox::HandleCommand receives
    // them.
    return SendMessage(Parent(), WM_COMMAND,
                       MAKELONG(static_cast<WORD>(Id()), static_cast<WORD>(code)),
                       reinterpret_cast<LPARAM>(window_));
}

LRESULT Control::Notify(int code) const {
    NMHDR header{};
    return SendNotification(code, header);
}

// Overwrites the header and leaves the rest of a longer record alone. Notify casts the record to
// NMHDR, so the header has to be its first member.
LRESULT Control::SendNotification(int code, NMHDR& header) const {
    header = {window_, static_cast<UINT_PTR>(Id()), static_cast<UINT>(code)};
    return SendMessage(Parent(), WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

HBRUSH Control::AskColours(UINT message, HDC dc) {
    const LRESULT brush = SendMessage(Parent(), message, reinterpret_cast<WPARAM>(dc),
                                      reinterpret_cast<LPARAM>(window_));
    // A parent that answers 0 has no brush of its own; the default procedure then sets the usual
    // colours.
    if (brush) return reinterpret_cast<HBRUSH>(brush);
    return reinterpret_cast<HBRUSH>(DefWindowProc(Parent(), message, reinterpret_cast<WPARAM>(dc),
                                                  reinterpret_cast<LPARAM>(window_)));
}

void Control::FillBackground(UINT message, HDC dc, const RECT& place) {
    const HBRUSH brush = AskColours(message, dc);
    // Redraw reads this: with the null brush, old pixels would stay unless the parent paints
    // first.
    isClear_ = brush == GetStockObject(NULL_BRUSH);
    if (!isClear_) FillRect(dc, &place, brush);
}

void Control::PrepareCorners(UINT message, HDC dc, const RECT& place) {
    const bool isBlank = GetWindowLong(Parent(), GWL_STYLE) & WS_CLIPCHILDREN;
    if (isBlank) return FillBackground(message, dc, place); // the parent does not paint here
    // The brush is not needed, but the call also sets the text colours in the DC.
    AskColours(message, dc);
    isClear_ = true;
}

} // namespace platform
