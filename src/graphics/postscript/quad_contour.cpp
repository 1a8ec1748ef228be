/*
 * Writes a TrueType contour as moveto, lineto and curveto lines. WriteQuadContour goes once around
 * the points from one on the curve, or from a computed one if there is none, and ends where it
 * began.
 */
#include "graphics/postscript/quad_contour.h"

#include "graphics/postscript/postscript_text.h"

#include <algorithm>
#include <cmath>

namespace {

struct Place {
    double x;
    double y;
};

Place Between(Place a, Place b, double part) {
    return {a.x + (b.x - a.x) * part, a.y + (b.y - a.y) * part};
}

void WritePlace(PostScriptText& out, Place place) {
    // Rounding happens only on output, so halfway points keep their fractions for the next curve.
    out << static_cast<int>(std::lround(place.x)) << ' ' << static_cast<int>(std::lround(place.y))
        << ' ';
}

} // namespace

void WriteQuadContour(PostScriptText& out, std::span<const OutlinePoint> points,
                      const char* prefix) {
    const size_t count = points.size();
    if (count == 0) return;
    // Indexes run past the end and wrap around, which closes the figure.
    const auto pointAt = [&](size_t i) -> const OutlinePoint& { return points[i % count]; };
    const auto placeAt = [&](size_t i) {
        return Place{static_cast<double>(pointAt(i).x), static_cast<double>(pointAt(i).y)};
    };
    const auto found = std::ranges::find_if(points, &OutlinePoint::isOnCurve);
    const bool hasAnchor = found != points.end();
    const auto first = hasAnchor ? static_cast<size_t>(found - points.begin()) : 0;

    // With no point on the curve, the start lies halfway between points 0 and 1, where the last
    // curve also ends.
    Place last = hasAnchor ? placeAt(first) : Between(placeAt(0), placeAt(1), 0.5);
    out << prefix;
    WritePlace(out, last);
    out << "moveto\n";
    for (size_t i = first + 1; i <= first + count; ++i) {
        const Place control = placeAt(i);
        if (pointAt(i).isOnCurve) {
            out << prefix;
            WritePlace(out, last = control);
            out << "lineto\n";
            continue;
        }
        // Two points off the curve have one on it halfway between them.
        const bool endsOnPoint = pointAt(i + 1).isOnCurve;
        const Place end = endsOnPoint ? placeAt(i + 1) : Between(control, placeAt(i + 1), 0.5);
        out << prefix;
        // From (0, 0) to (60, 0) with the control (30, 60), the cubic controls are (20, 40) and
        // (40, 40).
        WritePlace(out, Between(last, control, 2.0 / 3));
        WritePlace(out, Between(control, end, 1.0 / 3));
        WritePlace(out, last = end);
        out << "curveto\n";
        // The point on the curve was used up as the end of this one.
        if (endsOnPoint) ++i;
    }
}
