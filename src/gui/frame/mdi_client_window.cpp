#include "gui/frame/mdi_client_window.h"

#include "gui/application/gui_application.h"
#include "gui/menus/gui_menu.h"
#include "platform/mdi.h"
#include "platform/window.h"

namespace {

constexpr int kClientId = 3244;
constexpr UINT kFirstDocumentId = 10000;
constexpr UINT kMostDocuments = 1000;

WNDPROC previousProcedure = nullptr;

// The frame hears the keys too when no document takes them.
LRESULT ClientProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_KEYDOWN || message == WM_KEYUP || message == WM_CHAR)
        PostMessage(GetParent(window), message, wParam, lParam);
    return CallWindowProc(previousProcedure, window, message, wParam, lParam);
}

} // namespace

MDIClientWindow::MDIClientWindow(EventWindow* frame)
    : GuiControlWindow(frame, kClientId, NoWindowYet()) {
    CLIENTCREATESTRUCT wish{nullptr, kFirstDocumentId};
    const RECT area = frame->GetClientRectangle();
    if (!Create(u"MDICLIENT", String(),
                WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS | WS_VSCROLL | WS_HSCROLL, 0, 0,
                area.right, area.bottom, frame,
                reinterpret_cast<HMENU>(static_cast<intptr_t>(kClientId)), WS_EX_CLIENTEDGE, &wish))
        return;
    if (GuiApplication* const application = GetApplication()) application->SetMDIClient(this);
    previousProcedure = reinterpret_cast<WNDPROC>(
        SetWindowLong(handle_, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(ClientProcedure)));
    Show();
}

MDIClientWindow::~MDIClientWindow() {
    GuiApplication* const application = GetApplication();
    if (application && application->GetMDIClient() == this) application->SetMDIClient(nullptr);
}

bool MDIClientWindow::IsDocumentItem(int id) {
    return static_cast<UINT>(id) - kFirstDocumentId < kMostDocuments;
}

void MDIClientWindow::TileHorizontally() {
    SendMessage(handle_, WM_MDITILE, MDITILE_HORIZONTAL, 0);
}

void MDIClientWindow::TileVertically() {
    SendMessage(handle_, WM_MDITILE, MDITILE_VERTICAL, 0);
}

void MDIClientWindow::Cascade() {
    SendMessage(handle_, WM_MDICASCADE, 0, 0);
}

void MDIClientWindow::ArrangeIcons() {
    SendMessage(handle_, WM_MDIICONARRANGE, 0, 0);
}

void MDIClientWindow::CloseAll() {
    while (const HWND document = GetWindow(handle_, GW_CHILD))
        SendMessage(handle_, WM_MDIDESTROY, reinterpret_cast<WPARAM>(document), 0);
}

void MDIClientWindow::Close(const GuiWindow& document) {
    SendMessage(handle_, WM_MDIDESTROY, reinterpret_cast<WPARAM>(document.GetHandle()), 0);
}

HWND MDIClientWindow::GetActive() const {
    return reinterpret_cast<HWND>(SendMessage(handle_, WM_MDIGETACTIVE, 0, 0));
}

bool MDIClientWindow::HasDocuments() const {
    return GetWindow(handle_, GW_CHILD) != nullptr;
}

bool MDIClientWindow::IsActiveMaximized() const {
    BOOL isMaximized = FALSE;
    SendMessage(handle_, WM_MDIGETACTIVE, 0, reinterpret_cast<LPARAM>(&isMaximized));
    return isMaximized;
}

void MDIClientWindow::SetFrameMenu(GuiMenu& menu, int windowMenuPosition) {
    const GuiMenu* const windowMenu = menu.GetSubMenuAt(windowMenuPosition);
    SendMessage(handle_, WM_MDISETMENU, reinterpret_cast<WPARAM>(menu.GetHandle()),
                reinterpret_cast<LPARAM>(windowMenu ? windowMenu->GetHandle() : nullptr));
}

void MDIClientWindow::RefreshMenu() {
    SendMessage(handle_, WM_MDIREFRESHMENU, 0, 0);
}
