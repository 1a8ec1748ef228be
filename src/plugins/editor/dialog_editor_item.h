#pragma once

#include "core/text/utf16_string.h"
#include "platform/types.h"

// A control on the design surface of the dialog editor.
struct DialogEditorItem {
    String className;
    String caption;
    DWORD style = 0;
    int x = 0; // pixels, from the surface's corner
    int y = 0;
    int width = 0;
    int height = 0;
    int controlId = 0;
    intptr_t userData = 0; // whatever the editor keeps of it
    HWND window = nullptr; // set by the surface
};
