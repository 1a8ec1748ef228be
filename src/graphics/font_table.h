#pragma once

#include "core/containers/hash_table.h"
#include "graphics/gui_font.h"

// Lets users who ask for the same font share one record.
class FontTable {
public:
    static FontTable& Get();

    const GuiFont& GetShared(const FontSpec& spec);
    void Insert(const FontSpec& spec, const GuiFont& font); // replaces

private:
    TVHashTable<FontSpec, GuiFont> fonts_;
};
