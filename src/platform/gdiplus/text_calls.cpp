/*
 * Creates font families, fonts and string formats, and draws or measures a line of text with them.
 * A GpFont holds only name, size and style; for each draw or measure it becomes a LOGFONT, from
 * which a temporary GDI font is made and later deleted. Both ways share one placement step that
 * works out where each unit ends in fractions of a pixel, so drawn and measured widths follow the
 * same reckoning. Drawing then borrows the device context: it saves the state, sets font, clip and
 * origins, writes the text and restores the state.
 */
#include "platform/fonts/code_point.h"
#include "platform/fonts/font_catalog.h"
#include "platform/fonts/font_object.h"
#include "platform/fonts/glyph_line.h"
#include "platform/gdi/device_context_object.h"
#include "platform/gdiplus/records.h"

#include <algorithm>
#include <cmath>
#include <vector>

using namespace platform;

namespace {

// Applied before rounding, so that a huge float size cannot overflow the integer height.
constexpr float kGreatestSize = 20000;

FontFace& FaceOf(const std::u16string& family, int style) {
    // Only bold and italic take part in choosing the file; the other style bits are ignored here.
    FontFile& file =
        FontCatalog::Get().Find(family.c_str(), style & FontStyleBold, style & FontStyleItalic);
    return FontCatalog::FaceOf(file);
}

LOGFONT RecordOf(const GpFont& font, int escapement) {
    LOGFONT record{};
    // A negative height asks for that em size, where a positive one would mean the whole cell. The
    // floor of 1 matters because 0 stands for a default height: a size of 0.3 rounds to 0 and
    // becomes -1.
    record.lfHeight = -std::max<LONG>(std::lround(std::min(font.size, kGreatestSize)), 1);
    record.lfEscapement = escapement;
    record.lfWeight = font.style & FontStyleBold ? FW_BOLD : FW_NORMAL;
    record.lfItalic = (font.style & FontStyleItalic) != 0;
    // Longer names are cut to leave room for the terminator, which is already there because the
    // record starts zeroed.
    const size_t length = std::min<size_t>(font.familyName.size(), LF_FACESIZE - 1);
    std::copy_n(font.familyName.data(), length, record.lfFaceName);
    return record;
}

// The em height is passed in because lfHeight may be a cell height or 0. Weights below FW_BOLD
// count as regular, so 600 loses its extra weight.
GpFont* MakeFont(const LOGFONT& record, int emHeight) {
    const int style = (record.lfWeight >= FW_BOLD ? FontStyleBold : 0) |
                      (record.lfItalic ? FontStyleItalic : 0) |
                      (record.lfUnderline ? FontStyleUnderline : 0) |
                      (record.lfStrikeOut ? FontStyleStrikeout : 0);
    return new GpFont{record.lfFaceName, static_cast<float>(emHeight), style};
}

bool IsInstalled(const WCHAR* name) {
    const std::vector<FontFamily>& families = FontCatalog::Get().Families();
    return std::any_of(families.begin(), families.end(),
                       [name](const FontFamily& family) { return family.name == name; });
}

// Where each 16-bit unit of a text ends. Text of this library is as wide as its font makes it,
// whatever the pixels: rounded advances would add up to gaps between the letters.
std::vector<float> PlaceUnits(const GpFont& font, const HFONT selected, const WCHAR* text,
                              int length) {
    ScaledFont& scaled = selected->Scaled();
    // The selected font has a whole-pixel height, and this leads back to the exact size. For size
    // 12.5 the record asks for 13; with an em of 13 the scale is 12.5 / 13, and an advance of 6.5
    // becomes 6.25.
    const float scale = font.size / static_cast<float>(std::max(scaled.Scale().emHeight, 1));
    // Null when the text was not shaped; the advances then come from the font, character by
    // character.
    const ShapedText* const shaped = ShapeIfNeeded(scaled, text, length);
    std::vector<float> ends;
    float end = 0;
    while (static_cast<int>(ends.size()) < length) {
        const int at = static_cast<int>(ends.size());
        const CodePoint point = ReadCodePoint(text + at, length - at);
        end += scale * (shaped ? shaped->advances[static_cast<size_t>(at)]
                               : scaled.Find(point.character).exactAdvance);
        // A character of two units stores the same end twice, which keeps one entry per unit and
        // moves the loop past both.
        ends.resize(ends.size() + static_cast<size_t>(point.length), end);
    }
    return ends;
}

// From one unit's rounded place to the next. A pair of units moves on with its first.
std::vector<int> AdvancesBetween(const std::vector<float>& ends) {
    std::vector<int> advances;
    int last = 0;
    for (const float end : ends) {
        // Rounding places instead of advances keeps the error from growing: ends 4.4, 8.8 and 13.2
        // give places 4, 9 and 13, so advances 4, 5 and 4. Rounding each 4.4 alone would end at
        // 12.
        const int place = static_cast<int>(std::lround(end));
        advances.push_back(place - last);
        last = place;
    }
    return advances;
}

} // namespace

