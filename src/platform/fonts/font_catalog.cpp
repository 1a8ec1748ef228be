/*
 * Keeps the installed outline fonts by family and finds the file that best fits a name and style.
 * Fontconfig supplies the files, with those beside the program added; a few well-known names go to
 * the front of the sorted list, lent to similar families where necessary. Lookups go from a name
 * to a family and on to its nearest file, whose face is opened only when FaceOf is asked for it.
 * Refresh rebuilds the list but carries over known file objects, so that fonts in use keep their
 * faces.
 */
#include "platform/fonts/font_catalog.h"

#include "platform/base/native_text.h"
#include "platform/fonts.h"

#include <dlfcn.h>
#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace platform {
namespace {

struct WellKnownName {
    const char16_t* name;
    const char16_t* source; // a family of equal or nearly equal widths
};
constexpr WellKnownName kWellKnownNames[] = {
    {u"Times New Roman", u"Liberation Serif"},
    {u"Arial", u"Liberation Sans"},
    {u"Courier New", u"Liberation Mono"},
    {u"Tahoma", u"Liberation Sans"},
};

// Fonts lie beside the programs and libraries.
std::string ProgramFontFolder() {
    // dladdr tells which file holds this function. "/opt/app/lib/libx.so" becomes
    // "/opt/app/lib/Fonts"; without a slash, npos + 1 is 0 and only "Fonts" is left.
    Dl_info library{};
    dladdr(reinterpret_cast<void*>(&FontCatalog::Get), &library);
    const std::string path = library.dli_fname ? library.dli_fname : "";
    return path.substr(0, path.rfind('/') + 1) + "Fonts";
}

// The text belongs to the pattern and must be copied before that is destroyed. A missing property
// gives an empty string.
const char* TextOf(FcPattern* font, const char* property) {
    FcChar8* text = nullptr;
    FcPatternGetString(font, property, 0, &text);
    return text ? reinterpret_cast<const char*>(text) : "";
}

int NumberOf(FcPattern* font, const char* property, int missing) {
    int value = missing;
    FcPatternGetInteger(font, property, 0, &value);
    return value;
}

bool IsSet(FcPattern* font, const char* property) {
    FcBool value = FcFalse;
    FcPatternGetBool(font, property, 0, &value);
    return value;
}

char16_t LowerCase(char16_t c) {
    return c >= u'A' && c <= u'Z' ? c + 32 : c;
}

// A shorter `b` fails at its zero, before anything beyond is read; a longer one fails at the last
// check.
bool EqualsIgnoringCase(const std::u16string& a, const WCHAR* b) {
    for (const char16_t c : a)
        if (LowerCase(c) != LowerCase(*b++)) return false;
    return *b == 0;
}

FontFile MakeFile(FcPattern* font) {
    const int weight = NumberOf(font, FC_WEIGHT, FC_WEIGHT_REGULAR);
    const bool isBold = weight >= FC_WEIGHT_DEMIBOLD;
    // How far the face is from a plain regular or bold one. Demi-bold (180) counts as bold and is
    // 20 off 200; condensed (75) is 25 off the normal width of 100: together 45.
    const int distance = std::abs(weight - (isBold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR)) +
                         std::abs(NumberOf(font, FC_WIDTH, FC_WIDTH_NORMAL) - FC_WIDTH_NORMAL);
    return {TextOf(font, FC_FILE),
            NumberOf(font, FC_INDEX, 0),
            isBold,
            NumberOf(font, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN,
            distance,
            nullptr};
}

FontFile& Nearest(const FontFamily& family, bool isBold, bool isItalic) {
    const auto distance = [=](const FontFile& file) {
        // A wrong slant outweighs a wrong weight, and both outweigh the file's own distance, which
        // stays far below 1000 for fontconfig's named weights and widths. Asked for bold italic, a
        // regular italic (1000) beats an upright bold (2000). The family must have a file; the
        // first of equals wins.
        return file.distance + (file.isBold != isBold) * 1000 + (file.isItalic != isItalic) * 2000;
    };
    return **std::min_element(
        family.files.begin(), family.files.end(),
        [&](const auto& a, const auto& b) { return distance(*a) < distance(*b); });
}

} // namespace

FontCatalog& FontCatalog::Get() {
    // Never destroyed: fonts are still used and freed after main has ended.
    static FontCatalog& catalog = *new FontCatalog;
    return catalog;
}

FontCatalog::FontCatalog() {
    Read();
}

bool FontCatalog::Refresh() {
    if (FcConfigUptoDate(nullptr) || !FcInitReinitialize()) return false;
    // Old files stay alive in former_, as fonts may still refer to them and their faces.
    for (const FontFamily& family : std::exchange(families_, {}))
        former_.insert(former_.end(), family.files.begin(), family.files.end());
    Read();
    for (FontFamily& family : families_)
        for (auto& file : family.files) {
            const auto known = std::ranges::find_if(former_, [&](const auto& former) {
                return former->path == file->path && former->index == file->index;
            });
            // The same path and index count as the same font, so the old object with its opened
            // face replaces the new one.
            if (known != former_.end()) file = *known;
        }
    return true;
}

void FontCatalog::Read() {
    // Needed after each reinitialization as well, since the new configuration does not know this
    // folder.
    FcConfigAppFontAddDir(nullptr, reinterpret_cast<const FcChar8*>(ProgramFontFolder().c_str()));
    ReadFamilies();
    AddWellKnownNames();
}

void FontCatalog::ReadFamilies() {
    FcPattern* outlineFonts = FcPatternBuild(nullptr, FC_OUTLINE, FcTypeBool, FcTrue, nullptr);
    // The listed fonts carry only the properties named here; one left out would read as missing
    // below.
    FcObjectSet* properties =
        FcObjectSetBuild(FC_FAMILY, FC_FILE, FC_INDEX, FC_WEIGHT, FC_WIDTH, FC_SLANT, FC_FONTFORMAT,
                         FC_SYMBOL, FC_SPACING, FC_VARIABLE, nullptr);
    FcFontSet* fonts = FcFontList(nullptr, outlineFonts, properties);
    for (int i = 0; i < fonts->nfont; ++i) {
        FcPattern* font = fonts->fonts[i];
        // A variable font is listed a second time for each of its named styles.
        if (IsSet(font, FC_VARIABLE)) continue;
        const std::u16string name = FromNative(TextOf(font, FC_FAMILY));
        auto family = std::find_if(families_.begin(), families_.end(),
                                   [&](const FontFamily& f) { return f.name == name; });
        if (family == families_.end()) {
            const bool isTrueType = std::strcmp(TextOf(font, FC_FONTFORMAT), "TrueType") == 0;
            family = families_.insert(families_.end(),
                                      {name,
                                       isTrueType ? TRUETYPE_FONTTYPE : DEVICE_FONTTYPE,
                                       IsSet(font, FC_SYMBOL),
                                       NumberOf(font, FC_SPACING, FC_PROPORTIONAL) >= FC_MONO,
                                       {}});
        }
        family->files.push_back(std::make_shared<FontFile>(MakeFile(font)));
    }
    FcFontSetDestroy(fonts);
    FcObjectSetDestroy(properties);
    FcPatternDestroy(outlineFonts);
    std::sort(families_.begin(), families_.end(),
              [](const FontFamily& a, const FontFamily& b) { return a.name < b.name; });
}

void FontCatalog::AddWellKnownNames() {
    std::vector<FontFamily> named;
    for (const WellKnownName& known : kWellKnownNames) {
        const FontFamily* source = FindFamily(known.name);
        if (!source) source = FindFamily(known.source);
        if (!source) continue;
        // The copy shares its FontFile objects with the source, so a face opened under either name
        // serves both.
        named.push_back(*source);
        named.back().name = known.name;
    }
    // Installed families with a well-known name were copied above and are skipped. The others
    // follow, so the first well-known name found is what Find takes for an empty name.
    for (FontFamily& family : families_)
        if (std::none_of(named.begin(), named.end(),
                         [&](const FontFamily& f) { return f.name == family.name; }))
            named.push_back(std::move(family));
    families_ = std::move(named);
}

const FontFamily* FontCatalog::FindFamily(const WCHAR* name) const {
    for (const FontFamily& family : families_)
        if (EqualsIgnoringCase(family.name, name)) return &family;
    return nullptr;
}

const FontFamily& FontCatalog::FindResembling(const WCHAR* name) const {
    FcPattern* wanted = FcPatternCreate();
    FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>(ToNative(name).c_str()));
    // Matching needs both substitutions first, for the configured aliases and the default values.
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result;
    FcPattern* font = FcFontMatch(nullptr, wanted, &result);
    const FontFamily* family =
        font ? FindFamily(FromNative(TextOf(font, FC_FAMILY)).c_str()) : nullptr;
    if (font) FcPatternDestroy(font);
    FcPatternDestroy(wanted);
    // The match may be a font that the list leaves out, such as a bitmap one. families_ must not
    // be empty here; Find sees to that.
    return family ? *family : families_.front();
}

