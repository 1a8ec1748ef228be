#pragma once

#include "gui/gui_control_window.h"

template <typename T>
class TVArray;

// The line of texts at the bottom of a window.
class StatusBar : public GuiControlWindow {
public:
    explicit StatusBar(EventWindow* parent, int id = 0);

    void SetParts(const TVArray<int>& rightEdges); // -1: up to the end
    void SetText(int part, const String& text);
    void SetPopOutText(int part, const String& text);
    // One text in place of the parts, until EndSimple.
    void SetSimpleText(const String& text);
    void EndSimple();

private:
    void Send(UINT message, WPARAM wParam, LPARAM lParam);
};
