/*
 * Declares a flat interface for smoothed drawing, in which create calls hand back opaque records
 * through an out pointer and the matching delete call frees them. A graphics object is made from a
 * device context and holds the transform, clip, smoothing and text hint that later drawing reads.
 * Paths are built up by the add calls, then stroked with a pen or filled with a brush. For text, a
 * family leads to a font, which the calls that draw or measure take. Results travel through
 * pointers because the return value is the status.
 */
#pragma once

// Smoothed drawing on device contexts, for the drawing library. Whole coordinates are the middle of
// pixels. Every call answers a status; harmless cases such as an empty path are Ok.

#include "platform/fonts.h"

// The numbers are those of the GDI+ status codes, hence the jump from 3 to 14.
enum GpStatus {
    Ok = 0,
    GenericError = 1,
    InvalidParameter = 2,
    OutOfMemory = 3,
    FontFamilyNotFound = 14
};

// Incomplete types here: callers can hold pointers to them but cannot make, copy or delete the
// records themselves.
struct GpGraphics;
struct GpPath;
struct GpPen;
struct GpBrush;
struct GpFontFamily;
struct GpFont;
struct GpStringFormat;
using ARGB = uint32_t;

struct GpPoint {
    int x;
    int y;
};

struct GpPointF {
    float x;
    float y;
};

struct GpRectF {
    float x;
    float y;
    float width;
    float height;
};

// x' = x * m11 + y * m21 + dx, y' = x * m12 + y * m22 + dy
struct GpMatrix {
    // The defaults are the identity. As an example, {0, 1, -1, 0, 10, 0} takes (2, 3) to x' = -3 +
    // 10 = 7 and y' = 2.
    float m11 = 1, m12 = 0, m21 = 0, m22 = 1, dx = 0, dy = 0;
};

enum GpSmoothingMode { SmoothingModeNone = 3, SmoothingModeAntiAlias = 4 };
enum GpTextRenderingHint {
    TextRenderingHintSystemDefault = 0,
    TextRenderingHintSingleBitPerPixelGridFit = 1,
    TextRenderingHintSingleBitPerPixel = 2,
    TextRenderingHintAntiAliasGridFit = 3,
    TextRenderingHintAntiAlias = 4,
    TextRenderingHintClearTypeGridFit = 5 // drawn as 4
};
// Bits that combine: 5 is bold and underlined. Bold and italic choose the face, while underline
// and strikeout matter only when text is drawn and leave measured sizes alone.
enum GpFontStyle {
    FontStyleBold = 1,
    FontStyleItalic = 2,
    FontStyleUnderline = 4,
    FontStyleStrikeout = 8
};
constexpr int kMeasureTrailingSpaces = 0x800; // string format flag

GpStatus GdiplusStartup(uintptr_t* token, UINT version);
void GdiplusShutdown(uintptr_t token);

// The graphics object keeps the handle without owning it, so the device context must outlive it.
GpStatus GdipCreateFromHDC(HDC dc, GpGraphics** graphics);
GpStatus GdipDeleteGraphics(GpGraphics* graphics);
GpStatus GdipFlush(GpGraphics* graphics); // drawing is done at once
GpStatus GdipGetDC(GpGraphics* graphics, HDC* dc);
GpStatus GdipReleaseDC(GpGraphics* graphics, HDC dc);
GpStatus GdipSetSmoothingMode(GpGraphics* graphics, GpSmoothingMode mode);
GpStatus GdipSetTextRenderingHint(GpGraphics* graphics, GpTextRenderingHint hint);
GpStatus GdipGetWorldTransform(GpGraphics* graphics, GpMatrix* matrix);
GpStatus GdipSetWorldTransform(GpGraphics* graphics, const GpMatrix* matrix);
// Before the transform there is.
GpStatus GdipTranslateWorldTransform(GpGraphics* graphics, float dx, float dy);
GpStatus GdipRotateWorldTransform(GpGraphics* graphics, float degrees); // clockwise
// The region is copied and counts device pixels, so a later transform does not move it.
GpStatus GdipSetClipHrgn(GpGraphics* graphics, HRGN region);
GpStatus GdipResetClip(GpGraphics* graphics);

