#pragma once

#include "platform/fonts/scaled_font.h"
#include "platform/gdi/drawing_target.h"

namespace platform {

// The glyphs of one line of text from (0, 0) on, and how far it reaches.
class GlyphLine {
public:
    // `advances` replaces the font's own widths, one for each 16-bit unit; null: none.
    GlyphLine(ScaledFont& font, const WCHAR* text, int length, const int* advances,
              bool isRightToLeft = false);

    int Width() const { return width_; }
    GlyphRun At(POINT start); // places the glyphs

private:
    static constexpr int kUsualLength = 64;

    void MakeRoom(size_t count);
    void SetOneAfterTheOther(const int* advances);
    void SetShaped(const int* advances);

    ScaledFont& font_;
    const WCHAR* text_;
    int length_;
    int width_ = 0;
    int count_ = 0;
    const ShapedText* shaped_ = nullptr; // null: every character has its glyph
    double spread_ = 1;                  // what takes its width to the wanted one
    PlacedGlyph usual_[kUsualLength];
    std::vector<PlacedGlyph> long_;
    PlacedGlyph* glyphs_ = usual_;
};

int MeasureText(ScaledFont& font, const WCHAR* text, int length);
// Null for a text whose characters stand one after the other as they are, as nearly all do.
const ShapedText* ShapeIfNeeded(ScaledFont& font, const WCHAR* text, int length,
                                bool isRightToLeft = false);

} // namespace platform
