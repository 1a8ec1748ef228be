#include "gui/frame/mdi_frame_window.h"

#include "gui/frame/full_screen_mode.h"
#include "gui/frame/mdi_client_window.h"
#include "gui/menus/gui_menu.h"
#include "gui/window_classes.h"
#include "gui/window_procedure.h"
#include "platform/mdi.h"
#include "platform/menus.h"
#include "platform/shell.h"
#include "platform/window.h"

MDIFrameWindow::MDIFrameWindow(const String& title) {
    if (!Create(kFrameWindowClass, title, WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN, CW_USEDEFAULT,
                CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, nullptr, nullptr,
                WS_EX_ACCEPTFILES | WS_EX_CONTEXTHELP, this))
        return;
    DragAcceptFiles(handle_, TRUE);
}

MDIFrameWindow::~MDIFrameWindow() {
    fullScreen_.reset();
    DestroyOwnedWindow(); // with the documents, while their client's object is still there
}

void MDIFrameWindow::TakeWindow(HWND window) {
    BindWindow(window);
    client_ = std::make_unique<MDIClientWindow>(this);
}

bool MDIFrameWindow::IsDocumentMaximized() const {
    return client_ && client_->IsActiveMaximized();
}

void MDIFrameWindow::SetFrameMenu(GuiMenu* menu, int windowMenuPosition) {
    SetMenu(menu);
    if (!menu) return;
    menu->SetFrame(this);
    client_->SetFrameMenu(*menu, windowMenuPosition);
    DrawMenuBar();
}

void MDIFrameWindow::DrawMenuBar() {
    ::DrawMenuBar(handle_);
}

void MDIFrameWindow::SetFullScreen(bool isOn) {
    if (isOn == IsFullScreen()) return;
    if (isOn)
        fullScreen_ = std::make_unique<FullScreenMode>(*this);
    else
        fullScreen_.reset();
}

bool MDIFrameWindow::IsMenuStripShown() const {
    return fullScreen_ && fullScreen_->IsMenuShown();
}

void MDIFrameWindow::OnStripCommand() {
    if (fullScreen_) fullScreen_->HideMenu();
}

LRESULT MDIFrameWindow::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                      bool& callDefault) {
    if (message == WM_SIZE) {
        callDefault = false; // the frame gives the documents' area its place itself
    }
    return GuiOverlappedWindow::HandleMessage(window, message, wParam, lParam, callDefault);
}

LRESULT FrameWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_CREATE) {
        const auto& record = *reinterpret_cast<const CREATESTRUCT*>(lParam);
        if (auto* const frame = static_cast<MDIFrameWindow*>(record.lpCreateParams))
            frame->TakeWindow(window);
        return 0;
    }
    const auto* const frame = static_cast<MDIFrameWindow*>(FindWindowObject(window));
    const HWND client = frame && frame->GetClient() ? frame->GetClient()->GetHandle() : nullptr;
    if (message == WM_GETMINMAXINFO) {
        const LRESULT answer = DefFrameProc(window, client, message, wParam, lParam);
        AskFullScreenGeometry(window, lParam, true);
        return answer;
    }
    bool callDefault = true;
    const LRESULT answer = HandleByObject(window, message, wParam, lParam, callDefault);
    return callDefault ? DefFrameProc(window, client, message, wParam, lParam) : answer;
}
