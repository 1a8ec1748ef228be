/*
 * Draws fills, strokes, text and pictures into the pixels of a surface. Coordinates arrive in
 * units from the context's corner; they are moved by origin_, scaled to pixels and cut to clip_,
 * which UpdateClip derives from the visible region, the caller's clip and the size of the surface.
 * Shapes become rectangles or spans that an Ink colours, pictures come row by row from a
 * PictureScaler, and glyphs are blended from their masks or filled by cairo. The touched box is
 * then added to the surface's damage; whoever draws through CreateCairo has to call Finished for
 * that.
 */
#include "platform/gdi/pixel_target.h"

#include "platform/fonts/code_point.h"
#include "platform/fonts/glyph_outline.h"
#include "platform/fonts/scaled_font.h"
#include "platform/gdi/blending.h"
#include "platform/gdi/cairo_path.h"
#include "platform/gdi/object.h"
#include "platform/gdi/picture_scaler.h"
#include "platform/gdi/pixel_surface.h"
#include "platform/gdi/raster_operation.h"
#include "platform/gdi/scan_converter.h"
#include "platform/rectangles.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace platform {
namespace {

constexpr uint32_t kOpaque = 0xFF000000;

// Nothing farther away can be seen, and sums with it stay whole numbers.
constexpr int kFarAway = 1 << 27;

// Clamped first, because casting a double that does not fit into an int is undefined.
int Near(double coordinate) {
    return static_cast<int>(std::clamp(coordinate, -double(kFarAway), double(kFarAway)));
}

// Edges are clamped before they are shifted, so that a huge rectangle meaning "everything" does
// not overflow when the origin is added.
RECT Moved(const RECT& r, POINT by) {
    const auto moved = [](int edge, int distance) {
        return std::clamp(edge, -kFarAway, kFarAway) + distance;
    };
    return {moved(r.left, by.x), moved(r.top, by.y), moved(r.right, by.x), moved(r.bottom, by.y)};
}

void CopyOpaque(const uint32_t* pixels, int count, uint32_t* to) {
    std::transform(pixels, pixels + count, to, [](uint32_t pixel) { return pixel | kOpaque; });
}

// The weights 3, 6 and 1 add up to 10, so brightness goes up to 2550. Grey 128 gives 1280 and
// turns white, grey 127 gives 1270 and turns black. The highest byte of `colour` plays no part.
uint32_t NearerOfBlackAndWhite(uint32_t colour) {
    const uint32_t brightness =
        (colour >> 16 & 0xFF) * 3 + (colour >> 8 & 0xFF) * 6 + (colour & 0xFF);
    return brightness >= 1280 ? 0xFFFFFF : 0;
}

POINT Rounded(PathPoint p) {
    return {Near(std::floor(p.x + 0.5)), Near(std::floor(p.y + 0.5))};
}

void AppendThinFigure(std::vector<Span>& spans, const Polyline& figure, const RECT& bounds) {
    const size_t count = figure.points.size();
    for (size_t i = 0; i + 1 < count; ++i)
        AppendThinLine(spans, Rounded(figure.points[i]), Rounded(figure.points[i + 1]), bounds);
    if (figure.closed && count > 1)
        AppendThinLine(spans, Rounded(figure.points.back()), Rounded(figure.points[0]), bounds);
}

// Shorter ones are pieces of a figure.
bool IsLine(const RECT& r) {
    // A bar of 1 by 8 counts as a line and gets an even thickness; one of 1 by 7 is scaled edge by
    // edge, so that it still meets its neighbours.
    constexpr int kShortest = 8;
    const int width = r.right - r.left, height = r.bottom - r.top;
    return std::min(width, height) == 1 && std::max(width, height) >= kShortest;
}

bool IsUpright(const Polyline& figure) {
    for (size_t i = 0; i + 1 < figure.points.size(); ++i) {
        const PathPoint &a = figure.points[i], &b = figure.points[i + 1];
        if (a.x != b.x && a.y != b.y) return false;
    }
    return true;
}

// A picture as dense as the surface may differ from its place by the pixel that rounding gave.
RECT Fitted(const RECT& source, const RECT& target, const PixelSurface& picture) {
    const auto fitted = [](int& from, int& to, int wanted, int limit) {
        // Only a difference of exactly one pixel is evened out; a larger one is real scaling. For
        // 5 to 10 with 6 wanted and a limit of 10, `to` stays 10 and `from` moves to 4, so the
        // pixels can be copied one to one. At both borders of the picture the range stays as it
        // is.
        if (std::abs(to - from - wanted) != 1) return;
        to = std::min(from + wanted, limit);
        from = std::max(to - wanted, 0);
    };
    RECT result = source;
    fitted(result.left, result.right, target.right - target.left, picture.Width());
    fitted(result.top, result.bottom, target.bottom - target.top, picture.Height());
    return result;
}

// The same text in pixels, drawn from the outlines of its font at that size.
class LargerRun {
public:
    // The font of the new size has to be in run_ before the glyphs are placed, since both ways of
    // placing look them up there. The finished places already include the origin and are pixels of
    // the surface.
    LargerRun(const GlyphRun& run, POINT origin, PixelScale scale) : run_(run) {
        FontScale size = run.font->Scale();
        size.emHeight = scale.ToPixels(size.emHeight);
        run_.font = &ScaledFont::Get(size);
        run.shaped ? PlaceShaped(run, origin, scale) : PlaceCharacters(run, origin, scale);
        run_.glyphs = glyphs_;
    }
    const GlyphRun& Get() const { return run_; }

private:
    void PlaceCharacters(const GlyphRun& run, POINT origin, PixelScale scale) {
        const double spread = SpreadOf(run);
        double along = 0; // exactly, where letters follow each other by themselves
        int at = 0;
        for (const PlacedGlyph& placed : run.glyphs) {
            // Text and glyphs advance together, one code point for each glyph.
            const CodePoint point = ReadCodePoint(run.text + at, run.length - at);
            at += point.length;
            // With a spread, places are summed up from the first glyph without rounding, so errors
            // do not pile up; otherwise each glyph keeps the place it was given.
            const double x = spread > 0 ? run.glyphs[0].x + along : placed.x;
            glyphs_.push_back({&run_.font->Find(point.character), Pixel(x + origin.x, scale),
                               Pixel(placed.y + origin.y, scale)});
            along += placed.glyph->exactAdvance * spread;
        }
    }
    // Joined letters leave no gaps when each has its exact place.
    void PlaceShaped(const GlyphRun& run, POINT origin, PixelScale scale) {
        const bool isLevel = run.font->Scale().escapement == 0;
        for (size_t i = 0; i < run.glyphs.size(); ++i) {
            const PlacedGlyph& placed = run.glyphs[i];
            const double exact = run.shaped->letters[i].x * run.spread;
            // The fraction that rounding to whole units took away. A letter at 10.4 was placed at
            // 10; with the 0.4 back, a factor of 2 puts it at pixel 21 instead of 20. In sloping
            // text the fraction is not purely horizontal, so it is left out.
            const double rest = isLevel ? exact - std::lround(exact) : 0;
            glyphs_.push_back({&run_.font->GlyphAt(*placed.glyph->face, placed.glyph->index),
                               Pixel(placed.x + rest + origin.x, scale),
                               Pixel(placed.y + origin.y, scale)});
        }
    }
    static int Pixel(double unit, PixelScale scale) {
        return Near(std::floor(unit * scale.Factor() + 0.5));
    }
    // What takes the exact widths of letters to those that the line has; 0 for letters that were
    // placed one by one.
    static double SpreadOf(const GlyphRun& run) {
        double exact = 0;
        int whole = 0;
        bool isExact = true, isWhole = true;
        for (const PlacedGlyph& placed : run.glyphs) {
            const int along = placed.x - run.glyphs[0].x;
            // Glyphs at different heights do not follow a level line, so their own places are
            // kept.
            if (placed.y != run.glyphs[0].y) return 0;
            isExact &= std::abs(along - exact) <= 1;
            isWhole &= along == whole;
            exact += placed.glyph->exactAdvance;
            whole += placed.glyph->advance;
        }
        // Letters set by whole advances are spread to the same total: 70 units for an exact 65
        // give about 1.077. Letters within one unit of their exact places need no stretching and
        // give 1. Anything else was placed on purpose and gives 0.
        return isWhole && exact > 0 ? whole / exact : isExact ? 1 : 0;
    }

