/*
 * Turns a LOGFONT into the face, pixel size and made-up styles that text is drawn with, and
 * reports the result as a TEXTMETRIC. Resolve asks the catalogue for the nearest file, works out
 * the em height and the horizontal stretch, and fetches the shared ScaledFont for that
 * combination. FillMetrics goes through the same ScaledFont, so what it reports agrees with what
 * is drawn.
 */
#include "platform/fonts/font_object.h"

#include "platform/fonts/font_catalog.h"

#include <algorithm>
#include <cmath>

using namespace platform;

namespace {

constexpr int kDefaultHeight = 16; // 12 points on a screen
constexpr int kGreatestHeight = 20000;

int Rounded(double value) {
    return static_cast<int>(std::floor(value + 0.5));
}

// A cell is as high as the face's Windows ascent and descent together.
int EmHeight(const LOGFONT& record, const FaceMetrics& face) {
    // The limit also keeps the negation below from overflowing.
    const int height = std::clamp(record.lfHeight, -kGreatestHeight, kGreatestHeight);
    if (height == 0) return kDefaultHeight;
    if (height < 0) return -height;
    const int cell = std::max(face.windowsAscent + face.windowsDescent, 1);
    // A negative height is the em itself, a positive one the cell. With an ascent of 1854, a
    // descent of 434 and an em of 2048, a cell of 16 gives 16 * 2048 / 2288, cut to 14.
    return std::max(static_cast<int>(double(height) * face.unitsPerEm / cell), 1);
}

} // namespace

FontObject::FontObject(const LOGFONT& record) : GdiObject(OBJ_FONT), record(record) {
    // A name that fills the whole array may come without its final zero, and Find reads up to one.
    this->record.lfFaceName[LF_FACESIZE - 1] = 0;
}

FontFile& FontObject::File() const {
    return FontCatalog::Get().Find(record.lfFaceName, IsBold(), record.lfItalic != 0);
}

ScaledFont& FontObject::Resolve() {
    // This may void glyphs of every font, so it comes before this font is handed out to make new
    // ones.
    ScaledFont::DropOldGlyphs();
    const bool isBold = IsBold();
    const bool isItalic = record.lfItalic != 0;
    FontFile& file = File();
    FontFace& face = FontCatalog::FaceOf(file);
    const FaceMetrics& metrics = face.Metrics();
    const int em = EmHeight(record, metrics);
    const double naturalWidth = double(metrics.averageWidth) * em / std::max(metrics.unitsPerEm, 1);
    // If the average letter is 8 pixels wide at this height, a wanted width of 12 gives 1.5. A
    // width of 0 keeps the natural shape.
    const double stretch =
        record.lfWidth != 0 && naturalWidth > 0 ? std::abs(record.lfWidth) / naturalWidth : 1;
    // Bold and slant are made up only where the file found lacks them, and not for symbols. An
    // escapement of 3700 is the same as 100 and shares its ScaledFont.
    scaled_ = &ScaledFont::Get({&face, em, stretch, record.lfEscapement % 3600,
                                isBold && !file.isBold && !face.IsSymbol(),
                                isItalic && !file.isItalic && !face.IsSymbol(),
                                record.lfQuality != NONANTIALIASED_QUALITY});
    return *scaled_;
}

void FontObject::FillMetrics(TEXTMETRIC& metrics) {
    const ScaledFont& font = Scaled();
    const FaceMetrics& face = Face().Metrics();
    const double stretch = font.Scale().stretch;
    metrics = {};
    metrics.tmAscent = font.Ascent();
    metrics.tmDescent = font.Descent();
    metrics.tmHeight = metrics.tmAscent + metrics.tmDescent;
    metrics.tmInternalLeading = metrics.tmHeight - font.Scale().emHeight;
    // The face's descent is negative and so adds to the height. An ascent of 1900, a descent of
    // -500 and a gap of 100 make 2500 units, 212 more than a cell of 2288; at 16 pixels per em of
    // 2048 that is 2 pixels.
    const int lineExcess =
        face.ascent - face.descent + face.lineGap - face.windowsAscent - face.windowsDescent;
    metrics.tmExternalLeading = std::max(0, font.ToPixels(lineExcess));
    metrics.tmAveCharWidth = std::max(Rounded(font.ToPixels(face.averageWidth) * stretch), 1);
    metrics.tmMaxCharWidth = Rounded(font.ToPixels(face.maximalWidth) * stretch);
    metrics.tmWeight = record.lfWeight ? record.lfWeight : FW_NORMAL;
    metrics.tmDigitizedAspectX = metrics.tmDigitizedAspectY = 96;
    const bool isSymbol = Face().IsSymbol();
    metrics.tmFirstChar = isSymbol ? 0xF020 : 0x20;
    metrics.tmLastChar = isSymbol ? 0xF0FF : 0xFFFC;
    metrics.tmDefaultChar = metrics.tmFirstChar;
    metrics.tmBreakChar = metrics.tmFirstChar;
    metrics.tmItalic = record.lfItalic;
    metrics.tmUnderlined = record.lfUnderline;
    metrics.tmStruckOut = record.lfStrikeOut;
    metrics.tmPitchAndFamily = Face().IsFixedWidth() ? 0 : 1; // the bit says "varying"
    metrics.tmCharSet = isSymbol ? SYMBOL_CHARSET : ANSI_CHARSET;
}
