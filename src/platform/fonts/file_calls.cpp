/*
 * Answers questions about the fonts behind a device context: what outlines they hold, where their
 * files lie, and which family supplies a character. Calls that take a context go from it to the
 * selected FontObject and on to a FontFace; a null context gives an empty or unknown answer.
 * Substitutes come from the scaled font, and the catalog names their family.
 */
#include "platform/base/native_text.h"
#include "platform/font_files.h"
#include "platform/fonts/font_catalog.h"
#include "platform/fonts/font_object.h"
#include "platform/fonts/font_substitutes.h"
#include "platform/gdi/device_context_object.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_CID_H
#include FT_FONT_FORMATS_H

#include <cstring>

using namespace platform;

namespace {

// The tag's bytes as they lie in the file.
bool HasTable(const FontFace& face, const char (&tag)[5]) {
    constexpr DWORD missing = ~0u;
    DWORD name = 0;
    // Copies the four letters without the terminating zero. The read below has no buffer and only
    // asks whether the table is there.
    std::memcpy(&name, tag, sizeof name);
    return face.ReadTable(name, 0, nullptr, 0) != missing;
}

FontOutlines OutlinesOf(const FontFace& face) {
    if (HasTable(face, "glyf")) return FontOutlines::TrueType;
    if (HasTable(face, "CFF ")) {
        FT_Bool isCidKeyed = 0;
        FT_Get_CID_Is_Internally_CID_Keyed(face.Handle(), &isCidKeyed);
        return isCidKeyed ? FontOutlines::CidKeyedCff : FontOutlines::Cff;
    }
    // A bare Type 1 font has neither table, so FreeType's name for the format decides.
    const char* const format = face.IsOpen() ? FT_Get_Font_Format(face.Handle()) : nullptr;
    return format && std::strcmp(format, "Type 1") == 0 ? FontOutlines::Type1
                                                        : FontOutlines::Unknown;
}

} // namespace

FontFileInfo GetFontFileInfo(HDC dc) {
    if (!dc) return {};
    FontObject& font = *dc->state.font.Get();
    const FontScale& scale = font.Scaled().Scale();
    const char* const name =
        font.Face().IsOpen() ? FT_Get_Postscript_Name(font.Face().Handle()) : nullptr;
    return {OutlinesOf(font.Face()), FromNative(font.File().path), name ? name : "",
            scale.isEmboldened, scale.isSlanted};
}

std::u16string FindSubstituteFamily(HDC dc, WCHAR character) {
    if (!dc) return {};
    FontObject& font = *dc->state.font.Get();
    // Glyph 0 means that the font lacks the character. Symbol fonts get no substitute here.
    if (font.Face().IsSymbol() || font.Face().GlyphOf(character) != 0) return {};
    const FontFace* const face = font.Scaled().FindSubstitute(character);
    const FontFamily* const family = face ? FontCatalog::Get().FindOrigin(*face).family : nullptr;
    return family ? family->name : std::u16string();
}

FontOutlines GetOutlinesFor(HDC dc, WCHAR character) {
    if (!dc) return FontOutlines::Unknown;
    const FontFace& face = dc->state.font->Scaled().FaceShowing(character);
    // Even the face chosen to show the character can lack it, when no font has it.
    return face.GlyphOf(character) != 0 ? OutlinesOf(face) : FontOutlines::Unknown;
}

std::u32string TakeMissingCharacters() {
    return FontSubstitutes::Get().TakeMissing();
}
