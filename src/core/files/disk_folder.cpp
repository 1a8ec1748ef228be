/*
 * Finds, lists, makes and measures folders through the system's own calls. ListPaths reads one
 * folder and sorts it; the lists and the recursive search are built on it and tell folders from
 * files with IsFolder. That follows links, so a link to a folder counts as a folder, while a link
 * that leads nowhere passes for a file. A folder that can't be opened gives an empty list, not an
 * error.
 */
#include "core/files/disk_folder.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <dirent.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>
#include <utility>

#include "core/files/disk_file.h"
#include "core/files/file_name.h"
#include "core/files/standard_folders.h"
#include "core/text/os_text.h"
#include "core/text/string_list.h"

namespace {

// The full paths of what a folder holds, in the order of their units.
std::vector<String> ListPaths(const String& folder) {
    std::vector<String> paths;
    DIR* directory = folder.IsEmpty() ? nullptr : opendir(OsText(folder).Chars());
    if (!directory) return paths;
    // The root already ends in the separator: "/" gives "/etc", while "/tmp" gives "/tmp/a".
    const String start = folder.Last() == u'/' ? folder : folder + u"/";
    while (const dirent* entry = readdir(directory)) {
        const String name = OsText::ToString(entry->d_name);
        if (name != u"." && name != u"..") paths.push_back(start + name);
    }
    closedir(directory);
    std::sort(paths.begin(), paths.end());
    return paths;
}

bool IsFolder(const String& path, struct stat& status) {
    return stat(OsText(path).Chars(), &status) == 0 && S_ISDIR(status.st_mode);
}

class FileCollector {
public:
    FileCollector(const String& extension, FileNameList& files)
        : extension_(extension), takesAll_(extension == u"*"), files_(files) {}

    // Goes depth first. IsNew has to read the status before the loop, which uses the same variable
    // again for the entries.
    void Collect(const String& folder) {
        struct stat status;
        if (!IsFolder(folder, status) || !IsNew(status)) return;
        for (const String& path : ListPaths(folder)) {
            if (IsFolder(path, status))
                Collect(path);
            else if (takesAll_ || FileName(path).HasExtension(extension_))
                files_.Append(path);
        }
    }

private:
    // Links can lead back to a folder that is already being searched.
    bool IsNew(const struct stat& status) {
        // Inode numbers are unique within one device only, so both are compared. They are kept for
        // the whole search: a folder reached in two ways gives its files once.
        const std::pair folder(status.st_dev, status.st_ino);
        if (std::find(seen_.begin(), seen_.end(), folder) != seen_.end()) return false;
        seen_.push_back(folder);
        return true;
    }

    const String extension_;
    const bool takesAll_;
    FileNameList& files_;
    std::vector<std::pair<dev_t, ino_t>> seen_;
};

} // namespace

DiskFolder DiskFolder::GetSpecialFolder(SpecialFolder id) {
    switch (id) {
    case SpecialFolder::ApplicationData:
        return DiskFolder(UserDataFolder());
    case SpecialFolder::Documents:
        return DiskFolder(UserDocumentsFolder());
    case SpecialFolder::CommonApplicationData:
    case SpecialFolder::CommonDocuments:
        break;
    default:
        return DiskFolder();
    }
    // Both shared kinds lead to this one folder, which must exist; the user's own folders above
    // are returned without that check.
    const DiskFolder common(AllUsersFolder());
    return common.Exists() ? common : DiskFolder();
}

DiskFolder DiskFolder::GetProgramFolder() {
    static const String path = [] {
        char program[4096];
        // readlink writes no terminating zero, hence the spare byte. When it fails the text is
        // empty, and so the folder is unset.
        const ssize_t length = readlink("/proc/self/exe", program, sizeof program - 1);
        program[length < 0 ? 0 : length] = 0;
        return OsText::ToString(program);
    }();
    return DiskFile(path).GetParent();
}

DiskFolder DiskFolder::GetTemporaryFolder() {
    const char* folder = getenv("TMPDIR");
    return DiskFolder(folder && *folder ? OsText::ToString(folder) : String(u"/tmp"));
}

bool DiskFolder::Exists() const {
    struct stat status;
    return IsSet() && IsFolder(GetPathString(), status);
}

bool DiskFolder::EnsureExists() const {
    // Works upwards until a folder exists, then makes the missing ones on the way back: with only
    // "/a" there, "/a/b/c" makes "/a/b" first. The root is its own parent, which ends the
    // recursion. A plain file in the way makes it fail.
    if (Exists()) return true;
    const DiskFolder parent = GetParent();
    if (!IsSet() || parent == *this || !parent.EnsureExists()) return false;
    // Another program may have made it in the meantime.
    return mkdir(OsText(GetPathString()).Chars(), 0777) == 0 || Exists();
}

bool DiskFolder::IsSameFolder(const DiskFolder& other) const {
    struct stat one, two;
    return IsSet() && other.IsSet() && IsFolder(GetPathString(), one) &&
           IsFolder(other.GetPathString(), two) && one.st_dev == two.st_dev &&
           one.st_ino == two.st_ino;
}

std::vector<DiskFile> DiskFolder::ListFiles() const {
    return ListFiles(StringList{u"*"});
}

std::vector<DiskFile> DiskFolder::ListFiles(const StringList& extensions) const {
    std::vector<DiskFile> files;
    for (const String& path : ListPaths(GetPathString())) {
        const bool isWanted =
            std::any_of(extensions.begin(), extensions.end(), [&](const String& each) {
                return each == u"*" || FileName(path).HasExtension(each);
            });
        struct stat status;
        // The name is tested first, which saves a stat call for unwanted entries. An empty list of
        // extensions wants nothing.
        if (isWanted && !IsFolder(path, status)) files.emplace_back(path);
    }
    return files;
}

std::vector<DiskFolder> DiskFolder::ListSubFolders() const {
    std::vector<DiskFolder> folders;
    struct stat status;
    for (const String& path : ListPaths(GetPathString()))
        if (IsFolder(path, status)) folders.emplace_back(path);
    return folders;
}

void DiskFolder::CollectFiles(const String& folder, const String& extension, FileNameList& files) {
    files.Clear();
    FileCollector(extension, files).Collect(FileName::Canonical(folder));
}

int64_t DiskFolder::GetFreeSpace() const {
    struct statvfs disk;
    if (!IsSet() || statvfs(OsText(GetPathString()).Chars(), &disk) != 0) return 0;
    // Counts the blocks open to ordinary users, not those kept for the superuser: 1000 blocks of
    // 4096 bytes are 4096000. The factors are widened first, so the product is computed in 64
    // bits.
    return static_cast<int64_t>(disk.f_bavail) * static_cast<int64_t>(disk.f_frsize);
}
