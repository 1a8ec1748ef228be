/*
 * Finds or creates the fonts of a page and settles which of them supplies a character. Get looks
 * for a known face first and then for a font of the same PostScript name, so several faces can
 * share one font. Show looks for a substitute just once per character, because the answer is
 * stored in the font asked for.
 */
#include "graphics/postscript/used_fonts.h"

#include "graphics/measuring_context.h"
#include "graphics/postscript/font_embedding.h"
#include "platform/font_files.h"

#include <algorithm>

namespace {

UsedFont::Kind KindOf(const GuiFont& font) {
    if (font.IsSymbol()) return UsedFont::Kind::Symbol;
    return IsCJKFont(font) ? UsedFont::Kind::EastAsian : UsedFont::Kind::Latin;
}

} // namespace

const UsedFace& UsedFonts::Get(const GuiFont& font) {
    for (const UsedFace& face : faces_)
        if (face.isBold == font.IsBold() && face.isItalic == font.IsItalic() &&
            face.name == font.GetResolvedFaceName())
            return face;
    const std::string name = GetPostScriptName(font);
    const auto known =
        std::ranges::find_if(fonts_, [&](const auto& used) { return used->GetName() == name; });
    // The fonts are held by pointer, so the addresses kept in faces and shown characters survive
    // the growth of the list.
    UsedFont* const used =
        known != fonts_.end()
            ? known->get()
            : fonts_.emplace_back(std::make_unique<UsedFont>(font, name, KindOf(font))).get();
    const FontFileInfo file = GetFontFileInfo(MeasuringContext(font.GetHFONT(1)).GetDC());
    faces_.push_back({font.GetResolvedFaceName(), font.IsBold(), font.IsItalic(), file.isMadeBold,
                      file.isMadeItalic, used});
    return faces_.back();
}

const ShownCharacter& UsedFonts::Show(UsedFont& font, char16_t character) {
    if (const ShownCharacter* const known = font.Find(character)) return *known;
    const std::u16string family =
        FindSubstituteFamily(MeasuringContext(font.GetFont().GetHFONT(1)).GetDC(), character);
    if (family.empty()) return font.Show(character);
    FontSpec spec = font.GetFont().GetSpec();
    spec.faceName = family.c_str();
    spec.italic = false; // others are never slanted
    // This calls the substitute's own Show, not the one here, so a substitute is never replaced in
    // turn.
    return font.ShowBy(character, Get(GuiFont(spec)).font->Show(character));
}
