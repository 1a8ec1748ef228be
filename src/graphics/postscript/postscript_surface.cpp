// Shapes, paths and pictures. Text and the file itself lie in the files beside this one.
#include "graphics/postscript/postscript_surface.h"

#include "graphics/gui_bitmap.h"
#include "graphics/gui_brush.h"
#include "graphics/gui_pen.h"
#include "graphics/gui_region.h"
#include "platform/gdi.h"
#include "platform/rectangles.h"

#include <algorithm>

namespace {

// Clips reach as far as 16 bits do; this one hides nothing.
constexpr RECT kEverything{-32768, -32768, 32767, 32767};

RealRect ToReal(const RECT& r) {
    return {static_cast<double>(r.left), static_cast<double>(r.top), static_cast<double>(r.right),
            static_cast<double>(r.bottom)};
}

// One part of a colour, from 0 to 1: for 0x336699 a shift of 16 gives 0x33, which is 51 / 255 =
// 0.2.
double Part(GuiColor colour, int shift) {
    return (colour >> shift & 0xFF) / 255.0;
}

} // namespace

class PostScriptSurface::Shape {
public:
    // The clip opens before the colour is set, and the destructor undoes both in reverse. Without
    // a clip there is no grestore, so resetting the colour is what brings black back.
    Shape(PostScriptSurface& surface, GuiColor colour) : surface_(surface), colour_(colour) {
        surface_.OpenClip();
        surface_.SetColour(colour_);
    }
    ~Shape() {
        surface_.ResetColour(colour_);
        surface_.CloseClip();
    }
    // A copy would close the clip a second time and leave a grestore without its gsave.
    Shape(const Shape&) = delete;
    Shape& operator=(const Shape&) = delete;

private:
    PostScriptSurface& surface_;
    GuiColor colour_;
};

// The settings are copied, but the list of errors is a reference and has to outlive the surface.
PostScriptSurface::PostScriptSurface(const DiskFile& file, const Settings& settings,
                                     FontEmbeddingErrors& errors)
    : file_(file), settings_(settings), errors_(errors), clip_(kEverything) {
    dc_ = display_.GetDC();
}

// --- Mapping and state ---

void PostScriptSurface::BeginMapping(int deviceWidth, int deviceHeight, int logicalWidth,
                                     int logicalHeight, float scaleWidth, float scaleHeight) {
    constexpr double pointsPerUnit = 0.25; // device units are quarters of a point
    Surface::BeginMapping(deviceWidth, deviceHeight, logicalWidth, logicalHeight, scaleWidth,
                          scaleHeight);
    display_.SetScale(scaleX_, scaleY_);
    // scaleX_ and scaleY_ are logical units for each device unit. With 4 of them, a logical unit
    // is 0.25 / 4 = 0.0625 points, and 1152 make an inch.
    body_ << pointsPerUnit / scaleX_ << ' ' << pointsPerUnit / scaleY_ << " scale\n";
}

void PostScriptSurface::SetOrigin(int x, int y) {
    // "translate" adds to the shifts before it, so just the difference is written. Going from (0,
    // 0) to (100, 50) gives -100 -50, and from there to (30, 50) gives 70 0.
    body_ << origin_.x - x << ' ' << origin_.y - y << " translate\n";
    origin_ = {x, y};
}

void PostScriptSurface::ToLogicalSize(int& width, int& height) const {
    width = static_cast<int>(static_cast<float>(width) * scaleX_);
    height = static_cast<int>(static_cast<float>(height) * scaleY_);
}

// Regions of other shapes are reduced to their bounds. Nothing is written yet: each shape opens
// the clip for itself. The clip mustn't change between BeginPath and the call that ends the path,
// or gsave and grestore no longer pair up.
void PostScriptSurface::SetClipRegion(const GuiRegion& region, GuiRegion* previous) {
    if (previous) *previous = hasClip_ ? GuiRegion(clip_) : GuiRegion::None();
    clip_ = region.GetHandle() ? region.GetBounds() : kEverything;
    hasClip_ = !platform::Same(clip_, kEverything);
}

// The clip is kept in device units while the drawing uses logical ones, hence the scaling. "Clip"
// has to save the graphics state, since CloseClip restores it.
void PostScriptSurface::OpenClip() {
    if (!hasClip_) return;
    const auto scaled = [](int length, float scale) {
        return static_cast<int>(static_cast<float>(length) * scale);
    };
    const int x0 = scaled(clip_.left, scaleX_), x1 = scaled(clip_.right, scaleX_);
    const int y0 = scaled(clip_.top, scaleY_), y1 = scaled(clip_.bottom, scaleY_);
    for (const int value : {x0, y1, x1, y1, x1, y0, x0, y0})
        body_ << value << ' ';
    body_ << "Clip\n";
}

