#pragma once

#include "graphics/postscript/byte_reader.h"

// One way of a font to tell its glyphs.
class CmapSubtable {
public:
    explicit CmapSubtable(FontBytes bytes) : reader_(bytes) {}
    virtual ~CmapSubtable() = default;

    // By the 8-bit code or by the Unicode character, as the format has it; 0: none.
    virtual int GlyphIndex(int code, char16_t character) const = 0;

protected:
    ByteReader reader_;
};

// A byte for each code.
class CmapFormat0 : public CmapSubtable {
public:
    using CmapSubtable::CmapSubtable;
    int GlyphIndex(int code, char16_t character) const override;
};

// Ranges of characters.
class CmapFormat4 : public CmapSubtable {
public:
    using CmapSubtable::CmapSubtable;
    int GlyphIndex(int code, char16_t character) const override;
};

// A single range of codes.
class CmapFormat6 : public CmapSubtable {
public:
    explicit CmapFormat6(FontBytes bytes);
    int GlyphIndex(int code, char16_t character) const override;

private:
    int firstCode_;
    int entryCount_;
};
