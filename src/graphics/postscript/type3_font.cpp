/*
 * Writes a Type 3 font, in which each given glyph is a PostScript procedure. One pass over the
 * glyphs feeds two texts: encoding entries go straight to the output, while procedures are
 * gathered and appended after the loop. BuildChar then leads from a character code to a procedure
 * by the glyph's name, so names must be spelled alike on both sides.
 */
#include "graphics/postscript/type3_font.h"

#include "graphics/postscript/glyph_names.h"
#include "graphics/postscript/postscript_text.h"
#include "graphics/postscript/ttf_cmap.h"
#include "graphics/postscript/ttf_glyf.h"

#include <algorithm>
#include <cstdio>

namespace {

// The interpreter calls this with the font and a code on the stack. The code gives a name in
// Encoding, and the name a procedure in CharProcs; unused codes end at the empty /.notdef.
constexpr const char* kBuildChar = "\t/BuildChar {\n"
                                   "\t\t1 index /Encoding get exch get\n"
                                   "\t\texch /CharProcs get exch\n"
                                   "\t\tget exec\n"
                                   "\t} bind def\n";

// Runs once for each byte, and ReadingMSB changes each time, so strings must hold whole pairs.
// Bytes 78 and 45 give 78 * 256 + 45 = 20013, in hexadecimal 4E2D, and thus the glyph U_4E2D.
constexpr const char* kTwoByteBuildChar =
    "\t/BuildChar {\n"
    "\t\t% stack = <font> <8-bit char code>\n"
    "\t\tReadingMSB\n"
    "\t\t{\n"
    "\t\t\t% Don't draw anything, just store the msb value of the Unicode value\n"
    "\t\t\t% stack = <font> <8-bit char code>\n"
    "\t\t\t/MSBCharCode exch def\n"
    "\t\t\t/ReadingMSB false def\n"
    "\t\t\t% stac = <font> so we need to pop\n"
    "\t\t\tpop\n"
    "\t\t\t0 0 setcharwidth\n"
    "\t\t}\n"
    "\t\t{\n"
    "\t\t\t% stack = <font> <8-bit char code>\n"
    "\n"
    "\t\t\t/ReadingMSB true def\n"
    "\n"
    "\t\t\t% To get here we should already have received the msb - this proc is executed for the "
    "lsb of\n"
    "\t\t\t% the Unicode value. This proc will construct the Glyph name from the msb and lsb and "
    "execute\n"
    "\t\t\t% the glyph with that name\n"
    "\t\t\tMSBCharCode 256 mul add\n"
    "\t\t\t16 4 string cvrs % stack = <font> <substring>\n"
    "\t\t\tdup length 2 add string dup dup 4 -1 roll 2 exch putinterval 0 (U_) putinterval\n"
    "\t\t\tcvn % stack = <font> <glyph name>\n"
    "\t\t\texch /CharProcs get exch % stack = CharProcs <glyph name>\n"
    "\t\t\tget exec\n"
    "\t\t} ifelse\n"
    "\t} bind def\n";

// As the procedure for two bytes makes it.
std::string CjkNameOf(char16_t character) {
    // The longest name, U_FFFF, takes 7 bytes with its end. There are no leading zeros, as cvrs
    // writes none either.
    char name[8];
    std::snprintf(name, sizeof name, "U_%X", static_cast<unsigned>(character));
    return name;
}

} // namespace

void WriteType3Font(PostScriptText& out, const GuiFont& font, const std::string& fontName,
                    const EmbeddedGlyphs& glyphs, bool isCjk) {
    // Outlines stay in font units and the matrix scales them: 2048 units give 0.000488. The lower
    // bound of 1 prevents a division by zero.
    const std::string scale = std::to_string(1.0 / std::max(TTF_head(font).UnitsPerEm(), 1));
    out << "8 dict begin\n\t/FontType 3 def\n\t/FontMatrix [" << scale << " 0 0 " << scale
        << " 0 0] def\n\t/FontBBox [0 0 0 0] def\n"
           "\t/Encoding 256 array def\n\t\t0 1 255 {Encoding exch /.notdef put} for\n";

    const TTF_cmap characterMap(font, isCjk);
    const TTF_glyf outlines(font);
    PostScriptText procedures;
    // One entry more than there are glyphs, for /.notdef.
    procedures << "\t/CharProcs " << static_cast<int>(glyphs.size() + 1)
               << " dict def\n\t\tCharProcs begin\n\t\t\t/.notdef { } def\n";
    for (const EmbeddedGlyph& glyph : glyphs) {
        const std::string name = isCjk                ? CjkNameOf(glyph.character)
                                 : glyph.name.empty() ? GlyphNameFor(glyph.character)
                                                      : glyph.name;
        // A glyph without a code still gets its procedure, but no place in this font's Encoding.
        if (!isCjk && glyph.code != EmbeddedGlyph::kNoCode)
            out << "\t\t\tEncoding " << glyph.code << " /" << name << " put\n";
        procedures << "\t\t\t/" << name << "\n\t\t\t{\n";
        outlines.WriteGlyphProcedure(procedures, characterMap.GlyphIndex(glyph), "\t\t\t\t", isCjk);
        procedures << "\t\t\t} bind def\n";
    }
    out << procedures << "\t\tend\n"
        << (isCjk ? kTwoByteBuildChar : kBuildChar) << "\tcurrentdict\nend\n/" << fontName
        << " exch definefont pop\n";
}
