/*
 * Draws smoothed lines, curves and text with the GDI+ objects of a context. Path calls gather
 * segments from the current position and move it on; painting calls use the gathered path, or a
 * shape passed in, with the current pen and brushes. The position is kept twice, whole and exact,
 * so that calls of both kinds can follow one another. A context needs a device context before it
 * draws, and has to be destroyed before GDI+ is shut down, because its destructor still deletes
 * GDI+ objects.
 */
#include "sheenpaint/context.h"

#include <new>
#include <vector>

namespace {

// The cast cuts toward zero: 10.9 becomes 10, and -3.9 becomes -3, not -4.
GpPoint Truncated(GpPointF point) {
    return {static_cast<int>(point.x), static_cast<int>(point.y)};
}

const GpStringFormat* TextFormat() {
    // Made at the first use and shared by drawing and measuring, so that both lay text out alike.
    // Spaces at the end count in the measured width.
    static const OwnedFormat format = [] {
        GpStringFormat* made = nullptr;
        GdipCreateTypographicStringFormat(kMeasureTrailingSpaces, &made);
        return OwnedFormat(made);
    }();
    return format.get();
}

// The integer part of size and a half, so that lines of text stand on whole pixels.
int AscentInPixels(GpFont* font) {
    float size = 0;
    int style = 0;
    uint16_t ascent = 0, em = 1;
    GpFontFamily* family = nullptr;
    GdipGetFontSize(font, &size);
    GdipGetFontStyle(font, &style);
    GdipGetFamily(font, &family);
    const OwnedFamily owned(family);
    GdipGetCellAscent(family, style, &ascent);
    GdipGetEmHeight(family, style, &em);
    // All in integers, and multiplied before the division, which would otherwise mostly give 0.
    // Size 15.6 with ascent 1800 and em 2000: 16 * 1800 / 2000 is 14.
    return em == 0 ? 0 : static_cast<int>(size + 0.5f) * ascent / em;
}

void Fill(SheenpaintContext& context, GpPath* path) {
    context.Check(GdipFillPath(context.graphics.get(), context.fillBrush.get(), path));
}

void DrawLine(SheenpaintContext& context, GpPoint from, GpPoint to) {
    GpGraphics* graphics = context.graphics.get();
    // Only exactly upright or level lines can go without smoothing: with smoothsVertical off, (10,
    // 5) to (10, 50) is drawn crisp, but (10, 5) to (11, 50) is still smoothed.
    const bool isCrisp = (!context.smoothsVertical && to.x == from.x) ||
                         (!context.smoothsHorizontal && to.y == from.y);
    if (isCrisp) GdipSetSmoothingMode(graphics, SmoothingModeNone);
    context.Check(GdipDrawLineI(graphics, context.pen.get(), from.x, from.y, to.x, to.y));
    // Curves and fills rely on smoothing being on, as Bind set it.
    GdipSetSmoothingMode(graphics, SmoothingModeAntiAlias);
}

} // namespace

uintptr_t StartupGDIPlus() {
    uintptr_t token = 0;
    return GdiplusStartup(&token, 1) == Ok ? token : 0;
}

void ShutdownGDIPlus(uintptr_t token) {
    GdiplusShutdown(token);
}

SheenpaintContext* CreateSheenpaint(HDC dc) {
    auto* context = new (std::nothrow) SheenpaintContext;
    if (context) context->Bind(dc);
    return context;
}

void DestroySheenpaint(SheenpaintContext* context) {
    delete context;
}

void Sheenpaint_SetHandle(SheenpaintContext* context, HDC dc) {
    context->Bind(dc);
}

void Sheenpaint_SetPen(SheenpaintContext* context, COLORREF colour, int width) {
    const CallScope scope(*context);
    context->pen = MakePen(colour, static_cast<float>(width));
}

void Sheenpaint_SetBrush(SheenpaintContext* context, COLORREF colour) {
    const CallScope scope(*context);
    context->fillBrush = MakeBrush(colour);
}

void Sheenpaint_SetTextColour(SheenpaintContext* context, COLORREF colour) {
    const CallScope scope(*context);
    context->textBrush = MakeBrush(colour);
}

// Programs look the calls up by name, so this one exists although DrawString paints no background.
void Sheenpaint_SetTextBackColour(SheenpaintContext*, COLORREF) {}

