#pragma once

#include "gui/managed_window.h"

// Base of the floating tool windows.
class GuiPopupWindow : public ManagedWindow {
public:
    enum Style {
        kThinBorder = 0x02, // unless it has a dialog frame
        kSizingBorder = 0x04,
        kCaption = 0x08,
        kSystemMenu = 0x10,
        kToolWindow = 0x20,
        kDialogFrame = 0x40,
        kClientEdge = 0x200,
    };

    GuiPopupWindow(const GuiWindow* owner, const String& title, int x, int y, int width, int height,
                   int style);
    GuiPopupWindow(const String& title, int x, int y, int width, int height, int style)
        : GuiPopupWindow(nullptr, title, x, y, width, height, style) {}

    // The owner gets the window's commands in its place, a little later.
    void SetForwardCommands(bool isOn) { forwardsCommands_ = isOn; }

    virtual bool OnEraseBackground(HDC) { return false; } // true: done

    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;

protected:
    GuiPopupWindow() = default; // for those with a window class of their own

private:
    bool forwardsCommands_ = false;
};
