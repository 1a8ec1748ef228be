#pragma once

#include <string>

// What PostScript fonts call the glyph of a character: "A", "Euro", and "uniE000" for one without a
// name of its own.
std::string GlyphNameFor(char16_t character);
// What newer fonts may call it instead.
std::string UniNameFor(char16_t character);