void PostScriptSurface::CloseClip() {
    if (hasClip_) body_ << "grestore\t% clip out\n";
}

void PostScriptSurface::SetColour(GuiColor colour) {
    if (colour == GuiColors::PlainPaper) colour = GuiColors::White;
    // Black is the colour between shapes, so it needs no operator. This holds as long as whoever
    // sets another colour resets it afterwards.
    if (colour == GuiColors::Black || colour == GuiColors::None) return;
    body_ << Part(colour, 16) << ' ' << Part(colour, 8) << ' ' << Part(colour, 0)
          << " setrgbcolor\n";
}

void PostScriptSurface::ResetColour(GuiColor colour) {
    if (colour != GuiColors::Black) body_ << "0 0 0 setrgbcolor\n";
}

// --- Rectangles and circles ---

void PostScriptSurface::FillRect(const RECT& rectangle, GuiColor colour) {
    FillRect(ToReal(rectangle), colour);
}

void PostScriptSurface::FillRect(const RealRect& r, GuiColor colour) {
    if (colour == GuiColors::None) return;
    const Shape shape(*this, colour);
    // Three corners stand in the array and the fourth, where the path starts, comes after it; the
    // other polygon calls use the same form.
    body_ << "[ [" << r.right << ' ' << r.top << "] [" << r.right << ' ' << r.bottom << "] ["
          << r.left << ' ' << r.bottom << "] ] " << r.left << ' ' << r.top << " PolyFilled\n";
}

void PostScriptSurface::DrawRectangle(const RECT& r, const GuiPen& pen) {
    if (pen.IsNone()) return;
    const Shape shape(*this, pen.GetColour());
    body_ << "[ [" << r.right << ' ' << r.top << "] [" << r.right << ' ' << r.bottom << "] ["
          << r.left << ' ' << r.bottom << "] ] " << r.left << ' ' << r.top << ' ' << pen.GetWidth()
          << " PolyStroke\n";
}

void PostScriptSurface::DrawLeftBracket(int x1, int y1, int x2, int y2, const GuiPen& pen) {
    // With the x values exchanged the upright is at x1 and the arms reach to x2.
    DrawRightBracket(x2, y1, x1, y2, pen);
}

void PostScriptSurface::DrawRightBracket(int x1, int y1, int x2, int y2, const GuiPen& pen) {
    if (pen.IsNone()) return;
    // No Shape is needed, as BeginPath opens the clip and StrokePath sets the colour and closes
    // the clip again.
    BeginPath();
    MoveTo(x1, y1);
    LineTo(x2, y1);
    LineTo(x2, y2);
    LineTo(x1, y2);
    StrokePath(pen);
}

void PostScriptSurface::FillCircle(int x, int y, int radius, GuiColor colour) {
    FillCircle(static_cast<double>(x), static_cast<double>(y), static_cast<double>(radius), colour);
}

void PostScriptSurface::FillCircle(double x, double y, double radius, GuiColor colour) {
    if (colour == GuiColors::None) return;
    const Shape shape(*this, colour);
    body_ << x << ' ' << y << ' ' << radius << " CircleFilled\n";
}

void PostScriptSurface::DrawCircle(int x, int y, int radius, const GuiPen& pen) {
    if (pen.IsNone()) return;
    const Shape shape(*this, pen.GetColour());
    body_ << x << ' ' << y << ' ' << radius << ' ' << pen.GetWidth() << " CircleStroke\n";
}

// --- Lines and curves ---

