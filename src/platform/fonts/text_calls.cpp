/*
 * Draws and measures lines of text for GDI callers. The byte calls widen their text and go on to
 * the wide ones; TextOut is ExtTextOut without a rectangle, and ExtTextOut fills, clips and then
 * calls DrawLine. DrawLine lays the text out as a GlyphLine, finds where its baseline starts, and
 * paints background, glyphs and rules in that order, so that the later ones lie on top. The extent
 * calls measure with the same ScaledFont without drawing, and GetTextOutline returns the shapes as
 * a path.
 */
#include "platform/base.h"
#include "platform/fonts/code_point.h"
#include "platform/fonts/font_face.h"
#include "platform/fonts/font_object.h"
#include "platform/fonts/glyph_line.h"
#include "platform/fonts/glyph_outline.h"
#include "platform/gdi/device_context_object.h"
#include "platform/text_outlines.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

using namespace platform;

namespace {

// Keeps lengths well within an int, so the casts from UINT below lose nothing.
constexpr int kLongestText = 1 << 24;

// From the point callers name to the start of the baseline.
POINT BaselineStart(const DrawingState& state, ScaledFont& font, POINT point, int width) {
    // TA_CENTER contains the bit of TA_RIGHT, and TA_BASELINE that of TA_BOTTOM, so the larger
    // value is compared whole before the single bit is tested.
    const UINT align = state.textAlign;
    if ((align & TA_CENTER) == TA_CENTER)
        font.MoveOn(-width / 2, point.x, point.y);
    else if (align & TA_RIGHT)
        font.MoveOn(-width, point.x, point.y);
    if ((align & TA_BASELINE) == TA_BASELINE) return point;
    // Seen from the top of the cell, the baseline lies lower by the ascent; seen from the bottom,
    // it lies higher by the descent, hence the minus.
    const FaceMetrics& face = font.Scale().face->Metrics();
    const int down =
        align & TA_BOTTOM ? -font.ToPixels(face.windowsDescent) : font.ToPixels(face.windowsAscent);
    // The way down turns with the text: at an escapement of 900, a quarter turn, 16 pixels down
    // become 16 to the right.
    const double angle = font.Scale().escapement * (M_PI / 1800);
    return {point.x + static_cast<int>(std::lround(down * std::sin(angle))),
            point.y + static_cast<int>(std::lround(down * std::cos(angle)))};
}

// Underlines and the like: from `start` on, `up` pixels above the baseline.
void DrawRule(DrawingTarget& target, const ScaledFont& font, POINT start, int width, int up,
              int thickness, uint32_t colour) {
    const double angle = font.Scale().escapement * (M_PI / 1800);
    const double cosine = std::cos(angle), sine = std::sin(angle);
    // Device pixels for a place beside the baseline, with y growing downwards. Without rotation,
    // 30 along and 2 above (10, 50) is (40, 48).
    const auto at = [&](int along, int above) {
        return PathPoint{start.x + along * cosine - above * sine,
                         start.y - along * sine - above * cosine};
    };
    // A path, since the edges of turned text are not level. The thickness reaches downwards from
    // `up`.
    Path rule;
    rule.MoveTo(at(0, up));
    rule.LineTo(at(width, up));
    rule.LineTo(at(width, up - thickness));
    rule.LineTo(at(0, up - thickness));
    rule.Close();
    target.FillPath(rule, colour, R2_COPYPEN);
}

void DrawRules(DrawingTarget& target, FontObject& font, POINT start, int width, uint32_t colour) {
    ScaledFont& scaled = font.Scaled();
    // At small sizes a thickness can round to 0, so the rules below are at least one pixel thick.
    const FaceMetrics& face = font.Face().Metrics();
    if (font.record.lfUnderline)
        DrawRule(target, scaled, start, width, scaled.ToPixels(face.underlinePosition),
                 std::max(scaled.ToPixels(face.underlineThickness), 1), colour);
    if (font.record.lfStrikeOut)
        DrawRule(target, scaled, start, width, scaled.ToPixels(face.strikeoutPosition),
                 std::max(scaled.ToPixels(face.strikeoutThickness), 1), colour);
}

// The box behind text that is drawn on a background of its own.
void FillBehind(DrawingTarget& target, ScaledFont& font, POINT start, int width, uint32_t colour) {
    // With an ascent of 16 and a descent of 4, the box starts 16 above the baseline and is 20
    // thick, which ends it 4 below.
    DrawRule(target, font, start, width, font.Ascent(), font.Ascent() + font.Descent(), colour);
}

// Narrows the clip to a rectangle while it lives.
class RectangleClip {
public:
    // Without a rectangle dc_ is null, and the clip stays as it is at both ends.
    RectangleClip(HDC dc, const RECT* rectangle) : dc_(rectangle ? dc : nullptr) {
        if (!dc_) return;
        // Saved before IntersectClipRect changes them.
        hadClip_ = dc_->state.hasClip;
        clip_ = dc_->state.clip;
        IntersectClipRect(dc_, rectangle->left, rectangle->top, rectangle->right,
                          rectangle->bottom);
    }
    ~RectangleClip() {
        if (!dc_) return;
        dc_->state.hasClip = hadClip_;
        dc_->state.clip = std::move(clip_);
        // Has to follow the two lines above: it is given no clip and has just the context to go
        // by.
        dc_->ApplyClip();
    }

private:
    HDC dc_;
    bool hadClip_ = false;
    Region clip_;
};

void DrawLine(HDC dc, DrawingTarget& target, int x, int y, const WCHAR* text, int length,
              const int* advances, bool isRightToLeft) {
    DrawingState& state = dc->state;
    FontObject& font = *state.font.Get();
    ScaledFont& scaled = font.Scaled();
    GlyphLine line(scaled, text, length, advances, isRightToLeft);
    const bool updates = state.textAlign & TA_UPDATECP;
    // The caller's x and y are ignored here. The line starts at the current position, which moves
    // on by its width so that the next call continues behind it.
    if (updates) {
        x = state.position.x;
        y = state.position.y;
        state.position.x += line.Width();
    }
    const POINT start = BaselineStart(state, scaled, dc->ToDevice(x, y), line.Width());
    const uint32_t colour = ColourOf(state.textColour);
    if (state.backMode == OPAQUE)
        FillBehind(target, scaled, start, line.Width(), ColourOf(state.backColour));
    target.DrawGlyphs(line.At(start), colour);
    if (font.record.lfUnderline || font.record.lfStrikeOut)
        DrawRules(target, font, start, line.Width(), colour);
}

// A symbol font takes bytes as they are.
std::u16string Widened(HDC dc, const char* text, int length) {
    // One byte becomes one unit in both cases, so the length and the caller's advances fit the
    // wide text too. Code page 1252 turns 0x80 into 0x20AC, for example.
    std::u16string wide(static_cast<size_t>(length), u'\0');
    // The cast to unsigned keeps high bytes as they are; a signed 0xF0 would widen to 0xFFF0.
    if (dc->state.font->Face().IsSymbol())
        std::transform(text, text + length, wide.begin(),
                       [](char c) { return static_cast<unsigned char>(c); });
    else
        MultiByteToWideChar(1252, 0, text, length, wide.data(), length);
    return wide;
}

} // namespace

