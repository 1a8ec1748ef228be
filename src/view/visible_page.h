#pragma once

#include "score/painting/drawn_region.h"

#include <list>

// A page that a view shows, with the areas that can be clicked on it, in the page's own
// coordinates.
struct VisiblePage {
    int index; // in the part
    int32_t x; // of its left edge, in the row of pages
    DrawnRegionList regions;
};

using VisiblePageList = std::list<VisiblePage>; // in the order of the pages
