/*
 * Writes, copies and moves files without leaving a half-written destination. ReplaceFileContents
 * and CopyFileTo fill a NewFile, give it the permissions it needs and then rename it to its
 * destination; on any earlier failure its destructor removes it. MoveFileTo and copies that must
 * not replace end in MoveNative, which fails when the destination exists.
 */
#include "core/file_operations.h"

#include <atomic>
#include <cerrno>
#include <climits>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <unistd.h>

#include "core/file_name.h"
#include "core/os_text.h"

namespace {

bool MoveNative(const char* from, const char* to) {
    if (renameat2(AT_FDCWD, from, AT_FDCWD, to, RENAME_NOREPLACE) == 0) return true;
    if (errno != EINVAL && errno != ENOSYS) return false;
    // Not every file system can do that; a second link never replaces anything either.
    return link(from, to) == 0 && unlink(from) == 0;
}

// A file that nobody sees until it is complete: it stands beside its destination under a name of
// its own, and is gone again unless it was put in place.
class NewFile {
public:
    // FreeName reads destination_, so that member must stay declared before name_.
    explicit NewFile(const String& destination) : destination_(destination), name_(FreeName()) {
        LetLargeWritesFail();
        // O_EXCL refuses a name that is taken. The descriptor is then negative, and the destructor
        // leaves the other file alone.
        file_ = open(name_.Chars(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    }
    ~NewFile() {
        if (file_ < 0) return;
        close(file_);
        unlink(name_.Chars());
    }
    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    int Descriptor() const { return file_; }

    // One write may take only part of the bytes, so the loop goes on from where it stopped. With a
    // count of 0 the result only tells whether the file is open.
    bool Write(const void* bytes, size_t count) {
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

    bool PutInPlace(bool replace) {
        // The contents must reach the disk before the name does, or a crash could leave the
        // destination with missing data.
        if (fsync(file_) != 0) return false;
        const OsText destination(destination_);
        if (replace) return rename(name_.Chars(), destination.Chars()) == 0 && Keep();
        return MoveNative(name_.Chars(), destination.Chars()) && Keep();
    }

private:
    // The process id keeps programs apart and the counter keeps threads apart: the second file of
    // process 812 ends in -812-2. Being in the destination's folder, it can be renamed without
    // crossing file systems.
    String FreeName() const {
        static std::atomic<int> counter;
        const PathParts parts = SplitPath(destination_);
        return parts.drive + parts.folder + u".vellomar-" + String(static_cast<int>(getpid())) +
               u"-" + String(++counter);
    }

    bool Keep() {
        close(file_);
        file_ = -1;
        return true;
    }

    const String destination_;
    const OsText name_;
    int file_ = -1;
};

// Where a link leads to, so that the link stays when the file is replaced.
String Resolved(const String& path) {
    // Null when the path does not exist yet; then the path is used as given, and free does
    // nothing.
    char* resolved = realpath(OsText(path).Chars(), nullptr);
    const String result = resolved ? OsText::ToString(resolved) : path;
    free(resolved);
    return result;
}

} // namespace

// By default this signal ends the process when a file passes the size limit. Once it is ignored,
// the write fails instead and Write returns false.
void LetLargeWritesFail() {
    static const auto previous = signal(SIGXFSZ, SIG_IGN);
    static_cast<void>(previous);
}

bool ReplaceFileContents(const String& path, const void* bytes, size_t count) {
    const String target = Resolved(path);
    NewFile file(target);
    if (file.Descriptor() < 0) return false;
    struct stat old;
    if (stat(OsText(target).Chars(), &old) == 0) {
        // Renaming asks only for rights to the folder, so without this check a read-only file
        // would be replaced.
        if (access(OsText(target).Chars(), W_OK) != 0) return false; // read-only stays so
        if (fchmod(file.Descriptor(), old.st_mode & 07777) != 0) return false;
    }
    return file.Write(bytes, count) && file.PutInPlace(true);
}

bool CopyFileTo(const String& from, const String& to, bool replace) {
    const int source = open(OsText(from).Chars(), O_RDONLY | O_CLOEXEC);
    if (source < 0) return false;
    struct stat status;
    bool copied = fstat(source, &status) == 0 && S_ISREG(status.st_mode);
    if (copied) {
        NewFile file(to);
        ssize_t sent = 0;
        do
            sent = sendfile(file.Descriptor(), source, nullptr, INT_MAX);
        while (sent > 0 || (sent < 0 && errno == EINTR));
        // Set after the contents, since writing changes the modification time.
        const timespec times[] = {status.st_atim, status.st_mtim};
        copied = sent == 0 && fchmod(file.Descriptor(), status.st_mode & 07777) == 0 &&
                 futimens(file.Descriptor(), times) == 0 && file.PutInPlace(replace);
    }
    close(source);
    return copied;
}

// Between two file systems this fails; it does not fall back to copying.
bool MoveFileTo(const String& from, const String& to) {
    return MoveNative(OsText(from).Chars(), OsText(to).Chars());
}
