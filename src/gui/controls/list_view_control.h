#pragma once

#include "gui/controls/report_list_control.h"

#include <vector>

class ListViewControlCallback;

struct ListViewColumn {
    enum Alignment { kLeft, kCentre, kRight };

    int width = 0; // pixels
    String title;
    int alignment = kLeft;
};
using ListViewColumnList = std::vector<ListViewColumn>;

// Rows of texts in columns with titles.
class ListViewControl : public ReportListControl {
public:
    ListViewControl(EventWindow* dialog, ListViewControlCallback* callback, int id);

    // Takes all rows away. A column is made as wide as its title needs.
    void SetColumns(const ListViewColumnList& columns);
    int GetColumnCount() const { return static_cast<int>(columns_.size()); }

    virtual void InsertItem(int index, intptr_t value);
    intptr_t GetItemValue(int index) const;
    void SetItemText(int row, int column, const String& text);
    String GetItemText(int row, int column) const;
    virtual void ClearItems();

    int GetSelectedIndex() const; // -1: none
    void SelectItem(int index);   // -1: none
    void ScrollTo(int index);

    void MeasureRowsAgain(); // of a list whose owner draws it: asks OnMeasureItem

    virtual void NotifyChanged(); // tells the dialog and the listener
    virtual void ItemClicked(POINT /*client*/, KeyCode /*modifiers*/) {}
    virtual void ColumnClicked(int /*column*/) {}

    LRESULT OnNotify(int id, NMHDR* notification) override;

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    int WidthOfTitle(const String& title) const;
    void Click();

    ListViewControlCallback* callback_;
    ListViewColumnList columns_;
};
