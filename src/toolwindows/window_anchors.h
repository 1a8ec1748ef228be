#pragma once

#include "platform/types.h"

#include <cstdint>

class TreeNode;

// Where a tool window stands by the main window, so that it is found there again on another screen:
// at its edges, in its middle, or at a part of its width and height. Rectangles are of whole
// windows on the screen.
struct WindowAnchors {
    // As settings store them.
    enum Anchor : int32_t { None, Top, Left, Bottom, Right, Centre, Proportional };

    Anchor vertical = None;
    Anchor horizontal = None;
    float verticalRatio = 0;
    float horizontalRatio = 0;

    // An edge that lies nearly at the frame's edge belongs there, when it may snap.
    static WindowAnchors Of(const RECT& window, const RECT& frame, bool snaps);
    POINT GetPosition(SIZE window, const RECT& frame) const;

    void Store(TreeNode& node) const;
    void Load(const TreeNode& node); // a damaged place leaves these as they are
};

// The position moved so that the whole window lies in the area; its title is never above it.
POINT KeepInside(POINT position, SIZE window, const RECT& area);
// Only so far that a strip of the window stays in the area.
POINT KeepReachable(POINT position, SIZE window, const RECT& area);
