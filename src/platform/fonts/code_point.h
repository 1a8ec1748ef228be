#pragma once

namespace platform {

// Half a surrogate pair stands for itself.
struct CodePoint {
    char32_t character;
    int length; // in 16-bit units
};

inline CodePoint ReadCodePoint(const char16_t* text, int length) {
    const bool isPair = length > 1 && (text[0] & 0xFC00) == 0xD800 && (text[1] & 0xFC00) == 0xDC00;
    if (!isPair) return {text[0], 1};
    return {0x10000 + (char32_t(text[0] & 0x3FF) << 10) + (text[1] & 0x3FF), 2};
}

} // namespace platform
