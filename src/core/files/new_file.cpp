#include "core/files/new_file.h"

#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "core/files/file_name.h"
#include "core/files/file_operations.h"
#include "core/text/os_text.h"

bool MoveNativeFile(const char* from, const char* to) {
    if (renameat2(AT_FDCWD, from, AT_FDCWD, to, RENAME_NOREPLACE) == 0) return true;
    if (errno != EINVAL && errno != ENOSYS) return false;
    // Not every file system can do that; a second link never replaces anything either.
    return link(from, to) == 0 && unlink(from) == 0;
}

namespace {

// Behind it: the number of the process, "-" and a number of its own.
constexpr const char* kNameStart = ".vellomar-";

bool IsRunning(pid_t process) {
    return kill(process, 0) == 0 || errno != ESRCH;
}

// A file of this user that nobody writes any more. The folder may be shared with other machines,
// whose processes are not seen from here: what was written just now stays.
bool IsAbandoned(int folder, const char* name) {
    constexpr time_t kLongestPause = 60; // seconds between two writes
    struct stat status;
    return strncmp(name, kNameStart, strlen(kNameStart)) == 0 &&
           !IsRunning(static_cast<pid_t>(atoi(name + strlen(kNameStart)))) &&
           fstatat(folder, name, &status, AT_SYMLINK_NOFOLLOW) == 0 && S_ISREG(status.st_mode) &&
           status.st_uid == geteuid() && time(nullptr) - status.st_mtime > kLongestPause;
}

void DeleteAbandonedFiles(const char* folder) {
    DIR* const entries = opendir(folder);
    if (!entries) return;
    while (const dirent* const entry = readdir(entries))
        if (IsAbandoned(dirfd(entries), entry->d_name)) unlinkat(dirfd(entries), entry->d_name, 0);
    closedir(entries);
}

// Else a power cut can bring back what a new name has replaced. Not every file system can do that.
void SyncFolderOf(const String& file) {
    const PathParts parts = SplitPath(file);
    const std::string path = OsText(parts.drive + parts.folder).Chars();
    const int folder = open(path.empty() ? "." : path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) return;
    fsync(folder);
    close(folder);
}

} // namespace

NewFile::NewFile(const String& destination) : destination_(destination) {
    LetLargeWritesFail();
    Make();
}

// A name can be taken: process numbers come again, and crashes leave files behind.
void NewFile::Make() {
    static std::atomic<int> counter;
    const PathParts parts = SplitPath(destination_);
    const std::string folder = OsText(parts.drive + parts.folder).Chars();
    DeleteAbandonedFiles(folder.empty() ? "." : folder.c_str());
    const std::string start = folder + kNameStart + std::to_string(getpid()) + "-";
    do {
        name_ = start + std::to_string(++counter);
        file_ = open(name_.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    } while (file_ < 0 && errno == EEXIST);
}

NewFile::~NewFile() {
    if (file_ < 0) return;
    close(file_);
    unlink(name_.c_str());
}

bool NewFile::Write(const void* bytes, size_t count) {
    const char* at = static_cast<const char*>(bytes);
    while (count) {
        const ssize_t written = write(file_, at, count);
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        at += written;
        count -= static_cast<size_t>(written);
    }
    return file_ >= 0;
}

bool NewFile::WriteAt(int64_t offset, const void* bytes, size_t count) {
    return pwrite(file_, bytes, count, offset) == static_cast<ssize_t>(count);
}

bool NewFile::PutInPlace(bool replace, bool waitsForDisk) {
    if ((waitsForDisk && fsync(file_) != 0) || IsSpecialFile(destination_)) return false;
    const OsText destination(destination_);
    const bool isThere = replace ? rename(name_.c_str(), destination.Chars()) == 0
                                 : MoveNativeFile(name_.c_str(), destination.Chars());
    if (!isThere) return false;
    close(file_);
    file_ = -1;
    if (waitsForDisk) SyncFolderOf(destination_);
    return true;
}
