#pragma once

#include "platform/fonts/glyph.h"
#include "platform/fonts/shaped_text.h"
#include "platform/types.h"

#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace platform {

class FontFace;

// What one font asks of its face.
struct FontScale {
    FontFace* face;
    int emHeight;      // pixels
    double stretch;    // horizontally; 1: natural
    int escapement;    // tenths of a degree, counter-clockwise
    bool isEmboldened; // the family has no bold face
    bool isSlanted;    // ... no italic face
    bool isSmoothed;

    bool operator==(const FontScale&) const = default;
};

// Font units to pixels, y down, with slant and rotation.
struct GlyphMatrix {
    double xx, xy, yx, yy;
};

// A face at one size with the glyphs that were drawn or measured so far. Advances are whole pixels,
// and the same for measuring and drawing. Shared by all fonts that ask for the same.
class ScaledFont {
public:
    static ScaledFont& Get(const FontScale& scale);
    // When there are too many. Nobody may hold one.
    static void DropOldGlyphs();
    explicit ScaledFont(const FontScale& scale);

    const FontScale& Scale() const { return scale_; }
    // What shows a character that the face lacks; null: nobody has it.
    FontFace* FindSubstitute(char32_t character) const;
    // The font's own face, a substitute, or one with a box for what nobody has.
    FontFace& FaceShowing(char32_t character) const;
    GlyphMatrix MatrixFor(const Glyph& glyph) const; // which may be another face's

    // Never fails: characters that no font has get the face's own mark for them.
    const Glyph& Find(char32_t character) {
        const Page* page = character < 0x10000 ? pages_[character >> 8].get() : nullptr;
        const Glyph* glyph = page ? page->glyphs[character & 0xFF] : nullptr;
        return glyph ? *glyph : Load(character);
    }
    // One that shaping chose, maybe of another face.
    const Glyph& GlyphAt(FontFace& face, unsigned index);
    // Every line is shaped once. Valid until glyphs are dropped, as they are.
    const ShapedText& Shape(std::u16string_view text, bool isRightToLeft);
    float Emboldening() const;         // how much farther each glyph moves on
    int ToPixels(int fontUnits) const; // rounded
    // The whole rows that hold the face's cell above and below the baseline.
    int Ascent() const;
    int Descent() const;
    void MoveOn(int advance, int& x, int& y) const; // along the line of text

private:
    struct Page {
        const Glyph* glyphs[256] = {};
    };

    GlyphMatrix Matrix() const;
    const Glyph& Load(char32_t character);
    void DropGlyphs();
    std::unique_ptr<Glyph> MakeGlyph(char32_t character);
    std::unique_ptr<Glyph> MakeGlyph(FontFace& face, unsigned index);
    void Render(Glyph& glyph);

    FontScale scale_;
    std::unique_ptr<Page> pages_[256];
    std::unordered_map<char32_t, const Glyph*> others_; // beyond the basic plane
    std::map<std::pair<FontFace*, unsigned>, std::unique_ptr<Glyph>> byIndex_;
    std::map<std::u16string, ShapedText, std::less<>> shaped_[2]; // [1]: from right to left
    std::vector<std::unique_ptr<Glyph>> glyphs_;
    std::vector<std::unique_ptr<uint8_t[]>> masks_;
};

} // namespace platform
