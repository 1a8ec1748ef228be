#include "platform/fonts/glyph_line.h"

#include "platform/fonts/code_point.h"

namespace platform {

GlyphLine::GlyphLine(ScaledFont& font, const WCHAR* text, int length, const int* advances)
    : font_(font), text_(text), length_(length) {
    if (length > kUsualLength) {
        long_.resize(static_cast<size_t>(length));
        glyphs_ = long_.data();
    }
    for (int i = 0; i < length;) {
        const CodePoint point = ReadCodePoint(text + i, length - i);
        const Glyph& glyph = font.Find(point.character);
        glyphs_[count_++] = {&glyph, width_, 0};
        width_ += advances ? advances[i] : glyph.advance;
        i += point.length;
    }
}

GlyphRun GlyphLine::At(POINT start) {
    for (int i = 0; i < count_; ++i) {
        POINT at = start;
        font_.MoveOn(glyphs_[i].x, at.x, at.y);
        glyphs_[i].x = at.x;
        glyphs_[i].y = at.y;
    }
    return {&font_, {glyphs_, static_cast<size_t>(count_)}, text_, length_};
}

int MeasureText(ScaledFont& font, const WCHAR* text, int length) {
    int width = 0;
    for (int i = 0; i < length;) {
        const CodePoint point = ReadCodePoint(text + i, length - i);
        width += font.Find(point.character).advance;
        i += point.length;
    }
    return width;
}

} // namespace platform