    GlyphRun run_;
    std::vector<PlacedGlyph> glyphs_;
};

} // namespace

// What a fill does to each pixel.
struct PixelTarget::Ink {
    ColourOperation operation;
    bool isPlain; // the colour replaces what is there
    uint32_t colour;

    // Unless the fill is plain, the result depends on the pixel below: with `keep` and `flip` both
    // 0xFFFFFF, 0x123456 becomes 0xEDCBA9. The highest byte is set again afterwards, so filled
    // pixels are always opaque.
    void Apply(uint32_t* from, uint32_t* to) const {
        if (isPlain) {
            std::fill(from, to, colour);
            return;
        }
        for (; from != to; ++from)
            *from = ((*from & operation.keep) ^ operation.flip) | kOpaque;
    }
};

PixelTarget::PixelTarget(PixelSurface& surface, POINT origin, const Region& visible)
    : surface_(surface), origin_(origin), visible_(visible) {
    UpdateClip();
}

void PixelTarget::Move(POINT origin, const Region& visible) {
    origin_ = origin;
    visible_ = visible;
    UpdateClip();
}

uint32_t PixelTarget::PixelAt(double x, double y) const {
    const auto pixel = [this](double unit) {
        // Rounds down, also below zero, so that -0.5 falls on pixel -1 and not on 0. The middle of
        // unit 1 at a factor of 1.5 is 2.25, hence pixel 2.
        return static_cast<int>(std::floor(unit * Scale().Factor()));
    };
    const POINT at{pixel(x + origin_.x), pixel(y + origin_.y)};
    // A colour has its highest byte cleared, so it cannot be mistaken for the all ones that mean
    // outside.
    return clip_.Contains(at) ? surface_.Row(at.y)[at.x] & 0xFFFFFF : ~0u;
}

