#pragma once

class GuiScrollBar;
enum class ScrollCode;

// Hears of the user's moves of a scroll-bar control.
class ScrollbarCallback {
public:
    virtual void OnScrollBar(GuiScrollBar* bar, ScrollCode code, int position) = 0;

protected:
    ~ScrollbarCallback() = default;
};
