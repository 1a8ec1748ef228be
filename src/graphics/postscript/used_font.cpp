/*
 * Gives the characters of a font their codes in strings and collects the glyphs to embed. Show
 * returns a known character at once; a new one goes through Place, which chooses the code by the
 * kind of font, and the result is remembered. Latin fonts open further encodings as the last one
 * fills up.
 */
#include "graphics/postscript/used_font.h"

#include "graphics/postscript/glyph_names.h"
#include "graphics/postscript/latin_encoding.h"

namespace {

constexpr char16_t kSymbolPage = 0xF000;
// Codes run from 1 to 255, so that they fit into a byte and 0 stays unused.
constexpr size_t kMostInEncoding = 255;

// Fonts may lack them, and they look like others.
char16_t Plain(char16_t character) {
    constexpr char16_t hardSpace = 0xA0, softHyphen = 0xAD;
    if (character == hardSpace) return u' ';
    return character == softHyphen ? u'-' : character;
}

} // namespace

// Further encodings count from 2 in names: encoding 1 of "Foo" is "Foo-2".
std::string UsedFont::GetShownName(int encoding) const {
    if (encoding > 0) return name_ + '-' + std::to_string(encoding + 1);
    return kind_ == Kind::Latin ? name_ + "-VellomarEncoding" : name_;
}

const ShownCharacter* UsedFont::Find(char16_t character) const {
    const auto found = shown_.find(character);
    return found == shown_.end() ? nullptr : &found->second;
}

// The copied record still points to the other font, so strings have to switch to that one.
const ShownCharacter& UsedFont::ShowBy(char16_t character, const ShownCharacter& other) {
    return shown_[character] = other;
}

const ShownCharacter& UsedFont::Show(char16_t character) {
    if (const ShownCharacter* const known = Find(character)) return *known;
    const char16_t plain = kind_ == Kind::Latin ? Plain(character) : character;
    // A hard space gets the record of the space and adds no glyph of its own. References handed
    // out earlier stay valid, since the map does not move its elements.
    return shown_[character] = plain == character ? Place(character) : Show(plain);
}

ShownCharacter UsedFont::Place(char16_t character) {
    if (kind_ == Kind::EastAsian) {
        glyphs_.push_back({EmbeddedGlyph::kNoCode, character, {}});
        return {this};
    }
    if (kind_ == Kind::Symbol) {
        // Only the low byte counts: 0x41 and 0xF041 both get code 0x41 and glyph 0xF041.
        const auto code = static_cast<uint8_t>(character);
        glyphs_.push_back({code, static_cast<char16_t>(kSymbolPage | code), {}});
        return {this, 0, code};
    }
    const int code = LatinEncoding::CodeOf(character);
    if (code == LatinEncoding::kMissing) return PlaceInFurtherEncoding(character);
    usesLatinEncoding_ = true;
    glyphs_.push_back({code, character, LatinEncoding::GlyphNameOf(code)});
    return {this, 0, static_cast<uint8_t>(code)};
}

ShownCharacter UsedFont::PlaceInFurtherEncoding(char16_t character) {
    if (furtherEncodings_.empty() || furtherEncodings_.back().size() == kMostInEncoding)
        furtherEncodings_.emplace_back();
    Encoding& encoding = furtherEncodings_.back();
    encoding.push_back(character);
    glyphs_.push_back({EmbeddedGlyph::kNoCode, character, GlyphNameFor(character)});
    // Both numbers are sizes after the insertion and so start at 1; encoding 0 is the Latin one.
    return {this, static_cast<int>(furtherEncodings_.size()),
            static_cast<uint8_t>(encoding.size())};
}
