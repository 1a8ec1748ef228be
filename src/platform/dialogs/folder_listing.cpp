/*
 * Reads a folder from disk into entries and puts them in order for a list. ListFolder returns them
 * as the system hands them out, so a caller who wants an order calls Sort afterwards.
 */
#include "platform/dialogs/folder_listing.h"

#include <algorithm>
#include <dirent.h>
#include <memory>
#include <sys/stat.h>

#include "platform/base.h"
#include "platform/base/native_text.h"

namespace platform {

std::vector<FolderEntry> ListFolder(const std::u16string& folder, const FileType* type) {
    std::vector<FolderEntry> entries;
    const std::string path = ToNative(folder) + "/";
    const std::unique_ptr<DIR, int (*)(DIR*)> open(opendir(path.c_str()), closedir);
    // A folder that cannot be read looks the same as an empty one.
    if (!open) return entries;
    while (const dirent* found = readdir(open.get())) {
        struct stat status;
        // stat follows links, so a link to a folder counts as a folder and a broken link is left
        // out.
        if (found->d_name[0] == '.' || stat((path + found->d_name).c_str(), &status) != 0) continue;
        FolderEntry entry{FromNative(found->d_name), S_ISDIR(status.st_mode), status.st_size,
                          status.st_mtime};
        // The type filters files only; folders stay, so that the user can walk through them.
        if (entry.isFolder || !type || type->Matches(entry.name))
            entries.push_back(std::move(entry));
    }
    return entries;
}

void Sort(std::vector<FolderEntry>& entries, FolderOrder order, bool isDescending) {
    const auto isBefore = [=](const FolderEntry& a, const FolderEntry& b) {
        // Decided before the direction is applied, which keeps folders on top in descending order
        // too.
        if (a.isFolder != b.isFolder) return a.isFolder;
        const FolderEntry& first = isDescending ? b : a;
        const FolderEntry& second = isDescending ? a : b;
        if (order == FolderOrder::Size && first.size != second.size)
            return first.size < second.size;
        if (order == FolderOrder::Modified && first.modified != second.modified)
            return first.modified < second.modified;
        // Equal sizes or times fall through to the name.
        return CompareString(LOCALE_USER_DEFAULT, 0, first.name.c_str(), -1, second.name.c_str(),
                             -1) == CSTR_LESS_THAN;
    };
    std::ranges::sort(entries, isBefore);
}

} // namespace platform
