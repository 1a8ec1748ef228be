#pragma once

#include <array>
#include <vector>

#include "platform/controls/text/text_layout.h"
#include "platform/types.h"

namespace platform {

// Measures characters in the fonts of their formats and remembers the common ones.
class FontMeasure : public TextMeasure {
public:
    FontMeasure() = default;
    explicit FontMeasure(HFONT font) { SetFont(0, font); }

    void SetFont(FormatId format, HFONT font);
    HFONT Font(FormatId format) const { return fonts_[format].font; }

    int Advance(FormatId format, const char16_t* character, int count) override;
    std::vector<int> AdvancesOf(FormatId format, std::u16string_view text) override;
    Height HeightOf(FormatId format) override { return fonts_[format].height; }

private:
    static constexpr int kNotMeasured = -1;
    struct MeasuredFont {
        HFONT font;
        Height height;
        std::array<int16_t, 0x250> advances; // Latin letters
    };

    std::vector<MeasuredFont> fonts_;
};

// A context that is only measured with; the font selected is anybody's.
HDC MeasuringDC();
SIZE TextSize(HFONT font, std::u16string_view text);
int FontHeight(HFONT font);

} // namespace platform
