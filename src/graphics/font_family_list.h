#pragma once

#include "core/text/utf16_string.h"
#include "platform/types.h"

#include <memory>
#include <vector>

struct FontFamilyEntry {
    enum Kind { Raster, Device, TrueType, RenderedByAtm };

    String name;
    int characterSet = -1;
    Kind kind = Raster;
    int pitchAndFamily = 0;
};

// The installed font families.
class FontFamilyList {
public:
    void Fill(HDC dc);
    void Clear();

    const FontFamilyEntry* Find(const String& name, bool isExact) const;
    // Exactly this name. Those asked for again and again come to stand in front.
    const FontFamilyEntry* Lookup(const String& name);
    // The first TrueType family for Western text; null when there is none.
    const FontFamilyEntry* GetDefault() const { return default_; }

    int Count() const { return static_cast<int>(entries_.size()); }
    const FontFamilyEntry& operator[](int index) const { return *entries_[index]; }

private:
    void Add(FontFamilyEntry entry);

    std::vector<std::unique_ptr<FontFamilyEntry>> entries_;
    const FontFamilyEntry* default_ = nullptr;
};

// Whether it is one of the program's own music fonts.
bool IsMusicFont(const String& name);
