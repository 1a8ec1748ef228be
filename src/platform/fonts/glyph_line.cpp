/*
 * Lays out one line of text as glyphs with positions, and measures it. Text that needs shaping
 * takes its letters from the font's shaped line; other text gets one glyph for each character, set
 * side by side. The constructor places glyphs relative to (0, 0), and At then moves them to their
 * place on the page, turned by the font's escapement.
 */
#include "platform/fonts/glyph_line.h"

#include "core/maths.h"
#include "platform/fonts/code_point.h"
#include "platform/fonts/font_face.h"
#include "platform/text_direction.h"

#include <cmath>
#include <numeric>

namespace platform {
// The text and the shaped line are pointed to, not copied, so both have to last as long as this
// object is used.
GlyphLine::GlyphLine(ScaledFont& font, const WCHAR* text, int length, const int* advances,
                     bool isRightToLeft)
    : font_(font), text_(text), length_(length),
      shaped_(ShapeIfNeeded(font, text, length, isRightToLeft)) {
    shaped_ ? SetShaped(advances) : SetOneAfterTheOther(advances);
}

// Up to 64 glyphs stay inside the object without an allocation. It has to run before the first
// glyph is stored, since nothing is copied over, and count must cover them all, since the writes
// aren't checked.
void GlyphLine::MakeRoom(size_t count) {
    if (count <= kUsualLength) return;
    long_.resize(count);
    glyphs_ = long_.data();
}

void GlyphLine::SetOneAfterTheOther(const int* advances) {
    // A character takes one or two units, so the length is enough room.
    MakeRoom(static_cast<size_t>(length_));
    for (int i = 0; i < length_;) {
        const CodePoint point = ReadCodePoint(text_ + i, length_ - i);
        const Glyph& glyph = font_.Find(point.character);
        glyphs_[count_++] = {&glyph, width_, 0};
        width_ += advances ? advances[i] : glyph.advance;
        i += point.length;
    }
}

// Given widths move the letters apart evenly, so that joined ones stay joined.
void GlyphLine::SetShaped(const int* advances) {
    const int natural = RoundToInt(shaped_->width);
    width_ = advances ? std::accumulate(advances, advances + length_, 0) : natural;
    // If the letters take 100 pixels and 120 are wanted, the factor is 1.2 and a letter at 50
    // moves to 60. A line without width keeps 1.
    if (natural > 0) spread_ = double(width_) / natural;
    MakeRoom(shaped_->letters.size());
    for (const ShapedText::Letter& letter : shaped_->letters)
        glyphs_[count_++] = {letter.glyph, RoundToInt(letter.x * spread_), RoundToInt(letter.y)};
}

// Overwrites the relative positions with those on the page, so it can be called only once for a
// line.
GlyphRun GlyphLine::At(POINT start) {
    const double angle = font_.Scale().escapement * (M_PI / 1800);
    for (int i = 0; i < count_; ++i) {
        POINT at = start;
        // Each glyph is moved by its whole distance from the start, so rounding errors don't add
        // up along a slanted line.
        font_.MoveOn(glyphs_[i].x, at.x, at.y);
        if (const int down = glyphs_[i].y) {
            // Downwards turns with the text: at an escapement of 900 the line runs up the page,
            // and a shift of 2 down goes 2 to the right.
            at.x += static_cast<int>(std::lround(down * std::sin(angle)));
            at.y += static_cast<int>(std::lround(down * std::cos(angle)));
        }
        glyphs_[i].x = at.x;
        glyphs_[i].y = at.y;
    }
    return {&font_, {glyphs_, static_cast<size_t>(count_)}, text_, length_, shaped_, spread_};
}

// Gives the same width as a GlyphLine without given advances, but stores no positions.
int MeasureText(ScaledFont& font, const WCHAR* text, int length) {
    if (const ShapedText* const shaped = ShapeIfNeeded(font, text, length))
        return RoundToInt(shaped->width);
    int width = 0;
    for (int i = 0; i < length;) {
        const CodePoint point = ReadCodePoint(text + i, length - i);
        width += font.Find(point.character).advance;
        i += point.length;
    }
    return width;
}

const ShapedText* ShapeIfNeeded(ScaledFont& font, const WCHAR* text, int length,
                                bool isRightToLeft) {
    const std::u16string_view whole(text, static_cast<size_t>(length));
    // From right to left brackets are turned round too.
    if (!(isRightToLeft || NeedsShaping(whole)) || font.Scale().face->IsSymbol()) return nullptr;
    // If the caller doesn't ask for right to left, the beginning of the text decides.
    return &font.Shape(whole, isRightToLeft || StartsRightToLeft(whole));
}

} // namespace platform
