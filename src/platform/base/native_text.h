#pragma once

#include <string>
#include <string_view>

// File names and other texts between the editor's UTF-16 and the system's bytes. Bytes that are no
// UTF-8 become the units 0xDC80 to 0xDCFF and come back as they were.
std::string ToNative(std::u16string_view text);
std::string ToNative(const char16_t* text); // null: empty
std::u16string FromNative(std::string_view bytes);