BOOL ExtTextOut(HDC dc, int x, int y, UINT options, const RECT* rectangle, const WCHAR* text,
                UINT length, const int* advances) {
    DrawingAccess target(dc);
    if (!target || length > kLongestText || (length > 0 && !text)) return FALSE;
    // Comes before the return for empty text, so that a call without text can still fill a
    // rectangle.
    if (rectangle && options & ETO_OPAQUE) {
        const POINT a = dc->ToDevice(rectangle->left, rectangle->top);
        const POINT b = dc->ToDevice(rectangle->right, rectangle->bottom);
        target->FillRect({a.x, a.y, b.x, b.y}, ColourOf(dc->state.backColour), R2_COPYPEN);
    }
    if (length == 0) return TRUE;
    // Made after the fill, which it therefore does not limit, and alive until the line is drawn.
    const RectangleClip clip(dc, options & ETO_CLIPPED ? rectangle : nullptr);
    DrawLine(dc, *dc->target, x, y, text, static_cast<int>(length), advances,
             options & ETO_RTLREADING);
    return TRUE;
}

BOOL ExtTextOutA(HDC dc, int x, int y, UINT options, const RECT* rectangle, const char* text,
                 UINT length, const int* advances) {
    // Widened reads the font of dc and allocates by length, so both are checked before ExtTextOut
    // does its own tests.
    if (!dc || length > kLongestText || (length > 0 && !text)) return FALSE;
    const std::u16string wide = Widened(dc, text, static_cast<int>(length));
    return ExtTextOut(dc, x, y, options, rectangle, wide.data(), length, advances);
}

