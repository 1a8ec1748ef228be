#include "gui/controls/subclassed_control.h"

#include "gui/window_procedure.h"
#include "platform/window.h"

SubclassedControl::~SubclassedControl() {
    SubclassedControl::Unsubclass();
}

void SubclassedControl::Subclass() {
    if (!handle_ || previous_) return;
    previous_ = reinterpret_cast<WNDPROC>(
        SetWindowLong(handle_, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(&Procedure)));
}

void SubclassedControl::Unsubclass() {
    if (!previous_) return;
    // Somebody else may have come in between: then the procedure stays, and does nothing.
    if (GetWindowLong(handle_, GWL_WNDPROC) == reinterpret_cast<LONG_PTR>(&Procedure))
        SetWindowLong(handle_, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(previous_));
    previous_ = nullptr;
}

LRESULT SubclassedControl::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    return previous_ ? CallWindowProc(previous_, handle_, message, wParam, lParam) : 0;
}

// The control's last messages go to it alone.
void SubclassedControl::LeaveWindow() {
    Unsubclass();
    UnbindWindow();
}

LRESULT SubclassedControl::CallClassProcedure(HWND window, UINT message, WPARAM wParam,
                                              LPARAM lParam) {
    WChar name[64];
    WNDCLASS record{};
    GetClassName(window, name, 64);
    if (!GetClassInfo(nullptr, name, &record)) return 0;
    return CallWindowProc(record.lpfnWndProc, window, message, wParam, lParam);
}

LRESULT SubclassedControl::Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const control = dynamic_cast<SubclassedControl*>(FindWindowObject(window));
    if (!control || !control->previous_) return CallClassProcedure(window, message, wParam, lParam);
    if (message == WM_DESTROY) {
        control->LeaveWindow();
        return CallClassProcedure(window, message, wParam, lParam);
    }
    try {
        return control->HandleControlMessage(message, wParam, lParam);
    } catch (...) {
        ShowCaughtException();
        return 0;
    }
}
