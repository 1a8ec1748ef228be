#pragma once

#include <ostream>

#include "core/text/ansi_string.h"
#include "core/text/text_buffer.h"

// Lets a failed EXPECT_EQ show texts. It is one of the tests' precompiled headers.
inline void PrintTo(const String& text, std::ostream* out) {
    *out << '"' << Utf8Buffer(TextRef(text)).Chars() << '"';
}
inline void PrintTo(const AnsiString& text, std::ostream* out) {
    *out << '"' << text.Chars() << '"';
}
