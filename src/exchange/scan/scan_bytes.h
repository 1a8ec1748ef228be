#pragma once

#include "core/text/text.h"

#include <cstdint>
#include <span>

// Reads numbers and texts of a scan, the low byte first. Past the end there are zeros.
class ScanBytes {
public:
    // From this version on texts have 16-bit characters.
    static constexpr int kWideTextVersion = 3;

    ScanBytes(std::span<const uint8_t> bytes, int version) : bytes_(bytes), version_(version) {}

    bool IsAtEnd() const { return place_ >= bytes_.size(); }
    bool WasTooShort() const { return wasTooShort_; } // something read so far was not there
    int ReadUInt8() {
        wasTooShort_ = wasTooShort_ || IsAtEnd();
        return IsAtEnd() ? 0 : bytes_[place_++];
    }
    int ReadUInt16() {
        const int low = ReadUInt8();
        return low | ReadUInt8() << 8;
    }
    int ReadInt16() { return static_cast<int16_t>(ReadUInt16()); }
    uint32_t ReadUInt32() {
        const auto low = static_cast<uint32_t>(ReadUInt16());
        return low | static_cast<uint32_t>(ReadUInt16()) << 16;
    }
    // A smaller part when the rest is shorter.
    std::span<const uint8_t> ReadBytes(size_t count);

    // Up to a zero, which is passed.
    String ReadCString(); // always of 8-bit characters
    String ReadText();
    // The rest of the bytes, or what stands before a zero in it.
    String ReadRestAsText();

private:
    String Decode(std::span<const uint8_t> bytes) const;

    std::span<const uint8_t> bytes_;
    size_t place_ = 0;
    int version_;
    bool wasTooShort_ = false;
};
