#pragma once

#include "graphics/postscript/byte_reader.h"

#include <vector>

// Which text of a font names which glyph.
class CffCharset {
public:
    // The offset of a table. Ends once it has a name for each of the font's glyphs.
    CffCharset(FontBytes table, size_t position, int glyphCount);

    int GetSid(int glyph) const; // the number of the text

private:
    struct Range {
        int firstGlyph;
        int firstSid;
        int count;
    };
    std::vector<Range> ranges_;
};
