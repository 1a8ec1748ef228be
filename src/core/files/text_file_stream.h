#pragma once

#include "core/files/stream.h"
#include "core/text/ansi_string.h"

// A stream of 8-bit text or bytes, opened for reading unless the mode says otherwise.
class TextFileStream : public Stream {
public:
    explicit TextFileStream(const String& path, int mode = kOpenBinary) : Stream(path, mode) {}
};

// Empties or makes its file.
class TextOutputFileStream : public Stream {
public:
    explicit TextOutputFileStream(const String& path, int mode = 0)
        : Stream(path, mode | kOpenOut | kOpenTruncate) {}
};

// Writes lines of 8-bit text: stream << "text" << "\n".
class FileTextStream : public Stream {
public:
    explicit FileTextStream(const String& path, int mode = kOpenOut | kOpenAppend)
        : Stream(path, mode) {}

    FileTextStream& operator<<(const AnsiString& text) {
        Write(text.Chars(), static_cast<size_t>(text.Length()));
        return *this;
    }
};
