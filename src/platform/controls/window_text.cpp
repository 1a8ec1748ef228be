/*
 * Makes room for one unit beyond the reported length, for the closing zero, then trims to what was
 * copied.
 */
#include "platform/controls/window_text.h"

#include "platform/window.h"

namespace platform {

std::u16string TextOf(HWND window) {
    const int length = GetWindowTextLength(window);
    std::u16string text(static_cast<size_t>(length) + 1, 0);
    text.resize(static_cast<size_t>(GetWindowText(window, text.data(), length + 1)));
    return text;
}

} // namespace platform
