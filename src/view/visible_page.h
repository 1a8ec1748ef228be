#pragma once

#include "score/painting/drawn_region.h"

#include <list>
#include <memory>

class PagePicture;

// A page that a view shows. The areas that can be clicked on it are in the page's own coordinates,
// and there from the first paint on.
struct VisiblePage {
    VisiblePage(int index, int32_t x);
    ~VisiblePage();
    void Forget(); // what was drawn

    int index;          // in the part
    int32_t x;          // of its left edge, in the row of pages
    int64_t layout = 0; // that was drawn (Page::GetId)
    DrawnRegionList regions;
    // Of what shows, after the page changed; of all that may soon show when it is scrolled. Null:
    // to be drawn.
    std::unique_ptr<PagePicture> picture;
};

using VisiblePageList = std::list<VisiblePage>; // in the order of the pages
