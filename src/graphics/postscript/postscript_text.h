#pragma once

#include "core/text/text_buffer.h"

#include <span>
#include <string>

// Builds PostScript, which is 8-bit text. Real numbers have six digits and, whatever the user's
// language, a point.
class PostScriptText {
public:
    PostScriptText& operator<<(const char* text) {
        buffer_.Append(text);
        return *this;
    }
    PostScriptText& operator<<(const std::string& text) {
        buffer_.Append(text.data(), text.size());
        return *this;
    }
    PostScriptText& operator<<(char character) {
        buffer_.Append(character);
        return *this;
    }
    PostScriptText& operator<<(int value);
    PostScriptText& operator<<(double value);
    PostScriptText& operator<<(const PostScriptText& other) {
        buffer_.Append(other.buffer_);
        return *this;
    }

    void AppendBytes(std::span<const uint8_t> bytes) { buffer_.Append(bytes.data(), bytes.size()); }
    // In lines of 127 bytes, each after a line feed.
    void AppendHex(std::span<const uint8_t> bytes);

    const TextBuffer& GetBuffer() const { return buffer_; }
    std::span<const uint8_t> GetBytes() const {
        return {reinterpret_cast<const uint8_t*>(buffer_.Chars()), buffer_.Length()};
    }
    void Clear() { buffer_.Clear(); }

private:
    TextBuffer buffer_;
};

// "(...)" with everything in it that PostScript would take for something else escaped.
std::string MakePostScriptString(const std::string& text);
// What a font is called after a slash: characters that would end the name become "-".
std::string MakePostScriptName(const std::string& text);
// For comments, which end with their line: control characters become spaces.
std::string MakePostScriptComment(const std::string& text);