GpStatus GdipCreateFontFamilyFromName(const WCHAR* name, GpFontFamily** family) {
    if (!name || !family) return InvalidParameter;
    *family = IsInstalled(name) ? new GpFontFamily{name} : nullptr;
    return *family ? Ok : FontFamilyNotFound;
}

GpStatus GdipGetGenericFontFamilySansSerif(GpFontFamily** family) {
    // The name is fixed and not looked up among the installed families, unlike in the call above.
    if (!family) return InvalidParameter;
    *family = new GpFontFamily{u"Arial"};
    return Ok;
}

GpStatus GdipDeleteFontFamily(GpFontFamily* family) {
    delete family;
    return family ? Ok : InvalidParameter;
}

GpStatus GdipGetCellAscent(const GpFontFamily* family, int style, uint16_t* ascent) {
    if (!family || !ascent) return InvalidParameter;
    *ascent = static_cast<uint16_t>(FaceOf(family->name, style).Metrics().windowsAscent);
    return Ok;
}

GpStatus GdipGetEmHeight(const GpFontFamily* family, int style, uint16_t* height) {
    if (!family || !height) return InvalidParameter;
    *height = static_cast<uint16_t>(FaceOf(family->name, style).Metrics().unitsPerEm);
    return Ok;
}

GpStatus GdipCreateFont(const GpFontFamily* family, float emSize, int style, GpFont** font) {
    // Written as a negation so that NaN is refused together with zero and negative sizes.
    if (!family || !font || !(emSize > 0)) return InvalidParameter;
    *font = new GpFont{family->name, emSize, style};
    return Ok;
}

GpStatus GdipCreateFontFromDC(HDC dc, GpFont** font) {
    return dc ? GdipCreateFontFromLogfont(dc, &dc->state.font->record, font) : InvalidParameter;
}

GpStatus GdipCreateFontFromLogfont(HDC dc, const LOGFONT* record, GpFont** font) {
    if (!dc || !record || !font) return InvalidParameter;
    // A temporary font object, needed only to learn the em height that the record leads to; it is
    // read before the object is deleted.
    FontObject* measured = new FontObject(*record);
    *font = MakeFont(*record, measured->Scaled().Scale().emHeight);
    DeleteObject(measured);
    return Ok;
}

GpStatus GdipDeleteFont(GpFont* font) {
    delete font;
    return font ? Ok : InvalidParameter;
}

GpStatus GdipGetFamily(GpFont* font, GpFontFamily** family) {
    // Each call makes a new family, which the caller has to delete.
    if (!font || !family) return InvalidParameter;
    *family = new GpFontFamily{font->familyName};
    return Ok;
}

GpStatus GdipGetFontStyle(GpFont* font, int* style) {
    if (!font || !style) return InvalidParameter;
    *style = font->style;
    return Ok;
}

GpStatus GdipGetFontSize(GpFont* font, float* size) {
    if (!font || !size) return InvalidParameter;
    *size = font->size;
    return Ok;
}

GpStatus GdipCreateTypographicStringFormat(int flags, GpStringFormat** format) {
    if (!format) return InvalidParameter;
    *format = new GpStringFormat{flags};
    return Ok;
}

GpStatus GdipDeleteStringFormat(GpStringFormat* format) {
    delete format;
    return format ? Ok : InvalidParameter;
}

