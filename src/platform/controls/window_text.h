#pragma once

#include <string>

#include "platform/types.h"

namespace platform {

std::u16string TextOf(HWND window); // the whole text, as GetWindowText gives it

} // namespace platform
