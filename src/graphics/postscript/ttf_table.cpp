/*
 * Reads single values out of a font's tables at fixed places or by glyph number.
 */
#include "graphics/postscript/ttf_table.h"

#include <algorithm>

TTFTable::TTFTable(const GuiFont& font, TableTag tag)
    : tables_(FontTables::Get(font)), reader_(tables_->GetTable(tag)) {}

int TTF_hmtx::AdvanceWidth(int glyph) const {
    constexpr size_t entrySize = 4;
    // With 3 entries, glyph 10 takes entry 2; the outer max keeps the index from going below 0
    // when the count is 0.
    const int entry = std::max(std::min(glyph, metricsCount_ - 1), 0);
    return GetReader().WordAt(entrySize * static_cast<size_t>(entry));
}

uint32_t TTF_loca::EntryAt(int glyph) const {
    const auto index = static_cast<size_t>(glyph);
    // Short offsets are stored halved: 50 means byte 100.
    return hasLongOffsets_ ? GetReader().LongAt(4 * index) : 2u * GetReader().WordAt(2 * index);
}

int64_t TTF_loca::GlyphOffset(int glyph) const {
    const uint32_t offset = EntryAt(glyph);
    // A glyph ends where the next begins, so equal entries mean that it has no data.
    return offset == EntryAt(glyph + 1) ? kNoOutline : offset;
}

bool TTF_OS2::HasCJKRanges() const {
    constexpr uint32_t secondRanges = 0x29D70000, thirdRanges = 0x800;
    return (GetReader().LongAt(46) & secondRanges) != 0 ||
           (GetReader().LongAt(50) & thirdRanges) != 0;
}
