#pragma once

#include <string>

#include "platform/controls/control.h"

namespace platform {

// msctls_hotkey32: shows the key combination that is pressed in it.
class HotKey : public Control {
protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;

private:
    void Take(int key, LPARAM lParam);
    std::u16string Name() const;

    WORD key_ = 0; // the key in the low byte, HOTKEYF_ bits in the high one
};

} // namespace platform
