#pragma once

#include "gui/managed_window.h"

// A plain window inside another one, which it paints and handles by itself.
class ChildWindow : public ManagedWindow {
public:
    explicit ChildWindow(GuiWindow* owner) : owner_(owner) {}
    ChildWindow(GuiWindow* owner, int x, int y, int width, int height, DWORD style, int id = 0);

    GuiWindow* GetOwner() const { return owner_; }

    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;

private:
    GuiWindow* owner_;
};
