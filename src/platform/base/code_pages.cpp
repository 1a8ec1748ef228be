// Texts between code pages and UTF-16: core's conversion behind the calls' length rules.

#include "platform/base.h"

#include <algorithm>
#include <cstring>
#include <iterator>

#include "core/text/code_page.h"
#include "core/text/text_buffer.h"

namespace {

struct Page {
    UINT number;
    int index; // core's
};

// The index picks a page in core's conversion, so CP_ACP and CP_WESTERN, both with 0, give the
// same result. UTF-8 has no row, since its callers branch to separate functions before they look
// here.
constexpr Page kPages[] = {
    {CP_ACP, 0}, {CP_WESTERN, 0}, {CP_MAC_ROMAN, 1}, {CP_SHIFT_JIS, 2}, {CP_MAC_JAPANESE, 3}};

// Null for a number without a row, UTF-8 among them.
const Page* FindPage(UINT number) {
    const Page* found = std::ranges::find(kPages, number, &Page::number);
    return found != std::end(kPages) ? found : nullptr;
}

// Hands over `count` units, or tells how many there are when there is no buffer.
template <typename Unit>
int Deliver(const Unit* units, int count, Unit* target, int capacity) {
    // Asked first, so that a size query may come with a null target.
    if (capacity == 0) return count;
    if (count > capacity) {
        SetLastError(ERROR_INSUFFICIENT_BUFFER);
        return 0;
    }
    std::copy_n(units, count, target);
    return count;
}

// The code page must be UTF-8 or have a row in kPages, because the lookup's result is used
// unchecked; both public calls test that beforehand.
String Decode(UINT codePage, const char* text, int length) {
    if (codePage == CP_UTF8) return DecodeUtf8(text, length, BadBytes::Replaced);
    return DecodeText(text, length, FindPage(codePage)->index);
}

} // namespace

int MultiByteToWideChar(UINT codePage, DWORD, const char* text, int length, WCHAR* wide,
                        int capacity) {
    if (!text || length == 0 || (codePage != CP_UTF8 && !FindPage(codePage))) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    // With a negative length the closing zero is delivered and counted too: "ab" with -1 converts
    // 2 bytes and answers 3, but with length 2 it answers 2.
    const bool takesZero = length < 0;
    const String decoded =
        Decode(codePage, text, takesZero ? static_cast<int>(std::strlen(text)) : length);
    return Deliver(decoded.Chars(), decoded.Length() + takesZero, wide, capacity);
}

int WideCharToMultiByte(UINT codePage, DWORD, const WCHAR* wide, int length, char* text,
                        int capacity, const char*, BOOL* substituted) {
    if (!wide || length == 0 || (codePage != CP_UTF8 && !FindPage(codePage))) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    const bool takesZero = length < 0;
    const TextRef source(wide, takesZero ? WStrLength(wide) : length);
    TextBuffer encoded;
    if (codePage == CP_UTF8)
        EncodeUtf8(source, LoneSurrogates::Replaced, encoded);
    else
        EncodeText(source, FindPage(codePage)->index, encoded);
    const int size = static_cast<int>(encoded.Length());
    // Loss is found by converting the result back: when it differs from the source, some character
    // was replaced.
    if (substituted) *substituted = !Decode(codePage, encoded.Chars(), size).Equals(source);
    return Deliver(encoded.Chars(), size + takesZero, text, capacity);
}

BOOL IsDBCSLeadByteEx(UINT codePage, BYTE byte) {
    if (codePage != CP_SHIFT_JIS && codePage != CP_MAC_JAPANESE) return FALSE;
    // Lead bytes are 0x81 to 0x9F and 0xE0 to 0xFC; the half-width katakana between them are
    // single bytes.
    return (byte >= 0x81 && byte < 0xA0) || (byte >= 0xE0 && byte < 0xFD);
}
