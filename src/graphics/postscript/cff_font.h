#pragma once

#include "graphics/postscript/cff_dict.h"
#include "graphics/postscript/cff_index.h"
#include "graphics/postscript/embedded_glyph.h"
#include "graphics/postscript/postscript_text.h"
#include "graphics/postscript/subr_index.h"

#include <string>

class TTF_cmap;

// The "CFF " table of a font, which becomes a Type 1 font with the glyphs that are used. Throws a
// FontException for what it can't convert.
class CffFont {
public:
    explicit CffFont(FontBytes table); // which has to outlive it

    // An empty table writes nothing.
    void WriteType1Font(PostScriptText& out, const std::string& fontName,
                        const TTF_cmap& characterMap, const EmbeddedGlyphs& used);

private:
    struct Glyphs;

    void WriteGlyph(PostScriptText& out, const Glyphs& glyphs, int glyph, const std::string& name);
    void WriteSubrs(PostScriptText& out, const SubrIndex* localSubrs) const;

    FontBytes table_;
    CffHeader header_;
    CffIndex names_;
    CffIndex dicts_;
    CffStringIndex strings_;
    int nextSubrNumber_ = 0; // of all its Type 1 subroutines
    SubrIndex globalSubrs_;
};
