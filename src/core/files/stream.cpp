/*
 * Gives the bytes of a file through the C library's buffered FILE, which is kept as a plain
 * pointer. Open() turns the mode into system flags, opens a descriptor and wraps it. Reads and
 * writes share one position, so both pass through Turn() before they touch the file. Failures
 * gather in hasFailed_, which makes later reads and writes do nothing, and Close() gives the final
 * answer.
 */
#include "core/files/stream.h"

#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <unistd.h>

#include "core/files/file_operations.h"
#include "core/text/os_text.h"

namespace {

FILE* File(void* file) {
    return static_cast<FILE*>(file);
}

// Writing alone makes a missing file but does not empty an old one. In and out together, 1 + 2,
// gives O_RDWR without O_CREAT, so a missing file is a failure.
int SystemFlags(int mode) {
    const bool writes = mode & (kOpenOut | kOpenAppend | kOpenTruncate);
    int flags = !writes ? O_RDONLY : mode & kOpenIn ? O_RDWR : O_WRONLY;
    if (mode & kOpenAppend) flags |= O_APPEND | O_CREAT;
    if (mode & kOpenTruncate) flags |= O_TRUNC | O_CREAT;
    if (writes && !(mode & kOpenIn)) flags |= O_CREAT;
    return flags | O_CLOEXEC;
}

// Must agree with the flags the descriptor was opened with. Here "w" empties nothing, as fdopen
// leaves the contents alone.
const char* LibraryMode(int flags) {
    if (flags & O_APPEND) return flags & O_RDWR ? "a+" : "a";
    return flags & O_RDWR ? "r+" : flags & O_WRONLY ? "w" : "r";
}

} // namespace

bool Stream::Open(const String& path, int mode) {
    Close();
    hasFailed_ = isAtEnd_ = isWriting_ = false;
    isText_ = !(mode & kOpenBinary);
    const int flags = SystemFlags(mode);
    if (flags & (O_WRONLY | O_RDWR)) LetLargeWritesFail();
    int descriptor = -1;
    if (path.IsNotEmpty())
        descriptor = flags == (O_RDONLY | O_CLOEXEC) ? OpenFileToRead(path)
                                                     : open(OsText(path).Chars(), flags, 0666);
    if (descriptor >= 0) file_ = fdopen(descriptor, LibraryMode(flags));
    hasFailed_ = !file_;
    return file_;
}

bool Stream::Close() {
    if (!file_) return false;
    isWriting_ = false;
    const bool isWritten = fclose(File(file_)) == 0;
    file_ = nullptr;
    // Meeting the end of the file also sets hasFailed_, but is no reason to report a loss.
    return isWritten && (!hasFailed_ || isAtEnd_);
}

bool Stream::Flush() {
    hasFailed_ |= file_ && isWriting_ && fflush_unlocked(File(file_)) != 0;
    return IsGood();
}

// The C library wants a file position set between reading and writing.
void Stream::Turn(bool toWriting) {
    // A stream starts out as reading, so its first write sets the position as well. Callers check
    // file_ first.
    if (isWriting_ == toWriting) return;
    fseeko(File(file_), 0, SEEK_CUR);
    isWriting_ = toWriting;
}

Stream& Stream::Write(const void* bytes, size_t count) {
    if (!file_ || hasFailed_) return *this;
    Turn(true);
    const char* at = static_cast<const char*>(bytes);
    const char* const end = at + count;
    while (at != end) {
        // In text mode "a\nb" goes out as "a", CR LF and "b". A text that already has CR LF would
        // get a second CR.
        const void* found = isText_ ? memchr(at, '\n', end - at) : nullptr;
        const char* stop = found ? static_cast<const char*>(found) : end;
        const auto size = static_cast<size_t>(stop - at);
        hasFailed_ |= fwrite_unlocked(at, 1, size, File(file_)) != size;
        if (found) hasFailed_ |= fwrite_unlocked("\r\n", 1, 2, File(file_)) != 2;
        at = found ? stop + 1 : end;
    }
    return *this;
}

Stream& Stream::Put(char byte) {
    // The short way for single bytes. isWriting_ is true only while a file is open, so file_ needs
    // no check of its own.
    if (!isWriting_ || hasFailed_ || isText_) return Write(&byte, 1);
    hasFailed_ = putc_unlocked(static_cast<unsigned char>(byte), File(file_)) == EOF;
    return *this;
}

Stream& Stream::WriteText(TextRef text) {
    return Write(text.units, static_cast<size_t>(text.length) * sizeof(WChar));
}

Stream& Stream::Read(void* bytes, size_t count) {
    countRead_ = 0;
    if (!file_ || hasFailed_) return *this;
    Turn(false);
    countRead_ = fread_unlocked(bytes, 1, count, File(file_));
    isAtEnd_ = feof_unlocked(File(file_));
    // Asking for 10 bytes when 4 are left gives countRead_ 4 and sets both flags.
    hasFailed_ = countRead_ != count;
    return *this;
}

int Stream::Get() {
    countRead_ = 0;
    if (!file_ || hasFailed_) return -1;
    Turn(false);
    const int byte = getc_unlocked(File(file_));
    countRead_ = byte != EOF;
    isAtEnd_ = feof_unlocked(File(file_));
    hasFailed_ = byte == EOF;
    return byte;
}

int64_t Stream::Tell() const {
    return file_ ? ftello(File(file_)) : -1;
}

Stream& Stream::Seek(int64_t offset, SeekFrom from) {
    constexpr int kOrigins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    if (!file_) return *this;
    // A position can be set again after a read has met the end.
    if (isAtEnd_) hasFailed_ = isAtEnd_ = false;
    hasFailed_ |= fseeko(File(file_), offset, kOrigins[static_cast<int>(from)]) != 0;
    return *this;
}

int64_t Stream::Size() {
    // Going to the end also clears the state that a read past the end has left. A closed stream
    // answers -1.
    const int64_t position = Tell();
    const int64_t size = Seek(0, SeekFrom::End).Tell();
    Seek(position);
    return size;
}