void PixelTarget::SetClip(const Region* clip) {
    // Kept apart from the region, because no clip lets everything through while an empty one lets
    // nothing through.
    hasCallersClip_ = clip != nullptr;
    callersClip_ = clip ? *clip : Region();
    UpdateClip();
}

// Has to run whenever visible_, origin_ or the caller's clip changes. It also takes in the size
// and scale of the surface, so after a change of those Move or SetClip must be called before
// drawing goes on.
void PixelTarget::UpdateClip() {
    const SIZE units = surface_.Units();
    Region clip = visible_;
    clip.Intersect({0, 0, units.cx, units.cy});
    if (hasCallersClip_) {
        Region moved = callersClip_;
        moved.Offset(origin_.x, origin_.y);
        clip.Intersect(moved);
    }
    clipInUnits_ = clip.Bounds();
    clip_ = Scale().ToPixels(clip);
    // Rounding to units and back may reach past the last pixel. The drawing methods write to rows
    // without further checks and rely on clip_ lying inside the surface.
    clip_.Intersect({0, 0, surface_.Width(), surface_.Height()});
    clipBounds_ = clip_.Bounds();
}

RECT PixelTarget::ClipBounds() const {
    return Moved(clipInUnits_, {-origin_.x, -origin_.y});
}

PixelTarget::Ink PixelTarget::MakeInk(uint32_t colour, int mode) const {
    if (isMonochrome_) colour = NearerOfBlackAndWhite(colour);
    // `operation` carries the colour for modes that mix with the surface; the opaque colour is
    // used just for R2_COPYPEN.
    return {MakeColourOperation(mode, colour), mode == R2_COPYPEN, colour | kOpaque};
}

