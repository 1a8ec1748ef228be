/*
 * Converts along three paths chosen by the page index: UTF-8 code for negative ones, a small table
 * for Western, and iconv for 1 to 3. DecodeText and EncodeText make the choice; an index above 3
 * is treated as Western. Input that cannot be converted is replaced, or kept in a recoverable form
 * if the caller of the UTF-8 functions asks for it, and conversion goes on behind it. Encoders
 * append to the caller's buffer, while decoders return a new String.
 */
#include "core/text/code_page.h"

#include <errno.h>
#include <iconv.h>

#include "core/logging/errors.h"
#include "core/text/text_buffer.h"

namespace {

constexpr WChar kReplacement = 0xFFFD;

// 1252 differs from the first 256 characters only from 0x80 to 0x9F.
constexpr WChar kWestern80[32] = {0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                  0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
                                  0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                  0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

// glibc has no Japanese Macintosh page; 932 holds the same characters.
constexpr const char* kPageNames[] = {"CP1252", "MACINTOSH", "CP932", "CP932"};

// Owns one iconv descriptor, which is why it cannot be copied: two owners would close it twice.
class Converter {
public:
    Converter(const char* to, const char* from) : handle_(iconv_open(to, from)) {
        // Throwing here means that the destructor does not run, so the invalid handle is never
        // closed.
        if (handle_ == reinterpret_cast<iconv_t>(-1))
            throw Exception(u"WideCharToMultiByte failed - code page not present on machine?"_s);
    }
    ~Converter() { iconv_close(handle_); }
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;

    // Converts the whole input. Whatever cannot be converted is skipped, `unit` bytes at a time,
    // and `substitute` written for it.
    void Convert(const void* input, size_t bytes, size_t unit, const char* substitute,
                 size_t substituteBytes, TextBuffer& out) {
        // iconv wants a pointer to non-const characters, though it only reads them.
        char* source = const_cast<char*>(static_cast<const char*>(input));
        while (bytes) {
            char piece[512];
            char* target = piece;
            size_t room = sizeof piece;
            // iconv moves both pointers and lowers both counts, even when it stops early, so the
            // piece holds whatever was converted up to that point.
            const size_t result = iconv(handle_, &source, &bytes, &target, &room);
            out.Append(piece, sizeof piece - room);
            // E2BIG only means that the piece is full, and the next round goes on from `source`.
            // After success `bytes` is 0 and the loop ends.
            if (result != static_cast<size_t>(-1) || errno == E2BIG) continue;
            // An incomplete character at the end may be shorter than a unit, and subtracting more
            // than is left would wrap the count.
            const size_t skipped = bytes < unit ? bytes : unit;
            source += skipped;
            bytes -= skipped;
            out.Append(substitute, substituteBytes);
        }
    }

private:
    iconv_t handle_;
};

String DecodeWestern(const char* text, int length) {
    String result;
    result.Reserve(length);
    for (int i = 0; i < length; ++i) {
        // A plain char may be negative, which would spoil both the comparison and the index.
        const auto byte = static_cast<unsigned char>(text[i]);
        result += byte >= 0x80 && byte < 0xA0 ? kWestern80[byte - 0x80] : static_cast<WChar>(byte);
    }
    return result;
}

char WesternByte(WChar unit) {
    // The reverse of DecodeWestern. These units keep their value, and the others are searched for:
    // 0x20AC is entry 0 and gives 0x80.
    if (unit < 0x80 || (unit >= 0xA0 && unit <= 0xFF)) return static_cast<char>(unit);
    for (int i = 0; i < 32; ++i) {
        if (kWestern80[i] == unit) return static_cast<char>(0x80 + i);
    }
    return '?';
}

void EncodeWestern(TextRef text, TextBuffer& out) {
    char* byte = out.Grow(static_cast<size_t>(text.length));
    for (int i = 0; i < text.length; ++i)
        byte[i] = WesternByte(text.units[i]);
}

// The number of bytes of the UTF-8 character at `text`, and the character; 0 when it is invalid.
int ReadUtf8(const unsigned char* text, int length, uint32_t& character) {
    // Reads a byte before looking at the length, so callers must have at least one left.
    const unsigned first = text[0];
    if (first < 0x80) {
        character = first;
        return 1;
    }
    const int bytes = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    // Refuses stray continuation bytes, the leads 0xC0 and 0xC1, which could only start overlong
    // forms, and leads beyond U+10FFFF. A character cut off by the end is refused too.
    if (first < 0xC2 || first > 0xF4 || length < bytes) return 0;
    // Keeps the lead's payload bits. For E2 82 AC the mask is 0x0F, leaving 2; the next bytes make
    // it 0x82 and then 0x20AC.
    character = first & (0x7Fu >> bytes);
    for (int i = 1; i < bytes; ++i) {
        if ((text[i] & 0xC0) != 0x80) return 0;
        character = character << 6 | (text[i] & 0x3F);
    }
    // Indexed by the number of bytes, to refuse overlong forms: E0 80 80 gives 0, which is below
    // 0x800.
    constexpr uint32_t kSmallest[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool surrogate = character >= 0xD800 && character <= 0xDFFF;
    return character < kSmallest[bytes] || character > 0x10FFFF || surrogate ? 0 : bytes;
}

} // namespace

bool IsValidUtf8(const char* text, int length) {
    uint32_t character = 0;
    for (int i = 0; i < length;) {
        const int bytes =
            ReadUtf8(reinterpret_cast<const unsigned char*>(text) + i, length - i, character);
        if (!bytes) return false;
        i += bytes;
    }
    return true;
}

String DecodeUtf8(const char* text, int length, BadBytes badBytes) {
    String result;
    // Enough for any input: four bytes make two units, and shorter characters and bad bytes make
    // one each.
    result.Reserve(length);
    const auto* bytes = reinterpret_cast<const unsigned char*>(text);
    for (int i = 0; i < length;) {
        uint32_t character = 0;
        const int count = ReadUtf8(bytes + i, length - i, character);
        if (!count) {
            // ASCII bytes are never bad, so a kept byte lands from 0xDC80 up: 0xFF becomes 0xDCFF.
            result +=
                badBytes == BadBytes::Kept ? static_cast<WChar>(0xDC00 + bytes[i]) : kReplacement;
            // Only one byte is passed over, so reading can resume within a broken character: E2 82
            // 41 gives two replacements and "A".
            ++i;
            continue;
        }
        if (character >= 0x10000) {
            // 0xD7C0 is 0xD800 less 0x40, the part that 0x10000 adds after the shift. U+1F600
            // gives 0xD83D and 0xDE00.
            result += static_cast<WChar>(0xD7C0 + (character >> 10));
            result += static_cast<WChar>(0xDC00 + (character & 0x3FF));
        } else {
            result += static_cast<WChar>(character);
        }
        i += count;
    }
    return result;
}

void EncodeUtf8(TextRef text, LoneSurrogates loneSurrogates, TextBuffer& out) {
    const auto byte = [&](uint32_t value) { out.Append(static_cast<char>(value)); };
    for (int i = 0; i < text.length; ++i) {
        uint32_t character = text.units[i];
        if (character < 0x80) {
            byte(character);
            continue;
        }
        if (IsHighSurrogate(text.units[i]) && i + 1 < text.length &&
            IsLowSurrogate(text.units[i + 1])) {
            // The increment also consumes the low half, so the loop does not meet it again.
            character = 0x10000 + ((character - 0xD800) << 10) + (text.units[++i] - 0xDC00);
            byte(0xF0 | character >> 18);
            byte(0x80 | (character >> 12 & 0x3F));
        } else {
            if (character >= 0xD800 && character <= 0xDFFF) {
                // Undoes BadBytes::Kept: 0xDCFF goes out as the single byte 0xFF. Other lone
                // surrogates become U+FFFD.
                if (loneSurrogates == LoneSurrogates::AreBytes && character >= 0xDC80 &&
                    character <= 0xDCFF) {
                    byte(character & 0xFF);
                    continue;
                }
                character = kReplacement;
            }
            if (character < 0x800) {
                byte(0xC0 | character >> 6);
                byte(0x80 | (character & 0x3F));
                continue;
            }
            byte(0xE0 | character >> 12);
        }
        // The last two bytes are formed alike for three-byte and four-byte characters.
        byte(0x80 | (character >> 6 & 0x3F));
        byte(0x80 | (character & 0x3F));
    }
}

String DecodeText(const char* text, int length, int codePage) {
    // The whole text is checked first, so a single malformed byte makes all of it read as Western.
    if (codePage < 0 && IsValidUtf8(text, length))
        return DecodeUtf8(text, length, BadBytes::Replaced);
    if (codePage <= 0 || codePage > 3) return DecodeWestern(text, length);
    TextBuffer units;
    // The substitute is a question mark in UTF-16LE, hence two bytes. Naming the byte order keeps
    // iconv from writing a byte order mark.
    Converter("UTF-16LE", kPageNames[codePage])
        .Convert(text, static_cast<size_t>(length), 1, "?\0", 2, units);
    String result;
    result.Reserve(static_cast<int>(units.Length() / 2));
    for (size_t i = 0; i + 1 < units.Length(); i += 2) {
        WChar unit;
        memcpy(&unit, units.Chars() + i, sizeof unit);
        result += unit;
    }
    return result;
}

void EncodeText(TextRef text, int codePage, TextBuffer& out) {
    if (codePage < 0) return EncodeUtf8(text, LoneSurrogates::Replaced, out);
    // Also keeps the index within kPageNames below.
    if (codePage == 0 || codePage > 3) return EncodeWestern(text, out);
    Converter(kPageNames[codePage], "UTF-16LE")
        .Convert(text.units, static_cast<size_t>(text.length) * sizeof(WChar), sizeof(WChar), "?",
                 1, out);
}
