/*
 * Guards the export choices: invalid ranges and empty folders change nothing, and a blank range
 * means all pages only while Range is chosen.
 */
#include "document/save_graphics_options.h"

#include "document/page_range.h"

bool SaveGraphicsOptions::IsAllPages() const {
    return pages_ == Pages::Range && pageRange_.RemoveWhiteSpace().IsEmpty();
}

bool SaveGraphicsOptions::SetPageRange(const String& range) {
    if (!IsValidPageRange(range)) return false;
    pageRange_ = range;
    return true;
}

void SaveGraphicsOptions::SetFolder(const String& folder) {
    if (folder.IsEmpty()) return;
    folder_ = folder;
    isDefaultFolder_ = false;
}
