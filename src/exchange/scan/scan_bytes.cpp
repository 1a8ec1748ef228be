/*
 * Reads a scan's bytes from front to back without ever going past the end. Single numbers that are
 * missing become zeros and are remembered as such, while blocks only get shorter. The version of
 * the file decides whether texts have 8-bit or 16-bit characters.
 */
#include "exchange/scan/scan_bytes.h"

#include "core/text/code_page.h"

#include <algorithm>

namespace {

constexpr int kWestern = 0;

String DecodeWestern(std::span<const uint8_t> bytes) {
    return DecodeText(reinterpret_cast<const char*>(bytes.data()), static_cast<int>(bytes.size()),
                      kWestern);
}

} // namespace

std::span<const uint8_t> ScanBytes::ReadBytes(size_t count) {
    const size_t start = std::min(place_, bytes_.size());
    // Compared with what is left, so that even a huge count cannot overflow. A short block does
    // not set wasTooShort_: callers compare its size.
    const size_t length = std::min(count, bytes_.size() - start);
    place_ = start + length;
    return bytes_.subspan(start, length);
}

String ScanBytes::ReadCString() {
    const size_t start = std::min(place_, bytes_.size());
    // This ends at the end of the bytes too, where zeros are read.
    while (ReadUInt8() != 0) {
    }
    // The zero is left out only if there was one: "AB" and a zero read from place 0 leave place_
    // at 3 and end at 2.
    const size_t end = place_ - (place_ > start && bytes_[place_ - 1] == 0);
    return DecodeWestern(bytes_.subspan(start, end - start));
}

String ScanBytes::ReadText() {
    if (version_ < kWideTextVersion) return ReadCString();
    String text;
    while (const int unit = ReadUInt16())
        text += static_cast<WChar>(unit);
    return text;
}

String ScanBytes::ReadRestAsText() {
    return Decode(ReadBytes(bytes_.size()));
}

String ScanBytes::Decode(std::span<const uint8_t> bytes) const {
    if (version_ < kWideTextVersion) {
        const auto end = std::ranges::find(bytes, 0);
        return DecodeWestern(bytes.first(static_cast<size_t>(end - bytes.begin())));
    }
    String text;
    // An odd last byte is ignored.
    for (size_t i = 0; i + 1 < bytes.size(); i += 2) {
        // The bytes 41 01 give 0x0141.
        const int unit = bytes[i] | bytes[i + 1] << 8;
        if (unit == 0) break;
        text += static_cast<WChar>(unit);
    }
    return text;
}
