#pragma once

#include "graphics/gui_font.h"
#include "graphics/postscript/embedded_glyph.h"

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

class UsedFont;

// How a character is shown: the code that strings have for it, in one of the font's encodings.
struct ShownCharacter {
    UsedFont* font = nullptr;
    int encoding = 0;
    uint8_t code = 0;
};

// A font that a page shows, with the characters that it shows in it.
//
// Strings have 8 bits for a character. Symbol fonts keep the codes they have; other texts use the
// Latin encoding, and characters outside it further encodings of their own, in order of first use.
class UsedFont {
public:
    enum class Kind { Latin, Symbol, EastAsian }; // the last has strings of two bytes a character

    UsedFont(const GuiFont& font, const std::string& name, Kind kind)
        : font_(font), name_(name), kind_(kind) {}

    const GuiFont& GetFont() const { return font_; }
    const std::string& GetName() const { return name_; }
    bool IsEastAsian() const { return kind_ == Kind::EastAsian; }
    std::string GetShownName(int encoding) const;

    const ShownCharacter& Show(char16_t character);
    // Takes the glyph from another font.
    const ShownCharacter& ShowBy(char16_t character, const ShownCharacter& other);
    const ShownCharacter* Find(char16_t character) const; // null: not shown yet

    bool UsesLatinEncoding() const { return usesLatinEncoding_; }
    // Beside the first one; each character has a code from 1.
    using Encoding = std::vector<char16_t>;
    const std::vector<Encoding>& GetFurtherEncodings() const { return furtherEncodings_; }
    const EmbeddedGlyphs& GetGlyphs() const { return glyphs_; }

private:
    ShownCharacter Place(char16_t character);
    ShownCharacter PlaceInFurtherEncoding(char16_t character);

    GuiFont font_;
    std::string name_;
    Kind kind_;
    std::unordered_map<char16_t, ShownCharacter> shown_;
    bool usesLatinEncoding_ = false;
    std::vector<Encoding> furtherEncodings_;
    EmbeddedGlyphs glyphs_; // in order of first use
};
