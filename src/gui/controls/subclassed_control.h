#pragma once

#include "gui/gui_control_window.h"

// A control of the platform whose messages come to its object first.
class SubclassedControl : public GuiControlWindow {
public:
    ~SubclassedControl() override;

protected:
    using GuiControlWindow::GuiControlWindow;

    // Does nothing without a window, or when it was done already.
    void Subclass();
    virtual void Unsubclass();
    // What the object does not keep for itself, the control does: call this one for it.
    virtual LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam);
    // False once a listener has taken the object away; then nothing of it may be touched.
    bool IsStillThere(HWND window) const { return FindWindowObject(window) == this; }
    // What a control does with a message by itself.
    static LRESULT CallClassProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

private:
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    void LeaveWindow();

    WNDPROC previous_ = nullptr;
};
