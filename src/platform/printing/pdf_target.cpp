/*
 * Draws one page on the document's cairo surface. Fills, strokes and glyphs gather in a batch
 * while colour and clip stay the same. A new colour or clip, a picture, a request for a context or
 * the end of the target draws the batch first, so later drawing lies on top of earlier. Contexts
 * come from MakeContext, which sets scale and clip anew each time.
 */
#include "platform/printing/pdf_target.h"

#include "platform/gdi/cairo_path.h"
#include "platform/gdi/object.h"
#include "platform/gdi/pixel_surface.h"

#include <cairo.h>

#include <algorithm>
#include <memory>

namespace platform {
namespace {

struct CairoDestroyer {
    void operator()(cairo_t* cairo) const { cairo_destroy(cairo); }
};
using OwnedCairo = std::unique_ptr<cairo_t, CairoDestroyer>;

bool Paints(int mode) {
    return mode != R2_NOP && mode != R2_XORPEN && mode != R2_NOTXORPEN && mode != R2_NOT;
}

} // namespace

PdfTarget::PdfTarget(PdfDocument& document, SIZE pixels, double pointsPerPixel)
    : document_(document), pixels_(pixels), pointsPerPixel_(pointsPerPixel) {}

PdfTarget::~PdfTarget() {
    DrawBatch();
}

void PdfTarget::SetClip(const Region* clip) {
    // An equal clip returns here and keeps the batch growing.
    if (hasClip_ == (clip != nullptr) && (!clip || *clip == clip_)) return;
    // The waiting drawings belong to the old clip, which MakeContext reads from the members: draw
    // before changing them.
    DrawBatch();
    hasClip_ = clip != nullptr;
    clip_ = clip ? *clip : Region();
}

RECT PdfTarget::ClipBounds() const {
    return hasClip_ ? clip_.Bounds() : RECT{0, 0, pixels_.cx, pixels_.cy};
}

_cairo* PdfTarget::CreateCairo() {
    // What the caller draws has to lie over the batch. The caller destroys the context.
    DrawBatch();
    return MakeContext();
}

void PdfTarget::DrawBatch() {
    if (batch_.IsEmpty()) return;
    // CreateCairo would call back here with the batch still full, without end.
    const OwnedCairo cairo(MakeContext());
    SetColour(cairo.get(), batchColour_);
    batch_.Draw(cairo.get());
}

PdfBatch& PdfTarget::BatchOf(uint32_t colour) {
    // DrawBatch reads batchColour_, so the old colour must stand until it returns.
    if (colour != batchColour_) DrawBatch();
    batchColour_ = colour;
    return batch_;
}

_cairo* PdfTarget::MakeContext() const {
    cairo_t* cairo = cairo_create(document_.GetPage());
    // At 1200 dpi the factor is 72 / 1200 = 0.06, and pixel 1200 lies at 72 points.
    cairo_scale(cairo, pointsPerPixel_, pointsPerPixel_);
    if (hasClip_) {
        // Clip rectangles name the edges of pixels, so they go in before the shift by half a
        // pixel. An empty region clips everything away.
        for (const RECT& r : clip_.Rectangles())
            cairo_rectangle(cairo, r.left, r.top, r.right - r.left, r.bottom - r.top);
        cairo_clip(cairo);
    }
    cairo_translate(cairo, 0.5, 0.5); // whole coordinates are the middle of pixels
    cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_EVEN_ODD);
    return cairo;
}

void PdfTarget::FillRect(const RECT& rectangle, uint32_t colour, int mode) {
    if (Paints(mode)) BatchOf(colour).AddRectangle(rectangle);
}

void PdfTarget::FillPath(const Path& path, uint32_t colour, int mode) {
    if (Paints(mode)) BatchOf(colour).AddShape(path);
}

void PdfTarget::StrokePath(const Path& path, const PenObject& pen, int mode) {
    if (!Paints(mode) || pen.IsNull()) return;
    const bool isRound = pen.width > 1 && !(pen.style & PS_ENDCAP_FLAT);
    BatchOf(ColourOf(pen.colour)).AddStroke(path, pen.width, isRound);
}

void PdfTarget::DrawGlyphs(const GlyphRun& run, uint32_t colour) {
    BatchOf(colour).AddGlyphs(run);
}

void PdfTarget::DrawPicture(const PixelSurface& picture, const PicturePlacement& placement, DWORD,
                            uint32_t) {
    const RECT &target = placement.target, &source = placement.source;
    const int width = source.right - source.left, height = source.bottom - source.top;
    const RECT all{0, 0, picture.Width(), picture.Height()};
    // A part that is empty or reaches outside the picture draws nothing; the copy below relies on
    // this.
    if (width <= 0 || height <= 0 || source.left < 0 || source.top < 0 ||
        source.right > all.right || source.bottom > all.bottom)
        return;
    cairo_surface_t* pixels = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height);
    if (cairo_surface_status(pixels) == CAIRO_STATUS_SUCCESS) {
        unsigned char* row = cairo_image_surface_get_data(pixels);
        for (int y = source.top; y < source.bottom; ++y) {
            std::copy_n(picture.Row(y) + source.left, width, reinterpret_cast<uint32_t*>(row));
            // The stride may be longer than the width needs.
            row += cairo_image_surface_get_stride(pixels);
        }
        cairo_surface_mark_dirty(pixels);
        const OwnedCairo cairo(CreateCairo());
        const double boxWidth = target.right - target.left, boxHeight = target.bottom - target.top;
        // Targets are edges, so this takes back the half pixel. Mirrored, the origin is the far
        // edge and the scale negative: 50 columns on 100 to 300 start at 300 with scale -4 and end
        // at 100.
        cairo_translate(cairo.get(), (placement.mirrorX ? target.right : target.left) - 0.5,
                        (placement.mirrorY ? target.bottom : target.top) - 0.5);
        cairo_scale(cairo.get(), boxWidth / width * (placement.mirrorX ? -1 : 1),
                    boxHeight / height * (placement.mirrorY ? -1 : 1));
        cairo_set_source_surface(cairo.get(), pixels, 0, 0);
        // The filter belongs to the source pattern, so the source is set first.
        cairo_pattern_set_filter(cairo_get_source(cairo.get()),
                                 placement.smooth ? CAIRO_FILTER_GOOD : CAIRO_FILTER_NEAREST);
        cairo_rectangle(cairo.get(), 0, 0, width, height);
        cairo_fill(cairo.get());
    }
    cairo_surface_destroy(pixels);
}

} // namespace platform
