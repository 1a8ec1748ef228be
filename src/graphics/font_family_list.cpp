/*
 * Reads the font families that a device context offers into a list with one record per name. Fill
 * empties the list and has the system call back for the families, and Add merges records that
 * repeat a name. Records are held by pointer, so what Find and Lookup hand out survives growth and
 * reordering of the list, but not Clear or another Fill.
 */
#include "graphics/font_family_list.h"

#include "platform/fonts.h"

#include <algorithm>

namespace {

constexpr const WChar* kMusicFonts[] = {
    u"Orlan",    u"Orlan Special",    u"Orlan Percussion",
    u"Scrivet2", u"Scrivet2 Special", u"Scrivet2 Percussion",
    u"Varnholm", u"Varnholm Special", u"Varnholm Percussion",
};

// Those that are asked for stay among the first this many.
constexpr size_t kFrontEntries = 5;

} // namespace

void FontFamilyList::Fill(HDC dc) {
    Clear();
    LOGFONT everything{};
    // With no face name, this character set asks for families of all character sets, so one name
    // can arrive several times.
    everything.lfCharSet = DEFAULT_CHARSET;
    // The lambda captures nothing, so that it converts to a plain callback; the list travels in
    // the LPARAM instead. Returning 0 would end the enumeration.
    const auto add = [](const LOGFONT* font, const TEXTMETRIC*, DWORD type, LPARAM list) {
        FontFamilyEntry entry;
        entry.name = String(font->lfFaceName);
        entry.characterSet = font->lfCharSet;
        entry.kind = type & TRUETYPE_FONTTYPE ? FontFamilyEntry::TrueType
                     : type & DEVICE_FONTTYPE ? FontFamilyEntry::Device
                                              : FontFamilyEntry::Raster;
        entry.pitchAndFamily = font->lfPitchAndFamily;
        reinterpret_cast<FontFamilyList*>(list)->Add(std::move(entry));
        return 1;
    };
    EnumFontFamiliesEx(dc, &everything, add, reinterpret_cast<LPARAM>(this), 0);
}

void FontFamilyList::Clear() {
    entries_.clear();
    default_ = nullptr;
}

void FontFamilyList::Add(FontFamilyEntry entry) {
    const auto same = std::find_if(entries_.begin(), entries_.end(),
                                   [&](const auto& e) { return e->name == entry.name; });
    FontFamilyEntry* kept = nullptr;
    if (same == entries_.end()) {
        entries_.push_back(std::make_unique<FontFamilyEntry>(std::move(entry)));
        kept = entries_.back().get();
    } else if ((*same)->kind <= FontFamilyEntry::Device) {
        // Raster and Device records give way to a later one of the same name, in place. A TrueType
        // record stays, so default_ keeps pointing at the entry it was chosen for.
        kept = same->get();
        *kept = std::move(entry);
    }
    if (!default_ && kept && kept->kind == FontFamilyEntry::TrueType &&
        kept->characterSet == ANSI_CHARSET)
        default_ = kept;
}

const FontFamilyEntry* FontFamilyList::Find(const String& name, bool isExact) const {
    for (const auto& entry : entries_)
        if (isExact ? entry->name == name : entry->name.EqualsNoCase(name)) return entry.get();
    return nullptr;
}

const FontFamilyEntry* FontFamilyList::Lookup(const String& name) {
    const auto found = std::find_if(entries_.begin(), entries_.end(),
                                    [&](const auto& entry) { return entry->name == name; });
    if (found == entries_.end()) return nullptr;
    // Taken before the rotation, after which found refers to another entry.
    const FontFamilyEntry* entry = found->get();
    // An entry at index 7 moves to 0 and those at 0 to 6 shift back by one; an entry at index 3
    // stays where it is.
    if (found - entries_.begin() >= static_cast<ptrdiff_t>(kFrontEntries))
        std::rotate(entries_.begin(), found, found + 1);
    return entry;
}

bool IsMusicFont(const String& name) {
    return std::any_of(std::begin(kMusicFonts), std::end(kMusicFonts),
                       [&](const WChar* font) { return name == font; });
}
