/*
 * Writes new content to a temporary file beside the destination, which gets the destination's name
 * only in PutInPlace. Without a successful PutInPlace, the destructor deletes the temporary file.
 * A negative file_ means that opening failed or that the file was kept.
 */
#include "core/new_file.h"

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

#include "core/file_name.h"
#include "core/file_operations.h"

bool MoveNativeFile(const char* from, const char* to) {
    if (renameat2(AT_FDCWD, from, AT_FDCWD, to, RENAME_NOREPLACE) == 0) return true;
    if (errno != EINVAL && errno != ENOSYS) return false;
    // Not every file system can do that; a second link never replaces anything either.
    return link(from, to) == 0 && unlink(from) == 0;
}

// FreeName reads destination_, so that member must be declared before name_.
NewFile::NewFile(const String& destination) : destination_(destination), name_(FreeName()) {
    LetLargeWritesFail();
    file_ = open(name_.Chars(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
}

NewFile::~NewFile() {
    if (file_ < 0) return;
    close(file_);
    unlink(name_.Chars());
}

bool NewFile::Write(const void* bytes, size_t count) {
    const char* at = static_cast<const char*>(bytes);
    while (count) {
        const ssize_t written = write(file_, at, count);
        // Interrupted by a signal before anything was written: try again.
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        at += written;
        count -= static_cast<size_t>(written);
    }
    // With a count of 0 the loop is skipped, and this still reports a failed open.
    return file_ >= 0;
}

bool NewFile::WriteAt(int64_t offset, const void* bytes, size_t count) {
    return pwrite(file_, bytes, count, offset) == static_cast<ssize_t>(count);
}

bool NewFile::PutInPlace(bool replace) {
    // The bytes must reach the disk before the name does.
    if (fsync(file_) != 0 || IsSpecialFile(destination_)) return false;
    const OsText destination(destination_);
    if (replace) return rename(name_.Chars(), destination.Chars()) == 0 && Keep();
    return MoveNativeFile(name_.Chars(), destination.Chars()) && Keep();
}

// The same folder, because rename cannot cross file systems.
String NewFile::FreeName() const {
    static std::atomic<int> counter;
    const PathParts parts = SplitPath(destination_);
    return parts.drive + parts.folder + u".vellomar-" + String(static_cast<int>(getpid())) + u"-" +
           String(++counter);
}

// Leaves the destructor nothing to delete.
bool NewFile::Keep() {
    close(file_);
    file_ = -1;
    return true;
}
