/*
 * Decides whether a file is XML by comparing its first bytes with the opening of an XML
 * declaration, spelt in 8-, 16- and 32-bit characters of different byte orders, with and without a
 * byte order mark. A mark alone is not enough: the declaration has to follow it.
 */
#include "exchange/musicxml/xml_signature.h"

#include "core/files/disk_file.h"
#include "core/files/stream.h"

#include <string>
#include <string_view>

namespace {

constexpr std::string_view kDeclaration = "<?xml";

// With the bytes of a character in this order: the digits say where the byte with its value is.
std::string Encode(std::string_view text, size_t bytes, size_t place) {
    std::string encoded;
    for (const char character : text) {
        // With four bytes and place 3, "<" becomes 00 00 00 3C; with place 0 it is 3C 00 00 00.
        std::string unit(bytes, '\0');
        unit[place] = character;
        encoded += unit;
    }
    return encoded;
}

} // namespace

bool HasXMLSignature(const DiskFile& file) {
    using namespace std::string_literals;
    // The s suffix keeps the zero bytes in these literals, where a plain C string would end at the
    // first.
    const std::string signatures[] = {
        "\0\0\xfe\xff"s + Encode(kDeclaration, 4, 3),
        "\xff\xfe\0\0"s + Encode(kDeclaration, 4, 0),
        "\0\0\xff\xfe"s + Encode(kDeclaration, 4, 2),
        "\xfe\xff\0\0"s + Encode(kDeclaration, 4, 1),
        "\xfe\xff"s + Encode(kDeclaration, 2, 1),
        "\xff\xfe"s + Encode(kDeclaration, 2, 0),
        "\xef\xbb\xbf"s + std::string(kDeclaration),
        Encode(kDeclaration, 4, 3),
        Encode(kDeclaration, 4, 0),
        Encode(kDeclaration, 4, 2),
        Encode(kDeclaration, 4, 1),
        Encode(kDeclaration, 2, 1),
        Encode(kDeclaration, 2, 0),
        std::string(kDeclaration),
        "\x4c\x6f\xa7\x94"s, // EBCDIC
    };
    // The longest signature is a mark of 4 bytes and 5 characters of 4 bytes each.
    constexpr size_t kLongest = 24;
    Stream stream(file.GetPathString(), kOpenBinary);
    std::string start(kLongest, '\0');
    stream.Read(start.data(), kLongest);
    // Cut to what was read, so that the zeros of the buffer are not compared.
    start.resize(stream.CountRead());
    constexpr size_t kShortest = 5;
    if (start.size() < kShortest) return false;
    for (const std::string& signature : signatures)
        if (start.starts_with(signature)) return true;
    return false;
}
