/*
 * Looks up glyphs through a single subtable, chosen on construction, which throws if the font has
 * none that fits.
 */
#pragma once

#include "graphics/postscript/cmap_subtable.h"
#include "graphics/postscript/ttf_table.h"

struct EmbeddedGlyph;

// Which glyph shows a character.
class TTF_cmap : public TTFTable {
public:
    TTF_cmap(const GuiFont& font, bool isCjk);

    int GlyphIndex(const EmbeddedGlyph& shown) const; // 0: none

private:
    std::unique_ptr<CmapSubtable> subtable_;
};
