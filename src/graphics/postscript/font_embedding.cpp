/*
 * Puts a used font into PostScript output and answers questions about its kind and name.
 * EmbedFont() gathers the text in a buffer of its own, while WriteFont() picks the way by the kind
 * of outlines: TrueType becomes a Type 3 font, PostScript outlines a Type 1 font. Helpers report
 * trouble by throwing a FontException, which EmbedFont() turns into an entry in the caller's list.
 */
#include "graphics/postscript/font_embedding.h"

#include "core/resources/res_id.h"
#include "graphics/measuring_context.h"
#include "graphics/postscript/cff_font.h"
#include "graphics/postscript/font_exception.h"
#include "graphics/postscript/pfb_file.h"
#include "graphics/postscript/ttf_cmap.h"
#include "graphics/postscript/type3_font.h"
#include "graphics/postscript/used_font.h"
#include "platform/font_files.h"
#include "texts/pictures.h"

namespace {

FontFileInfo FindOutlineFontFile(const GuiFont& font) {
    return GetFontFileInfo(MeasuringContext(font.GetHFONT(1)).GetDC());
}

// The fonts of older systems have no such table.
bool HasTable(const GuiFont& font, TableTag tag) {
    // The exception is the answer here: a table that exists but can't be read counts as missing
    // too.
    try {
        FontTables::Get(font)->GetTable(tag);
        return true;
    } catch (const FontException&) {
        return false;
    }
}

void WriteType1Font(PostScriptText& out, const UsedFont& font) {
    const FontFileInfo file = FindOutlineFontFile(font.GetFont());
    // Type 1 outlines are taken from the font file on disk; CFF outlines come from a table of the
    // installed font and are converted with the glyphs in use.
    if (file.outlines == FontOutlines::Type1)
        return PFBFile(DiskFile(String(file.path.c_str()))).WritePFA(out);
    const TTFTable table(font.GetFont(), MakeTableTag("CFF "));
    CffFont(table.GetReader().GetBytes())
        .WriteType1Font(out, font.GetName(), TTF_cmap(font.GetFont(), false), font.GetGlyphs());
}

void WriteFont(PostScriptText& out, const UsedFont& font) {
    const FontKind kind = GetFontKind(font.GetFont());
    if (kind == FontKind::TrueType)
        WriteType3Font(out, font.GetFont(), font.GetName(), font.GetGlyphs(), font.IsEastAsian());
    else if (kind == FontKind::PostScript)
        WriteType1Font(out, font);
    else
        throw FontException(ResId(Texts::CannotEmbedFontKind), static_cast<int>(kind));
}

// A printer that has the font sets small texts better than these outlines do. It may lack letters
// that aren't Latin, though, and have other codes for symbols.
bool YieldsToPrintersOwn(const UsedFont& font) {
    return GetFontKind(font.GetFont()) == FontKind::TrueType && font.UsesLatinEncoding() &&
           font.GetFurtherEncodings().empty();
}

} // namespace

FontKind GetFontKind(const GuiFont& font) {
    switch (FindOutlineFontFile(font).outlines) {
    case FontOutlines::TrueType:
        return FontKind::TrueType;
    case FontOutlines::Cff:
    case FontOutlines::Type1:
        return FontKind::PostScript;
    default:
        return FontKind::Other;
    }
}

bool IsCJKFont(const GuiFont& font) {
    // The order matters: the OS/2 table is opened for its ranges once the checks before it have
    // found a TrueType font that has one.
    return GetFontKind(font) == FontKind::TrueType && HasTable(font, MakeTableTag("OS/2")) &&
           TTF_OS2(font).HasCJKRanges();
}

std::string GetPostScriptName(const GuiFont& font) {
    std::string name = FindOutlineFontFile(font).postScriptName;
    // Without a name in the file, one is made from the family and style: a bold italic "Foo" gives
    // "Foo-BoldItalic". Both kinds of name go through MakePostScriptName().
    if (name.empty()) {
        name = Utf8Buffer(font.GetResolvedFaceName()).Chars();
        if (font.IsBold() || font.IsItalic()) name += '-';
        if (font.IsBold()) name += "Bold";
        if (font.IsItalic()) name += "Italic";
    }
    return MakePostScriptName(name);
}

bool HasPostScriptName(const GuiFont& font) {
    return !FindOutlineFontFile(font).postScriptName.empty();
}

bool EmbedFont(PostScriptText& out, const UsedFont& font, FontEmbeddingErrors& errors) {
    try {
        // Collected apart from out, so that a failure halfway leaves no partial font in the
        // caller's text.
        PostScriptText written;
        const bool isConditional = YieldsToPrintersOwn(font);
        if (isConditional) written << '/' << font.GetName() << " FontExists\n{\n";
        written << "%%BeginFont: " << font.GetName() << '\n';
        WriteFont(written, font);
        written << "%%EndFont\n" << (isConditional ? "}if\n" : "");
        out << written;
        return true;
    } catch (const FontException& failure) {
        // Other exceptions than FontException pass through to the caller, without an entry in
        // errors.
        errors.push_back({ResId(Texts::FontNotEmbedded).GetString(), font.GetFont().GetFaceName(),
                          failure.GetReason(), failure.GetCode()});
        return false;
    }
}
