#include "gui/gui_window.h"

#include "core/logging/errors.h"
#include "gui/managed_window.h"
#include "platform/base.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/window.h"

#include <vector>

namespace {

constexpr UINT kKeepsOrder = SWP_NOZORDER | SWP_NOACTIVATE;

String TextOf(HWND window) {
    const int length = GetWindowTextLength(window);
    if (length <= 0) return String();
    std::vector<WChar> text(static_cast<size_t>(length) + 1);
    return String(text.data(), ::GetWindowText(window, text.data(), length + 1));
}

RECT Mapped(HWND from, HWND to, RECT rectangle) {
    MapWindowPoints(from, to, reinterpret_cast<POINT*>(&rectangle), 2);
    return rectangle;
}

} // namespace

GuiWindow::GuiWindow(const GuiWindow& dialog, int controlId)
    : handle_(dialog.GetControl(controlId)) {}

GuiWindow::~GuiWindow() {
    DestroyOwnedWindow();
}

void GuiWindow::OwnWindow(HWND handle) {
    handle_ = handle;
    isManaged_ = handle != nullptr;
}

void GuiWindow::DestroyOwnedWindow() {
    if (!isManaged_ || !IsLiveWindow()) return;
    isBeingDestroyed_ = true;
    DestroyWindow(handle_);
}

bool GuiWindow::IsLiveWindow() const {
    return handle_ && IsWindow(handle_);
}

int GuiWindow::GetHeight() const {
    const RECT frame = GetScreenRectangle();
    return frame.bottom - frame.top;
}

int GuiWindow::GetWidth() const {
    const RECT frame = GetScreenRectangle();
    return frame.right - frame.left;
}

RECT GuiWindow::GetRectInParent() const {
    return Mapped(nullptr, GetParent(handle_), GetScreenRectangle());
}

POINT GuiWindow::GetWindowRectangle() const {
    const RECT frame = GetScreenRectangle();
    return {frame.left, frame.top};
}

RECT GuiWindow::GetScreenRectangle() const {
    RECT frame{};
    GetWindowRect(handle_, &frame);
    return frame;
}

RECT GuiWindow::GetClientRectangle() const {
    RECT client{};
    GetClientRect(handle_, &client);
    return client;
}

void GuiWindow::SetPosition(int x, int y) {
    if (handle_) SetWindowPos(handle_, nullptr, x, y, 0, 0, kKeepsOrder | SWP_NOSIZE);
}

void GuiWindow::SetPositionInParent(int x, int y) {
    SetPosition(x, y);
}

void GuiWindow::SetSize(int width, int height) {
    if (handle_) SetWindowPos(handle_, nullptr, 0, 0, width, height, kKeepsOrder | SWP_NOMOVE);
}

void GuiWindow::SetBounds(int x, int y, int width, int height) {
    if (handle_) SetWindowPos(handle_, nullptr, x, y, width, height, kKeepsOrder);
}

void GuiWindow::SetClientSize(int width, int height) {
    const RECT client = GetClientRectangle();
    SetSize(GetWidth() - client.right + width, GetHeight() - client.bottom + height);
}

RECT GuiWindow::ClientToScreenRect(const RECT& rectangle) const {
    return Mapped(handle_, nullptr, rectangle);
}

POINT GuiWindow::ClientToScreenPoint(POINT point) const {
    ClientToScreen(handle_, &point);
    return point;
}

RECT GuiWindow::ScreenToClientRect(const RECT& rectangle) const {
    return Mapped(nullptr, handle_, rectangle);
}

POINT GuiWindow::ScreenToClientPoint(POINT point) const {
    ScreenToClient(handle_, &point);
    return point;
}

POINT GuiWindow::GetCursorPosition() const {
    POINT point{};
    GetCursorPos(&point);
    return ScreenToClientPoint(point);
}

RECT GuiWindow::PixelsToDialogUnits(const RECT& pixels) const {
    RECT base{0, 0, 4, 8};
    MapDialogRect(handle_, &base);
    return {MulDiv(pixels.left, 4, base.right), MulDiv(pixels.top, 8, base.bottom),
            MulDiv(pixels.right, 4, base.right), MulDiv(pixels.bottom, 8, base.bottom)};
}

void GuiWindow::Show() {
    ShowWindow(handle_, SW_SHOW);
}

void GuiWindow::Hide() {
    ShowWindow(handle_, SW_HIDE);
}

bool GuiWindow::IsVisible() const {
    return IsWindowVisible(handle_);
}

void GuiWindow::Enable(bool isEnabled) {
    EnableWindow(handle_, isEnabled);
}

