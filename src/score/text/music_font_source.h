#pragma once

#include "score/parts/part_selection.h"

class FontFace;
class String;

// What texts ask of the score that they belong to.
class MusicFontSource {
public:
    virtual ~MusicFontSource() = default;

    // The font of musical signs inside texts.
    virtual const FontFace& GetMusicTextFont() const = 0;
    // The value of a wildcard, such as the title of the score. False for an unknown name.
    virtual bool ResolveWildcard(const String& name, const PartSelection& part,
                                 String& value) const = 0;
};
