#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/dialogs/file_types.h"

namespace platform {

struct FolderEntry {
    std::u16string name;
    bool isFolder;
    int64_t size;     // bytes
    int64_t modified; // seconds since 1970
};

enum class FolderOrder : uint8_t { Name, Size, Modified };

// What a folder holds, without hidden files: the folders, then the files of a type.
std::vector<FolderEntry> ListFolder(const std::u16string& folder, const FileType* type);
void Sort(std::vector<FolderEntry>& entries, FolderOrder order, bool isDescending);

} // namespace platform
