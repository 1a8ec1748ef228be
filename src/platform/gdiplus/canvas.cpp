/*
 * Wraps one drawing call in a cairo context: the constructor sets clip, transform and smoothing,
 * Add appends a path, and Fill or Stroke paints it and reports the changed box to the target.
 * Without a target the context stays null and each of these steps does nothing.
 */
#include "platform/gdiplus/canvas.h"

#include "platform/gdi/cairo_path.h"

#include <cmath>

namespace platform {

Canvas::Canvas(GpGraphics& graphics) : target_(graphics.dc) {
    if (!target_) return;
    cairo_ = target_->CreateCairo();
    // Read before the world transform is added, so that its inverse undoes only the target's own
    // mapping.
    cairo_get_matrix(cairo_, &fromPixels_);
    cairo_matrix_invert(&fromPixels_);
    if (graphics.hasClip) {
        // Regions name whole pixels, coordinates their middle.
        for (const RECT& r : graphics.clip.Rectangles())
            cairo_rectangle(cairo_, r.left - 0.5, r.top - 0.5, r.right - r.left, r.bottom - r.top);
        // Clipping before the world transform keeps the region in device coordinates. A region
        // without rectangles leaves an empty path, which clips everything away.
        cairo_clip(cairo_);
    }
    const GpMatrix& m = graphics.world;
    const cairo_matrix_t world{m.m11, m.m12, m.m21, m.m22, m.dx, m.dy};
    cairo_transform(cairo_, &world);
    if (graphics.smoothing == SmoothingModeNone) cairo_set_antialias(cairo_, CAIRO_ANTIALIAS_NONE);
    cairo_set_fill_rule(cairo_, CAIRO_FILL_RULE_EVEN_ODD);
    cairo_set_miter_limit(cairo_, 10);
}

Canvas::~Canvas() {
    if (cairo_) cairo_destroy(cairo_);
}

void Canvas::Add(const Path& path) {
    if (cairo_) AppendPath(cairo_, path);
}

// What is touched is told by the box of the path: that of the shape costs as much as drawing it.
void Canvas::Fill(ARGB colour) {
    if (!cairo_) return;
    UseColour(colour);
    double left, top, right, bottom;
    // The box has to be taken first, because cairo_fill clears the path.
    cairo_path_extents(cairo_, &left, &top, &right, &bottom);
    cairo_fill(cairo_);
    Touch(left, top, right, bottom);
}

void Canvas::Stroke(const GpPen& pen) {
    if (!cairo_) return;
    UseColour(pen.colour);
    const double width = std::max(pen.width, 1.0f);
    cairo_set_line_width(cairo_, width);
    double left, top, right, bottom;
    cairo_path_extents(cairo_, &left, &top, &right, &bottom);
    cairo_stroke(cairo_);
    // With width 2 and limit 10, a mitred corner can reach 10 units from the path.
    const double reach = width / 2 * cairo_get_miter_limit(cairo_); // of the longest corner
    Touch(left - reach, top - reach, right + reach, bottom + reach);
}

void Canvas::UseColour(ARGB colour) {
    // Alpha is the top byte: 0x80FF0000 gives red 1 and alpha 128 / 255, about 0.5.
    const auto part = [colour](int shift) { return (colour >> shift & 0xFF) / 255.0; };
    cairo_set_source_rgba(cairo_, part(16), part(8), part(0), part(24));
}

// Tells the target which pixels may have changed; the box is in the transformed coordinates.
void Canvas::Touch(double left, double top, double right, double bottom) {
    cairo_matrix_t world;
    cairo_get_matrix(cairo_, &world);
    cairo_matrix_multiply(&world, &world, &fromPixels_);
    double corners[4][2] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
    double box[4] = {1e9, 1e9, -1e9, -1e9};
    // After a rotation, different corners can be the outermost on each side, so all four are
    // needed.
    for (double* corner : corners) {
        cairo_matrix_transform_point(&world, &corner[0], &corner[1]);
        box[0] = std::min(box[0], corner[0]);
        box[1] = std::min(box[1], corner[1]);
        box[2] = std::max(box[2], corner[0]);
        box[3] = std::max(box[3], corner[1]);
    }
    // Rounds outwards, so a box from 2.3 to 5.1 is reported as 2 to 6.
    target_->Finished({static_cast<LONG>(std::floor(box[0])), static_cast<LONG>(std::floor(box[1])),
                       static_cast<LONG>(std::ceil(box[2])), static_cast<LONG>(std::ceil(box[3]))});
}

} // namespace platform
