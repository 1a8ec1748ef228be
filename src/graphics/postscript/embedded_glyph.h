#pragma once

#include <string>
#include <vector>

// A character that a page shows, on its way into the file.
struct EmbeddedGlyph {
    static constexpr int kNoCode = -1;

    int code = kNoCode;     // in the strings that show it; without one, other encodings name it
    char16_t character = 0; // as the font's own table knows it
    std::string name;       // empty: as the font calls it
};
using EmbeddedGlyphs = std::vector<EmbeddedGlyph>;
