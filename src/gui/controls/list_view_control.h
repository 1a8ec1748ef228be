#pragma once

#include "gui/controls/subclassed_control.h"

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
class ListViewControl : public SubclassedControl {
public:
    ListViewControl(EventWindow* dialog, ListViewControlCallback* callback, int id);

    // Takes all rows away. A column is made as wide as its title needs.
    void SetColumns(const ListViewColumnList& columns);
    int GetColumnCount() const { return static_cast<int>(columns_.size()); }
    int GetColumnWidth(int column) const;
    void SetColumnWidth(int column, int width);

    virtual void InsertItem(int index, intptr_t value);
    intptr_t GetItemValue(int index) const;
    void SetItemText(int row, int column, const String& text);
    String GetItemText(int row, int column) const;
    int GetItemCount() const;
    virtual void ClearItems();

    int GetSelectedIndex() const; // -1: none
    void SelectItem(int index);   // -1: none
    void ScrollTo(int index);
    virtual int GetSelectedCount() const;

    int GetItemHeight() const;
    void MeasureRowsAgain(); // of a list whose owner draws it: asks OnMeasureItem
    POINT GetCellPosition(int row, int column) const;
    bool HitTest(POINT client, int& row, int& column) const;

    virtual void NotifyChanged(); // tells the dialog and the listener
    virtual void ItemClicked(POINT /*client*/, KeyCode /*modifiers*/) {}
    virtual void ColumnClicked(int /*column*/) {}

    LRESULT OnNotify(int id, NMHDR* notification) override;

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    LRESULT Ask(UINT message, int index = 0, LPARAM parameter = 0) const;
    int WidthOfTitle(const String& title) const;
    void Click();

    ListViewControlCallback* callback_;
    ListViewColumnList columns_;
};
