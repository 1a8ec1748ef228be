#pragma once

#include <cstdint>

// 0x00RRGGBB.
using GuiColor = uint32_t;

namespace GuiColors {
constexpr GuiColor None = 0xFF000000;       // drawing in it draws nothing
constexpr GuiColor PlainPaper = 0xCAFEF00D; // filled as white
constexpr GuiColor White = 0xFFFFFF;
constexpr GuiColor Black = 0;
} // namespace GuiColors

// To and from the platform's order of bytes; the top byte is dropped.
constexpr uint32_t ToColorRef(GuiColor colour) {
    return (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF);
}
constexpr GuiColor FromColorRef(uint32_t colour) {
    return ToColorRef(colour);
}

// Marks a colour that a limited display may take from a palette.
constexpr uint32_t kPaletteRelative = 0x02000000;

// Halfway to white.
constexpr GuiColor LightenColour(GuiColor colour) {
    const auto lighter = [](uint32_t part) { return ((part & 0xFF) + 255) / 2; };
    return lighter(colour >> 16) << 16 | lighter(colour >> 8) << 8 | lighter(colour);
}
