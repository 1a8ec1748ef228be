#pragma once

#include "graphics/postscript/quad_contour.h"
#include "graphics/postscript/ttf_table.h"

class PostScriptText;

// The outlines of a TrueType font. Glyphs may consist of others.
class TTF_glyf : public TTFTable {
public:
    explicit TTF_glyf(const GuiFont& font);

    // What draws the glyph in a Type 3 font, each line after the prefix.
    void WriteGlyphProcedure(PostScriptText& out, int glyph, const char* prefix, bool isCjk) const;

private:
    struct Outline {
        int advance = 0;
        int box[4] = {}; // left, bottom, right, top
        std::vector<OutlinePoint> points;
        std::vector<size_t> contourEnds; // after the last point of each
    };
    struct Component;

    Outline LoadGlyph(int glyph, int depth, size_t& pointsLeft) const;
    static void ReadPoints(ByteReader& reader, int contourCount, Outline& outline,
                           size_t& pointsLeft);
    void ReadComponents(ByteReader& reader, Outline& outline, int depth, size_t& pointsLeft) const;
    static Component ReadComponent(ByteReader& reader);
    static void Append(Outline& outline, Outline part, const Component& component);

    TTF_head head_;
    TTF_loca offsets_;
    TTF_hmtx widths_;
};
