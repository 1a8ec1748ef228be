#pragma once

#include <string>
#include <string_view>

#include "platform/types.h"

namespace platform {

// Text as fields keep it: a line end is a single line feed.
std::u16string InsideText(std::u16string_view text);
// Answers WM_GETTEXT: as much as fits with its zero; the length copied.
LRESULT CopyOut(std::u16string_view text, WCHAR* target, size_t capacity);

void PutTextOnClipboard(HWND owner, std::u16string_view text);
std::u16string TextFromClipboard(HWND owner); // empty when there is none

} // namespace platform