void PixelTarget::FillRect(const RECT& rectangle, uint32_t colour, int mode) {
    const RECT units = Moved(rectangle, origin_);
    FillOnSurface(IsLine(units) ? Scale().LineToPixels(units) : Scale().ToPixels(units),
                  MakeInk(colour, mode));
}

void PixelTarget::FillOnSurface(const RECT& rectangle, const Ink& ink) {
    const RECT touched = Intersection(rectangle, clipBounds_);
    if (IsEmpty(touched)) return;
    for (const RECT& part : clip_.Rectangles()) {
        const RECT r = Intersection(touched, part);
        if (r.left >= r.right) continue;
        for (int y = r.top; y < r.bottom; ++y)
            ink.Apply(surface_.Row(y) + r.left, surface_.Row(y) + r.right);
    }
    // The damage is one box around all parts, so it may include pixels that the clip left alone.
    surface_.AddDamage(touched);
}

// Spans are in surface coordinates and inside the bounds of the clip.
void PixelTarget::FillSpans(const std::vector<Span>& spans, const Ink& ink) {
    if (spans.empty()) return;
    const std::span<const RECT> parts = clip_.Rectangles();
    // Starts inside out, so that the first span sets all four edges. The check for no spans above
    // keeps this box from being added as damage.
    RECT touched{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const Span& span : spans) {
        touched = {std::min(touched.left, span.x1), std::min(touched.top, span.y),
                   std::max(touched.right, span.x2), std::max(touched.bottom, span.y + 1)};
        uint32_t* row = surface_.Row(span.y);
        for (const RECT& part : parts) {
            if (span.y < part.top || span.y >= part.bottom) continue;
            const int x1 = std::max(span.x1, part.left), x2 = std::min(span.x2, part.right);
            if (x1 < x2) ink.Apply(row + x1, row + x2);
        }
    }
    surface_.AddDamage(touched);
}

// Edges lie as those of rectangles do.
void PixelTarget::FillPath(const Path& path, uint32_t colour, int mode) {
    // Points are scaled without rounding to pixels first, so that slanted edges keep their
    // direction on dense screens.
    const double scale = Scale().Factor();
    ScanConverter shape;
    for (Polyline& figure : Flatten(path)) {
        for (PathPoint& p : figure.points)
            p = {(p.x + origin_.x) * scale, (p.y + origin_.y) * scale};
        shape.Add(figure.points);
    }
    FillSpans(shape.Scan(FillRule::Alternate, clipBounds_), MakeInk(colour, mode));
}

void PixelTarget::StrokePath(const Path& path, const PenObject& pen, int mode) {
    if (pen.IsNull()) return;
    const Ink ink = MakeInk(ColourOf(pen.colour), mode);
    const double scale = Scale().Factor();
    ScanConverter shape;
    std::vector<Span> thin; // in units
    for (Polyline& figure : Flatten(path)) {
        for (PathPoint& p : figure.points)
            p = {p.x + origin_.x, p.y + origin_.y};
        // Thin lines are collected as spans of whole units. On a dense screen this would give
        // slanted ones visible steps of a unit, so those are stroked as shapes in pixels instead.
        if (pen.width <= 1 && (Scale().IsOne() || IsUpright(figure))) {
            AppendThinFigure(thin, figure, clipInUnits_);
            continue;
        }
        // At a factor of 2 the coordinate 3 becomes 6.5, halfway between pixels 6 and 7, which
        // make up unit 3.
        for (PathPoint& p : figure.points) // the middle of a unit stays there
            p = {(p.x + 0.5) * scale - 0.5, (p.y + 0.5) * scale - 0.5};
        AddStroke(shape, figure, std::max(pen.width, 1) * scale, !(pen.style & PS_ENDCAP_FLAT));
    }
    // Under the alternate rule, places where parts of a stroke overlap could stay empty.
    FillSpans(shape.Scan(FillRule::Winding, clipBounds_), ink);
    if (Scale().IsOne()) return FillSpans(thin, ink);
    // An upright line consists of spans of 1 by 1 unit. LineToPixels narrows just their width and
    // leaves the full height, so they meet: at 1.5, rows 0 and 1 cover pixels 0 to 2 and 2 to 3.
    for (const Span& span : thin)
        FillOnSurface(Scale().LineToPixels(RECT{span.x1, span.y, span.x2, span.y + 1}), ink);
}

