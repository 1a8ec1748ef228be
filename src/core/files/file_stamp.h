#pragma once

#include <cstdint>

#include "core/text/utf16_string.h"

// What stands under a name at some time, behind all links: comparing two stamps tells whether
// another program has written the file since, or put another one in its place.
struct FileStamp {
    static FileStamp Of(const String& path);

    bool Exists() const { return inode != 0; }
    bool IsSameFile(const FileStamp& other) const { // whatever it holds
        return Exists() && device == other.device && inode == other.inode;
    }
    // Nobody has written it since. Some disks, such as memory sticks, give their files new numbers
    // at any time, and cut times down to whole steps once they have left the system's memory.
    bool IsUnchangedSince(const FileStamp& earlier) const {
        constexpr int64_t kLongestStep = 2'000'000'000;
        return size == earlier.size && time <= earlier.time && earlier.time - time < kLongestStep;
    }
    friend bool operator==(const FileStamp&, const FileStamp&) = default;

    uint64_t device = 0;
    uint64_t inode = 0; // 0: there is no file
    int64_t size = 0;
    int64_t time = 0; // of the last change, in nanoseconds since 1970
};
