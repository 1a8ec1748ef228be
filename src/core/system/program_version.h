#pragma once

#include <cstdint>

// The version of the editor, 4.0.0.
namespace ProgramVersion {
constexpr uint32_t Major = 4;
constexpr uint32_t Minor = 0;
constexpr uint32_t Release = 0;
// As scores keep it.
constexpr uint32_t Number = Major * 1000 + Minor * 100 + Release * 10;
} // namespace ProgramVersion
