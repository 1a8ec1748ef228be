/*
 * Encrypts bytes with the running 16-bit key of Type 1 fonts, after four zero bytes. Each
 * encrypted byte changes the key for the next, so order matters.
 */
#include "graphics/postscript/type1_encryption.h"

std::vector<uint8_t> EncryptType1(std::span<const uint8_t> data, Type1Key key) {
    constexpr uint32_t c1 = 52845, c2 = 22719;
    constexpr size_t leadingBytes = 4; // readers skip them
    std::vector<uint8_t> encrypted;
    encrypted.reserve(data.size() + leadingBytes);
    uint32_t r = static_cast<uint16_t>(key);
    const auto append = [&](uint8_t plain) {
        // The shift comes before the xor: with 55665 the first zero byte becomes 55665 >> 8 = 217.
        const auto cipher = static_cast<uint8_t>(plain ^ r >> 8);
        r = ((cipher + r) * c1 + c2) & 0xFFFF;
        encrypted.push_back(cipher);
    };
    for (size_t i = 0; i < leadingBytes; ++i)
        append(0);
    for (const uint8_t byte : data)
        append(byte);
    return encrypted;
}
