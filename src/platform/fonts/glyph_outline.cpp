/*
 * Converts a glyph's FreeType outline into a Path in page coordinates. FreeType takes the outline
 * apart and calls the four functions below for its pieces, with an OutlineWalk as their shared
 * state; each transforms its points and adds them to the path.
 */
#include "platform/fonts/glyph_outline.h"

#include "platform/fonts/font_face.h"
#include "platform/fonts/scaled_font.h"

#include <ft2build.h>
#include FT_OUTLINE_H

namespace platform {
namespace {

struct OutlineWalk {
    Path path;
    GlyphMatrix matrix;
    int x;
    int y;
    PathPoint last{};

    PathPoint At(const FT_Vector* v) const {
        // Font units have y up; the matrix already turns them to y down and applies size, slant
        // and rotation.
        return {x + v->x * matrix.xx + v->y * matrix.xy, y + v->x * matrix.yx + v->y * matrix.yy};
    }
};

OutlineWalk& Walk(void* user) {
    return *static_cast<OutlineWalk*>(user);
}

int MoveTo(const FT_Vector* to, void* user) {
    OutlineWalk& walk = Walk(user);
    // FreeType doesn't announce the end of a contour, so the start of the next one closes it, and
    // OutlineOf closes the last.
    walk.path.Close();
    walk.path.MoveTo(walk.last = walk.At(to));
    return 0;
}

int LineTo(const FT_Vector* to, void* user) {
    OutlineWalk& walk = Walk(user);
    walk.path.LineTo(walk.last = walk.At(to));
    return 0;
}

// A curve with one control point, as one with two.
int ConicTo(const FT_Vector* control, const FT_Vector* to, void* user) {
    OutlineWalk& walk = Walk(user);
    const PathPoint c = walk.At(control), end = walk.At(to), start = walk.last;
    // Both new control points lie two thirds of the way from an end to the old one: 0, 3, 6
    // becomes 0, 2, 4, 6, the same curve.
    walk.path.CurveTo({start.x + (c.x - start.x) * 2 / 3, start.y + (c.y - start.y) * 2 / 3},
                      {end.x + (c.x - end.x) * 2 / 3, end.y + (c.y - end.y) * 2 / 3}, end);
    // The next piece may be such a curve too and needs to know where it starts.
    walk.last = end;
    return 0;
}

int CubicTo(const FT_Vector* control1, const FT_Vector* control2, const FT_Vector* to, void* user) {
    OutlineWalk& walk = Walk(user);
    walk.path.CurveTo(walk.At(control1), walk.At(control2), walk.last = walk.At(to));
    return 0;
}

} // namespace

Path OutlineOf(const ScaledFont& font, const Glyph& glyph, int x, int y) {
    FT_Outline* outline = glyph.face->LoadOutline(glyph.index);
    if (!outline) return {};
    const FT_Outline_Funcs functions{MoveTo, LineTo, ConicTo, CubicTo, 0, 0};
    OutlineWalk walk{{}, font.MatrixFor(glyph), x, y};
    FT_Outline_Decompose(outline, &functions, &walk);
    walk.path.Close();
    return walk.path;
}

} // namespace platform
