/*
 * Answers questions about a font and measures texts with it, on the shared display context or on a
 * given surface. The answers come from the FontData record, which hands out a platform font for
 * the scale asked for. Sizes that must not vary with scale are measured in a font enlarged to the
 * reference height and then scaled back. Getters follow data_ without a check, so constructors and
 * moves keep it pointing at a record.
 */
#include "graphics/gui_font.h"

#include "core/maths.h"
#include "graphics/font_data.h"
#include "graphics/measuring_context.h"
#include "graphics/surface.h"
#include "platform/gdi.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

namespace {

// Texts are measured at this height, whatever the font's size, so that layouts do not depend on the
// rounding of a small size.
constexpr float kReferenceHeight = 200;

// A positive lfHeight is the height of the cell and a negative one that of the characters, so -12
// becomes size 12 with cellHeight false.
FontSpec SpecOf(const LOGFONT& record) {
    FontSpec spec;
    spec.faceName = String(record.lfFaceName);
    spec.size = std::abs(record.lfHeight);
    spec.cellHeight = record.lfHeight > 0;
    spec.width = record.lfWidth;
    spec.bold = record.lfWeight == FW_BOLD;
    spec.italic = record.lfItalic != 0;
    spec.underline = record.lfUnderline != 0;
    return spec;
}

TextExtent Measure(HDC dc, const String& text) {
    SIZE size{};
    GetTextExtentPoint32(dc, text.Chars(), text.Length(), &size);
    return {size.cx, size.cy};
}

} // namespace

GuiFont::GuiFont() {
    static const auto none = std::make_shared<FontData>(HFONT());
    data_ = none;
}

GuiFont::GuiFont(const FontSpec& spec) : data_(std::make_shared<FontData>(spec)) {}
GuiFont::GuiFont(const LOGFONT& record) : GuiFont(SpecOf(record)) {}
GuiFont::GuiFont(HFONT font) : data_(std::make_shared<FontData>(font)) {}
GuiFont::~GuiFont() = default;
GuiFont::GuiFont(const GuiFont& other) = default;
// Starts from the shared empty record and swaps, so the moved-from font holds that record instead
// of null and its getters still work.
GuiFont::GuiFont(GuiFont&& other) noexcept : GuiFont() {
    data_.swap(other.data_);
}
GuiFont& GuiFont::operator=(const GuiFont& other) = default;
GuiFont& GuiFont::operator=(GuiFont&& other) noexcept {
    data_.swap(other.data_);
    return *this;
}

const String& GuiFont::GetFaceName() const {
    return data_->spec.faceName;
}
const String& GuiFont::GetResolvedFaceName() const {
    return data_->resolvedFaceName;
}
int GuiFont::GetSize() const {
    return data_->spec.size;
}
int GuiFont::GetWidth() const {
    return data_->spec.width;
}
int GuiFont::GetAngle() const {
    return data_->spec.angle;
}
bool GuiFont::IsBold() const {
    return data_->spec.bold;
}
bool GuiFont::IsItalic() const {
    return data_->spec.italic;
}
bool GuiFont::IsUnderlined() const {
    return data_->spec.underline;
}
bool GuiFont::IsSymbol() const {
    return data_->isSymbol;
}
bool GuiFont::IsRenderedByAtm() const {
    return data_->isRenderedByAtm;
}
const FontSpec& GuiFont::GetSpec() const {
    return data_->spec;
}

bool GuiFont::Equals(const GuiFont& other) const {
    return data_ == other.data_ || data_->spec == other.data_->spec;
}

HFONT GuiFont::GetHFONT(float scale) const {
    return data_->GetHandle(scale);
}
LOGFONT GuiFont::GetLogFont(float scale) const {
    return data_->GetLogFont(scale);
}
int GuiFont::LiveCount() {
    return FontData::LiveCount();
}

int GuiFont::GetAscent() const {
    return data_->GetMetrics().ascent;
}
int GuiFont::GetDescent() const {
    return data_->GetMetrics().descent;
}
int GuiFont::GetLineGap() const {
    return data_->GetMetrics().lineGap;
}
int GuiFont::GetAverageCharWidth() const {
    return data_->GetMetrics().averageCharWidth;
}

bool GuiFont::GetTextMetrics(TEXTMETRIC& metrics) const {
    const MeasuringContext context(GetHFONT(1));
    return ::GetTextMetrics(context.GetDC(), &metrics);
}

TextExtent GuiFont::MeasureString(Surface& surface, const String& text) const {
    double width = 0, height = 0;
    surface.SelectFont(*this);
    if (!surface.MeasureString(*this, text, width, height, false)) {
        const TextExtent extent = Measure(surface.GetDC(), text);
        width = extent.width;
        height = extent.height;
    }
    // Only these fonts have their size multiplied by the surface's scale and rounded; the rest
    // lose the fraction.
    if (data_->IsWrapping())
        return {RoundToInt(width * surface.GetScaleX()), RoundToInt(height * surface.GetScaleY())};
    return {static_cast<int>(width), static_cast<int>(height)};
}

