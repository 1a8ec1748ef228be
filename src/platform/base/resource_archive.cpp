/*
 * Maps an archive file read-only and looks up resources directly in the mapping. The file starts
 * with the magic and a 32-bit count, followed by the directory of entries. Open checks the
 * directory's size and the range of each entry once, and Find and Data then work without further
 * checks. Entries and data are pointers into the mapping and end with the archive object.
 */
#include "platform/base/resource_archive.h"

#include <algorithm>
#include <cstring>
#include <fcntl.h>
#include <functional>
#include <sys/mman.h>
#include <sys/stat.h>
#include <tuple>
#include <unistd.h>

namespace {

constexpr char kMagic[] = "VLMRES01";
constexpr size_t kMagicSize = sizeof kMagic - 1;
// 8 + 4 = 12 bytes, a multiple of four, which keeps the entries behind it aligned for their
// uint32_t fields.
constexpr size_t kHeadSize = kMagicSize + sizeof(uint32_t);

auto Key(const ResourceEntry& entry) {
    return std::tuple(entry.type, entry.number);
}

} // namespace

std::unique_ptr<ResourceArchive> ResourceArchive::Open(const char* path) {
    const int file = open(path, O_RDONLY | O_CLOEXEC);
    if (file < 0) return nullptr;
    struct stat status;
    const bool known = fstat(file, &status) == 0 && S_ISREG(status.st_mode);
    const size_t size = known ? static_cast<size_t>(status.st_size) : 0;
    // A file no longer than the head is refused here, so IsSound can read the magic and the count
    // without a size test.
    void* mapped =
        size > kHeadSize ? mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0) : MAP_FAILED;
    // The mapping stays valid after its descriptor is closed.
    close(file);
    if (mapped == MAP_FAILED) return nullptr;
    std::unique_ptr<ResourceArchive> archive(
        new ResourceArchive(static_cast<const std::byte*>(mapped), size));
    // When the check fails, the local pointer destroys the archive, which unmaps the file.
    return archive->IsSound() ? std::move(archive) : nullptr;
}

ResourceArchive::~ResourceArchive() {
    munmap(const_cast<std::byte*>(start_), size_);
}

bool ResourceArchive::IsSound() const {
    if (std::memcmp(start_, kMagic, kMagicSize) != 0) return false;
    // Dividing avoids an overflow that count times size could have. A file of 100 bytes has room
    // for (100 - 12) / 16 = 5 entries.
    if (EntryCount() > (size_ - kHeadSize) / sizeof(ResourceEntry)) return false;
    return std::all_of(Entries(), Entries() + EntryCount(), [this](const ResourceEntry& entry) {
        // The offset is tested first so that the subtraction cannot wrap; adding offset and size
        // could overflow.
        return entry.offset <= size_ && entry.size <= size_ - entry.offset;
    });
}

uint32_t ResourceArchive::EntryCount() const {
    uint32_t count;
    std::memcpy(&count, start_ + kMagicSize, sizeof count);
    return count;
}

const ResourceEntry* ResourceArchive::Entries() const {
    return reinterpret_cast<const ResourceEntry*>(start_ + kHeadSize);
}

const ResourceEntry* ResourceArchive::Find(uint32_t type, uint32_t number) const {
    const ResourceEntry* end = Entries() + EntryCount();
    const ResourceEntry wanted{type, number, 0, 0};
    // The binary search needs the directory sorted by type, then by number.
    const ResourceEntry* found = std::ranges::lower_bound(Entries(), end, Key(wanted), {}, Key);
    return found != end && Key(*found) == Key(wanted) ? found : nullptr;
}

bool ResourceArchive::Holds(const ResourceEntry* entry) const {
    // std::less orders pointers even from different arrays, where a plain < is unspecified;
    // ResourceData asks this of archives the entry is not in.
    const std::less<const ResourceEntry*> before;
    return !before(entry, Entries()) && before(entry, Entries() + EntryCount());
}