void PostScriptSurface::DrawLine(const GuiPen& pen, int x1, int y1, int x2, int y2, GuiColor colour,
                                 int gap, int dash) {
    // A colour that is given takes precedence over that of the pen.
    const GuiColor drawn = colour == GuiColors::None ? pen.GetColour() : colour;
    if (drawn == GuiColors::None) return;
    // Kept from the first visible line on; later lines leave it alone.
    if (!hasLine_) firstLineStart_ = {x1, y1};
    hasLine_ = true;
    const Shape shape(*this, drawn);
    // Dashes without a length are seen for their round ends.
    const bool isDotted = gap > 0 && dash <= 0;
    if (isDotted) body_ << "1 setlinecap\n";
    // The procedure draws from the second point on, and dashes begin with the line.
    const POINT first = gap > 0 ? POINT{x2, y2} : POINT{x1, y1};
    const POINT second = gap > 0 ? POINT{x1, y1} : POINT{x2, y2};
    body_ << first.x << ' ' << first.y << ' ' << second.x << ' ' << second.y << ' '
          << pen.GetWidth() << " [";
    // Round ends make a dash of length 0 a dot as wide as the pen, so the pen's width is added to
    // the gap. With a pen of 4 and a gap of 6 the dots repeat every 10 units and 6 stay free
    // between them. Without any gap the array is empty, which means a solid line.
    if (isDotted)
        body_ << "0 " << gap + std::max(pen.GetWidth(), 1);
    else if (gap > 0)
        body_ << dash << ' ' << gap;
    body_ << "] Line\n";
    // Square ends have to be back for later lines, since without a clip no grestore undoes the
    // change.
    if (isDotted) body_ << "0 setlinecap\n";
}

// The last curve first, since the first to be drawn has to lie on top of the stack.
template <class Point>
void PostScriptSurface::WriteBezier(std::span<const Point> points) {
    // Curves take three points each, and one point more is the start. Seven points make two curves
    // with a start: points 4 to 6 are written first, then 1 to 3, then the count 2 and point 0.
    // Six points make two curves that go on from the current point.
    const bool hasStart = points.size() % 3 == 1;
    const size_t count = points.size() / 3;
    body_ << "% pushing bezier parameters on the stack\n";
    for (size_t i = count; i-- > 0;) {
        char separator = '\t';
        for (const Point& point : points.subspan(3 * i + hasStart, 3)) {
            body_ << separator << point.x << ' ' << point.y;
            separator = ' ';
        }
        body_ << '\n';
    }
    body_ << '\t' << static_cast<int>(count) << ' ';
    if (hasStart) body_ << points[0].x << ' ' << points[0].y;
}

template <class Point>
void PostScriptSurface::DrawBezier(std::span<const Point> points, const GuiPen& pen) {
    if (pen.IsNone()) return;
    const Shape shape(*this, pen.GetColour());
    WriteBezier(points);
    body_ << ' ' << pen.GetWidth() << " BezierStroke\n";
}

void PostScriptSurface::Bezier(std::span<const POINT> points, const GuiPen& pen) {
    DrawBezier(points, pen);
}

void PostScriptSurface::Bezier(std::span<const RealPoint> points, const GuiPen& pen) {
    DrawBezier(points, pen);
}

void PostScriptSurface::BezierFilled(std::span<const POINT> points, const GuiBrush& brush) {
    if (brush.IsNone()) return;
    const Shape shape(*this, brush.GetColour());
    WriteBezier(points);
    body_ << " BezierFilled\n";
}

void PostScriptSurface::FillPolygon(std::span<POINT> points, const GuiPen& pen,
                                    const GuiBrush& brush) {
    // An empty span has to stop here, because the first point is taken off below.
    if (brush.IsNone() || points.empty()) return;
    // Kept apart from the body because the same corners can be needed twice, for the area and for
    // its outline.
    PostScriptText outline;
    outline << "[ ";
    for (const POINT& point : points.subspan(1))
        outline << '[' << point.x << ' ' << point.y << "] ";
    outline << "] " << points[0].x << ' ' << points[0].y << ' ';
    const Shape shape(*this, brush.GetColour());
    body_ << outline << "PolyFilled\n";
    if (pen.IsNone()) return;
    // SetColour writes nothing for black, so the outline would otherwise get the colour of the
    // brush. Other colours simply replace it.
    if (pen.GetColour() == GuiColors::Black) ResetColour(brush.GetColour());
    SetColour(pen.GetColour());
    body_ << outline << pen.GetWidth() << " PolyStroke\n";
    ResetColour(pen.GetColour());
}

// --- Paths ---

void PostScriptSurface::BeginPath() {
    // The clip stays open until StrokePath, StrokeAndFillPath or FillPath closes it, so each
    // BeginPath needs exactly one of them.
    OpenClip();
    body_ << "newpath\n";
}

void PostScriptSurface::MoveTo(int x, int y) {
    body_ << '\t' << x << ' ' << y << " moveto\n";
}

void PostScriptSurface::MoveTo(double x, double y) {
    body_ << '\t' << x << ' ' << y << " moveto\n";
}

void PostScriptSurface::LineTo(int x, int y) {
    body_ << '\t' << x << ' ' << y << " lineto\n";
}

