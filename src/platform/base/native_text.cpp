#include "platform/base/native_text.h"

#include <array>

namespace {

constexpr char32_t kEscapedByte = 0xDC00; // added to a byte that is no part of a character

bool IsHigh(char32_t unit) {
    return unit >= 0xD800 && unit < 0xDC00;
}

bool IsLow(char32_t unit) {
    return unit >= 0xDC00 && unit < 0xE000;
}

void AppendBytes(std::string& bytes, char32_t character) {
    if (character < 0x80) {
        bytes += static_cast<char>(character);
        return;
    }
    const int following = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    constexpr std::array<int, 4> kLead = {0, 0xC0, 0xE0, 0xF0};
    bytes += static_cast<char>(kLead[following] | character >> 6 * following);
    for (int i = following - 1; i >= 0; --i)
        bytes += static_cast<char>(0x80 | (character >> 6 * i & 0x3F));
}

// The character at the start of the bytes and how many it takes; 0 bytes when there is none.
struct Decoded {
    char32_t character;
    size_t size;
};

Decoded Decode(std::string_view bytes) {
    const auto first = static_cast<unsigned char>(bytes[0]);
    if (first < 0x80) return {first, 1};
    const size_t size = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    constexpr std::array<char32_t, 5> kSmallest = {0, 0, 0x80, 0x800, 0x10000};
    if (first < 0xC0 || first > 0xF4 || bytes.size() < size) return {0, 0};
    char32_t character = first & (0x7F >> size);
    for (size_t i = 1; i < size; ++i) {
        const auto byte = static_cast<unsigned char>(bytes[i]);
        if ((byte & 0xC0) != 0x80) return {0, 0};
        character = character << 6 | (byte & 0x3F);
    }
    const bool sound = character >= kSmallest[size] && character < 0x110000 && !IsHigh(character) &&
                       !IsLow(character);
    return sound ? Decoded{character, size} : Decoded{0, 0};
}

} // namespace

std::string ToNative(std::u16string_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        const char32_t unit = text[i];
        if (IsHigh(unit) && i + 1 < text.size() && IsLow(text[i + 1]))
            AppendBytes(bytes, 0x10000 + ((unit - 0xD800) << 10) + (text[++i] - 0xDC00));
        else if (unit >= kEscapedByte + 0x80 && unit < kEscapedByte + 0x100)
            bytes += static_cast<char>(unit - kEscapedByte);
        else
            AppendBytes(bytes, unit);
    }
    return bytes;
}

std::string ToNative(const char16_t* text) {
    return text ? ToNative(std::u16string_view(text)) : std::string();
}

std::u16string FromNative(std::string_view bytes) {
    std::u16string text;
    text.reserve(bytes.size());
    while (!bytes.empty()) {
        const auto [character, size] = Decode(bytes);
        if (size == 0)
            text += static_cast<char16_t>(kEscapedByte + static_cast<unsigned char>(bytes[0]));
        else if (character < 0x10000)
            text += static_cast<char16_t>(character);
        else {
            text += static_cast<char16_t>(0xD7C0 + (character >> 10));
            text += static_cast<char16_t>(0xDC00 | (character & 0x3FF));
        }
        bytes.remove_prefix(size == 0 ? 1 : size);
    }
    return text;
}