void PixelTarget::DrawGlyphs(const GlyphRun& run, uint32_t colour) {
    if (Scale().IsOne()) return DrawOnSurface(run, origin_, colour);
    const LargerRun larger(run, origin_, Scale());
    // LargerRun has added the origin already, so none is passed on.
    DrawOnSurface(larger.Get(), {}, colour);
}

void PixelTarget::DrawOnSurface(const GlyphRun& run, POINT origin, uint32_t colour) {
    const ColourBlender blender(colour);
    if (isMonochrome_) colour = NearerOfBlackAndWhite(colour);
    const std::span<const RECT> parts = clip_.Rectangles();
    RECT touched{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const PlacedGlyph& placed : run.glyphs) {
        const Glyph& glyph = *placed.glyph;
        const POINT start{placed.x + origin.x, placed.y + origin.y};
        const int left = start.x + glyph.left;
        const int top = start.y + glyph.top;
        const RECT box =
            Intersection({left, top, left + glyph.width, top + glyph.height}, clipBounds_);
        if (IsEmpty(box)) continue;
        // A glyph without a mask is filled once from its outline, since the cairo context is
        // clipped to all parts itself; masks are blended part by part.
        if (!glyph.mask) DrawOutline(*run.font, {&glyph, start.x, start.y}, colour);
        for (const RECT& part : parts) {
            const RECT visible = Intersection(box, part);
            if (glyph.mask && !IsEmpty(visible)) DrawGlyph({&glyph, left, top}, visible, blender);
        }
        touched = {std::min(touched.left, box.left), std::min(touched.top, box.top),
                   std::max(touched.right, box.right), std::max(touched.bottom, box.bottom)};
    }
    // No glyph reached the clip, and the box is still inside out.
    if (touched.left >= touched.right) return;
    // Blending leaves greys at the edges of letters. They are removed after the last glyph, in one
    // pass over the box; pixels there that were black or white stay the same.
    if (isMonochrome_) RemoveShades(touched);
    surface_.AddDamage(touched);
}

// Here `placed` is on the surface.
void PixelTarget::DrawOutline(const ScaledFont& font, const PlacedGlyph& placed, uint32_t colour) {
    cairo_t* cairo = MakeCairo();
    AppendPath(cairo, OutlineOf(font, *placed.glyph, placed.x, placed.y));
    SetColour(cairo, colour);
    if (!font.Scale().isSmoothed) cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
    cairo_fill(cairo);
    cairo_destroy(cairo);
}

void PixelTarget::RemoveShades(const RECT& box) {
    for (int y = box.top; y < box.bottom; ++y)
        for (int x = box.left; x < box.right; ++x)
            surface_.Row(y)[x] = NearerOfBlackAndWhite(surface_.Row(y)[x]) | kOpaque;
}

// Here `placed` is the corner of the glyph's mask on the surface.
void PixelTarget::DrawGlyph(const PlacedGlyph& placed, const RECT& clip,
                            const ColourBlender& blender) {
    const Glyph& glyph = *placed.glyph;
    // The rows of a mask end in empty pixels, so that the last four may reach over its edge.
    const bool isCut = clip.right < placed.x + glyph.width;
    // An uncut glyph may use the padding of its rows to go on in steps of four, but not beyond the
    // surface, where the next row begins. With a width of 10 and a row size of 12, three steps do
    // the whole row; cut at 10, two steps and two single pixels do.
    const int end = isCut ? clip.right : std::min(placed.x + glyph.rowSize, surface_.Width());
    // The rows lie far apart in memory, so they are fetched before they are needed.
    for (int y = clip.top; y < clip.bottom; ++y)
        __builtin_prefetch(surface_.Row(y) + clip.left, 1);
    for (int y = clip.top; y < clip.bottom; ++y) {
        // Shifted back by placed.x, so that the same x counts in the mask and on the surface.
        const uint8_t* coverage = glyph.mask + (y - placed.y) * glyph.rowSize - placed.x;
        uint32_t* row = surface_.Row(y);
        int x = clip.left;
        for (; x + 4 <= end; x += 4)
            blender.BlendFour(row + x, coverage + x);
        for (; x < clip.right; ++x)
            blender.BlendOne(row[x], coverage[x]);
    }
}

