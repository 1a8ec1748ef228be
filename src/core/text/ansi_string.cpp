/*
 * Implements an owning byte string whose buffer, when it has one, ends in a zero beyond the
 * counted length. The other constructors here all end in the one that copies a counted range.
 * Searching and comparing work on raw bytes and know nothing of code pages.
 */
#include "core/text/ansi_string.h"

#include <algorithm>
#include <charconv>
#include <cstring>

#include "core/text/code_page.h"
#include "core/text/text_buffer.h"

AnsiString::AnsiString(const char* text, int length) {
    // Leaves the null pointer and length 0 in place, and does not read the text, which may then be
    // null.
    if (length <= 0) return;
    chars_ = new char[static_cast<size_t>(length) + 1];
    memcpy(chars_, text, static_cast<size_t>(length));
    chars_[length] = '\0';
    length_ = length;
}

AnsiString::AnsiString(const char* text)
    : AnsiString(text, text ? static_cast<int>(strlen(text)) : 0) {}

AnsiString::AnsiString(const TextBuffer& text)
    : AnsiString(text.Chars(), static_cast<int>(text.Length())) {}

AnsiString::AnsiString(int value) {
    // The longest int, "-2147483648", takes 11 characters.
    char digits[16];
    const char* end = std::to_chars(digits, digits + sizeof digits, value).ptr;
    *this = AnsiString(digits, static_cast<int>(end - digits));
}

AnsiString::AnsiString(const WChar* text, int codePage) {
    TextBuffer bytes;
    EncodeText(text, codePage, bytes);
    *this = AnsiString(bytes);
}

AnsiString::AnsiString(const String& text, int codePage) : AnsiString(text.Chars(), codePage) {}

AnsiString::~AnsiString() {
    delete[] chars_;
}

void AnsiString::Swap(AnsiString& other) {
    std::swap(chars_, other.chars_);
    std::swap(length_, other.length_);
}

int AnsiString::Find(const AnsiString& text, int from) const {
    if (from < 0) from = 0;
    // Starting exactly at the end is allowed, because an empty text is found there.
    if (from > length_) return -1;
    const char* end = Chars() + length_;
    const char* found = std::search(Chars() + from, end, text.Chars(), text.Chars() + text.length_);
    // A search for an empty text may also return the end, so the length tells a match from a miss:
    // "" from 3 in "abc" gives 3.
    return found == end && text.length_ ? -1 : static_cast<int>(found - Chars());
}

AnsiString AnsiString::ReplaceAll(const AnsiString& search, const AnsiString& replacement) const {
    // An empty search text would match without ever moving on, so it counts as absent.
    int found = search.IsEmpty() ? -1 : Find(search);
    if (found < 0) return *this;
    TextBuffer result;
    int copied = 0;
    // `copied` is the end of the last match. Replacing "aa" by "a" in "aaaa" matches at 0 and 2
    // and gives "aa".
    for (; found >= 0; found = Find(search, copied)) {
        result.Append(Chars() + copied, static_cast<size_t>(found - copied));
        result.Append(replacement.Chars(), static_cast<size_t>(replacement.length_));
        copied = found + search.length_;
    }
    result.Append(Chars() + copied, static_cast<size_t>(length_ - copied));
    return AnsiString(result);
}

AnsiString AnsiString::ReplaceAppName() const {
    if (Find("%app") < 0) return *this;
    return ReplaceAll("%app", AnsiString(u"%app"_s.ReplaceAppName(), 0));
}

uint32_t AnsiString::Hash() const {
    uint32_t hash = 0;
    for (int i = 0; i < length_; ++i)
        hash = hash * 31 + static_cast<unsigned char>(chars_[i]);
    // The sum wraps at 32 bits. Empty text gives 1, and "a" gives 98.
    return hash + 1;
}

AnsiString& AnsiString::operator+=(const AnsiString& text) {
    // The old buffer lives until the swap, so a string can be appended to itself.
    AnsiString joined;
    joined.length_ = length_ + text.length_;
    joined.chars_ = new char[static_cast<size_t>(joined.length_) + 1];
    memcpy(joined.chars_, Chars(), static_cast<size_t>(length_));
    memcpy(joined.chars_ + length_, text.Chars(), static_cast<size_t>(text.length_) + 1);
    Swap(joined);
    return *this;
}

int AnsiString::Compare(const AnsiString& other) const {
    const int common = std::min(length_, other.length_);
    // Bytes compare as unsigned, so those from 0x80 up sort after ASCII.
    const int order = memcmp(Chars(), other.Chars(), static_cast<size_t>(common));
    return order ? order : length_ - other.length_;
}
