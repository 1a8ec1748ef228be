#pragma once

#include "platform/controls/control.h"
#include "platform/window/scroll_bar_part.h"

namespace platform {

// ScrollBar: a scroll bar as a window of its own.
class ScrollBarControl : public Control, private ScrollBarPart::Look {
public:
    ScrollBarPart& Bar() { return bar_; }

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;

private:
    bool IsVertical() const;
    LRESULT SetPosition(int position, bool redraw);
    void HandleKey(int key);
    void Redraw() override { Control::Redraw(); }

    ScrollBarPart bar_;
};

} // namespace platform
