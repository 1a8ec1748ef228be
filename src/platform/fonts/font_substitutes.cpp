/*
 * Chooses another installed face for a character that the wanted font lacks. Find looks in its
 * memory first, then tries the face that last served the same script, and only then lets Search
 * walk through fontconfig's sorted list. Results are kept by character, style and weight, failures
 * included. A character that no font has is noted for TakeMissing, and FindBoxes supplies a face
 * whose sign for missing characters can be seen.
 */
#include "platform/fonts/font_substitutes.h"

#include "platform/base/native_text.h"
#include "platform/fonts/font_catalog.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <hb.h>
#include FT_OUTLINE_H

#include <algorithm>
#include <string_view>

namespace platform {
namespace {

// Arabic letters have no serifs: these are the hands that its books are printed in.
constexpr std::u16string_view kArabicBookFaces[] = {u"Naskh", u"Amiri", u"Scheherazade"};

bool IsBookFace(const FontFamily& family, const FontFace& face) {
    const auto names = [&](std::u16string_view word) {
        return family.name.find(word) != std::u16string::npos;
    };
    return face.HasSerifs() || std::ranges::any_of(kArabicBookFaces, names);
}

// Japanese writes in three scripts at once.
hb_script_t ScriptOf(char32_t character) {
    const hb_script_t script = hb_unicode_script(hb_unicode_funcs_get_default(), character);
    const bool isJapanese = script == HB_SCRIPT_HIRAGANA || script == HB_SCRIPT_KATAKANA;
    // Kana and Han characters thus share one entry in byScript_, and a sentence that mixes them
    // tends to stay in one face.
    return isJapanese ? HB_SCRIPT_HAN : script;
}

// Digits, punctuation and combining marks go with many scripts, so the face found for one of them
// must not become the choice for a script.
bool IsLetter(hb_script_t script) {
    return script != HB_SCRIPT_COMMON && script != HB_SCRIPT_INHERITED &&
           script != HB_SCRIPT_UNKNOWN;
}

bool HasCharacter(FcPattern* font, char32_t character) {
    FcCharSet* characters = nullptr;
    // The set still belongs to the pattern and isn't freed here.
    return FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) == FcResultMatch &&
           FcCharSetHasChar(characters, character);
}

// All fonts, the likeliest first.
FcFontSet* SortFonts(char32_t character, bool isBookFace) {
    FcPattern* const wanted = FcPatternCreate();
    FcCharSet* const characters = FcCharSetCreate();
    FcCharSetAddChar(characters, character);
    // The pattern takes its own reference, which is why the set is still destroyed below.
    FcPatternAddCharSet(wanted, FC_CHARSET, characters);
    FcPatternAddBool(wanted, FC_OUTLINE, FcTrue);
    FcPatternAddBool(wanted, FC_COLOR, FcFalse);
    const char* const family = isBookFace ? "serif" : "sans-serif";
    FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>(family));
    // The user's rules go first, then the defaults for what is still open; FcFontSort expects both
    // to be done.
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result;
    // Nothing is trimmed, so fonts without the character are in the list too and Search has to
    // check each. The caller frees the list.
    FcFontSet* const fonts = FcFontSort(nullptr, wanted, FcFalse, nullptr, &result);
    FcCharSetDestroy(characters);
    FcPatternDestroy(wanted);
    return fonts;
}

} // namespace

FontSubstitutes& FontSubstitutes::Get() {
    // Never destroyed: fonts are still used after main has ended.
    static FontSubstitutes& substitutes = *new FontSubstitutes;
    return substitutes;
}