// The baseline starts at the origin, whatever the alignment or current position. Without a context
// the path is empty.
Path GetTextOutline(HDC dc, std::u16string_view text) {
    Path outline;
    if (!dc) return outline;
    ScaledFont& font = dc->state.font->Scaled();
    GlyphLine line(font, text.data(), static_cast<int>(text.size()), nullptr);
    for (const PlacedGlyph& placed : line.At({}).glyphs)
        outline.Append(OutlineOf(font, *placed.glyph, placed.x, placed.y));
    return outline;
}

BOOL TextOut(HDC dc, int x, int y, const WCHAR* text, int length) {
    // The sign is tested before the cast, which would make 4294967295 of -1.
    return length >= 0 &&
           ExtTextOut(dc, x, y, 0, nullptr, text, static_cast<UINT>(length), nullptr);
}

BOOL TextOutA(HDC dc, int x, int y, const char* text, int length) {
    return length >= 0 &&
           ExtTextOutA(dc, x, y, 0, nullptr, text, static_cast<UINT>(length), nullptr);
}

// The height is that of the font's cell and does not depend on the text, so empty text has it too.
BOOL GetTextExtentPoint32(HDC dc, const WCHAR* text, int length, SIZE* size) {
    if (!dc || !size || length < 0 || (length > 0 && !text)) return FALSE;
    ScaledFont& font = dc->state.font->Scaled();
    *size = {MeasureText(font, text, length), font.Ascent() + font.Descent()};
    return TRUE;
}

// Also tells how many units fit into a width: advances of 6 and 6 end at 6 and 12, so one fits
// into 10. `size` is required and covers the whole text; `fitting` and `ends` may be null.
BOOL GetTextExtentExPoint(HDC dc, const WCHAR* text, int length, int width, int* fitting, int* ends,
                          SIZE* size) {
    if (!GetTextExtentPoint32(dc, text, length, size)) return FALSE;
    ScaledFont& font = dc->state.font->Scaled();
    const ShapedText* const shaped = ShapeIfNeeded(font, text, length);
    int fits = 0;
    int end = 0;
    float exactEnd = 0;
    for (int i = 0; i < length;) {
        const CodePoint point = ReadCodePoint(text + i, length - i);
        // The sum is rounded, not each advance, so errors do not pile up: three advances of 4.5
        // end at 5, 9 and 14.
        if (shaped)
            end = static_cast<int>(std::lround(exactEnd += shaped->advances[i]));
        else
            end += font.Find(point.character).advance;
        // Both halves of a pair get the end of the whole character. The loop runs on past the
        // width because `ends` is filled for the whole text.
        for (int unit = 0; ends && unit < point.length; ++unit)
            ends[i + unit] = end;
        i += point.length;
        if (end <= width) fits = i;
    }
    if (fitting) *fitting = fits;
    return TRUE;
}