void Sheenpaint_SetFont(SheenpaintContext* context, LOGFONT font, float emSize) {
    const CallScope scope(*context);
    context->font = MakeFont(font, emSize);
    // LOGFONT counts tenths of a degree counterclockwise, GDI+ turns clockwise by whole degrees:
    // 900 becomes -90.
    context->rotation = static_cast<float>(font.lfEscapement) * -0.1f;
}

void Sheenpaint_SetLineSmoothingOptions(SheenpaintContext* context, int smoothsHorizontal,
                                        int smoothsVertical, int textHint) {
    context->smoothsHorizontal = smoothsHorizontal != 0;
    context->smoothsVertical = smoothsVertical != 0;
    const bool isKnown =
        textHint >= TextRenderingHintSystemDefault && textHint <= TextRenderingHintClearTypeGridFit;
    // A hint outside the range of the enumeration falls back to plain smoothing. The hint belongs
    // to the graphics object, so it has to be set again after SetHandle, while the two flags above
    // stay in the context.
    GdipSetTextRenderingHint(context->graphics.get(),
                             isKnown ? static_cast<GpTextRenderingHint>(textHint)
                                     : TextRenderingHintAntiAlias);
}

void Sheenpaint_SetClippingRegionInPixels(SheenpaintContext* context, HRGN region) {
    const CallScope scope(*context);
    GpGraphics* graphics = context->graphics.get();
    // The clip is kept by the graphics object, not by the device context that the scope restores.
    // It therefore holds for later calls, until it is replaced, removed or SetHandle makes a new
    // graphics object.
    context->Check(region ? GdipSetClipHrgn(graphics, region) : GdipResetClip(graphics));
}

void Sheenpaint_BeginPath(SheenpaintContext* context) {
    const CallScope scope(*context);
    // The old path is dropped, but the current position stays: the first segment starts where the
    // last call left it.
    context->path = MakePath();
    context->isCollecting = true;
}

void Sheenpaint_EndPath(SheenpaintContext* context) {
    // The path itself is kept for StrokePath and FillPath.
    context->isCollecting = false;
}

void Sheenpaint_CloseFigure(SheenpaintContext* context) {
    const CallScope scope(*context);
    // Joins the end of the figure to its start; the next segment begins a new figure. The current
    // position does not move.
    GdipClosePathFigure(context->path.get());
}

void Sheenpaint_MoveTo(SheenpaintContext* context, int x, int y) {
    context->point = {x, y};
    context->realPoint = {static_cast<float>(x), static_cast<float>(y)};
}

void Sheenpaint_MoveTo_Real(SheenpaintContext* context, float x, float y) {
    context->realPoint = {x, y};
    context->point = Truncated(context->realPoint);
}

void Sheenpaint_LineTo(SheenpaintContext* context, int x, int y) {
    const CallScope scope(*context);
    const GpPoint from = context->point;
    if (!context->isCollecting) DrawLine(*context, from, {x, y});
    // The line joins the path even when it was drawn at once, so a later StrokePath paints it too
    // unless BeginPath comes between.
    GdipAddPathLineI(context->path.get(), from.x, from.y, x, y);
    Sheenpaint_MoveTo(context, x, y);
}

void Sheenpaint_LineTo_Real(SheenpaintContext* context, float x, float y) {
    const CallScope scope(*context);
    // Starts from the exact position, so that fractions do not get lost from one segment to the
    // next.
    GdipAddPathLine(context->path.get(), context->realPoint.x, context->realPoint.y, x, y);
    Sheenpaint_MoveTo_Real(context, x, y);
}

void Sheenpaint_PolyBezierTo(SheenpaintContext* context, const GpPoint* points, int count) {
    const CallScope scope(*context);
    if (count <= 0) return;
    // The current position is the first point of the curve, and each piece takes three more: count
    // has to be a multiple of three. With 3 points passed in, GDI+ gets 4; with 6 it gets 7.
    std::vector<GpPoint> curve{context->point};
    curve.insert(curve.end(), points, points + count);
    GdipAddPathBeziersI(context->path.get(), curve.data(), count + 1);
    Sheenpaint_MoveTo(context, curve.back().x, curve.back().y);
}

void Sheenpaint_PolyBezierTo_Real(SheenpaintContext* context, const GpPointF* points, int count) {
    const CallScope scope(*context);
    if (count <= 0) return;
    std::vector<GpPointF> curve{context->realPoint};
    curve.insert(curve.end(), points, points + count);
    // As with whole pixels, the curve only joins the path and is seen once that is painted.
    GdipAddPathBeziers(context->path.get(), curve.data(), count + 1);
    Sheenpaint_MoveTo_Real(context, curve.back().x, curve.back().y);
}

