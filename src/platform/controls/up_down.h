#pragma once

#include "platform/controls/control.h"

namespace platform {

// msctls_updown32: two arrows that tell the parent to step a value, on and on while one is held.
class UpDown : public Control {
protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;

private:
    static constexpr int kNone = 0;

    bool IsHorizontal() const;
    RECT ArrowPlace(int delta) const; // of the arrow that gives -1 or +1
    int ArrowAt(POINT point) const;
    void Press(POINT point);
    void Release();
    void Step();

    int held_ = kNone; // -1 or +1
    bool isInside_ = false;
    int steps_ = 0; // since the press
};

} // namespace platform
