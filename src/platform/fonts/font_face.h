#pragma once

#include "platform/types.h"

#include <string>

struct FT_FaceRec_;
struct FT_Outline_;

namespace platform {

// Vertical measures and widths of a face in font units, y up.
struct FaceMetrics {
    int unitsPerEm = 1;
    int windowsAscent;  // what cells are made of
    int windowsDescent; // positive
    int ascent;         // what lines of text are made of
    int descent;        // negative below the baseline
    int lineGap;
    int averageWidth;
    int maximalWidth;
    int underlinePosition;
    int underlineThickness;
    int strikeoutPosition;
    int strikeoutThickness;
    RECT box;
};

// One font file's face, opened once for the whole run.
class FontFace {
public:
    FontFace(const std::string& path, int index);
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    bool IsOpen() const { return face_ != nullptr; }
    // Has only the codes of a symbol font, 0xF000 to 0xF0FF.
    bool IsSymbol() const { return isSymbol_; }
    const FaceMetrics& Metrics() const { return metrics_; }
    bool IsFixedWidth() const;
    bool IsBold() const;
    bool HasSerifs() const;

    unsigned GlyphOf(char32_t character) const; // 0: none
    // Without ink, and without a width where the face has one like that.
    unsigned EmptyGlyph();
    // In font units; null for a glyph without an outline. Valid until the next call.
    FT_Outline_* LoadOutline(unsigned glyph);
    int AdvanceOf(unsigned glyph);
    // Whether it reaches further from its origin than the widest advance and a line of text do.
    bool IsOversized(unsigned glyph);

    // As GetFontData: the table's size, or the bytes copied; ~0 when missing.
    DWORD ReadTable(DWORD tag, DWORD offset, void* buffer, DWORD size) const;

    FT_FaceRec_* Handle() const { return face_; }
    // A handle for another thread, for the whole run. When the file has gone, this one serves both.
    FT_FaceRec_* OpenAgain() const;

private:
    void ReadMetrics();

    std::string path_;
    int index_; // in the file
    FT_FaceRec_* face_ = nullptr;
    bool isSymbol_ = false;
    FaceMetrics metrics_{};
};

} // namespace platform
