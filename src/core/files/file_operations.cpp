/*
 * Replaces, copies and moves files so that a failure leaves the old state. New contents go into a
 * NewFile and get their mode there; PutInPlace comes last, after every other step has succeeded.
 * Sources are opened through OpenFileToRead, which refuses all but regular files.
 */
#include "core/files/file_operations.h"

#include <cerrno>
#include <climits>
#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <unistd.h>

#include "core/files/new_file.h"
#include "core/text/os_text.h"

String ResolveLinks(const String& path) {
    constexpr int kMostLinks = 40; // as the system has it
    std::error_code error;
    std::filesystem::path target = OsText(path).Chars();
    for (int links = 0; links < kMostLinks; ++links) {
        // Fails when the target is no link, which ends the loop. Following links by hand also gets
        // through one whose file doesn't exist yet, where weakly_canonical would stop at the link.
        // From "/a/b", a link to "c" leads to "/a/c".
        const std::filesystem::path next = std::filesystem::read_symlink(target, error);
        if (error) break;
        target = target.parent_path() / next; // which takes the place of all when it is absolute
    }
    const std::filesystem::path place = std::filesystem::weakly_canonical(target, error);
    return OsText::ToString((error ? target : place).c_str());
}

void LetLargeWritesFail() {
    // A static is initialized once, so later calls cost nothing and don't set the signal again.
    static const auto previous = signal(SIGXFSZ, SIG_IGN);
    static_cast<void>(previous);
}

bool IsSpecialFile(const String& path) {
    struct stat status;
    return stat(OsText(path).Chars(), &status) == 0 && !S_ISREG(status.st_mode) &&
           !S_ISDIR(status.st_mode);
}

bool ReplaceFileContents(const String& path, const void* bytes, size_t count, bool waitsForDisk) {
    const String target = ResolveLinks(path); // a link stays when its file is replaced
    struct stat old;
    const bool isThere = stat(OsText(target).Chars(), &old) == 0;
    if (isThere && !S_ISREG(old.st_mode)) return false;
    NewFile file(target);
    if (file.Descriptor() < 0) return false;
    if (isThere) {
        if (access(OsText(target).Chars(), W_OK) != 0) return false; // read-only stays so
        // Before the mode, of which it can take some. A group that isn't the user's can't be kept.
        static_cast<void>(!fchown(file.Descriptor(), static_cast<uid_t>(-1), old.st_gid));
        if (fchmod(file.Descriptor(), old.st_mode & 07777) != 0) return false;
    }
    // A failed write never reaches PutInPlace, so the old file stays.
    return file.Write(bytes, count) && file.PutInPlace(true, waitsForDisk);
}

int OpenFileToRead(const String& path) {
    // Without O_NONBLOCK, opening a pipe that nobody writes to would wait here, before fstat could
    // refuse it.
    const int file = open(OsText(path).Chars(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    struct stat status;
    if (file < 0 || (fstat(file, &status) == 0 && S_ISREG(status.st_mode))) return file;
    close(file);
    return -1;
}

bool CopyFileTo(const String& from, const String& to, bool replace) {
    const int source = OpenFileToRead(from);
    if (source < 0) return false;
    struct stat status;
    bool copied = fstat(source, &status) == 0;
    if (copied) {
        NewFile file(to);
        ssize_t sent = 0;
        // One call may send only a part, so it repeats until 0 marks the end of the source; an
        // interrupted call is tried again.
        do
            sent = sendfile(file.Descriptor(), source, nullptr, INT_MAX);
        while (sent > 0 || (sent < 0 && errno == EINTR));
        // Set after the contents, since writing would change the modification time again.
        const timespec times[] = {status.st_atim, status.st_mtim};
        copied = sent == 0 && fchmod(file.Descriptor(), status.st_mode & 07777) == 0 &&
                 futimens(file.Descriptor(), times) == 0 && file.PutInPlace(replace);
    }
    close(source);
    return copied;
}

bool MoveFileTo(const String& from, const String& to) {
    // The test follows links, so a link to a device isn't moved either.
    return !IsSpecialFile(from) && MoveNativeFile(OsText(from).Chars(), OsText(to).Chars());
}
