#pragma once

// The encoding of text in PostScript files: all glyphs of Western fonts, those of code page 1252
// among them. Codes from 128 are the Macintosh's, others found room below 32.
namespace LatinEncoding {

constexpr int kMissing = -1;

int CodeOf(char16_t character); // kMissing for those outside code page 1252
const char* GlyphNameOf(int code);

} // namespace LatinEncoding
