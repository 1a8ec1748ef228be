/*
 * Finds one file in an archive held in memory and unpacks it. Read() asks Find() for the entry in
 * the directory at the archive's end, then goes to the file's own header to learn where its data
 * starts. Numbers are fetched through GetNumber(), which gives 0 for bytes behind the end, so
 * damaged places lead to a signature that does not match.
 */
#include "core/files/zip_archive.h"

#include <zlib.h>

#include <algorithm>

namespace {

// The headers begin with these signatures. Places of their values follow.
constexpr uint32_t kFileHeader = 0x04034B50;
constexpr size_t kFileHeaderSize = 30;
constexpr uint32_t kDirectoryEntry = 0x02014B50;
constexpr size_t kDirectoryEntrySize = 46;
constexpr uint32_t kDirectoryEnd = 0x06054B50;
constexpr size_t kDirectoryEndSize = 22;
constexpr size_t kLongestComment = 0xFFFF; // behind the end of the directory

enum Method : uint32_t { Stored = 0, Deflated = 8 };

bool Inflate(const uint8_t* packed, size_t packedSize, ZipArchive::Bytes& bytes) {
    // A negative window size tells zlib to expect bare deflate data, without its own header and
    // checksum.
    constexpr int withoutHeader = -MAX_WBITS;
    z_stream stream{};
    stream.next_in = const_cast<Bytef*>(packed); // zlib only reads it
    stream.avail_in = static_cast<uInt>(packedSize);
    stream.next_out = bytes.data();
    stream.avail_out = static_cast<uInt>(bytes.size());
    if (inflateInit2(&stream, withoutHeader) != Z_OK) return false;
    const int result = inflate(&stream, Z_FINISH);
    inflateEnd(&stream);
    // The data must end and fill the buffer exactly: for a stated size of 100, both 90 and 110
    // bytes are refused.
    return result == Z_STREAM_END && stream.avail_out == 0;
}

} // namespace

bool ZipArchive::IsZip(const Bytes& start) {
    constexpr uint8_t signature[kSignatureSize] = {'P', 'K', 3, 4};
    return start.size() >= kSignatureSize &&
           std::equal(std::begin(signature), std::end(signature), start.begin());
}

uint32_t ZipArchive::GetNumber(size_t place, int count) const {
    uint32_t number = 0;
    // Starts with the highest byte: 50 4B 03 04 in the archive becomes 0x04034B50.
    for (int i = count - 1; i >= 0; --i) {
        const size_t at = place + static_cast<size_t>(i);
        number = number << 8 | (at < bytes_.size() ? bytes_[at] : 0);
    }
    return number;
}

std::optional<ZipArchive::Entry> ZipArchive::Find(std::string_view name) const {
    if (bytes_.size() < kDirectoryEndSize) return {};
    size_t end = bytes_.size() - kDirectoryEndSize;
    // A comment of unknown length may follow the end record, so the search goes backwards from the
    // last place where the record fits. With 100 bytes it covers places 78 down to 0.
    const size_t earliest = end - std::min(end, kLongestComment);
    while (GetNumber(end, 4) != kDirectoryEnd)
        if (end-- == earliest) return {};

    const uint32_t count = GetNumber(end + 10, 2);
    size_t place = GetNumber(end + 16, 4);
    for (uint32_t i = 0; i < count && GetNumber(place, 4) == kDirectoryEntry; ++i) {
        const size_t length = GetNumber(place + 28, 2);
        const size_t start = place + kDirectoryEntrySize;
        if (start + length > bytes_.size()) return {};
        const std::string_view found(reinterpret_cast<const char*>(bytes_.data() + start), length);
        if (found == name)
            return Entry{GetNumber(place + 10, 2), GetNumber(place + 20, 4),
                         GetNumber(place + 24, 4), GetNumber(place + 42, 4)};
        // Name, extra field and comment follow the fixed part: an entry at 100 with a name of 5
        // bytes and neither of the others leads to 151.
        place = start + length + GetNumber(place + 30, 2) + GetNumber(place + 32, 2);
    }
    return {};
}

std::optional<ZipArchive::Bytes> ZipArchive::Read(std::string_view name, size_t most) const {
    const std::optional<Entry> entry = Find(name);
    if (!entry || entry->size > most || GetNumber(entry->place, 4) != kFileHeader) return {};
    // The lengths are taken from the file's own header, as its extra field can differ from the one
    // in the directory.
    const size_t start = entry->place + kFileHeaderSize + GetNumber(entry->place + 26, 2) +
                         GetNumber(entry->place + 28, 2);
    // The first test keeps the subtraction in the second from going below zero.
    if (start > bytes_.size() || entry->packedSize > bytes_.size() - start) return {};
    const uint8_t* const packed = bytes_.data() + start;
    if (entry->method == Stored) return Bytes(packed, packed + entry->packedSize);
    // Read() has already compared this size with most, which bounds the memory taken here.
    Bytes bytes(entry->size);
    if (entry->method != Deflated || !Inflate(packed, entry->packedSize, bytes)) return {};
    return bytes;
}
