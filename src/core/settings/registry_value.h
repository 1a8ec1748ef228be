#pragma once

#include <cstdint>
#include <vector>

#include "core/text/utf16_string.h"

// A value of the registry: a text, a 32-bit number or bytes.
struct RegistryValue {
    enum class Type { Text, Number, Bytes };

    Type type = Type::Text;
    String text;
    uint32_t number = 0;
    std::vector<uint8_t> bytes;

    static RegistryValue OfText(const String& text) { return {Type::Text, text, 0, {}}; }
    static RegistryValue OfNumber(uint32_t number) { return {Type::Number, String(), number, {}}; }
    static RegistryValue OfBytes(std::vector<uint8_t> bytes) {
        return {Type::Bytes, String(), 0, static_cast<std::vector<uint8_t>&&>(bytes)};
    }

    // How it stands in the registry's file: a text as it is, "number:12", "bytes:00FF". Never
    // empty.
    String Encode() const;
    static RegistryValue Decode(const String& encoded);
    // A number other than 0, "1" or "True" in any case.
    bool IsTrue() const;
    int AsInt() const; // also of a text in digits
};
