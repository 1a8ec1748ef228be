/*
 * Puts numbers and bytes into PostScript form in a buffer, and makes strings, names and comments
 * that keep to PostScript's syntax. The numbers go through std::to_chars, which ignores the
 * locale.
 */
#include "graphics/postscript/postscript_text.h"

#include <charconv>
#include <cstdio>
#include <cstring>

namespace {

constexpr char kDigits[] = "0123456789ABCDEF";
constexpr size_t kBytesInLine = 127;

} // namespace

PostScriptText& PostScriptText::operator<<(int value) {
    // Room for the longest value, -2147483648, which has eleven characters.
    char text[12];
    const char* const end = std::to_chars(text, text + sizeof text, value).ptr;
    buffer_.Append(text, static_cast<size_t>(end - text));
    return *this;
}

PostScriptText& PostScriptText::operator<<(double value) {
    // Significant digits, not decimals: 0.5 stays "0.5", while 1234567 becomes "1.23457e+06".
    constexpr int digits = 6;
    char text[32];
    const char* const end =
        std::to_chars(text, text + sizeof text, value, std::chars_format::general, digits).ptr;
    buffer_.Append(text, static_cast<size_t>(end - text));
    return *this;
}

void PostScriptText::AppendHex(std::span<const uint8_t> bytes) {
    // Rounded up, as each line begun costs a line feed: 128 bytes make 2 lines and 258 characters.
    // Grow must be given exactly what the loop writes.
    const size_t lines = (bytes.size() + kBytesInLine - 1) / kBytesInLine;
    char* out = buffer_.Grow(2 * bytes.size() + lines);
    for (size_t i = 0; i < bytes.size(); ++i) {
        if (i % kBytesInLine == 0) *out++ = '\n';
        *out++ = kDigits[bytes[i] >> 4];
        *out++ = kDigits[bytes[i] & 0xF];
    }
}

std::string MakePostScriptString(const std::string& text) {
    std::string result = "(";
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if (c == '(' || c == ')' || c == '\\') {
            result += '\\';
            result += c;
        } else if (byte < 32 || byte > 127) {
            char code[5];
            // Always three octal digits, so that a digit that follows is not read as part of the
            // code: byte 10 before a "7" gives "\0127".
            std::snprintf(code, sizeof code, "\\%.3o", static_cast<unsigned>(byte));
            result += code;
        } else {
            result += c;
        }
    }
    return result + ')';
}

std::string MakePostScriptName(const std::string& text) {
    // Bytes from 128 up become "-" too, whether char is signed, and they are below the space, or
    // unsigned, and they are above 127.
    std::string name = text;
    for (char& c : name)
        if (c <= ' ' || c >= 127 || std::strchr("()<>[]{}/%", c)) c = '-';
    return name;
}

std::string MakePostScriptComment(const std::string& text) {
    std::string comment = text;
    for (char& c : comment)
        if (static_cast<unsigned char>(c) < ' ' || c == 127) c = ' ';
    return comment;
}
