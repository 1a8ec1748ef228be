#pragma once

#include "core/text/utf16_string.h"

class TextBuffer;

// Conversion between UTF-16 and 8-bit text. A code page is named by its index:
//   0 Western (1252), 1 Macintosh (10000), 2 Japanese (932), 3 Japanese Macintosh (10001),
//   negative: the system's own, which writes UTF-8 and reads UTF-8, or else 1252.
// Characters that a page lacks become "?". A page that this machine lacks raises an Exception.
String DecodeText(const char* text, int length, int codePage);
void EncodeText(TextRef text, int codePage, TextBuffer& out);

// What becomes of bytes that are no UTF-8: U+FFFD, or U+DC80 to U+DCFF, which EncodeUtf8 can turn
// back into the same bytes.
enum class BadBytes { Replaced, Kept };
String DecodeUtf8(const char* text, int length, BadBytes badBytes);
bool IsValidUtf8(const char* text, int length);

enum class LoneSurrogates { Replaced, AreBytes };
void EncodeUtf8(TextRef text, LoneSurrogates loneSurrogates, TextBuffer& out);
