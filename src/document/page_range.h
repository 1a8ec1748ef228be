#pragma once

#include "core/text/text.h"

// Pages as users write them: "1-3, 5, 8-". White space does not count; a missing first or last page
// is the document's.

struct PageInterval {
    int first = -1; // -1: not given
    int last = -1;
};

bool ParsePageRangeItem(const String& item, PageInterval& pages);
bool IsValidPageRange(const String& range); // true for the empty text, which means all pages

// Walks the items of a range, within the lowest and highest page there is:
//
//     PageRangeIterator walk(range, 1, 12);
//     for (PageInterval pages; walk.Next(pages);) ...
class PageRangeIterator {
public:
    PageRangeIterator(const String& range, int lowest, int highest);
    bool Next(PageInterval& pages); // false when there is no further item

private:
    String range_;
    int lowest_;
    int highest_;
    int position_ = 0;
    bool atEnd_ = false;
};
