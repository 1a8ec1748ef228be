/*
 * Turns a font description into GDI fonts, one for each scale asked for, and keeps them until the
 * object goes. GetHandle looks among the fonts already made before it creates another from
 * GetLogFont. The metrics are read once, from the font at scale 1. An object around a caller's
 * font hands out that font at any scale and never deletes it.
 */
#include "graphics/font_data.h"

#include "graphics/font_family_list.h"
#include "graphics/font_lookup.h"
#include "graphics/measuring_context.h"
#include "graphics/window_exception.h"
#include "platform/gdi.h"

#include <algorithm>
#include <cmath>

namespace {

// Counts the GDI fonts created by GetHandle and not yet deleted, over all objects; wrapped fonts
// aren't included.
int liveCount = 0;

LONG Scaled(int size, float scale) {
    // Divides, so a smaller scale makes a larger font: size 12 at 0.5 gives 24.
    return static_cast<LONG>(std::lround(static_cast<float>(size) / scale));
}

BYTE QualityWanted() {
    switch (GetFontQuality()) {
    case FontQuality::Plain:
        return NONANTIALIASED_QUALITY;
    case FontQuality::Smoothed:
        return CLEARTYPE_QUALITY;
    case FontQuality::Default:
        break;
    }
    return DEFAULT_QUALITY;
}

} // namespace

FontData::FontData(const FontSpec& spec)
    : spec(spec), resolvedFaceName(ResolveFaceName(spec.faceName)) {
    // Without an installed family of that name both flags stay false.
    if (const FontFamilyEntry* family = InstalledFonts().Lookup(resolvedFaceName)) {
        isSymbol = family->characterSet == SYMBOL_CHARSET;
        isRenderedByAtm = family->kind == FontFamilyEntry::RenderedByAtm;
    }
}

FontData::FontData(HFONT font) : isWrapping_(true) {
    if (font) handles_.push_back({font, 1, false});
}

FontData::~FontData() {
    for (const ScaledHandle& handle : handles_) {
        if (!handle.isOwned) continue;
        DeleteObject(handle.font);
        --liveCount;
    }
}

int FontData::LiveCount() {
    return liveCount;
}

HFONT FontData::GetHandle(float scale) {
    if (isWrapping_) return handles_.empty() ? nullptr : handles_[0].font;
    for (const ScaledHandle& handle : handles_)
        if (handle.scale == scale) return handle.font;
    const LOGFONT record = GetLogFont(scale);
    const HFONT font = CreateFontIndirect(&record);
    // A failure isn't remembered, so the next call tries again.
    if (!font) {
        ReportWindowFailure(u"CreateFontIndirect failed in Font\n");
        return nullptr;
    }
    ++liveCount;
    handles_.push_back({font, scale, true});
    return font;
}

LOGFONT FontData::GetLogFont(float scale) const {
    LOGFONT record{};
    const LONG height = Scaled(spec.size, scale);
    // For GDI a positive height is that of the whole cell, a negative one that of the characters
    // without internal leading.
    record.lfHeight = spec.cellHeight ? height : -height;
    record.lfWidth = Scaled(spec.width, scale);
    // GDI counts in tenths of a degree, so 45 * One becomes 450. The 64 bits keep the
    // multiplication by 10 from overflowing.
    record.lfEscapement = static_cast<LONG>(int64_t{spec.angle} * 10 / FontSpec::One);
    record.lfOrientation = record.lfEscapement;
    record.lfWeight = spec.bold ? FW_BOLD : FW_NORMAL;
    record.lfItalic = spec.italic;
    record.lfUnderline = spec.underline;
    const FontFamilyEntry* family = InstalledFonts().Lookup(resolvedFaceName);
    record.lfCharSet = family ? static_cast<BYTE>(family->characterSet) : DEFAULT_CHARSET;
    record.lfQuality = QualityWanted();
    // Longer names are cut, which leaves room for the closing zero that the cleared record already
    // holds.
    const int length = std::min(resolvedFaceName.Length(), LF_FACESIZE - 1);
    std::copy_n(resolvedFaceName.Chars(), length, record.lfFaceName);
    return record;
}

const FontData::Metrics& FontData::GetMetrics() {
    if (!hasMetrics_) ReadMetrics();
    // Set even when reading failed: the metrics then stay 0 and aren't asked for again.
    hasMetrics_ = true;
    return metrics_;
}

void FontData::ReadMetrics() {
    const HFONT font = GetHandle(1);
    if (!font) return;
    const MeasuringContext context(font);
    OUTLINETEXTMETRIC outline{};
    // Fails for fonts without outlines, such as raster fonts.
    if (GetOutlineTextMetrics(context.GetDC(), sizeof outline, &outline) == 0) return;
    const TEXTMETRIC& text = outline.otmTextMetrics;
    metrics_.externalLeading = text.tmExternalLeading;
    metrics_.averageCharWidth = text.tmAveCharWidth;
    // These fonts take the values of the text metrics, the others those named after the Mac.
    if (isRenderedByAtm || spec.cellHeight) {
        metrics_.ascent = text.tmAscent;
        metrics_.descent = text.tmDescent;
        metrics_.lineGap = isRenderedByAtm ? 0 : text.tmInternalLeading;
        return;
    }
    metrics_.ascent = outline.otmMacAscent;
    // The outline metrics give depths below the baseline as negative, so -4 becomes a descent of
    // 4.
    metrics_.descent = -outline.otmMacDescent;
    metrics_.lineGap = static_cast<int>(outline.otmMacLineGap);
}
