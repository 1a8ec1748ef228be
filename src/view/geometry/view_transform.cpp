/*
 * Converts points, lengths and rectangles between window pixels and score units. Points go through
 * the upper left corner of the visible area, where y changes direction; lengths need only the zoom
 * factor, which must not be 0. Going to pixels rounds and going to the score cuts off, so a round
 * trip is not exact: at a factor of 1, 7 units become 2 pixels, and these become 8 units.
 */
#include "view/geometry/view_transform.h"

#include "core/maths.h"

namespace {

int32_t ToScore(int32_t pixels, float zoom) {
    // The cast drops the fraction: 10 pixels at a factor of 3 are 40 / 3, so 13 units.
    return static_cast<int32_t>(static_cast<float>(pixels * ViewTransform::kUnitsPerPixel) / zoom);
}

} // namespace

int32_t ViewTransform::LengthToPixels(int32_t length, float zoom) {
    return RoundFloatToInt(static_cast<float>(length) * zoom / kUnitsPerPixel);
}

POINT ViewTransform::PixelToScore(POINT pixel) const {
    return {visible.left + ToScore(pixel.x, zoom.factor),
            visible.top - ToScore(pixel.y, zoom.factor)};
}

POINT ViewTransform::ScoreToPixel(POINT point) const {
    return {LengthToPixels(point.x - visible.left, zoom.factor),
            LengthToPixels(visible.top - point.y, zoom.factor)};
}

ScoreRect ViewTransform::PixelRectToScore(const RECT& pixels) const {
    const POINT a = PixelToScore({pixels.left, pixels.top});
    const POINT b = PixelToScore({pixels.right, pixels.bottom});
    // Top must be the larger y in the score, and the smaller one in pixels below.
    return {a.x, std::max(a.y, b.y), b.x, std::min(a.y, b.y)};
}

RECT ViewTransform::ScoreRectToPixel(const ScoreRect& area) const {
    const POINT a = ScoreToPixel({area.left, area.top});
    const POINT b = ScoreToPixel({area.right, area.bottom});
    return {a.x, std::min(a.y, b.y), b.x, std::max(a.y, b.y)};
}

int32_t ViewTransform::PixelsToScoreLength(int32_t pixels) const {
    return ToScore(pixels, zoom.factor);
}

int32_t ViewTransform::ScoreLengthToPixels(int32_t length) const {
    return LengthToPixels(length, zoom.factor);
}

bool ViewTransform::operator==(const ViewTransform& other) const {
    return window.left == other.window.left && window.top == other.window.top &&
           window.right == other.window.right && window.bottom == other.window.bottom &&
           visible == other.visible && zoom == other.zoom;
}