GpStatus GdipDrawString(GpGraphics* graphics, const WCHAR* text, int length, const GpFont* font,
                        const GpRectF* layout, const GpStringFormat*, const GpBrush* brush) {
    // Only the position of the layout rectangle is used, so its width and height neither wrap nor
    // cut the text.
    if (!graphics || !text || !font || !layout || !brush) return InvalidParameter;
    if (length == 0 || !graphics->dc->target) return Ok;
    const GpMatrix& m = graphics->world;
    // Escapement counts tenths of a degree anticlockwise, hence the minus sign. A quarter turn
    // clockwise has m11 = 0 and m12 = 1, so the result is -900.
    const int escapement = static_cast<int>(std::lround(-std::atan2(m.m12, m.m11) * 1800 / M_PI));
    LOGFONT record = RecordOf(*font, escapement);
    record.lfUnderline = (font->style & FontStyleUnderline) != 0;
    record.lfStrikeOut = (font->style & FontStyleStrikeout) != 0;
    if (graphics->textHint == TextRenderingHintSingleBitPerPixel ||
        graphics->textHint == TextRenderingHintSingleBitPerPixelGridFit)
        record.lfQuality = NONANTIALIASED_QUALITY;

    // The device context draws the text; its own clip and this graphics object's both hold.
    const HDC dc = graphics->dc;
    // Everything set on the device context from here on is undone by RestoreDC, so the caller's
    // font, colours, clip and origins come back.
    const int saved = SaveDC(dc);
    const HFONT selected = CreateFontIndirect(&record);
    SelectObject(dc, selected);
    const FaceMetrics& face = selected->Face().Metrics();
    // The size is rounded to whole pixels first and the result loses its fraction: size 12.6 with
    // 1600 of 2000 units gives 13 * 1600 / 2000 = 10.4, so 10.
    const int ascent =
        static_cast<int>(font->size + 0.5f) * face.windowsAscent / std::max(face.unitsPerEm, 1);
    const float x = layout->x, y = layout->y + static_cast<float>(ascent);
    SetTextAlign(dc, TA_BASELINE);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, ColourOf(brush->colour));
    if (graphics->hasClip) {
        if (dc->state.hasClip)
            dc->state.clip.Intersect(graphics->clip);
        else
            dc->state.clip = graphics->clip;
        dc->state.hasClip = true;
        dc->ApplyClip();
    }
    // The start point below has already been through the world transform and is in device pixels,
    // so the context's own origins must not shift it again.
    dc->state.windowOrigin = dc->state.viewportOrigin = {};
    const std::vector<int> advances = AdvancesBetween(PlaceUnits(*font, selected, text, length));
    ExtTextOut(dc, static_cast<int>(std::lround(x * m.m11 + y * m.m21 + m.dx)),
               static_cast<int>(std::lround(x * m.m12 + y * m.m22 + m.dy)), 0, nullptr, text,
               static_cast<UINT>(length), advances.data());
    // Restoring comes first because it takes the temporary font out of the context; a font should
    // not be deleted while selected.
    RestoreDC(dc, saved);
    DeleteObject(selected);
    return Ok;
}

GpStatus GdipMeasureString(GpGraphics* graphics, const WCHAR* text, int length, const GpFont* font,
                           const GpStringFormat* format, GpRectF* box) {
    if (!graphics || !text || !font || !box) return InvalidParameter;
    // Only plain spaces at the end are dropped, and length is a local copy. A text of nothing but
    // spaces becomes empty and measures 0 wide, unless the flag keeps them.
    while (length > 0 && !(format && format->flags & kMeasureTrailingSpaces) &&
           text[length - 1] == u' ')
        --length;
    // Escapement 0, since the box is that of the level text whatever the transform.
    const LOGFONT record = RecordOf(*font, 0);
    const HFONT measured = CreateFontIndirect(&record);
    ScaledFont& scaled = measured->Scaled();
    const std::vector<float> ends = PlaceUnits(*font, measured, text, length);
    *box = {0, 0, ends.empty() ? 0 : ends.back(),
            static_cast<float>(scaled.Ascent() + scaled.Descent())};
    DeleteObject(measured);
    return Ok;
}