FontFace* FontSubstitutes::Find(char32_t character, const FontFace& wanted, bool isBold) {
    const bool isBookFace = wanted.HasSerifs();
    // A new entry starts as null and may stay so, which spares a second search for a character
    // that no font has.
    const auto [known, isNew] = byCharacter_.try_emplace({character, isBookFace, isBold});
    if (!isNew) return known->second;
    const hb_script_t script = ScriptOf(character);
    // A reference into the map, so that the assignment below changes the entry for the script.
    FontFace*& ofScript = byScript_[{script, isBookFace, isBold}];
    FontFace* const face = ofScript && ofScript->GlyphOf(character) != 0
                               ? ofScript
                               : Search(character, isBookFace, isBold);
    // The latest face to serve a letter is the first to be asked for the next one of its script.
    if (face && IsLetter(script)) ofScript = face;
    // One character can get here up to four times, as book face or not and bold or not; told_ lets
    // it through once.
    if (!face && IsReadable(character) && told_.insert(character).second) missing_ += character;
    return known->second = face;
}

// Goes down the list until a face has the character and also matches in having serifs or not. The
// first that merely has the character is kept as a fallback.
FontFace* FontSubstitutes::Search(char32_t character, bool isBookFace, bool isBold) const {
    FcFontSet* const fonts = SortFonts(character, isBookFace);
    FontFace* likeliest = nullptr;
    FontFace* resembling = nullptr;
    for (int i = 0; fonts && i < fonts->nfont && !resembling; ++i) {
        if (!HasCharacter(fonts->fonts[i], character)) continue;
        FcChar8* name = nullptr;
        FcPatternGetString(fonts->fonts[i], FC_FAMILY, 0, &name);
        const std::u16string family = FromNative(name ? reinterpret_cast<const char*>(name) : "");
        const FontCatalog::Found found = FontCatalog::Get().FindInstalled(family, isBold);
        // The catalogue finds a face by family name and weight, which needn't be the file that the
        // pattern describes, so the face itself is asked again.
        if (!found.face || found.face->GlyphOf(character) == 0) continue;
        if (!likeliest) likeliest = found.face;
        if (IsBookFace(*found.family, *found.face) == isBookFace) resembling = found.face;
    }
    // The family name pointed into this list, so it has been copied before.
    if (fonts) FcFontSetDestroy(fonts);
    return resembling ? resembling : likeliest;
}

// What is refused here isn't reported as missing, and FaceShowing leaves it to the own font
// instead of looking for a box.
bool FontSubstitutes::IsReadable(char32_t character) {
    switch (hb_unicode_general_category(hb_unicode_funcs_get_default(), character)) {
    case HB_UNICODE_GENERAL_CATEGORY_CONTROL:
    case HB_UNICODE_GENERAL_CATEGORY_FORMAT:
    case HB_UNICODE_GENERAL_CATEGORY_UNASSIGNED:
    case HB_UNICODE_GENERAL_CATEGORY_PRIVATE_USE:
    case HB_UNICODE_GENERAL_CATEGORY_SURROGATE:
    case HB_UNICODE_GENERAL_CATEGORY_LINE_SEPARATOR:
    case HB_UNICODE_GENERAL_CATEGORY_PARAGRAPH_SEPARATOR:
    case HB_UNICODE_GENERAL_CATEGORY_SPACE_SEPARATOR:
        return false;
    default:
        return true;
    }
}

FontFace& FontSubstitutes::FindBoxes(FontFace& own) {
    const auto hasBox = [](FontFace& face) {
        // Glyph 0 is what a font shows for characters it lacks; in some fonts it has no points and
        // would leave a gap.
        const FT_Outline* const outline = face.LoadOutline(0);
        return outline && outline->n_points > 0;
    };
    if (hasBox(own)) return own;
    if (boxes_) return *boxes_;
    for (const FontFamily& family : FontCatalog::Get().Families()) {
        FontFace* const face = FontCatalog::Get().FindInstalled(family.name, false).face;
        if (face && !face->IsSymbol() && hasBox(*face)) return *(boxes_ = face);
    }
    // Nothing is remembered in this case, so the next call goes through the families again.
    return own;
}

std::u32string FontSubstitutes::TakeMissing() {
    // Only the list is emptied; told_ keeps its characters, so they aren't reported a second time.
    return std::exchange(missing_, {});
}

} // namespace platform
