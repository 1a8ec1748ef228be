/*
 * Turns the text of a page range into intervals of page numbers. IsValidPageRange and
 * PageRangeIterator both remove white space, cut the text at commas and leave each item to
 * ParsePageRangeItem. The iterator does not report bad text, so a range has to pass
 * IsValidPageRange first.
 */
#include "document/page_range.h"

#include <algorithm>

bool ParsePageRangeItem(const String& item, PageInterval& pages) {
    pages = {};
    const int hyphen = item.FindFirst(u'-');
    const String first = hyphen < 0 ? item : item.First(hyphen);
    // Without a hyphen both ends are the whole item, so "5" means 5 to 5. "1-2-3" fails because
    // its rest, "2-3", is not all digits.
    const String last = hyphen < 0 ? item : item.Mid(static_cast<unsigned>(hyphen) + 1);
    if (!first.IsAllDigits() || !last.IsAllDigits() || item.IsEmpty()) return false;
    if (first.IsNotEmpty()) pages.first = first.ToInt();
    if (last.IsNotEmpty()) pages.last = last.ToInt();
    return true;
}

bool IsValidPageRange(const String& range) {
    const String text = range.RemoveWhiteSpace();
    PageInterval pages;
    for (int start = 0; start < text.Length();) {
        int comma = text.FindFirst(u',', start);
        if (comma < 0) comma = text.Length();
        const String item =
            text.Mid(static_cast<unsigned>(start), static_cast<unsigned>(comma - start));
        if (!ParsePageRangeItem(item, pages)) return false;
        start = comma + 1;
    }
    return true;
}

PageRangeIterator::PageRangeIterator(const String& range, int lowest, int highest)
    : range_(range.RemoveWhiteSpace()), lowest_(lowest), highest_(highest) {}

bool PageRangeIterator::Next(PageInterval& pages) {
    if (atEnd_) return false;
    int comma = range_.FindFirst(u',', position_);
    if (comma < 0) comma = range_.Length();
    const String item =
        range_.Mid(static_cast<unsigned>(position_), static_cast<unsigned>(comma - position_));
    ParsePageRangeItem(item, pages);
    // Within 1 to 12, "8-" gives 8 to 12 and the empty text 1 to 12. "20" gives 20 to 12, with
    // first above last.
    pages.first = pages.first < 0 ? lowest_ : std::max(pages.first, lowest_);
    pages.last = pages.last < 0 ? highest_ : std::min(pages.last, highest_);
    position_ = comma + 1;
    atEnd_ = position_ >= range_.Length();
    return true;
}
