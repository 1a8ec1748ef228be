#include "graphics/postscript/cff_charset.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "graphics/postscript/font_exception.h"

#include <algorithm>

CffCharset::CffCharset(FontBytes table, size_t position, int glyphCount) {
    constexpr int supportedFormat = 1;
    constexpr int endOfSids = 65000;
    ByteReader reader(table, position);
    if (reader.ReadByte() != supportedFormat)
        throw FontException(
            "Only format 1 CharSet tables currently supported in CFF to Type 1 translation code");
    for (int glyph = 1; glyph < glyphCount;) {
        const int sid = reader.ReadWord();
        const int count = reader.ReadByte() + 1;
        if (sid + count > endOfSids) throw FontException("SID is out of range");
        ranges_.push_back({glyph, sid, count});
        glyph += count;
    }
}

int CffCharset::GetSid(int glyph) const {
    if (glyph == 0) return 0;
    const auto next = std::ranges::upper_bound(ranges_, glyph, {}, &Range::firstGlyph);
    if (next == ranges_.begin() || glyph >= (next - 1)->firstGlyph + (next - 1)->count)
        throw FontException(ResId(25018_text), glyph);
    const Range& range = *(next - 1);
    return range.firstSid + glyph - range.firstGlyph;
}