int GuiFont::MeasureStringWidth(Surface& surface, const String& text) const {
    return MeasureString(surface, text).width;
}

TextExtent GuiFont::GetExtent(const String& text, bool isUnscaled) const {
    const int size = data_->spec.size;
    // A size of 0 would give a scale of 0, so such fonts are measured as they are, like the
    // wrapping ones.
    const bool isExact = isUnscaled || data_->IsWrapping() || size == 0;
    // For size 12 the scale is 12 / 200 = 0.06, which asks for a font 200 device units high; a
    // text 1000 wide there comes out as 60.
    const float scale = isExact ? 1 : static_cast<float>(size) / kReferenceHeight;
    const MeasuringContext context(GetHFONT(scale));
    const TextExtent extent = Measure(context.GetDC(), text);
    return {RoundToInt(extent.width * scale), RoundToInt(extent.height * scale)};
}

std::vector<int> GuiFont::GetAdvances(const char16_t* text, int length, float scale) const {
    const float reference = static_cast<float>(data_->spec.size) / kReferenceHeight;
    const MeasuringContext context(GetHFONT(reference));
    std::vector<int> advances(static_cast<size_t>(length));
    SIZE size{};
    // Fills in running totals from the start of the text, not single widths; with no pointer for
    // the fit, the limit of 0 is ignored.
    GetTextExtentExPoint(context.GetDC(), text, length, 0, nullptr, advances.data(), &size);
    int last = 0;
    for (int& advance : advances) {
        // Rounding the totals and taking differences keeps errors from adding up. At size 12 and
        // scale 1, totals of 110, 220 and 330 become 7, 13 and 20, so the advances are 7, 6 and 7;
        // rounding each alone would give 21 in all.
        const int end = RoundToInt(advance * reference / scale);
        advance = end - std::exchange(last, end);
    }
    return advances;
}

int GuiFont::MeasureStringOnSurface(Surface& surface, const String& text) const {
    if (text.IsEmpty()) return 0;
    // Such surfaces get the width measured at the reference height; others are measured with the
    // font selected on them, and the result is brought to drawing units.
    if (surface.GetOptions() & Surface::DrawsSmoothedText || surface.KeepsTextWidths())
        return GetExtent(text).width;
    surface.SelectFont(*this);
    return RoundToInt(Measure(surface.GetDC(), text).width * double(surface.GetScaleX()));
}

void GuiFont::GetInkExtent(Surface* surface, const String& text, int& top, int& bottom) const {
    const MeasuringContext own(GetHFONT(1));
    HDC dc = own.GetDC();
    if (surface && surface->GetOptions() & Surface::IsScreen) {
        surface->SelectFont(*this);
        dc = surface->GetDC();
    }
    top = bottom = 0;
    // The first readable glyph sets both bounds, since starting from 0 would stretch the ink to
    // the baseline: a quote mark from 6 to 9 must give bottom 6, not 0.
    bool isFirst = true;
    for (const WChar character : text) {
        GLYPHMETRICS glyph{};
        if (GetGlyphOutline(dc, character, GGO_METRICS, &glyph, 0, nullptr, nullptr) ==
            static_cast<DWORD>(GDI_ERROR))
            continue;
        const int glyphTop = glyph.gmptGlyphOrigin.y;
        const int glyphBottom = glyphTop - static_cast<int>(glyph.gmBlackBoxY);
        top = isFirst ? glyphTop : std::max(top, glyphTop);
        bottom = isFirst ? glyphBottom : std::min(bottom, glyphBottom);
        isFirst = false;
    }
}

int GuiFont::GetInkHeight(const String& text) const {
    int top = 0, bottom = 0;
    GetInkExtent(nullptr, text, top, bottom);
    return top - bottom;
}

int GuiFont::GetDigitHeight() const {
    // Kept in the shared record, so copies profit too; 0 means not yet measured.
    if (data_->digitHeight == 0) data_->digitHeight = GetInkHeight(u"3");
    return data_->digitHeight;
}

GlyphBox GuiFont::GetGlyphBox(WChar character) const {
    const MeasuringContext context(GetHFONT(1));
    GLYPHMETRICS glyph{};
    if (GetGlyphOutline(context.GetDC(), character, GGO_METRICS, &glyph, 0, nullptr, nullptr) ==
        static_cast<DWORD>(GDI_ERROR))
        return {};
    const POINT corner = glyph.gmptGlyphOrigin;
    // The origin is the top left corner of the ink: origin (1, 9) with a box 5 wide and 11 high
    // gives left 1, bottom -2, right 6, top 9.
    return {corner.x, corner.y - static_cast<int>(glyph.gmBlackBoxY),
            corner.x + static_cast<int>(glyph.gmBlackBoxX), corner.y};
}
