#pragma once

#include "gui/controls/subclassed_control.h"

// The platform's list of rows and columns: what all that are made of it ask of it.
class ReportListControl : public SubclassedControl {
public:
    int GetColumnWidth(int column) const;
    void SetColumnWidth(int column, int width);

    int GetItemCount() const;
    virtual int GetSelectedCount() const;
    int GetItemHeight() const;
    POINT GetCellPosition(int row, int column) const;
    bool HitTest(POINT client, int& row, int& column) const;

protected:
    using SubclassedControl::SubclassedControl;

    LRESULT Ask(UINT message, int index = 0, LPARAM parameter = 0) const;
    template <class Record>
    LRESULT AskWith(UINT message, int index, Record& record) const {
        return Ask(message, index, reinterpret_cast<LPARAM>(&record));
    }
};
