/*
 * Opens a file through the desktop, or the parameters when the program named is notepad, and
 * answers 33 or 31, on either side of the 32 that callers compare with.
 */
#include "core/system/desktop_open.h"
#include "platform/shell.h"

#include <string_view>

HINSTANCE ShellExecute(HWND, const WCHAR*, const WCHAR* file, const WCHAR* parameters, const WCHAR*,
                       int) {
    if (file && parameters && std::u16string_view(file) == u"notepad") file = parameters;
    constexpr uintptr_t kStarted = 33;
    bool opened = file && OpenInDesktop(file);
    return reinterpret_cast<HINSTANCE>(opened ? kStarted : SE_ERR_NOASSOC);
}