GpStatus GdipCreatePath(GpPath** path); // fills alternate
GpStatus GdipDeletePath(GpPath* path);
GpStatus GdipClosePathFigure(GpPath* path);
GpStatus GdipAddPathLine(GpPath* path, float x1, float y1, float x2, float y2);
GpStatus GdipAddPathLineI(GpPath* path, int x1, int y1, int x2, int y2);
// The first point starts the run and each curve takes three more, so count must be 4, 7, 10 and so
// on.
GpStatus GdipAddPathBeziers(GpPath* path, const GpPointF* points, int count);
GpStatus GdipAddPathBeziersI(GpPath* path, const GpPoint* points, int count);
GpStatus GdipAddPathEllipse(GpPath* path, float x, float y, float width, float height);
GpStatus GdipAddPathEllipseI(GpPath* path, int x, int y, int width, int height);

// A width below 1 is accepted here and raised to 1 when drawing.
GpStatus GdipCreatePen1(ARGB colour, float width, GpPen** pen);
GpStatus GdipDeletePen(GpPen* pen);
GpStatus GdipCreateSolidFill(ARGB colour, GpBrush** brush);
GpStatus GdipDeleteBrush(GpBrush* brush);

GpStatus GdipDrawLineI(GpGraphics* graphics, GpPen* pen, int x1, int y1, int x2, int y2);
GpStatus GdipDrawPath(GpGraphics* graphics, GpPen* pen, GpPath* path);
GpStatus GdipDrawBeziers(GpGraphics* graphics, GpPen* pen, const GpPointF* points, int count);
GpStatus GdipDrawBeziersI(GpGraphics* graphics, GpPen* pen, const GpPoint* points, int count);
GpStatus GdipDrawEllipseI(GpGraphics* graphics, GpPen* pen, int x, int y, int width, int height);
GpStatus GdipFillPath(GpGraphics* graphics, GpBrush* brush, GpPath* path);
GpStatus GdipFillPolygonI(GpGraphics* graphics, GpBrush* brush, const GpPoint* points, int count);

// If the name is not installed, the family is set to null and the answer is FontFamilyNotFound.
GpStatus GdipCreateFontFamilyFromName(const WCHAR* name, GpFontFamily** family);
GpStatus GdipGetGenericFontFamilySansSerif(GpFontFamily** family);
GpStatus GdipDeleteFontFamily(GpFontFamily* family);
GpStatus GdipGetCellAscent(const GpFontFamily* family, int style, uint16_t* ascent); // font units
GpStatus GdipGetEmHeight(const GpFontFamily* family, int style, uint16_t* height);

GpStatus GdipCreateFont(const GpFontFamily* family, float emSize, int style,
                        GpFont** font); // pixels
GpStatus GdipCreateFontFromDC(HDC dc, GpFont** font);
GpStatus GdipCreateFontFromLogfont(HDC dc, const LOGFONT* record, GpFont** font);
GpStatus GdipDeleteFont(GpFont* font);
GpStatus GdipGetFamily(GpFont* font, GpFontFamily** family);
GpStatus GdipGetFontStyle(GpFont* font, int* style);
GpStatus GdipGetFontSize(GpFont* font, float* size);

GpStatus GdipCreateTypographicStringFormat(int flags, GpStringFormat** format);
GpStatus GdipDeleteStringFormat(GpStringFormat* format);
// The line's box starts at the layout rectangle; its baseline is one ascent lower.
GpStatus GdipDrawString(GpGraphics* graphics, const WCHAR* text, int length, const GpFont* font,
                        const GpRectF* layout, const GpStringFormat* format, const GpBrush* brush);
// The box starts at 0, 0 and ignores the world transform; its height is that of the font, even for
// empty text.
GpStatus GdipMeasureString(GpGraphics* graphics, const WCHAR* text, int length, const GpFont* font,
                           const GpStringFormat* format, GpRectF* box);
