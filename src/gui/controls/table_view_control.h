#pragma once

#include "gui/controls/cell_editor.h"
#include "gui/controls/report_list_control.h"
#include "gui/controls/up_down_control.h"

#include <memory>
#include <vector>

class MaskedEditControl;
class TableViewControl;

// What a cell holds when its editor opens, and how far its arrows go. What is typed beyond that
// comes to the owner as it is.
struct TableCellEdit {
    String text;
    bool hasRange = false;
    int minimum = 0;
    int maximum = 0;
    int step = 1;
};

// Rows are told by their place, but for GetTableCellText, which gets the row's value.
class TableViewControlCallback {
public:
    virtual void GetTableCellText(intptr_t rowValue, int column, String& text) = 0;
    virtual bool MayEditTableCell(TableViewControl*, int /*column*/, int /*row*/, TableCellEdit&) {
        return false;
    }
    virtual void TableCellEdited(TableViewControl*, int /*row*/, int /*column*/,
                                 const String& /*text*/) {}
    virtual void TableSelectionChanged(TableViewControl*) {}
    virtual void TableCellDoubleClicked(TableViewControl*, int /*row*/, int /*column*/) {}
    virtual void TableCellClicked(TableViewControl*, int /*column*/, int /*row*/) {}

protected:
    ~TableViewControlCallback() = default;
};

// A table that asks its owner for the texts. A click on a cell of the selected row edits it there,
// once it is clear that no double click follows.
class TableViewControl : public ReportListControl,
                         public UpDownControlCallback,
                         public CellEditorOwner {
public:
    enum EditKind { kNotEditable = 0, kText = 1, kNumber = 5 };
    enum Alignment { kLeft, kRight, kCentre };

    TableViewControl(EventWindow* parent, TableViewControlCallback* callback, int id, int x, int y,
                     int width, int height);
    ~TableViewControl() override;

    void InsertColumn(int index, int editKind, const String& title, int value,
                      Alignment alignment = kLeft);
    int GetColumnValue(int column) const; // -1: no such column

    bool AddRow(intptr_t value); // at the end
    void ClearRows();
    int FindRow(intptr_t value) const; // -1: none
    intptr_t GetRowValue(int row) const;
    std::vector<intptr_t> GetAllRowValues() const;
    std::vector<intptr_t> GetSelectedRowValues() const;
    void SelectOnly(int row); // -1: none

    void BeginEdit(int row, int column);
    bool IsEditing() const { return state_ != State::Idle; } // or about to
    void ApplyEdit(); // what is typed so far; the cell stays open
    void EndEdit(bool commit);
    void CommitEdit() override { EndEdit(true); }
    void CancelEdit() override { EndEdit(false); }

    LRESULT OnNotify(int id, NMHDR* notification) override;
    String GetToolTipText(POINT client) override; // of a cell whose text is cut off
    void UpDownDelta(int delta, int controlId) override;

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Column {
        int value;
        int editKind;
        Alignment alignment;
    };
    enum class State { Idle, Waiting, Editing };

    int EditKindOf(int column) const;
    void Click();
    void StopWaiting();

    TableViewControlCallback* callback_;
    std::vector<Column> columns_;
    String shown_; // the text that the platform shows at the moment

    std::unique_ptr<MaskedEditControl> field_;
    std::unique_ptr<UpDownControl> arrows_;
    State state_ = State::Idle;
    int row_ = -1; // that is edited, or will be
    int column_ = -1;
    TableCellEdit edit_;
    int rowBeforePress_ = -1; // the selected one
};
