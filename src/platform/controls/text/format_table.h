#pragma once

#include <string>
#include <vector>

#include "platform/controls/font_measure.h"
#include "platform/types.h"

namespace platform {

struct CharacterFormat {
    std::u16string face;
    int height = 0; // twips, 20 to the point
    bool isBold = false;
    bool isItalic = false;
    bool isUnderlined = false;
    bool hasOwnColour = false; // else that of the system
    COLORREF colour = 0;
    BYTE characterSet = 1;

    bool operator==(const CharacterFormat&) const = default;
};

// The formats of one text, each with its font. A number stays what it is for the table's life.
class FormatTable {
public:
    explicit FormatTable(FontMeasure& measure) : measure_(measure) {}
    ~FormatTable();
    FormatTable(const FormatTable&) = delete;
    FormatTable& operator=(const FormatTable&) = delete;

    FormatId Add(const CharacterFormat& format); // or the number it has already
    const CharacterFormat& operator[](FormatId id) const { return formats_[id]; }
    bool IsEmpty() const { return formats_.empty(); }

private:
    FontMeasure& measure_;
    std::vector<CharacterFormat> formats_;
    std::vector<HFONT> fonts_;
};

} // namespace platform