void GuiWindow::SetFocus() {
    ::SetFocus(handle_);
}

bool GuiWindow::HasFocus() const {
    return handle_ && GetFocus() == handle_;
}

void GuiWindow::SetText(const String& text) {
    SetWindowText(handle_, ToPlatformLineEnds(text).Chars());
}

String GuiWindow::GetText() const {
    return TextOf(handle_);
}

int GuiWindow::GetTextLength() const {
    return GetText().Length();
}

void GuiWindow::SetTranslucent(bool isTranslucent) {
    SetLayeredAlpha(isTranslucent ? 224 : 255);
}

void GuiWindow::SetLayeredAlpha(int alpha) {
    const LONG_PTR style = GetWindowLong(handle_, GWL_EXSTYLE);
    if (alpha != 255) {
        SetWindowLong(handle_, GWL_EXSTYLE, style | WS_EX_LAYERED);
        SetLayeredWindowAttributes(handle_, 0, static_cast<BYTE>(alpha), LWA_ALPHA);
        return;
    }
    SetWindowLong(handle_, GWL_EXSTYLE, style & ~static_cast<LONG_PTR>(WS_EX_LAYERED));
    RedrawWindow(handle_, nullptr, nullptr,
                 RDW_FRAME | RDW_UPDATENOW | RDW_NOCHILDREN | RDW_INTERNALPAINT | RDW_INVALIDATE);
    InvalidateRect(handle_, nullptr, TRUE);
    UpdateWindow(handle_);
}

DWORD GuiWindow::GetContextHelpId() const {
    return GetWindowContextHelpId(handle_);
}

void GuiWindow::SetContextHelpId(DWORD id) {
    SetWindowContextHelpId(handle_, id);
}

void GuiWindow::Redraw(const RECT& client, bool now) {
    InvalidateRect(handle_, &client, TRUE);
    if (now) UpdateWindow(handle_);
}

void GuiWindow::SetRedraw(bool isOn) {
    SendMessage(handle_, WM_SETREDRAW, isOn, 0);
    if (isOn) InvalidateRect(handle_, nullptr, TRUE); // what changed meanwhile
}

void GuiWindow::ScrollContents(int dx, int dy, bool now) {
    ScrollWindow(handle_, dx, dy, nullptr, nullptr);
    if (now) UpdateWindow(handle_);
}

HWND GuiWindow::FindControl(int id) const {
    return GetDlgItem(handle_, id);
}

HWND GuiWindow::GetControl(int id) const {
    const HWND control = FindControl(id);
    // A box that isn't there would answer "off", and whoever stores that changes a setting.
    if (!control && IsLiveWindow())
        LogAssertion(FormatText(u"Dialog %u has no control %d", GetContextHelpId(), id));
    return control;
}

// A text that stands there already stays, and with it what is selected in the field.
void GuiWindow::SetControlText(int id, const String& text) {
    const HWND control = GetControl(id);
    const String shown = ToPlatformLineEnds(text);
    if (TextOf(control) != shown) SetWindowText(control, shown.Chars());
}

String GuiWindow::GetControlText(int id) const {
    return TextOf(GetControl(id));
}

void GuiWindow::CheckButton(int id, bool isChecked, bool isIndeterminate) {
    SendMessage(GetControl(id), BM_SETCHECK, isIndeterminate ? BST_INDETERMINATE : isChecked, 0);
}

bool GuiWindow::IsButtonChecked(int id) const {
    return SendMessage(GetControl(id), BM_GETCHECK, 0, 0) == BST_CHECKED;
}

bool GuiWindow::IsButtonIndeterminate(int id) const {
    return SendMessage(GetControl(id), BM_GETCHECK, 0, 0) == BST_INDETERMINATE;
}

void GuiWindow::EnableControl(int id, bool isEnabled) {
    EnableWindow(GetControl(id), isEnabled);
}

bool GuiWindow::IsEnabled(int id) const {
    return IsWindowEnabled(GetControl(id));
}

void GuiWindow::ShowControl(int id, bool isShown) {
    ShowWindow(GetControl(id), isShown ? SW_SHOW : SW_HIDE);
}

int GuiWindow::QueryManagedWindow(int value) {
    ManagedWindow* const managed = GetManagedWindow();
    return managed ? managed->QueryManagedWindow(value) : 0;
}

String ToPlatformLineEnds(const String& text) {
    if (text.FindFirst(u'\n') < 0) return text;
    String result;
    result.Reserve(text.Length() + 16);
    WChar previous = 0;
    for (const WChar unit : text) {
        if (unit == u'\n' && previous != u'\r') result += u'\r';
        result += unit;
        previous = unit;
    }
    return result;
}
