#pragma once

#include "platform/types.h"

namespace platform {

// Adds a control to a dialog that is laid out in pixels, in the dialog's font.
HWND AddControl(HWND dialog, const WCHAR* className, const WCHAR* text, DWORD style, int id,
                const RECT& place = {}, DWORD exStyle = 0);
// Gives the dialog a client area of that size, around the same middle.
void SetClientSize(HWND dialog, SIZE size);

} // namespace platform
