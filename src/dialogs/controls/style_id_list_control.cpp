/*
 * Keeps one identifier for each row, at the same index, so that rows can be added, found, selected
 * and drawn by identifier.
 */
#include "dialogs/controls/style_id_list_control.h"

#include <algorithm>

void StyleIdListControl::AddStyleId(int row, const StyleId& id) {
    // The row may be at most the present number of rows; that number appends.
    ids_.insert(ids_.begin() + row, id);
    InsertItem(row, 0);
}

StyleId StyleIdListControl::GetStyleId(int row) const {
    return row >= 0 && row < static_cast<int>(ids_.size()) ? ids_[static_cast<size_t>(row)]
                                                           : StyleId();
}

void StyleIdListControl::SelectStyleId(const StyleId& id) {
    const auto found = std::ranges::find(ids_, id);
    // An identifier that is not set selects nothing, even if a row holds one.
    if (id.IsSet() && found != ids_.end()) SelectItem(static_cast<int>(found - ids_.begin()));
}

void StyleIdListControl::ClearItems() {
    ids_.clear();
    StyleListControl::ClearItems();
}

void StyleIdListControl::DrawEntry(MusicPainter& painter, int row, int width, int height) {
    DrawStyle(painter, GetStyleId(row), width, height);
}
