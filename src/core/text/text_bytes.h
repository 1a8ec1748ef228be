#pragma once

#include <cstddef>

#include "core/text/utf16_string.h"

// Text as files hold it: UTF-16 after a byte-order mark, else 8-bit text, which is UTF-8 or, when
// it is no valid UTF-8, Western (1252).

constexpr WChar kByteOrderMark = 0xFEFF;

String DecodeFileText(const void* bytes, size_t count);
bool StartsWithUtf16Mark(const void* bytes, size_t count);
String DecodeUtf16(const void* bytes, size_t count, bool isBigEndian);
