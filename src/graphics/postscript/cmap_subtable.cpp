/*
 * Finds the glyph for a character in three table layouts, where 0 means that there is none.
 * Formats 0 and 6 go by the 8-bit code and ignore the character; format 4 does the reverse, and
 * searches its ranges in order.
 */
#include "graphics/postscript/cmap_subtable.h"

#include "core/resources/res_id.h"
#include "graphics/postscript/font_exception.h"
#include "texts/pictures.h"

namespace {

constexpr int kCodes = 256;

} // namespace

int CmapFormat0::GlyphIndex(int code, char16_t) const {
    constexpr size_t glyphs = 6;
    if (code < 0) return 0;
    if (code >= kCodes) throw FontException(ResId(Texts::CharacterCodeOutOfRange), code);
    return reader_.ByteAt(glyphs + static_cast<size_t>(code));
}

int CmapFormat4::GlyphIndex(int, char16_t character) const {
    const size_t size = reader_.WordAt(6); // of each of the four arrays
    const size_t ends = 14, starts = ends + size + 2, deltas = starts + size,
                 offsets = deltas + size;
    // Steps in bytes, two for each range, so that i serves all four arrays.
    for (size_t i = 0; i + 1 < size; i += 2) {
        if (character > reader_.WordAt(ends + i)) continue;
        const int start = reader_.WordAt(starts + i);
        if (character < start) continue; // ranges may overlap in damaged fonts
        const int delta = reader_.WordAt(deltas + i);
        const size_t offset = reader_.WordAt(offsets + i);
        // The sum wraps at 16 bits, which lets a delta act as negative: 0x0041 + 0xFFE0 = 0x10021
        // becomes glyph 0x0021.
        if (offset == 0) return (character + delta) & 0xFFFF;
        // The offset counts from its own word in the offsets array, hence offsets + i. The third
        // character of a range adds 2 * 2 = 4 bytes.
        const size_t place = offsets + i + offset + 2 * static_cast<size_t>(character - start);
        const int glyph = reader_.WordAt(place);
        return glyph == 0 ? 0 : (glyph + delta) & 0xFFFF;
    }
    return 0;
}

CmapFormat6::CmapFormat6(FontBytes bytes)
    : CmapSubtable(bytes), firstCode_(reader_.WordAt(6)), entryCount_(reader_.WordAt(8)) {}

int CmapFormat6::GlyphIndex(int code, char16_t) const {
    constexpr size_t glyphs = 10;
    if (code >= kCodes) throw FontException("char code out of range for cmap format 6", code);
    const int entry = code - firstCode_;
    if (entry < 0 || entry >= entryCount_) return 0;
    return reader_.WordAt(glyphs + 2 * static_cast<size_t>(entry));
}
