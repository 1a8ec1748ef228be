/*
 * Turns the bytes of a file into a String. DecodeFileText tests for a UTF-16 mark, then for a
 * UTF-8 mark, and passes what follows the mark to DecodeUtf16 or DecodeText. Input beyond
 * kMostBytes is cut off, so that lengths fit an int.
 */
#include "core/text/text_bytes.h"

#include <algorithm>
#include <climits>
#include <string>

#include "core/text/code_page.h"

namespace {

constexpr unsigned char kUtf8Mark[] = {0xEF, 0xBB, 0xBF};
constexpr int kSystemPage = -1;
constexpr size_t kMostBytes = INT_MAX / 4; // lengths of texts are int

} // namespace

bool StartsWithUtf16Mark(const void* bytes, size_t count) {
    const auto* byte = static_cast<const unsigned char*>(bytes);
    return count >= 2 &&
           ((byte[0] == 0xFF && byte[1] == 0xFE) || (byte[0] == 0xFE && byte[1] == 0xFF));
}

String DecodeUtf16(const void* bytes, size_t count, bool isBigEndian) {
    // The division drops an odd last byte: 5 bytes give 2 units.
    const size_t length = std::min(count, kMostBytes) / sizeof(WChar);
    std::u16string units(length, u'\0'); // the bytes may stand at an odd address
    memcpy(units.data(), bytes, length * sizeof(WChar));
    // Swaps the two bytes of each unit: 0x4100 becomes 0x0041.
    if (isBigEndian)
        for (WChar& unit : units)
            unit = static_cast<WChar>(unit << 8 | unit >> 8);
    return String(units.data(), static_cast<int>(length));
}

String DecodeFileText(const void* bytes, size_t count) {
    const char* text = static_cast<const char*>(bytes);
    // The mark is left out of the text, and FE as its first byte means big-endian.
    if (StartsWithUtf16Mark(bytes, count))
        return DecodeUtf16(text + 2, count - 2, text[0] == '\xFE');
    if (count >= sizeof kUtf8Mark && memcmp(text, kUtf8Mark, sizeof kUtf8Mark) == 0) {
        text += sizeof kUtf8Mark;
        count -= sizeof kUtf8Mark;
    }
    return DecodeText(text, static_cast<int>(std::min(count, kMostBytes)), kSystemPage);
}
