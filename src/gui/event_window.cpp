#include "gui/event_window.h"

#include "graphics/window_exception.h"
#include "gui/cursor.h"
#include "gui/menus/gui_menu.h"
#include "gui/message_box.h"
#include "platform/base.h"
#include "platform/dialogs.h"
#include "platform/menus.h"
#include "platform/window.h"

bool EventWindow::Create(const WChar* className, const String& title, DWORD style, int x, int y,
                         int width, int height, const GuiWindow* parent, HMENU menuOrId,
                         DWORD exStyle, void* parameter) {
    const HWND handle = CreateWindowEx(exStyle, className, title.Chars(), style, x, y, width,
                                       height, parent ? parent->GetHandle() : nullptr, menuOrId,
                                       GetModuleHandle(nullptr), parameter);
    if (!handle) {
        ReportWindowFailure(u"Could not create " + String(className));
        return false;
    }
    OwnWindow(handle);
    BindWindow(handle);
    return true;
}

void EventWindow::BindWindow(HWND handle) {
    SetHandle(handle);
    SetWindowLong(handle, GWL_USERDATA, reinterpret_cast<LONG_PTR>(this));
}

void EventWindow::UnbindWindow() {
    if (FindWindowObject(handle_) == this) SetWindowLong(handle_, GWL_USERDATA, 0);
    SetHandle(nullptr);
}

EventWindow* FindWindowObject(HWND window) {
    return window ? reinterpret_cast<EventWindow*>(GetWindowLong(window, GWL_USERDATA)) : nullptr;
}

void EventWindow::SetMenu(GuiMenu* menu) {
    menu_ = menu;
    if (handle_) ::SetMenu(handle_, menu ? menu->GetHandle() : nullptr);
}

void EventWindow::Invalidate(bool now) {
    InvalidateRect(handle_, nullptr, TRUE);
    if (now) UpdateWindow(handle_);
}

void EventWindow::ShowMessage(const String& text) {
    ShowMessageBox(handle_, text, MB_OK);
}

void EventWindow::TellWhenMouseLeaves() {
    TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, handle_, 0};
    TrackMouseEvent(&request);
}

void EventWindow::CaptureMouse() {
    SetCapture(handle_);
}

void EventWindow::ReleaseMouse() {
    if (HasCapture()) ReleaseCapture();
}

bool EventWindow::HasCapture() const {
    return handle_ && GetCapture() == handle_;
}

void EventWindow::OnGetMinMaxInfo(int&, int&, int&, int&) {}
bool EventWindow::OnWindowPosChanging(RECT&) {
    return false;
}
void EventWindow::OnSize(int, int) {}
void EventWindow::OnDisplayChange(int, int, int) {}
void EventWindow::OnPaint(WindowPaintSurface&) {}
void EventWindow::OnMeasureItem(int, int&, int&) {}
void EventWindow::OnDrawItem(int, GraphicSurface&, const RECT&, UINT, UINT_PTR) {}
bool EventWindow::OnKeyDown(KeyCode, int) {
    return true;
}
bool EventWindow::OnKeyUp(KeyCode) {
    return true;
}
bool EventWindow::OnChar(WChar) {
    return true;
}
bool EventWindow::OnAppCommand(int) {
    return false;
}
void EventWindow::OnMouseDown(int, KeyCode, int, int) {}
void EventWindow::OnMouseUp(int, KeyCode, int, int) {}
void EventWindow::OnMouseDoubleClick(int, KeyCode, int, int) {}
void EventWindow::OnMouseMove(int, KeyCode, int, int) {}
bool EventWindow::OnMouseWheel(KeyCode, int, int, int) {
    return false;
}
void EventWindow::OnContextMenu(int, int) {}
int EventWindow::OnHitTest(int, int) {
    return 0;
}
bool EventWindow::OnSetCursor() {
    Cursor::ShowArrow();
    return true;
}
bool EventWindow::OnCommand(int, int, HWND) {
    return false;
}
void EventWindow::OnScroll(bool, ScrollCode, int, EventWindow*) {}
void EventWindow::OnInitMenu(HMENU) {}
void EventWindow::OnMenuItemSelected(int) {}
LRESULT EventWindow::OnNotify(int, NMHDR*) {
    return 1;
}
bool EventWindow::OnParentCommand(int) {
    return true;
}
