#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

// A ZIP archive in memory, as far as other programs pack their files in one: stored or deflated,
// in one piece, without a password. Nothing in it is trusted.
class ZipArchive {
public:
    using Bytes = std::vector<uint8_t>;

    static constexpr size_t kSignatureSize = 4;
    static bool IsZip(const Bytes& start);
    explicit ZipArchive(Bytes bytes) : bytes_(std::move(bytes)) {}

    // Nothing when the archive lacks it, is damaged, or the file is larger than `most` bytes.
    std::optional<Bytes> Read(std::string_view name, size_t most) const;

private:
    struct Entry {
        uint32_t method;
        size_t packedSize;
        size_t size;
        size_t place; // of its own header
    };
    std::optional<Entry> Find(std::string_view name) const;
    uint32_t GetNumber(size_t place, int count) const; // the low byte first; 0 behind the end

    Bytes bytes_;
};
