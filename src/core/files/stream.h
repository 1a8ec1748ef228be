#pragma once

#include <cstddef>
#include <cstdint>

#include "core/text/utf16_string.h"

// How a stream opens its file; the values are added. Neither in nor out means reading.
enum OpenMode : int {
    kOpenIn = 1,
    kOpenOut = 2,
    kOpenAppend = 8,    // every write goes to the end; makes the file when missing
    kOpenTruncate = 16, // empties the file, or makes it
    kOpenBinary = 32,   // otherwise a line feed reaches the file as carriage return and line feed
};

enum class SeekFrom { Start, Current, End };

// The bytes of a file. A failure stays until the stream is closed: write everything, then ask
// Close() whether it all reached the disk.
class Stream {
public:
    Stream() = default;
    Stream(const String& path, int mode) { Open(path, mode); }
    ~Stream() { Close(); }
    Stream(const Stream&) = delete;
    Stream& operator=(const Stream&) = delete;

    // An empty path leaves it closed, and so does reading what is no file.
    bool Open(const String& path, int mode);
    bool Close();                            // true when all that was written is in the file
    bool Flush(); // hands what was written to the system; true when it took all
    bool IsOpen() const { return file_; }

    Stream& Write(const void* bytes, size_t count);
    Stream& Put(char byte);
    Stream& WriteText(TextRef text); // UTF-16, the low byte first
    Stream& Read(void* bytes, size_t count);
    int Get();                                      // a byte, or -1 at the end
    size_t CountRead() const { return countRead_; } // by the last read

    int64_t Tell() const; // -1 when closed
    Stream& Seek(int64_t offset, SeekFrom from = SeekFrom::Start);
    int64_t Size(); // leaves the position as it is

    bool IsGood() const { return file_ && !hasFailed_; }
    bool HasFailed() const { return hasFailed_; } // also after a read that came up short
    bool IsAtEnd() const { return isAtEnd_; }     // a read has run past the end

private:
    void Turn(bool toWriting);

    void* file_ = nullptr;
    size_t countRead_ = 0;
    bool isText_ = false;
    bool isWriting_ = false;
    bool hasFailed_ = false;
    bool isAtEnd_ = false;
};
