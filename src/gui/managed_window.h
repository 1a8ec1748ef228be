#pragma once

#include "gui/event_window.h"

// A window that the user sees as one: a frame, a document, a tool window, a dialog.
class ManagedWindow : public EventWindow {
public:
    using EventWindow::EventWindow;

    enum Answer { kYes, kNo, kCancel };
    bool AskYesNo(const String& question);
    Answer AskYesNoCancel(const String& question);

    void ShowMaximized();
    void Restore();
    void Minimize();
    bool IsMinimized() const;
    void SetTitle(const String& title, bool isModified); // "Score*"
    void OpenMenuBarByKeyboard();

    ManagedWindow* GetManagedWindow() override { return this; }
    int QueryManagedWindow(int) override { return 0; }

    virtual void OnActivate() {}
    virtual void OnDeactivate() {}
};
