#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

// One resource in the archive's directory.
struct ResourceEntry {
    uint32_t type;
    uint32_t number;
    uint32_t offset; // from the start of the archive
    uint32_t size;
};

// The packed resources of the program (tools/pack_resources.py writes them), mapped into memory.
class ResourceArchive {
public:
    // Null when the file is no archive or is damaged.
    static std::unique_ptr<ResourceArchive> Open(const char* path);
    ~ResourceArchive();
    ResourceArchive(const ResourceArchive&) = delete;
    ResourceArchive& operator=(const ResourceArchive&) = delete;

    const ResourceEntry* Find(uint32_t type, uint32_t number) const;
    bool Holds(const ResourceEntry* entry) const;
    const std::byte* Data(const ResourceEntry& entry) const { return start_ + entry.offset; }

private:
    ResourceArchive(const std::byte* start, size_t size) : start_(start), size_(size) {}
    bool IsSound() const;
    uint32_t EntryCount() const;
    const ResourceEntry* Entries() const;

    const std::byte* start_;
    size_t size_;
};
