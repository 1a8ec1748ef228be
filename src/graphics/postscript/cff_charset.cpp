/*
 * Turns the charset table of a CFF font into ranges of glyphs with consecutive SIDs, in rising
 * order and without gaps, so that GetSid can find a glyph by binary search.
 */
#include "graphics/postscript/cff_charset.h"

#include "core/resources/res_id.h"
#include "graphics/postscript/font_exception.h"
#include "texts/pictures.h"

#include <algorithm>

CffCharset::CffCharset(FontBytes table, size_t position, int glyphCount) {
    enum Format { SingleGlyphs, ShortRanges, LongRanges };
    constexpr int endOfSids = 65000;
    ByteReader reader(table, position);
    const int format = reader.ReadByte();
    if (format > LongRanges) throw FontException("Format of CharSet table in CFF file unknown");
    // Glyph 0 is not in the table; GetSid answers 0 for it.
    for (int glyph = 1; glyph < glyphCount;) {
        const int sid = reader.ReadWord();
        const int more = format == SingleGlyphs  ? 0
                         : format == ShortRanges ? reader.ReadByte()
                                                 : reader.ReadWord();
        // The table tells how many follow the first: SID 100 with 4 more covers 5 glyphs, 100 to
        // 104.
        const int count = more + 1;
        if (sid + count > endOfSids) throw FontException("SID is out of range");
        ranges_.push_back({glyph, sid, count});
        glyph += count;
    }
}

int CffCharset::GetSid(int glyph) const {
    if (glyph == 0) return 0;
    const auto next = std::ranges::upper_bound(ranges_, glyph, {}, &Range::firstGlyph);
    if (next == ranges_.begin() || glyph >= (next - 1)->firstGlyph + (next - 1)->count)
        throw FontException(ResId(Texts::FontDataOutOfBounds), glyph);
    const Range& range = *(next - 1);
    // If a range starts at glyph 1 with SID 100, glyph 3 gets 100 + 3 - 1 = 102.
    return range.firstSid + glyph - range.firstGlyph;
}
