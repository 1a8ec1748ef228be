/*
 * Offers the drawing operations of Surface on a GDI device context, with a second route through a
 * canvas for smoothed output. A caller attaches a context, sets the mapping, draws and detaches;
 * attaching and detaching can be repeated on one object. The private members remember what the
 * context had at first, what is selected now, how coordinates map and which smoothing applies.
 * SelectPen and SelectBrush keep that memory, the context and the canvas in agreement, so
 * selecting a pen or brush past them would make later selections be skipped wrongly.
 */
#pragma once

#include "graphics/gui_brush.h"
#include "graphics/gui_font.h"
#include "graphics/gui_pen.h"
#include "graphics/surface.h"

#include <vector>

// Only declared here, so the constructor and destructor must be defined where the type is
// complete: unique_ptr needs that to delete it.
class SheenpaintCanvas;

// Draws on a device context. What the smoothing options name goes through the drawing library for
// smoothed shapes, while that is installed.
class GraphicSurface : public Surface {
public:
    // The context may be null; the surface then stays detached until AttachDC.
    GraphicSurface(HDC dc, bool isScreen);
    // Puts the context back as DetachDC does, so the context must still exist unless it was
    // detached before.
    ~GraphicSurface() override;
    // Two copies would each restore the same context.
    GraphicSurface(const GraphicSurface&) = delete;
    GraphicSurface& operator=(const GraphicSurface&) = delete;

    // Releases a context attached earlier. Origin, scale, flip and smoothing options carry over to
    // the new one; pen, brush and font start afresh.
    void AttachDC(HDC dc) override;
    // A second call does nothing.
    void DetachDC() override;
    bool IsDetached() const override { return isDetached_; }

    // A device height other than 0 turns the y axis over, so that y grows upwards.
    void BeginMapping(int deviceWidth, int deviceHeight, int logicalWidth, int logicalHeight,
                      float scaleWidth, float scaleHeight) override;
    // In logical units per pixel, so a larger scale draws smaller. Must not be 0, as coordinates
    // are divided by it.
    void SetScale(float x, float y) override;
    // Back to one unit per pixel, without origin or flip.
    void EndMapping() override;
    void SetOrigin(int x, int y) override;
    // Converts in place and cuts to whole pixels.
    void ToDevice(POINT& point) const override;
    // The opposite direction to ToDevice: from pixels to logical units.
    void ToLogicalSize(int& width, int& height) const override;
    // Pixels per logical inch, across and down.
    SIZE GetResolution() const override;

    void FillRect(const RECT& rectangle, GuiColor colour) override;
    void FillRect(const RealRect& rectangle, GuiColor colour) override;
    void DrawRectangle(const RECT& rectangle, const GuiPen& pen) override;
    void DrawLeftBracket(int x1, int y1, int x2, int y2, const GuiPen& pen) override;
    void DrawRightBracket(int x1, int y1, int x2, int y2, const GuiPen& pen) override;
    void FillCircle(int x, int y, int radius, GuiColor colour) override;
    void FillCircle(double x, double y, double radius, GuiColor colour) override;
    void DrawCircle(int x, int y, int radius, const GuiPen& pen) override;
    void DrawLine(const GuiPen& pen, int x1, int y1, int x2, int y2,
                  GuiColor colour = GuiColors::None, int gap = 0, int dash = 0) override;
    void Bezier(std::span<const POINT> points, const GuiPen& pen) override;
    void Bezier(std::span<const RealPoint> points, const GuiPen& pen) override;
    void BezierFilled(std::span<const POINT> points, const GuiBrush& brush) override;
    void FillPolygon(std::span<POINT> points, const GuiPen& pen, const GuiBrush& brush) override;

    void BeginPath() override;
    void MoveTo(int x, int y) override;
    void MoveTo(double x, double y) override;
    void LineTo(int x, int y) override;
    void LineTo(double x, double y) override;
    void PolyBezierTo(std::span<const POINT> points) override;
    void PolyBezierTo(std::span<const RealPoint> points) override;
    void CloseFigure() override;
    void EndPath() override;
    void StrokePath(const GuiPen& pen) override;
    void StrokeAndFillPath(const GuiPen& pen, const GuiBrush& brush) override;
    void FillPath(const GuiBrush& brush) override;

    void DrawString(int x, int y, const String& text, const GuiFont& font,
                    GuiColor colour) override;
    void DrawChar(int x, int y, char16_t character, const GuiFont& font, GuiColor colour,
                  int scaleX = 8192, int scaleY = 8192) override;
    // Draws only inside a rectangle in device pixels.
    void DrawClippedString(int x, int y, const RECT& clip, const String& text, const GuiFont& font,
                           GuiColor colour);
    bool MeasureString(const GuiFont& font, const String& text, double& width, double& height,
                       bool isUnscaled) override;
    void SelectFont(const GuiFont& font, bool isUnscaled = false) override;
    UINT SetTextAlign(UINT mode) override;
    bool TextModeMatches(uint32_t smoothing) const override;

