#pragma once

#include <cstdint>
#include <span>
#include <vector>

// What Type 1 fonts are encrypted with. The keys are public; readers insist on it.
enum class Type1Key : uint16_t { Charstring = 4330, Section = 55665 };

// Four bytes longer than the data.
std::vector<uint8_t> EncryptType1(std::span<const uint8_t> data, Type1Key key);
