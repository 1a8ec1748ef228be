#pragma once

#include "gui/gui_control_window.h"
#include "gui/scrollbar_callback.h"

// A scroll bar that is a control of its own, not the edge of a window.
class GuiScrollBar : public GuiControlWindow {
public:
    GuiScrollBar(EventWindow* dialog, int id, ScrollbarCallback* callback)
        : GuiControlWindow(dialog, id), callback_(callback) {}
    GuiScrollBar(EventWindow* parent, int id, ScrollbarCallback* callback, int x, int y, int width,
                 int height, bool isVertical);

    // The thumb is as long as the page is of the range, whose end does not belong to it.
    void SetRange(int minimum, int maximum, int pageSize);
    void GetRange(int& minimum, int& maximum, int& pageSize) const;
    void SetPosition(int position);
    using GuiControlWindow::SetPosition;
    int GetPosition() const;
    int GetTrackPosition() const; // of the thumb while it is dragged; -1: unknown

    void OnParentScroll(ScrollCode code, int position) override;

private:
    ScrollbarCallback* callback_;
};
