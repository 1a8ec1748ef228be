#pragma once

#include <cstddef>
#include <cstdint>

#include "core/text/utf16_string.h"

class TextBuffer;

// 8-bit text. Code pages are named by index: 0 Western (1252), 1 Macintosh, 2 Japanese, 3 Japanese
// Macintosh, negative the system's own (UTF-8).
class AnsiString {
public:
    AnsiString() = default;
    AnsiString(const char* text);
    AnsiString(const char* text, int length);
    explicit AnsiString(int value);
    explicit AnsiString(const TextBuffer& text);
    // A page that this machine lacks raises an Exception; characters that it lacks become "?".
    AnsiString(const WChar* text, int codePage);
    AnsiString(const String& text, int codePage);
    AnsiString(const AnsiString& other) : AnsiString(other.Chars(), other.length_) {}
    AnsiString(AnsiString&& other) noexcept { Swap(other); }
    ~AnsiString();
    AnsiString& operator=(AnsiString other) noexcept {
        Swap(other);
        return *this;
    }

    const char* Chars() const { return chars_ ? chars_ : ""; }
    int Length() const { return length_; }
    bool IsEmpty() const { return length_ == 0; }
    // 0 at or past the end.
    char At(unsigned index) const {
        return index < static_cast<unsigned>(length_) ? chars_[index] : '\0';
    }
    // -1 when absent.
    int Find(const AnsiString& text, int from = 0) const;
    // From left to right; inserted text is not searched again.
    AnsiString ReplaceAll(const AnsiString& search, const AnsiString& replacement) const;
    // Puts the application's name for every "%app".
    AnsiString ReplaceAppName() const;

    int ToInt() const { return String(*this).ToInt(); }
    double ToDouble() const { return String(*this).ToDouble(); }
    uint32_t Hash() const;

    AnsiString& operator+=(const AnsiString& text);
    int Compare(const AnsiString& other) const;
    void Swap(AnsiString& other);

private:
    char* chars_ = nullptr; // null when empty
    int length_ = 0;
};

inline bool operator==(const AnsiString& a, const AnsiString& b) {
    return a.Length() == b.Length() && a.Compare(b) == 0;
}
inline bool operator<(const AnsiString& a, const AnsiString& b) {
    return a.Compare(b) < 0;
}
inline AnsiString operator+(AnsiString a, const AnsiString& b) {
    a += b;
    return a;
}
