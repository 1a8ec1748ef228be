/*
 * Keeps one font record for each distinct FontSpec and hands out references to it, creating it on
 * first request.
 */
#include "graphics/font_table.h"

// Underline, width, cellHeight and factor are left out: specs that differ only there hash alike,
// and equality has to tell them apart.
uint32_t FontSpec::Hash() const {
    return (faceName.Hash() ^ static_cast<uint32_t>(angle) ^ static_cast<uint32_t>(size)) +
           italic * 512u + bold * 256u;
}

FontTable& FontTable::Get() {
    // Never destroyed: fonts are used until the process has ended.
    static FontTable& table = *new FontTable;
    return table;
}

const GuiFont& FontTable::GetShared(const FontSpec& spec) {
    if (const GuiFont* font = fonts_.Find(spec)) return *font;
    fonts_.Set(spec, GuiFont(spec));
    return *fonts_.Find(spec);
}

void FontTable::Insert(const FontSpec& spec, const GuiFont& font) {
    fonts_.Set(spec, font);
}