void PostScriptSurface::LineTo(double x, double y) {
    body_ << '\t' << x << ' ' << y << " lineto\n";
}

void PostScriptSurface::PolyBezierTo(std::span<const POINT> points) {
    // The number of points has to be a multiple of three. A start point would lie above the count
    // on the stack, and "repeat" would take its y for the count.
    WriteBezier(points);
    body_ << "{curveto} repeat\n";
}

void PostScriptSurface::PolyBezierTo(std::span<const RealPoint> points) {
    WriteBezier(points);
    body_ << "{curveto} repeat\n";
}

void PostScriptSurface::CloseFigure() {
    body_ << "\tclosepath\n";
}

void PostScriptSurface::StrokePath(const GuiPen& pen) {
    if (!pen.IsNone()) {
        SetColour(pen.GetColour());
        // "stroke" uses up the path, and the saved state brings it and the line width back. The
        // colour is set outside, so it is reset separately.
        body_ << "gsave\n\t" << pen.GetWidth() << " setlinewidth\n\tstroke\ngrestore\n";
        ResetColour(pen.GetColour());
    }
    // Also without a pen, since BeginPath has opened the clip in any case.
    CloseClip();
}

void PostScriptSurface::StrokeAndFillPath(const GuiPen& pen, const GuiBrush& brush) {
    // Either StrokePath or FillPath ends the path, so the clip is closed once.
    if (brush.IsNone()) return StrokePath(pen);
    if (!pen.IsNone()) {
        SetColour(pen.GetColour());
        // The grestore returns the path that FillPath is going to fill.
        body_ << "gsave\n\t" << pen.GetWidth() << " setlinewidth\n\tstroke\ngrestore\t% for fill\n";
        ResetColour(pen.GetColour());
    }
    FillPath(brush);
}

void PostScriptSurface::FillPath(const GuiBrush& brush) {
    if (!brush.IsNone()) {
        SetColour(brush.GetColour());
        body_ << "\tfill\n";
        ResetColour(brush.GetColour());
    }
    CloseClip();
}

// --- Pictures ---

void PostScriptSurface::StretchBitmap(const GuiBitmap& bitmap, int left, int top, int right,
                                      int bottom, BitmapLook look) {
    constexpr size_t bytesPerPixel = 3, pixelsInLine = 13;
    BITMAPINFOHEADER header{};
    const std::vector<BYTE> bits = bitmap.GetBits(display_, look, header);
    // A bitmap without bits or with a height that isn't positive draws nothing; this also rules
    // out a division by zero below.
    if (bits.empty() || header.biWidth <= 0 || header.biHeight <= 0) return;
    const auto width = static_cast<size_t>(header.biWidth);
    const auto height = static_cast<size_t>(header.biHeight);

    // Rows come from the bottom up, as the procedure wants them.
    constexpr char digits[] = "0123456789ABCDEF";
    // The operator and the closing grestore are part of the data, because the size in
    // "%%BeginData" covers all that stands before "%%EndData". So the data is complete before that
    // comment is written.
    std::string data = "ShowBitmap";
    data.reserve(data.size() + width * height * (2 * bytesPerPixel + 1));
    size_t count = 0;
    for (size_t row = 0; row < height; ++row) {
        // The length of a row is worked out from the whole, since rows are padded to four bytes.
        // Five pixels take 15 bytes but 16 in memory, so row 1 starts at 16.
        const BYTE* pixel = &bits[row * (bits.size() / height)];
        for (size_t column = 0; column < width; ++column, pixel += bytesPerPixel) {
            // The count runs on across rows, so a line has 13 pixels, or 78 digits, wherever a row
            // ends. The first break comes right after the operator.
            if (count++ % pixelsInLine == 0) data += '\n';
            // Bitmaps have blue first and PostScript wants red first: the bytes 99 66 33 become
            // 336699.
            for (const BYTE part : {pixel[2], pixel[1], pixel[0]}) {
                data += digits[part >> 4];
                data += digits[part & 0xF];
            }
        }
    }
    data += "\ngrestore\n";
    body_ << "SkipBitmapIfWrongLangLevel\n"
          << header.biWidth << ' ' << header.biHeight << ' ' << right - left << ' ' << top - bottom
          << ' ' << left << ' ' << bottom << "\n%%BeginData: " << static_cast<int>(data.size())
          << " Hex Bytes\n"
          << data << "%%EndData\n%_SkippedBitmapToThisPoint\n";
}
