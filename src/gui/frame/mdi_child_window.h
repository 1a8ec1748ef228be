#pragma once

#include "gui/frame/gui_overlapped_window.h"

class MDIFrameWindow;

// A document in the frame.
class MDIChildWindow : public GuiOverlappedWindow {
public:
    enum ShowState { kNormal, kMinimized, kMaximized };

    // Places and sizes may be CW_USEDEFAULT. The flags are those of GuiOverlappedWindow.
    MDIChildWindow(MDIFrameWindow* frame, const String& title, int x, int y, int width, int height,
                   ShowState state, bool wantsScrollBars, int scrollFlags);

    MDIFrameWindow* GetFrame() const { return frame_; }

    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;

private:
    MDIFrameWindow* frame_;
    bool dropsSystemChar_ = false; // the key before it was handled
};
