/*
 * Draws and measures text, choosing for each call between GDI's ExtTextOut and the library's
 * canvas. The drawing methods set the colour, map the position, and pass the text to DrawPlainText
 * or DrawSmoothedText, which select the font. Clipped text takes the plain way whatever the
 * smoothing. The last colour and font are remembered, so repeated text skips setting them again.
 */
#include "core/text/text.h"
#include "graphics/graphic_surface.h"
#include "graphics/sheenpaint_library.h"
#include "graphics/smoothing.h"
#include "platform/gdi.h"

#include <algorithm>
#include <vector>

// Text: small characters are drawn by the device context, large and smoothed ones by the library.

namespace {

constexpr float kLargeText = 200; // pixels
// Text above this height looks better without subpixels.
constexpr float kSubpixelText = 50;
// The order of the hints counts: IsLargeTextSmoothed accepts this one and those above it, so the
// subpixel hint passes too.
constexpr int kSmoothedHint = 4;
constexpr int kSubpixelHint = 5;

FontSpec Stretched(const GuiFont& font, int scaleX, int scaleY) {
    FontSpec spec = font.GetSpec();
    const auto scaled = [](int length, int scale) {
        // Scales are fractions of FontSpec::One, so twice One doubles a length. The product is
        // formed in 64 bits because it can outgrow 32.
        return static_cast<int32_t>(int64_t{length} * scale / FontSpec::One);
    };
    // A width of 0 leaves the proportions to the font and can stay while both scales agree.
    // Otherwise the average width gives a number to scale, kept at 1 or more because 0 would mean
    // the font's own proportions again.
    if (scaleX != scaleY || spec.width != 0)
        spec.width =
            std::max(scaled(spec.width != 0 ? spec.width : font.GetAverageCharWidth(), scaleX), 1);
    spec.size = std::max(scaled(spec.size, scaleY), 1);
    return spec;
}

} // namespace

void GraphicSurface::SetTextColour(GuiColor colour) {
    if (colour == textColour_) return;
    textColour_ = colour;
    // dc_ and the canvas each keep a text colour, so both are set together; the early return above
    // relies on that.
    SetTextColor(dc_, ToColorRef(colour) | kPaletteRelative);
    if (canvas_) canvas_->Call(&SheenpaintCalls::SetTextColour, ToColorRef(colour));
}

float GraphicSurface::TextHeight(const GuiFont& font) const {
    // Height in pixels: size 300 at scale 2 gives 150. The lower bound keeps a scale of 0 from
    // dividing by zero.
    return static_cast<float>(font.GetSize()) / std::max(scaleY_, 0.00001f);
}

bool GraphicSurface::IsLargeTextSmoothed(const GuiFont& font) const {
    const uint32_t mode = smoothing_ & TextModeMask;
    const bool isModeOn =
        mode == SmoothsLargeText || (mode == SmoothsTextLikeSystem && textHint_ >= kSmoothedHint);
    return canvas_ && !font.IsRenderedByAtm() && isModeOn && TextHeight(font) > kLargeText;
}

bool GraphicSurface::IsStringSmoothed(const GuiFont& font) const {
    const bool isAllSmoothed = canvas_ && smoothing_ & SmoothsAllText && !font.IsRenderedByAtm();
    return isAllSmoothed || IsLargeTextSmoothed(font);
}

void GraphicSurface::SelectFont(const GuiFont& font, bool isUnscaled) {
    const float scale = isUnscaled ? 1 : scaleY_;
    // The scale is compared too, because the same font needs another handle at another zoom.
    if (hasFont_ && font == font_ && scale == fontScale_) return;
    if (const HFONT handle = font.GetHFONT(scale)) SelectObject(dc_, handle);
    font_ = font;
    fontScale_ = scale;
    hasFont_ = true;
}

void GraphicSurface::DrawString(int x, int y, const String& text, const GuiFont& font,
                                GuiColor colour) {
    if (colour == GuiColors::None) return;
    SetTextColour(colour);
    const POINT at = Map(x, y);
    // Blank text has no glyphs to smooth, so it goes the plain way.
    if (IsStringSmoothed(font) && text.Trimmed().IsNotEmpty())
        DrawSmoothedText(at, text.Chars(), text.Length(), font);
    else
        DrawPlainText(at, text.Chars(), text.Length(), font, nullptr);
}

