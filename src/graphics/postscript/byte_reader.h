/*
 * Reads numbers from a view of font bytes, either in sequence, moving the position on, or at an
 * offset through a temporary reader that leaves it alone. Both ways end in ReadNumber, which
 * checks the bounds.
 */
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

using FontBytes = std::span<const uint8_t>;

// Big-endian numbers of font files. Offsets in such files can be anything: reading past the end
// throws a FontException.
class ByteReader {
public:
    ByteReader() = default;
    explicit ByteReader(FontBytes bytes, size_t position = 0)
        : bytes_(bytes), position_(position) {}

    uint8_t ReadByte() { return static_cast<uint8_t>(ReadNumber(1)); }
    uint16_t ReadWord() { return static_cast<uint16_t>(ReadNumber(2)); }
    int16_t ReadSignedWord() { return static_cast<int16_t>(ReadNumber(2)); }
    uint32_t ReadLong() { return ReadNumber(4); }
    // 4000 hex is 16384 and gives 1.0, C000 gives -1.0; the range is -2 up to just under 2.
    double ReadFixed2_14() { return ReadSignedWord() / 16384.0; }
    uint32_t ReadNumber(int size); // of 1 to 4 bytes

    uint8_t ByteAt(size_t offset) const { return ByteReader(bytes_, offset).ReadByte(); }
    uint16_t WordAt(size_t offset) const { return ByteReader(bytes_, offset).ReadWord(); }
    int16_t SignedWordAt(size_t offset) const {
        return ByteReader(bytes_, offset).ReadSignedWord();
    }
    uint32_t LongAt(size_t offset) const { return ByteReader(bytes_, offset).ReadLong(); }

    FontBytes Slice(size_t offset, size_t length) const;
    FontBytes SliceFrom(size_t offset) const;

    size_t GetPosition() const { return position_; }
    // Not checked here; the next read throws if it lies past the end.
    void SetPosition(size_t position) { position_ = position; }
    bool IsAtEnd() const { return position_ >= bytes_.size(); }
    FontBytes GetBytes() const { return bytes_; }

private:
    // Only a view: the font's data must outlive the reader and its slices.
    FontBytes bytes_;
    size_t position_ = 0;
};
