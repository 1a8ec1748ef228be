/*
 * Replays a Path in cairo, walking its verbs and its points side by side, and sets cairo's source
 * colour. Nothing checks the points against the verbs: Move and Line need one each, Curve three
 * and Close none.
 */
#include "platform/gdi/cairo_path.h"

#include "platform/gdi/path.h"

#include <cairo.h>

namespace platform {

void AppendPath(_cairo* cairo, const Path& path) {
    const PathPoint* p = path.Points().data();
    for (const Path::Verb verb : path.Verbs()) {
        switch (verb) {
        case Path::Verb::Move:
            cairo_move_to(cairo, p->x, p->y);
            break;
        case Path::Verb::Line:
            cairo_line_to(cairo, p->x, p->y);
            break;
        case Path::Verb::Curve:
            cairo_curve_to(cairo, p[0].x, p[0].y, p[1].x, p[1].y, p[2].x, p[2].y);
            // The step after the switch passes the third point.
            p += 2;
            break;
        case Path::Verb::Close:
            cairo_close_path(cairo);
            // Goes on with the loop past the step below, since Close has no point.
            continue;
        }
        ++p;
    }
}

void SetColour(_cairo* cairo, unsigned colour) {
    const auto part = [colour](int shift) { return (colour >> shift & 0xFF) / 255.0; };
    cairo_set_source_rgb(cairo, part(16), part(8), part(0));
}

} // namespace platform
