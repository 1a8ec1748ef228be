/*
 * Turns a static control into one that the program draws and that hears the left mouse button.
 * Both constructors subclass the window, so that HandleControlMessage gets its messages and hands
 * them to OnPaint and the mouse handlers. Painting reaches OnPaint only after
 * SetDrawingEnabled(true).
 */
#include "gui/controls/owner_draw_control.h"

#include "gui/surfaces/window_paint_surface.h"
#include "platform/controls.h"
#include "platform/window.h"

OwnerDrawControl::OwnerDrawControl(EventWindow* dialog, int id) : SubclassedControl(dialog, id) {
    Subclass();
}

OwnerDrawControl::OwnerDrawControl(EventWindow* parent, int id, const String& text, int x, int y,
                                   int width, int height, int style)
    : SubclassedControl(parent, id, NoWindowYet()) {
    // WS_EX_TRANSPARENT makes the platform paint this window after the siblings beneath it.
    CreateControl(u"static", text, WS_CHILD | WS_VISIBLE | SS_OWNERDRAW, x, y, width, height,
                  style & kUnderSiblings ? WS_EX_TRANSPARENT : 0);
    Subclass();
}

LRESULT OwnerDrawControl::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // A mouse handler may destroy the control, so the handle is kept for the check before the base
    // class is called.
    const HWND window = handle_;
    const int x = GET_X_LPARAM(lParam), y = GET_Y_LPARAM(lParam);
    switch (message) {
    case WM_PAINT:
        if (!isDrawingEnabled_) break;
        {
            WindowPaintSurface surface(window);
            OnPaint(surface);
        }
        // The base class must not see this message, or the control would paint as well.
        return 0;
    case WM_LBUTTONDOWN:
        OnMouseDown(kLeftButton, KeyCode::ModifiersOfMouse(wParam), x, y);
        // A press also counts as a move to the same place, so a handler that follows the pointer
        // acts at once and not only at the next move.
        if (IsStillThere(window)) OnMouseMove(kLeftButton, KeyCode::ModifiersOfMouse(wParam), x, y);
        break;
    case WM_MOUSEMOVE:
        // The button is passed with every move, held or not, so it does not show that it is down.
        OnMouseMove(kLeftButton, KeyCode::ModifiersOfMouse(wParam), x, y);
        break;
    case WM_LBUTTONUP:
        OnMouseUp(kLeftButton, KeyCode::ModifiersOfMouse(wParam), x, y);
        break;
    }
    if (!IsStillThere(window)) return 0;
    return SubclassedControl::HandleControlMessage(message, wParam, lParam);
}