void GraphicSurface::DrawChar(int x, int y, char16_t character, const GuiFont& font,
                              GuiColor colour, int scaleX, int scaleY) {
    if (colour == GuiColors::None) return;
    if (scaleX != FontSpec::One || scaleY != FontSpec::One) {
        // Both scales are One in the inner call, so it goes only one level deep.
        DrawChar(x, y, character, GuiFont(Stretched(font, scaleX, scaleY)), colour, FontSpec::One,
                 FontSpec::One);
        return;
    }
    SetTextColour(colour);
    const POINT at = Map(x, y);
    if (!font.IsSymbol() && IsLargeTextSmoothed(font))
        DrawSmoothedText(at, &character, 1, font);
    else
        DrawPlainText(at, &character, 1, font, nullptr);
}

void GraphicSurface::DrawClippedString(int x, int y, const RECT& clip, const String& text,
                                       const GuiFont& font, GuiColor colour) {
    if (colour == GuiColors::None) return;
    SetTextColour(colour);
    // Only the position is mapped; the clip is passed on as it is, in the context's own
    // coordinates.
    DrawPlainText(Map(x, y), text.Chars(), text.Length(), font, &clip);
}

void GraphicSurface::DrawPlainText(POINT at, const char16_t* text, int length, const GuiFont& font,
                                   const RECT* clip) {
    SelectFont(font);
    std::vector<char16_t> codes;
    // Symbol fonts have 8-bit codes, whatever page the text names them in.
    if (font.IsSymbol() && length > 1) {
        // The masking works on a copy, as the caller's text is const: 0xF041 becomes 0x41. codes
        // has to live until ExtTextOut has read it.
        codes.assign(text, text + length);
        for (char16_t& code : codes)
            code &= 0xFF;
        text = codes.data();
    }
    const char16_t single = font.IsSymbol() ? *text & 0xFF : *text;
    std::vector<int> advances;
    // When widths are to be kept, ExtTextOut gets a distance for each character; null leaves the
    // spacing to the font.
    if (length > 1 && KeepsTextWidths() && font.GetSize() > 0)
        advances = font.GetAdvances(text, length, scaleX_);
    ExtTextOut(dc_, at.x, at.y, clip ? ETO_CLIPPED : 0, clip, length == 1 ? &single : text,
               static_cast<UINT>(length), advances.empty() ? nullptr : advances.data());
}

void GraphicSurface::DrawSmoothedText(POINT at, const char16_t* text, int length,
                                      const GuiFont& font) {
    SelectFont(font);
    const float height = TextHeight(font);
    const bool isTooLarge = textHint_ == kSubpixelHint && height > kSubpixelText;
    // The hint belongs to the canvas, not to the string, so it is lowered for this text and put
    // back after drawing.
    if (isTooLarge) SetCanvasTextHint(kSmoothedHint);
    // canvas_ needs no test here: callers first ask IsStringSmoothed or IsLargeTextSmoothed, and
    // both require it.
    canvas_->Call(&SheenpaintCalls::SetFont, font.GetLogFont(scaleY_), height);
    canvas_->Call(&SheenpaintCalls::DrawString, at.x, at.y, text, length);
    if (isTooLarge) SetCanvasTextHint(textHint_);
}

bool GraphicSurface::MeasureString(const GuiFont& font, const String& text, double& width,
                                   double& height, bool isUnscaled) {
    // False means that width and height are untouched and the caller has to measure another way.
    if (text.Length() < 2 || !IsStringSmoothed(font)) return false;
    const LOGFONT record = font.GetLogFont(isUnscaled ? 1 : scaleY_);
    const float emSize = isUnscaled ? static_cast<float>(font.GetSize()) : TextHeight(font);
    canvas_->Call(&SheenpaintCalls::MeasureString, &record, emSize, text.Chars(), text.Length(),
                  &width, &height);
    return true;
}

UINT GraphicSurface::SetTextAlign(UINT mode) {
    return ::SetTextAlign(dc_, mode);
}

bool GraphicSurface::TextModeMatches(uint32_t smoothing) const {
    // The exclusive or leaves the bits that differ, and the mask keeps those about text.
    return ((smoothing ^ smoothing_) & SmoothsAllText) == 0;
}
