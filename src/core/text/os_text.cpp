/*
 * Encoding takes lone surrogates as bytes and decoding keeps bad bytes, so the two modes must stay
 * matched for names to survive.
 */
#include "core/text/os_text.h"

#include "core/text/code_page.h"

OsText::OsText(TextRef text) {
    EncodeUtf8(text, LoneSurrogates::AreBytes, bytes_);
}

OsText::OsText(int length) {
    const auto size = static_cast<size_t>(length > 0 ? length : 0) + 1;
    memset(bytes_.Grow(size), 0, size);
}

String OsText::ToString(const char* bytes) {
    return bytes ? DecodeUtf8(bytes, static_cast<int>(strlen(bytes)), BadBytes::Kept) : String();
}
