#pragma once

#include <string>

#include "platform/types.h"

namespace platform {

// Asks for a short text; empty when the user cancels.
std::u16string AskForName(HWND owner, const WCHAR* title, const WCHAR* question);

} // namespace platform
