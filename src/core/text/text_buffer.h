#pragma once

#include <cstddef>
#include <cstdint>

#include "core/text/utf16_string.h"

// Growing 8-bit text or bytes, always followed by a zero. Starts at 1,000 bytes and doubles.
class TextBuffer {
public:
    TextBuffer();
    ~TextBuffer();
    TextBuffer(const TextBuffer&) = delete;
    TextBuffer& operator=(const TextBuffer&) = delete;

    void Append(const char* text);
    void Append(const void* bytes, size_t count);
    void Append(char byte) { *Grow(1) = byte; }
    void Append(const TextBuffer& other) { Append(other.data_, other.length_); }
    // Room for `count` more bytes at the end, which the caller writes.
    char* Grow(size_t count);
    void Truncate(size_t length);
    void Clear() { Truncate(0); }

    size_t Length() const { return length_; }
    const char* Chars() const { return data_; }
    const char* begin() const { return data_; }
    const char* end() const { return data_ + length_; }

private:
    size_t capacity_;
    size_t length_;
    char* data_;
};

// UTF-16 text as UTF-8. A half of a surrogate pair without its other half becomes U+FFFD.
class Utf8Buffer : public TextBuffer {
public:
    Utf8Buffer() = default;
    explicit Utf8Buffer(TextRef text) { AppendText(text); }
    void AppendText(TextRef text);
};