void Sheenpaint_StrokePath(SheenpaintContext* context) {
    const CallScope scope(*context);
    context->Check(GdipDrawPath(context->graphics.get(), context->pen.get(), context->path.get()));
}

void Sheenpaint_FillPath(SheenpaintContext* context) {
    const CallScope scope(*context);
    Fill(*context, context->path.get());
}

void Sheenpaint_StrokeAndFillPath(SheenpaintContext* context) {
    // The two scopes follow one another, and each reports its own failure. The fill comes second
    // and covers the inner half of the outline: of a pen 4 wide, about 2 stay visible.
    Sheenpaint_StrokePath(context);
    Sheenpaint_FillPath(context);
}

void Sheenpaint_Bezier(SheenpaintContext* context, const GpPoint* points, int count) {
    const CallScope scope(*context);
    // Here the start is among the points, unlike in PolyBezierTo: one piece needs 4, two need 7.
    // Neither the path nor the current position changes.
    context->Check(GdipDrawBeziersI(context->graphics.get(), context->pen.get(), points, count));
}

void Sheenpaint_Bezier_Real(SheenpaintContext* context, const GpPointF* points, int count) {
    const CallScope scope(*context);
    context->Check(GdipDrawBeziers(context->graphics.get(), context->pen.get(), points, count));
}

void Sheenpaint_BezierFilled(SheenpaintContext* context, const GpPoint* points, int count) {
    const CallScope scope(*context);
    const OwnedPath path = MakePath();
    // A path of its own leaves the gathered one untouched. GDI+ fills an open curve as if a
    // straight line closed it.
    GdipAddPathBeziersI(path.get(), points, count);
    Fill(*context, path.get());
}

void Sheenpaint_FillPolygon(SheenpaintContext* context, const GpPoint* points, int count) {
    const CallScope scope(*context);
    context->Check(
        GdipFillPolygonI(context->graphics.get(), context->fillBrush.get(), points, count));
}

void Sheenpaint_CircleFill(SheenpaintContext* context, int x, int y, int width, int height) {
    const CallScope scope(*context);
    const OwnedPath path = MakePath();
    GdipAddPathEllipseI(path.get(), x, y, width, height);
    Fill(*context, path.get());
}

void Sheenpaint_CircleFillReal(SheenpaintContext* context, float x, float y, float width,
                               float height) {
    const CallScope scope(*context);
    const OwnedPath path = MakePath();
    GdipAddPathEllipse(path.get(), x, y, width, height);
    Fill(*context, path.get());
}

void Sheenpaint_CircleOutline(SheenpaintContext* context, int x, int y, int width, int height) {
    const CallScope scope(*context);
    context->Check(
        GdipDrawEllipseI(context->graphics.get(), context->pen.get(), x, y, width, height));
}

void Sheenpaint_DrawString(SheenpaintContext* context, int x, int y, const WCHAR* text,
                           int length) {
    const CallScope scope(*context);
    GpGraphics* graphics = context->graphics.get();
    GpFont* font = context->font.get();
    if (!font) return;
    GpMatrix world;
    GdipGetWorldTransform(graphics, &world);
    GdipTranslateWorldTransform(graphics, static_cast<float>(x), static_cast<float>(y));
    // Turned after the shift, so that the text pivots on the given point and not on the origin of
    // the drawing.
    GdipRotateWorldTransform(graphics, context->rotation);
    // DrawString places the top of the text, callers give the baseline: at y 200 with an ascent of
    // 14 the top is at 186. A box without width and height neither wraps nor cuts the text.
    const GpRectF layout{0, static_cast<float>(-AscentInPixels(font)), 0, 0};
    context->Check(GdipDrawString(graphics, text, length, font, &layout, TextFormat(),
                                  context->textBrush.get()));
    // Otherwise whatever is drawn next would be shifted and turned as well.
    GdipSetWorldTransform(graphics, &world);
}

void Sheenpaint_MeasureString(SheenpaintContext* context, const LOGFONT* font, float emSize,
                              const WCHAR* text, int length, double* width, double* height) {
    // A font made for this call alone, so that measuring does not change the one that DrawString
    // uses.
    const OwnedFont measured = MakeFont(*font, emSize);
    // Zeros, so that the caller gets an empty size when GDI+ writes none.
    GpRectF box{};
    GdipMeasureString(context->graphics.get(), text, length, measured.get(), TextFormat(), &box);
    *width = box.width;
    *height = box.height;
}
