/*
 * Opens one face of a font file through FreeType and answers questions about it in font units, so
 * that one handle serves text of whatever size. The constructor opens the file, picks a character
 * map and reads the metrics; if opening fails the handle stays null, and the lookups then report
 * that nothing was found. GlyphOf turns characters into glyph indices, from which outlines and
 * advances are loaded. Those loads share the face's single glyph slot, so an outline has to be
 * used up before the next load.
 */
#include "platform/fonts/font_face.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <string_view>

namespace platform {
namespace {

// Outlines in font units, whatever size or transform others have left on the face.
constexpr FT_Int32 kLoadFlags = FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP | FT_LOAD_IGNORE_TRANSFORM;

// Faces live as long as the process, so the library is never closed.
FT_Library Library() {
    static FT_Library library = [] {
        // If this fails, the library stays null, FreeType refuses to open files with it, and the
        // faces are simply not open.
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

} // namespace

FontFace::FontFace(const std::string& path, int index) : path_(path), index_(index) {
    if (FT_New_Face(Library(), path.c_str(), index, &face_) != 0) {
        face_ = nullptr;
        return;
    }
    // Unicode is tried first, so a face that has both maps counts as an ordinary one and GlyphOf
    // doesn't shift its codes.
    if (FT_Select_Charmap(face_, FT_ENCODING_UNICODE) != 0)
        isSymbol_ = FT_Select_Charmap(face_, FT_ENCODING_MS_SYMBOL) == 0;
    ReadMetrics();
}

FontFace::~FontFace() {
    if (face_) FT_Done_Face(face_);
}

FT_Face FontFace::OpenAgain() const {
    FT_Face face = nullptr;
    // The destructor doesn't close this second handle, and the character map chosen in the
    // constructor isn't selected on it again.
    return FT_New_Face(Library(), path_.c_str(), index_, &face) == 0 ? face : face_;
}

void FontFace::ReadMetrics() {
    FaceMetrics& m = metrics_;
    // Others divide by this, so a face that states no em gets 1 instead of 0.
    m.unitsPerEm = std::max<int>(face_->units_per_EM, 1);
    // FreeType's general values go in first, so that a face without the tables read below still
    // has measures; the tables then replace what they hold.
    m.ascent = m.windowsAscent = face_->ascender;
    m.descent = face_->descender;
    m.windowsDescent = -face_->descender;
    m.maximalWidth = face_->max_advance_width;
    m.averageWidth = m.maximalWidth / 2;
    m.underlinePosition = face_->underline_position;
    // At least a twentieth of the em, which is 102 units of 2048, and the strikeout line starts
    // out with the same thickness.
    m.underlineThickness = std::max<int>(face_->underline_thickness, m.unitsPerEm / 20);
    m.strikeoutPosition = m.ascent / 3;
    m.strikeoutThickness = m.underlineThickness;
    m.box = {static_cast<LONG>(face_->bbox.xMin), static_cast<LONG>(face_->bbox.yMax),
             static_cast<LONG>(face_->bbox.xMax), static_cast<LONG>(face_->bbox.yMin)};
    if (const auto* lines = static_cast<TT_HoriHeader*>(FT_Get_Sfnt_Table(face_, FT_SFNT_HHEA))) {
        m.ascent = lines->Ascender;
        m.descent = lines->Descender;
        m.lineGap = lines->Line_Gap;
    }
    const auto* windows = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(face_, FT_SFNT_OS2));
    // FreeType marks an absent OS/2 table with version 0xFFFF; the values set so far then stand.
    if (!windows || windows->version == 0xFFFF) return;
    if (windows->usWinAscent + windows->usWinDescent > 0) {
        m.windowsAscent = windows->usWinAscent;
        m.windowsDescent = windows->usWinDescent;
    }
    // Zero would make the natural width zero, so the guess of half the greatest width is kept
    // instead.
    if (windows->xAvgCharWidth > 0) m.averageWidth = windows->xAvgCharWidth;
    if (windows->yStrikeoutSize > 0) {
        m.strikeoutPosition = windows->yStrikeoutPosition;
        m.strikeoutThickness = windows->yStrikeoutSize;
    }
}

bool FontFace::IsFixedWidth() const {
    return face_ && FT_IS_FIXED_WIDTH(face_);
}

bool FontFace::IsBold() const {
    return face_ && face_->style_flags & FT_STYLE_FLAG_BOLD;
}

bool FontFace::HasSerifs() const {
    if (!face_ || IsFixedWidth()) return false;
    // The first two of ten numbers: Latin letters for texts, and the kind of their serifs.
    constexpr int texts = 2, firstSerif = 2, lastSerif = 10;
    const auto* const windows = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(face_, FT_SFNT_OS2));
    // A second number of 0 leaves the kind of serif open, so the family name decides below. With
    // 2, 5 the answer is true, with 2, 11 it is false.
    if (windows && windows->panose[0] == texts && windows->panose[1] != 0)
        return windows->panose[1] >= firstSerif && windows->panose[1] <= lastSerif;
    const std::string_view name = face_->family_name ? face_->family_name : "";
    // A name without "Sans" counts as one with serifs, and so does a face that has no name.
    return name.find("Sans") == std::string_view::npos;
}

unsigned FontFace::GlyphOf(char32_t character) const {
    if (!face_) return 0;
    // In a symbol font the letter A, 0x41, is looked up as 0xF041; codes from 0x100 on are taken
    // as they are.
    if (isSymbol_ && character < 0x100) character += 0xF000;
    return FT_Get_Char_Index(face_, character);
}

FT_Outline_* FontFace::LoadOutline(unsigned glyph) {
    if (!face_ || FT_Load_Glyph(face_, glyph, kLoadFlags) != 0 ||
        face_->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return nullptr;
    return &face_->glyph->outline;
}

int FontFace::AdvanceOf(unsigned glyph) {
    if (!face_ || FT_Load_Glyph(face_, glyph, kLoadFlags) != 0) return 0;
    return static_cast<int>(face_->glyph->metrics.horiAdvance);
}

unsigned FontFace::EmptyGlyph() {
    constexpr char32_t zeroWidthSpace = 0x200B, byteOrderMark = 0xFEFF;
    constexpr unsigned null = 1, secondNull = 2; // where many fonts have one
    for (const unsigned glyph :
         {GlyphOf(zeroWidthSpace), GlyphOf(U'\0'), GlyphOf(byteOrderMark), null, secondNull}) {
        const FT_Outline* const outline = glyph != 0 ? LoadOutline(glyph) : nullptr;
        // The points are counted first, because AdvanceOf loads into the same slot. A candidate
        // that has ink or a width is passed over, and in the end the space has to do, although it
        // usually has a width.
        if (outline && outline->n_points == 0 && AdvanceOf(glyph) == 0) return glyph;
    }
    return GlyphOf(U' ');
}

bool FontFace::IsOversized(unsigned glyph) {
    FT_Outline* const outline = LoadOutline(glyph);
    if (!outline) return false;
    FT_BBox box;
    // The control box also encloses the control points off the curve, so it can be larger than the
    // ink but not smaller.
    FT_Outline_Get_CBox(outline, &box);
    const FT_Pos reach = std::max(face_->max_advance_width, face_->height);
    return std::max({-box.xMin, -box.yMin, box.xMax, box.yMax}) > reach;
}

DWORD FontFace::ReadTable(DWORD tag, DWORD offset, void* buffer, DWORD size) const {
    constexpr DWORD kMissing = ~0u;
    // The tag of "head" arrives as 0x64616568 and becomes 0x68656164, the order that FreeType
    // expects.
    const FT_ULong name = __builtin_bswap32(tag); // callers give the bytes as they lie in the file
    FT_ULong length = 0;
    // With a length of 0 and no buffer FreeType only reports the size. An offset equal to the size
    // is allowed and yields 0 bytes.
    if (!face_ || FT_Load_Sfnt_Table(face_, name, 0, nullptr, &length) != 0 || offset > length)
        return kMissing;
    if (!buffer) return static_cast<DWORD>(length - offset);
    FT_ULong count = std::min<FT_ULong>(size, length - offset);
    // FreeType would take a count of 0 as a question for the size and put the whole length into
    // it, so that case skips the call. For a table of 100 bytes, offset 90 and size 32 copy 10.
    if (count > 0 && FT_Load_Sfnt_Table(face_, name, static_cast<FT_Long>(offset),
                                        static_cast<FT_Byte*>(buffer), &count) != 0)
        return kMissing;
    return static_cast<DWORD>(count);
}

} // namespace platform
