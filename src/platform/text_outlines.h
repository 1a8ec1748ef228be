#pragma once

// Shapes of texts, for files that can't hold their letters.

#include "platform/gdi/path.h"
#include "platform/types.h"

#include <string_view>

// In the font that is selected, from (0, 0) on the baseline, y down.
platform::Path GetTextOutline(HDC dc, std::u16string_view text);
