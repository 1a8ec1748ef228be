#pragma once

#include "core/text/text_buffer.h"

// A text as the operating system takes and gives it: bytes, nearly always UTF-8. File names that
// are no UTF-8 survive the way through a String and back.
//
//   open(OsText(path).Chars(), O_RDONLY);
//   OsText name(HOST_NAME_MAX); gethostname(name.Buffer(), HOST_NAME_MAX); name.ToString();
class OsText {
public:
    explicit OsText(TextRef text);
    // An empty buffer that receives up to `length` bytes and a zero.
    explicit OsText(int length);

    const char* Chars() const { return bytes_.Chars(); }
    char* Buffer() { return const_cast<char*>(bytes_.Chars()); }
    // Up to the first zero.
    String ToString() const { return ToString(Chars()); }
    static String ToString(const char* bytes);

private:
    TextBuffer bytes_;
};
