#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include "core/text/utf16_string.h"

// A file that nobody sees until it is complete: it stands beside its destination under a name of
// its own, and is gone again unless it was put in place. What fails answers false. Files that a
// crash left half written go when the next one is made in their folder.
class NewFile {
public:
    explicit NewFile(const String& destination);
    ~NewFile();
    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    int Descriptor() const { return file_; } // negative: it could not be made

    bool Write(const void* bytes, size_t count);
    bool WriteAt(int64_t offset, const void* bytes, size_t count); // over what stands there
    bool PutInPlace(bool replace, bool waitsForDisk = true);

private:
    void Make();

    const String destination_;
    std::string name_;
    int file_ = -1;
};

// Never replaces a file. Only within one file system.
bool MoveNativeFile(const char* from, const char* to);
