/*
 * Keeps a rectangle with its edges in order, finds the handle at a point, and works out what a
 * drag makes of the rectangle. Grab stores the handle and a copy of the area; both resizing
 * methods start from that copy and leave area_ alone, so a result takes effect only when it is
 * passed to Set.
 */
#include "view/edit/graphic_rectangle.h"

#include <cstdlib>

// A handle can be dragged past the opposite edge.
static ScoreRect WithEdgesInOrder(const ScoreRect& area) {
    // Since y grows upwards, top gets the larger value. Left 500 and right 200 become 200 and 500.
    return {std::min(area.left, area.right), std::max(area.top, area.bottom),
            std::max(area.left, area.right), std::min(area.top, area.bottom)};
}

void GraphicRectangle::Set(const ScoreRect& area) {
    area_ = WithEdgesInOrder(area);
    isValid_ = true;
}

GraphicRectangle::Handle GraphicRectangle::FindHandle(int x, int y, int tolerance) const {
    if (!isValid_) return None;
    const auto isNear = [&](int a, int b) { return std::abs(a - b) <= tolerance; };
    const bool top = isNear(y, area_.top);
    const bool bottom = isNear(y, area_.bottom);
    const bool middle = isNear(y, area_.CentreY());
    // The order settles overlaps on a small rectangle: left before right before centre, top before
    // bottom before middle. A point near a side but at none of its handles ends the search with
    // None.
    if (isNear(x, area_.left)) return top ? TopLeft : bottom ? BottomLeft : middle ? Left : None;
    if (isNear(x, area_.right))
        return top ? TopRight : bottom ? BottomRight : middle ? Right : None;
    if (isNear(x, area_.CentreX())) return top ? Top : bottom ? Bottom : None;
    return None;
}

StandardCursor GraphicRectangle::CursorOf(Handle handle) {
    switch (handle) {
    case Left:
    case Right:
        return StandardCursor::SizeWestEast;
    case Top:
    case Bottom:
        return StandardCursor::SizeNorthSouth;
    case TopLeft:
    case BottomRight:
        return StandardCursor::SizeNorthWestSouthEast;
    case TopRight:
    case BottomLeft:
        return StandardCursor::SizeNorthEastSouthWest;
    default:
        return StandardCursor::Cross;
    }
}

void GraphicRectangle::Grab(Handle handle) {
    grabbed_ = handle;
    areaAtGrab_ = area_;
}

bool GraphicRectangle::MovesLeft(Handle handle) {
    return handle == Left || handle == TopLeft || handle == BottomLeft;
}

bool GraphicRectangle::MovesRight(Handle handle) {
    return handle == Right || handle == TopRight || handle == BottomRight;
}

bool GraphicRectangle::MovesTop(Handle handle) {
    return handle == Top || handle == TopLeft || handle == TopRight;
}

bool GraphicRectangle::MovesBottom(Handle handle) {
    return handle == Bottom || handle == BottomLeft || handle == BottomRight;
}

ScoreRect GraphicRectangle::Resized(int dx, int dy, bool isSymmetric) const {
    ScoreRect area = areaAtGrab_;
    // A corner handle passes two of the four calls below; None passes none and gives the copy back
    // unchanged.
    const auto move = [&](bool moves, int32_t& edge, int32_t& opposite, int by) {
        if (!moves) return;
        edge += by;
        // With left 100 and right 300, dragging the left edge by 20 gives 120 and 280. Dragging it
        // by 150 gives 250 and 150, which are put in order at the end.
        if (isSymmetric) opposite -= by;
    };
    move(MovesLeft(grabbed_), area.left, area.right, dx);
    move(MovesRight(grabbed_), area.right, area.left, dx);
    move(MovesTop(grabbed_), area.top, area.bottom, dy);
    move(MovesBottom(grabbed_), area.bottom, area.top, dy);
    return WithEdgesInOrder(area);
}

ScoreRect GraphicRectangle::ResizedToBar(const ScoreRect& bar) const {
    ScoreRect area = areaAtGrab_;
    // Only the sideways part of a corner handle counts here; top and bottom stay as grabbed.
    if (MovesLeft(grabbed_)) area.left = bar.left;
    if (MovesRight(grabbed_)) area.right = bar.right;
    return WithEdgesInOrder(area);
}
