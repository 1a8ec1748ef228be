#pragma once

#include "graphics/postscript/font_tables.h"

// One table of a font, kept while it is read. A table that is missing or ends too early throws a
// FontException.
class TTFTable {
public:
    TTFTable(const GuiFont& font, TableTag tag);

    const ByteReader& GetReader() const { return reader_; }

private:
    std::shared_ptr<FontTables> tables_;
    ByteReader reader_;
};

// What holds for the whole font.
class TTF_head : public TTFTable {
public:
    explicit TTF_head(const GuiFont& font) : TTFTable(font, MakeTableTag("head")) {}

    int UnitsPerEm() const { return GetReader().WordAt(18); }
    bool HasLongOffsets() const { return GetReader().WordAt(50) == 1; }
};

// Where the widths of its glyphs are.
class TTF_hhea : public TTFTable {
public:
    explicit TTF_hhea(const GuiFont& font) : TTFTable(font, MakeTableTag("hhea")) {}

    int NumberOfHMetrics() const { return GetReader().WordAt(34); }
};

class TTF_hmtx : public TTFTable {
public:
    TTF_hmtx(const GuiFont& font, int metricsCount)
        : TTFTable(font, MakeTableTag("hmtx")), metricsCount_(metricsCount) {}

    int AdvanceWidth(int glyph) const; // the last one holds for all further glyphs

private:
    int metricsCount_;
};

// Where the outlines of its glyphs are.
class TTF_loca : public TTFTable {
public:
    static constexpr int64_t kNoOutline = -1;

    TTF_loca(const GuiFont& font, bool hasLongOffsets)
        : TTFTable(font, MakeTableTag("loca")), hasLongOffsets_(hasLongOffsets) {}

    int64_t GlyphOffset(int glyph) const;

private:
    uint32_t EntryAt(int glyph) const;

    bool hasLongOffsets_;
};

// What the system knows of it.
class TTF_OS2 : public TTFTable {
public:
    explicit TTF_OS2(const GuiFont& font) : TTFTable(font, MakeTableTag("OS/2")) {}

    bool HasCJKRanges() const;
};
