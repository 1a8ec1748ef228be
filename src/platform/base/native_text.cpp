/*
 * Converts text both ways through the core's UTF-8 routines; the options AreBytes and Kept belong
 * together, since a name that is not UTF-8 survives the round trip only with both.
 */
#include "platform/base/native_text.h"

#include "core/text/code_page.h"
#include "core/text/text_buffer.h"

std::string ToNative(std::u16string_view text) {
    TextBuffer bytes;
    EncodeUtf8(TextRef(text.data(), static_cast<int>(text.size())), LoneSurrogates::AreBytes,
               bytes);
    return std::string(bytes.Chars(), bytes.Length());
}

std::string ToNative(const char16_t* text) {
    // A string view must not be built from a null pointer, hence the test.
    return text ? ToNative(std::u16string_view(text)) : std::string();
}

std::u16string FromNative(std::string_view bytes) {
    const String text = DecodeUtf8(bytes.data(), static_cast<int>(bytes.size()), BadBytes::Kept);
    return std::u16string(text.begin(), text.end());
}
