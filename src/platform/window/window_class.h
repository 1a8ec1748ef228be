#pragma once

#include "platform/types.h"

#include <string>

namespace platform {

// A registered window class.
struct WindowClass {
    std::u16string name;
    UINT style = 0;
    WNDPROC procedure = nullptr;
    int extraBytes = 0; // of each window
    HINSTANCE instance = nullptr;
    HICON icon = nullptr;
    HCURSOR cursor = nullptr;
    HBRUSH background = nullptr;
    bool isSystem = false;
    int windowCount = 0;

    static WindowClass* Find(const WCHAR* name);
    // For classes of the platform itself, which callers can neither register again nor remove.
    static void RegisterSystem(const WCHAR* name, UINT style, WNDPROC procedure,
                               int extraBytes = 0);
};

} // namespace platform
