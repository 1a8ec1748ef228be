#pragma once

#include "platform/types.h"
#include "score/painting/drawn_region.h"

// Where a part of an object is to be seen in the window of a view.
struct ClickAreaInfo {
    DrawnRegion area;
    int page; // in the row of visible ones
    RECT rectangle;
};
