/*
 * Lists the installed families and measures the font selected in a device context, in the manner
 * of GDI. Listing first brings the FontCatalog up to date, then turns its families into records
 * for the filter and the caller's procedure. The other calls go through the context's FontObject,
 * whose face gives values in font units and whose scaled font turns them into pixels. Without a
 * context they fail or answer with a default.
 */
#include "platform/base.h"
#include "platform/fonts/font_catalog.h"
#include "platform/fonts/font_object.h"
#include "platform/gdi/device_context_object.h"

#include <algorithm>
#include <string_view>

using namespace platform;

namespace {

template <size_t size>
void CopyName(const std::u16string& name, WCHAR (&target)[size]) {
    const size_t length = std::min(name.size(), size - 1);
    std::copy_n(name.data(), length, target);
    target[length] = 0;
}

BYTE PitchOf(const FontFamily& family) {
    return family.isFixedWidth ? 1 : 2;
}

ENUMLOGFONTEX Describe(const FontFamily& family) {
    ENUMLOGFONTEX record{};
    LOGFONT& font = record.elfLogFont;
    font.lfWeight = FW_NORMAL;
    font.lfCharSet = family.isSymbol ? SYMBOL_CHARSET : ANSI_CHARSET;
    font.lfPitchAndFamily = PitchOf(family);
    CopyName(family.name, font.lfFaceName);
    CopyName(family.name, record.elfFullName);
    return record;
}

// A null filter, DEFAULT_CHARSET and an empty name each leave their part open. A name must match
// exactly, case included, and is compared with the one CopyName has cut to 31 characters.
bool IsWanted(const LOGFONT* filter, const LOGFONT& font) {
    if (!filter) return true;
    const bool isCharacterSet =
        filter->lfCharSet == DEFAULT_CHARSET || filter->lfCharSet == font.lfCharSet;
    const std::u16string_view name(filter->lfFaceName);
    return isCharacterSet && (name.empty() || name == font.lfFaceName);
}

} // namespace

int EnumFontFamiliesEx(HDC, const LOGFONT* filter, FONTENUMPROC procedure, LPARAM data, DWORD) {
    int answer = 1;
    // Refresh can replace the whole list, so it comes before the loop that walks it.
    FontCatalog::Get().Refresh();
    for (const FontFamily& family : FontCatalog::Get().Families()) {
        const ENUMLOGFONTEX record = Describe(family);
        if (!IsWanted(filter, record.elfLogFont)) continue;
        TEXTMETRIC metrics{};
        metrics.tmCharSet = record.elfLogFont.lfCharSet;
        // In GDI this lowest bit, when set, means that widths vary. PitchOf has other values
        // because a LOGFONT uses 1 for fixed and 2 for variable.
        metrics.tmPitchAndFamily = family.isFixedWidth ? 0 : 1;
        // The record lives only for this pass of the loop, so the procedure must copy what it
        // wants to keep.
        answer = procedure(&record.elfLogFont, &metrics, family.kind, data);
        if (answer == 0) break;
    }
    return answer;
}

BOOL GetTextMetrics(HDC dc, TEXTMETRIC* metrics) {
    if (!dc || !metrics) return FALSE;
    dc->state.font->FillMetrics(*metrics);
    return TRUE;
}

UINT GetOutlineTextMetrics(HDC dc, UINT size, OUTLINETEXTMETRIC* metrics) {
    if (!dc) return 0;
    if (!metrics) return sizeof *metrics;
    if (size < sizeof *metrics) return 0;
    FontObject& font = *dc->state.font.Get();
    const FaceMetrics& face = font.Face().Metrics();
    const auto pixels = [&font](int units) { return font.Scaled().ToPixels(units); };
    *metrics = {};
    metrics->otmSize = sizeof *metrics;
    font.FillMetrics(metrics->otmTextMetrics);
    metrics->otmEMSquare = static_cast<UINT>(face.unitsPerEm);
    metrics->otmAscent = metrics->otmMacAscent = pixels(face.ascent);
    metrics->otmDescent = metrics->otmMacDescent = pixels(face.descent);
    metrics->otmLineGap = metrics->otmMacLineGap = static_cast<UINT>(pixels(face.lineGap));
    metrics->otmrcFontBox = {pixels(face.box.left), pixels(face.box.top), pixels(face.box.right),
                             pixels(face.box.bottom)};
    // A thin line that scales to 0 pixels would vanish, so it gets at least 1.
    metrics->otmsUnderscoreSize = std::max(pixels(face.underlineThickness), 1);
    metrics->otmsUnderscorePosition = pixels(face.underlinePosition);
    metrics->otmsStrikeoutSize = static_cast<UINT>(std::max(pixels(face.strikeoutThickness), 1));
    metrics->otmsStrikeoutPosition = pixels(face.strikeoutPosition);
    return sizeof *metrics;
}

int GetTextFace(HDC dc, int size, WCHAR* name) {
    if (!dc) return 0;
    const std::u16string_view face(dc->state.font->record.lfFaceName);
    if (!name || size <= 0) return static_cast<int>(face.size()) + 1;
    // One place is for the zero: "Arial" with a size of 4 gives "Ari" and the answer 4; without a
    // buffer the answer is 6.
    const size_t copied = std::min(face.size(), static_cast<size_t>(size) - 1);
    std::copy_n(face.data(), copied, name);
    name[copied] = 0;
    return static_cast<int>(copied) + 1;
}

int GetTextCharset(HDC dc) {
    if (!dc) return DEFAULT_CHARSET;
    return dc->state.font->Face().IsSymbol() ? SYMBOL_CHARSET : ANSI_CHARSET;
}

DWORD GetGlyphOutline(HDC dc, UINT character, UINT format, GLYPHMETRICS* metrics, DWORD, void*,
                      const MAT2*) {
    constexpr DWORD kFailed = ~0u;
    if (!dc || !metrics || format != GGO_METRICS) return kFailed;
    const Glyph& glyph = dc->state.font->Scaled().Find(character);
    // Index 0 stands for a missing glyph, and `metrics` stays untouched then. Below, the sign of
    // `top` is turned because the origin counts upwards: -10 becomes 10 above the baseline.
    if (glyph.index == 0) return kFailed;
    *metrics = {static_cast<UINT>(glyph.width),
                static_cast<UINT>(glyph.height),
                {glyph.left, -glyph.top},
                static_cast<int16_t>(glyph.advance),
                0};
    return 0;
}

DWORD GetFontData(HDC dc, DWORD table, DWORD offset, void* buffer, DWORD size) {
    return dc ? dc->state.font->Face().ReadTable(table, offset, buffer, size) : ~0u;
}
