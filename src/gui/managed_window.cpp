#include "gui/managed_window.h"

#include "gui/message_box.h"
#include "platform/dialogs.h"
#include "platform/window.h"

bool ManagedWindow::AskYesNo(const String& question) {
    return ShowMessageBox(handle_, question, MB_ICONQUESTION | MB_YESNO) == IDYES;
}

ManagedWindow::Answer ManagedWindow::AskYesNoCancel(const String& question) {
    switch (ShowMessageBox(handle_, question, MB_ICONQUESTION | MB_YESNOCANCEL)) {
    case IDYES:
        return kYes;
    case IDNO:
        return kNo;
    }
    return kCancel;
}

void ManagedWindow::ShowMaximized() {
    ShowWindow(handle_, SW_SHOWMAXIMIZED);
}

void ManagedWindow::Restore() {
    ShowWindow(handle_, SW_RESTORE);
}

void ManagedWindow::Minimize() {
    ShowWindow(handle_, SW_MINIMIZE);
}

bool ManagedWindow::IsMinimized() const {
    return IsIconic(handle_);
}

void ManagedWindow::SetTitle(const String& title, bool isModified) {
    SetText(isModified ? title + u'*' : title);
}

void ManagedWindow::OpenMenuBarByKeyboard() {
    constexpr LPARAM kAltPressed = 0x20380001;
    constexpr LPARAM kAltReleased = 0xC0380001;
    PostMessage(handle_, WM_SYSKEYDOWN, VK_MENU, kAltPressed);
    PostMessage(handle_, WM_SYSKEYUP, VK_MENU, kAltReleased);
}