FontFile& FontCatalog::Find(const WCHAR* name, bool isBold, bool isItalic) {
    if (families_.empty()) return missing_;
    const FontFamily* family = *name ? FindFamily(name) : &families_.front();
    return Nearest(family ? *family : FindResembling(name), isBold, isItalic);
}

FontCatalog::Found FontCatalog::FindInstalled(const std::u16string& name, bool isBold) const {
    const FontFamily* const family = FindFamily(name.c_str());
    // Unlike Find, this accepts no resembling family.
    if (!family) return {};
    return {family, &FaceOf(Nearest(*family, isBold, false))};
}

FontFace& FontCatalog::FaceOf(FontFile& file) {
    if (!file.face) file.face = std::make_unique<FontFace>(file.path, file.index);
    return *file.face;
}

FontCatalog::Origin FontCatalog::FindOrigin(const FontFace& face) const {
    // Well-known names stand first and share files, so a face of Liberation Sans that also serves
    // as Arial is reported as Arial. Files not yet opened have a null face and cannot match.
    for (const FontFamily& family : families_)
        for (const auto& file : family.files)
            if (file->face.get() == &face) return {&family, file.get()};
    return {};
}

bool FontCatalog::IsProgramFont(const FontFile& file) {
    static const std::string folder = ProgramFontFolder();
    return file.path.starts_with(folder);
}

} // namespace platform
