/*
 * Puts the questions that report lists share into list-view messages. Ask sends plain numbers, and
 * AskWith sends the address of a record that the platform reads or fills in during the call.
 */
#include "gui/controls/report_list_control.h"

#include "platform/common_controls.h"
#include "platform/window.h"

LRESULT ReportListControl::Ask(UINT message, int index, LPARAM parameter) const {
    return SendMessage(handle_, message, static_cast<WPARAM>(index), parameter);
}

int ReportListControl::GetColumnWidth(int column) const {
    return static_cast<int>(Ask(LVM_GETCOLUMNWIDTH, column));
}

void ReportListControl::SetColumnWidth(int column, int width) {
    Ask(LVM_SETCOLUMNWIDTH, column, MAKELPARAM(width, 0));
}

int ReportListControl::GetItemCount() const {
    return static_cast<int>(Ask(LVM_GETITEMCOUNT));
}

int ReportListControl::GetSelectedCount() const {
    return static_cast<int>(Ask(LVM_GETSELECTEDCOUNT));
}

int ReportListControl::GetItemHeight() const {
    // The left field tells the platform which rectangle is wanted. The first row stands for all;
    // in an empty list the request fails and the height is 0.
    RECT place{LVIR_BOUNDS, 0, 0, 0};
    AskWith(LVM_GETITEMRECT, 0, place);
    return place.bottom - place.top;
}

POINT ReportListControl::GetCellPosition(int row, int column) const {
    POINT place{};
    AskWith(LVM_GETITEMPOSITION, row, place);
    // Adds the widths of the columns before: with 80 and 50, column 2 starts 130 further right.
    for (int before = 0; before < column; ++before)
        place.x += GetColumnWidth(before);
    return place;
}

bool ReportListControl::HitTest(POINT client, int& row, int& column) const {
    LVHITTESTINFO hit{};
    hit.pt = client;
    // Outside the rows the answer is -1, and the caller's row and column stay as they were.
    if (AskWith(LVM_SUBITEMHITTEST, 0, hit) < 0) return false;
    row = hit.iItem;
    column = hit.iSubItem;
    return true;
}