void PixelTarget::DrawPicture(const PixelSurface& picture, const PicturePlacement& placement,
                              DWORD operation, uint32_t brushColour) {
    const RECT target = Scale().ToPixels(Moved(placement.target, origin_));
    const RECT touched = Intersection(target, clipBounds_);
    if (IsEmpty(touched)) return;
    PicturePlacement onSurface = placement;
    onSurface.target = target;
    // At a factor of 1 nothing was rounded, so the source is taken as given.
    if (!Scale().IsOne()) onSurface.source = Fitted(placement.source, target, picture);
    // The scaler counts columns from the left edge of the whole target, and prepares just those
    // inside the clip's bounds.
    const PictureScaler scaler(picture, onSurface, touched.left - target.left,
                               touched.right - target.left);
    const bool isCopy = operation == SRCCOPY && !isMonochrome_;
    std::vector<uint32_t> buffer(touched.right - touched.left);
    for (int y = touched.top; y < touched.bottom; ++y) {
        // May point into the picture itself instead of the buffer, so these pixels must not be
        // written to.
        const uint32_t* const pixels = scaler.ReadRow(y - target.top, buffer.data());
        uint32_t* row = surface_.Row(y);
        for (const RECT& part : clip_.Rectangles()) {
            if (y < part.top || y >= part.bottom) continue;
            const int x1 = std::max(touched.left, part.left);
            const int x2 = std::min(touched.right, part.right);
            if (isCopy) {
                // A part may lie wholly beside the touched columns, which makes x2 - x1 negative.
                CopyOpaque(pixels + (x1 - touched.left), std::max(x2 - x1, 0), row + x1);
                continue;
            }
            for (int x = x1; x < x2; ++x) {
                uint32_t pixel = pixels[x - touched.left];
                // Other operations also need the brush and the pixel that is already there, so
                // they cannot be copied by the row.
                if (operation != SRCCOPY)
                    pixel = CombinePicture(operation, brushColour, pixel, row[x]);
                if (isMonochrome_) pixel = NearerOfBlackAndWhite(pixel);
                row[x] = pixel | kOpaque;
            }
        }
    }
    surface_.AddDamage(touched);
}

_cairo* PixelTarget::CreateCairo() {
    cairo_t* cairo = MakeCairo();
    cairo_scale(cairo, Scale().Factor(), Scale().Factor());
    // Whole coordinates then fall on the middle of a unit: with the origin at 0 and a factor of 2,
    // 3 becomes 7, the border between pixels 6 and 7. The caller has to destroy the context.
    cairo_translate(cairo, origin_.x + 0.5, origin_.y + 0.5);
    return cairo;
}

_cairo* PixelTarget::MakeCairo() {
    cairo_t* cairo = cairo_create(surface_.CairoSurface());
    // Set before CreateCairo scales, as clip_ is in pixels. If clip_ is empty, the path stays
    // empty too, and clipping to it lets nothing through.
    for (const RECT& part : clip_.Rectangles())
        cairo_rectangle(cairo, part.left, part.top, part.right - part.left, part.bottom - part.top);
    cairo_clip(cairo);
    if (isMonochrome_) cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
    return cairo;
}

// Adds the damage for drawing done through CreateCairo, which the surface does not notice by
// itself; `touched` is in units of the context.
void PixelTarget::Finished(const RECT& touched) {
    const RECT box = Intersection(Scale().ToPixels(Moved(touched, origin_)), clipBounds_);
    if (!IsEmpty(box)) surface_.AddDamage(box);
}

} // namespace platform
