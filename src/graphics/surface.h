#pragma once

#include "graphics/gui_color.h"
#include "platform/types.h"

#include <span>

class GuiBitmap;
class GuiBrush;
class GuiFont;
class GuiPalette;
class GuiPen;
class GuiRegion;
class String;

struct RealPoint {
    double x = 0;
    double y = 0;
};

struct RealRect {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;
};

// How a bitmap is shown.
enum class BitmapLook { Picture, Faded, Tinted };

// What everything is drawn on: windows, memory, printed pages, exported pictures.
//
// Callers draw in logical units; scale, origin and flip of the surface map them to device pixels.
// Colours, pens and brushes of no colour draw nothing.
class Surface {
public:
    enum Option : uint32_t {
        IsScreen = 0x01,
        DrawsSmoothedText = 0x02,
        HasFlippedAxis = 0x08, // y upwards: angles of fonts are negated
        HasNoThinGreyLines = 0x20,
    };

    virtual ~Surface() = default;

    virtual void AttachDC(HDC dc);
    virtual HDC GetDC() const { return dc_; }
    virtual void DetachDC() {}
    virtual bool IsDetached() const { return false; }

    // --- From logical units to device pixels ---

    // `scaleWidth` device units show all of `logicalWidth`; the device height flips the y axis.
    virtual void BeginMapping(int deviceWidth, int deviceHeight, int logicalWidth,
                              int logicalHeight, float scaleWidth, float scaleHeight);
    virtual void SetScale(float x, float y); // logical units per device pixel; 0 means 1
    virtual void EndMapping() {}
    virtual void SetOrigin(int x, int y) = 0;
    virtual void ToDevice(POINT& point) const = 0;
    virtual void ToLogicalSize(int& width, int& height) const = 0;
    virtual SIZE GetResolution() const = 0; // dots per inch, 0 without a device
    float GetScaleX() const { return scaleX_; }
    float GetScaleY() const { return scaleY_; }
    // Small scores on the screen: whole pixels for each letter would make their texts too wide.
    bool KeepsTextWidths() const { return GetOptions() & IsScreen && scaleX_ != 1; }

    // --- Shapes ---

    virtual void FillRect(const RECT& rectangle, GuiColor colour) = 0;
    virtual void FillRect(const RealRect& rectangle, GuiColor colour) = 0;
    virtual void DrawRectangle(const RECT& rectangle, const GuiPen& pen) = 0;
    virtual void DrawLeftBracket(int x1, int y1, int x2, int y2, const GuiPen& pen) = 0;
    virtual void DrawRightBracket(int x1, int y1, int x2, int y2, const GuiPen& pen) = 0;
    virtual void FillCircle(int x, int y, int radius, GuiColor colour) = 0;
    virtual void FillCircle(double x, double y, double radius, GuiColor colour) = 0;
    virtual void DrawCircle(int x, int y, int radius, const GuiPen& pen) = 0;
    // In the pen's colour when none is given. A gap draws dashes, a dash length of 0 round dots.
    virtual void DrawLine(const GuiPen& pen, int x1, int y1, int x2, int y2,
                          GuiColor colour = GuiColors::None, int gap = 0, int dash = 0) = 0;
    // A start point, then three points for every curve.
    virtual void Bezier(std::span<const POINT> points, const GuiPen& pen) = 0;
    virtual void Bezier(std::span<const RealPoint> points, const GuiPen& pen) = 0;
    virtual void BezierFilled(std::span<const POINT> points, const GuiBrush& brush) = 0;
    // Leaves the points in device pixels.
    virtual void FillPolygon(std::span<POINT> points, const GuiPen& pen, const GuiBrush& brush) = 0;

    // --- Paths ---

    virtual void BeginPath() = 0;
    virtual void MoveTo(int x, int y) = 0;
    virtual void MoveTo(double x, double y) = 0;
    virtual void LineTo(int x, int y) = 0;
    virtual void LineTo(double x, double y) = 0;
    virtual void PolyBezierTo(std::span<const POINT> points) = 0;
    virtual void PolyBezierTo(std::span<const RealPoint> points) = 0;
    virtual void CloseFigure() = 0;
    virtual void EndPath() = 0;
    virtual void StrokePath(const GuiPen& pen) = 0;
    virtual void StrokeAndFillPath(const GuiPen& pen, const GuiBrush& brush) = 0;
    virtual void FillPath(const GuiBrush& brush) = 0;

    // --- Text ---

    virtual void DrawString(int x, int y, const String& text, const GuiFont& font,
                            GuiColor colour) = 0;
    // Stretched by scales in 1/8192.
    virtual void DrawChar(int x, int y, char16_t character, const GuiFont& font, GuiColor colour,
                          int scaleX = 8192, int scaleY = 8192) = 0;
    // False when the surface leaves measuring to the font.
    virtual bool MeasureString(const GuiFont& font, const String& text, double& width,
                               double& height, bool isUnscaled);
    virtual void SelectFont(const GuiFont& font, bool isUnscaled = false) = 0;
    virtual UINT SetTextAlign(UINT mode) = 0;
    // Whether text is drawn as the smoothing options ask.
    virtual bool TextModeMatches(uint32_t smoothing) const;

    // --- Pictures ---

    virtual void StretchBitmap(const GuiBitmap& bitmap, int x1, int y1, int x2, int y2,
                               BitmapLook look = BitmapLook::Picture) = 0;
    // The rest is in device pixels.
    virtual void DrawBitmap(const GuiBitmap& bitmap, int x, int y, int sourceX, int sourceY,
                            int width, int height) = 0;
    virtual void CopyFrom(const RECT& rectangle, const Surface& source, POINT sourcePoint);
    // Covers the rectangle with copies that are lined up with the origin.
    virtual void TileBitmap(const GuiBitmap& bitmap, const RECT& rectangle, POINT origin);
    virtual void TileBitmapAt(const GuiBitmap& bitmap, int x, int y, int width, int height,
                              const RECT& clip);
    virtual GuiPalette SelectPalette(const GuiPalette& palette, bool isBackground);
    virtual void RealizePalette() {}

    // --- State ---

    // `previous` receives the clip until now, which is GuiRegion::None when there was none.
    virtual void SetClipRegion(const GuiRegion& region, GuiRegion* previous = nullptr) = 0;
    // What is drawn twice between the two is as before. Returns and takes the way of drawing.
    virtual int BeginXorDrawing() = 0;
    virtual void EndXorDrawing(int mode) = 0;

    enum ControlCode { FillInBlack = 2, SetSmoothing = 3, GetSmoothing = 4, IsPrinterQuery = 7 };
    // `value`: a RECT; a word of smoothing options, in and out; a bool.
    virtual void Control(int code, void* value);

    virtual void SetOptions(uint32_t options) { options_ = options; }
    virtual uint32_t GetOptions() const { return options_; }

protected:
    uint32_t options_ = 0;
    HDC dc_ = nullptr;
    float scaleX_ = 1;
    float scaleY_ = 1;
};