    void StretchBitmap(const GuiBitmap& bitmap, int x1, int y1, int x2, int y2,
                       BitmapLook look = BitmapLook::Picture) override;
    void DrawBitmap(const GuiBitmap& bitmap, int x, int y, int sourceX, int sourceY, int width,
                    int height) override;
    // In device pixels, leaving out the pixels of one colour.
    void DrawTransparentBitmap(const GuiBitmap& bitmap, int x, int y, GuiColor transparent);
    void CopyFrom(const RECT& rectangle, const Surface& source, POINT sourcePoint) override;
    void TileBitmap(const GuiBitmap& bitmap, const RECT& rectangle, POINT origin) override;
    void TileBitmapAt(const GuiBitmap& bitmap, int x, int y, int width, int height,
                      const RECT& clip) override;
    // Answers the palette selected before, so that the caller can put it back.
    GuiPalette SelectPalette(const GuiPalette& palette, bool isBackground) override;
    void RealizePalette() override;

    // Passing the region received in previous to a later call restores the earlier clip.
    void SetClipRegion(const GuiRegion& region, GuiRegion* previous = nullptr) override;
    // Answers the raster mode to hand to EndXorDrawing. Pairs must not nest: an inner call would
    // overwrite the saved smoothing options with 0.
    int BeginXorDrawing() override;
    void EndXorDrawing(int mode) override;
    void Control(int code, void* value) override;

protected:
    // Axis-parallel lines become filled rectangles, which some formats draw more exactly.
    void SetLinesAsRectangles(bool on) { drawsLinesAsRectangles_ = on; }

private:
    POINT Map(int x, int y) const;
    RealPoint Map(double x, double y) const;
    template <class Point>
    std::vector<Point> MapAll(std::span<const Point> points) const;
    // Has to follow each change of origin_ or of the scale.
    void UpdateDeviceOrigin();

    // Does nothing when an equal pen is already selected.
    void SelectPen(const GuiPen& pen);
    void SelectBrush(const GuiBrush& brush);
    void SelectForFill(GuiColor colour);
    void SetTextColour(GuiColor colour);

    bool FillTinyCircle(int x, int y, int radius, GuiColor colour);
    void DrawDashes(const GuiPen& pen, RealPoint from, RealPoint to, GuiColor colour, int gap,
                    int dash);
    void DrawLineAsRectangle(const GuiPen& pen, int x1, int y1, int x2, int y2, GuiColor colour);
    void DrawPlainText(POINT at, const char16_t* text, int length, const GuiFont& font,
                       const RECT* clip);
    void DrawSmoothedText(POINT at, const char16_t* text, int length, const GuiFont& font);

    // Changes the options together with all that follows from them: the text hint, the canvas and
    // the DrawsSmoothedText option.
    void UseSmoothing(uint32_t smoothing);
    // Leaves no canvas when the surface is detached, no smoothing is asked for or the library is
    // missing.
    void RenewCanvas();
    // Passes a hint to the canvas without changing textHint_. Call it only while there is a
    // canvas.
    void SetCanvasTextHint(int hint) const;
    // Null unless one of these options is on and the library is there.
    const SheenpaintCanvas* CanvasFor(uint32_t smoothing) const;
    const SheenpaintCanvas* CanvasForPath() const;
    float TextHeight(const GuiFont& font) const; // pixels
    bool IsLargeTextSmoothed(const GuiFont& font) const;
    bool IsStringSmoothed(const GuiFont& font) const;

    // What the context had when it was attached.
    HPEN initialPen_ = nullptr;
    HBRUSH initialBrush_ = nullptr;
    HFONT initialFont_ = nullptr;
    int initialBackMode_ = 0;
    UINT initialTextAlign_ = 0;
    // True from the start, as no context is attached yet.
    bool isDetached_ = true;

    // What is selected now, once something is.
    GuiPen pen_;
    GuiBrush brush_;
    GuiFont font_;
    float fontScale_ = 0;
    // While false, pen_ is just a default value and says nothing about the context.
    bool hasPen_ = false;
    bool hasBrush_ = false;
    bool hasFont_ = false;
    GuiBrush fillBrush_; // of the last filled rectangle
    // Read from the context when it is attached, and handed to each new canvas.
    GuiColor textColour_ = GuiColors::Black;

    int flipHeight_ = 0; // 0: no flip
    // The negative of what SetOrigin was given.
    POINT origin_{};     // logical
    // origin_ divided by the scale and cut to whole pixels, ready for Map to add.
    POINT deviceOrigin_{};

    // Null means that all drawing goes directly to the context. Belongs to the attached context
    // and is dropped on detaching.
    std::unique_ptr<SheenpaintCanvas> canvas_;
    // Option bits; 0 during XOR drawing, whatever was asked for.
    uint32_t smoothing_ = 0;
    // Meaningful only between BeginXorDrawing and EndXorDrawing.
    uint32_t smoothingOutsideXor_ = 0;
    // Derived from the smoothing options, and kept so that a new canvas gets it without asking the
    // system again.
    int textHint_ = 0;
    bool isInLine_ = false; // then the line's direction decides whether it is smoothed
    // CanvasForPath reads it only while isInLine_ is set.
    bool isLineSmoothed_ = false;
    bool drawsLinesAsRectangles_ = false;
};
