#pragma once

#include "gui/cursor.h"
#include "view/geometry/score_rect.h"

// The rectangle that the user draws on a page to copy or export what is in it, with eight handles.
class GraphicRectangle {
public:
    enum Handle { None, Left, Right, Top, Bottom, TopLeft, TopRight, BottomLeft, BottomRight };

    bool IsValid() const { return isValid_; }
    const ScoreRect& GetArea() const { return area_; }
    void Set(const ScoreRect& area); // corners in any order
    void Clear() { isValid_ = false; }

    Handle FindHandle(int x, int y, int tolerance) const;
    static StandardCursor CursorOf(Handle handle);

    // Resizing starts from the rectangle as it is.
    void Grab(Handle handle);
    bool IsGrabbed() const { return grabbed_ != None; }
    void Release() { grabbed_ = None; }
    // By the way since the handle was grabbed; y upwards. Symmetric: the opposite edges move the
    // other way. Answers where the rectangle would be.
    ScoreRect Resized(int dx, int dy, bool isSymmetric) const;
    // The edge that the handle moves sideways, put on the same edge of a bar.
    ScoreRect ResizedToBar(const ScoreRect& bar) const;

private:
    static bool MovesLeft(Handle handle);
    static bool MovesRight(Handle handle);
    static bool MovesTop(Handle handle);
    static bool MovesBottom(Handle handle);

    bool isValid_ = false;
    ScoreRect area_;
    ScoreRect areaAtGrab_;
    Handle grabbed_ = None;
};
