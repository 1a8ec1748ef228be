/*
 * Keeps bytes in one heap block whose data_[length_] is zero. Bytes are added through Grow, which
 * moves the length forward and answers where to write, so the caller must fill that room. Pointers
 * from Chars or an earlier Grow are invalid once the block is replaced.
 */
#include "core/text/text_buffer.h"

#include <cstdlib>
#include <new>

#include "core/text/code_page.h"

namespace {
constexpr size_t kFirstCapacity = 1000;
}

TextBuffer::TextBuffer()
    : capacity_(kFirstCapacity), length_(0),
      data_(static_cast<char*>(::operator new(kFirstCapacity + 1))) {
    data_[0] = '\0';
}

TextBuffer::~TextBuffer() {
    ::operator delete(data_);
}

char* TextBuffer::Grow(size_t count) {
    const size_t wanted = length_ + count;
    if (wanted > capacity_) {
        size_t capacity = capacity_;
        // Room for 2,500 bytes takes the capacity from 1000 over 2000 to 4000; the closing zero
        // has a byte beyond it.
        while (capacity < wanted)
            capacity *= 2;
        char* grown = static_cast<char*>(::operator new(capacity + 1));
        memcpy(grown, data_, length_);
        ::operator delete(data_);
        data_ = grown;
        capacity_ = capacity;
    }
    char* room = data_ + length_;
    length_ = wanted;
    data_[length_] = '\0';
    return room;
}

void TextBuffer::Truncate(size_t length) {
    // Only shortens: a greater length changes nothing.
    if (length < length_) length_ = length;
    data_[length_] = '\0';
}

void TextBuffer::Append(const char* text) {
    if (text) Append(text, strlen(text));
}

void TextBuffer::Append(const void* bytes, size_t count) {
    if (!count) return;
    const char* source = static_cast<const char*>(bytes);
    // The bytes may lie in this buffer, which growing frees.
    const bool own = source >= data_ && source <= data_ + length_;
    // An offset stays right when data_ moves to another block.
    const size_t offset = own ? static_cast<size_t>(source - data_) : 0;
    char* room = Grow(count);
    memmove(room, own ? data_ + offset : source, count);
}

void Utf8Buffer::AppendText(TextRef text) {
    EncodeUtf8(text, LoneSurrogates::Replaced, *this);
}
