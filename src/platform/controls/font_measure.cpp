/*
 * Measures text with one memory context shared by all functions here. FontMeasure keeps a font,
 * its height and a table of character widths for each format. SetFont has to come before a format
 * is measured, since the other methods index the table without a check.
 */
#include "platform/controls/font_measure.h"

#include "platform/fonts.h"
#include "platform/gdi.h"

#include <numeric>

namespace platform {

HDC MeasuringDC() {
    // Created at the first call and kept from then on. Since the font left in it may be anyone's,
    // each function selects its own before measuring.
    static const HDC dc = CreateCompatibleDC(nullptr);
    return dc;
}

SIZE TextSize(HFONT font, std::u16string_view text) {
    SelectObject(MeasuringDC(), font);
    SIZE size{};
    GetTextExtentPoint32(MeasuringDC(), text.data(), static_cast<int>(text.size()), &size);
    return size;
}

int FontHeight(HFONT font) {
    SelectObject(MeasuringDC(), font);
    TEXTMETRIC metrics{};
    GetTextMetrics(MeasuringDC(), &metrics);
    return metrics.tmHeight;
}

void FontMeasure::SetFont(FormatId format, HFONT font) {
    // Formats are indexes: setting format 2 first makes three entries, of which 0 and 1 have no
    // font yet.
    if (fonts_.size() <= format) fonts_.resize(size_t{format} + 1);
    SelectObject(MeasuringDC(), font);
    TEXTMETRIC metrics{};
    GetTextMetrics(MeasuringDC(), &metrics);
    MeasuredFont& measured = fonts_[format];
    measured.font = font;
    measured.height = {metrics.tmAscent, metrics.tmDescent};
    // Widths remembered for an earlier font of this format would be wrong now.
    measured.advances.fill(kNotMeasured);
}

int FontMeasure::Advance(FormatId format, const char16_t* character, int count) {
    MeasuredFont& measured = fonts_[format];
    const auto width = [&] {
        return TextSize(measured.font, {character, static_cast<size_t>(count)}).cx;
    };
    // Only single units below the table's size are remembered; a surrogate pair has a count of 2
    // and is measured each time.
    if (count != 1 || *character >= measured.advances.size()) return width();
    int16_t& advance = measured.advances[*character];
    if (advance == kNotMeasured) advance = static_cast<int16_t>(width());
    return advance;
}

std::vector<int> FontMeasure::AdvancesOf(FormatId format, std::u16string_view text) {
    SelectObject(MeasuringDC(), fonts_[format].font);
    std::vector<int> advances(text.size());
    SIZE size{};
    GetTextExtentExPoint(MeasuringDC(), text.data(), static_cast<int>(text.size()), 0, nullptr,
                         advances.data(), &size);
    // The call gives the distance from the start to the end of each character; the differences are
    // the single widths, so 7, 12, 20 become 7, 5, 8.
    std::adjacent_difference(advances.begin(), advances.end(), advances.begin());
    return advances;
}

} // namespace platform
