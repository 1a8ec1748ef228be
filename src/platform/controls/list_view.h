/*
 * Keeps a table of rows and columns and shows it in one scrolling window, with a header as a child
 * window above the rows. The header reaches the columns through the privately inherited
 * ListHeader::Owner, by way of Columns, Resize and ClickTitle. Painting and hit testing both work
 * from top_, left_, rowHeight_ and ColumnLeft, so what is drawn and what is clicked agree. A
 * change to one of these needs Arrange afterwards, which brings the scroll bars, the header and
 * the picture into line.
 */
#pragma once

#include <string>
#include <vector>

#include "platform/controls/control.h"
#include "platform/controls/list_header.h"

struct LVCOLUMN;
struct LVHITTESTINFO;
struct LVITEM;

namespace platform {

// SysListView32: rows with a text for each column.
class ListView : public Control, private ListHeader::Owner {
protected:
    void Created(const CREATESTRUCT& creation) override;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;
    void FontChanged() override;

private:
    struct Cell {
        std::u16string text;
        bool isAsked = false; // the parent knows the text
    };
    struct Row {
        std::vector<Cell> cells;
        LPARAM data = 0;
        UINT state = 0; // LVIS_ bits
    };

    // ---- Columns and the header
    const std::vector<ListColumn>& Columns() const override { return columns_; }
    void Resize(int column, int width) override;
    void ClickTitle(int column) override;
    LRESULT HandleColumns(UINT message, WPARAM wParam, LPARAM lParam, bool& isKnown);
    void SetColumn(ListColumn& column, const LVCOLUMN& wanted);
    // Also takes the number of columns, for which it gives the right end of the last one;
    // TotalWidth and CellPlace rely on that.
    int ColumnLeft(int column) const; // from the row's start
    int TotalWidth() const { return ColumnLeft(static_cast<int>(columns_.size())); }

    // ---- Rows
    int RowCount() const { return static_cast<int>(rows_.size()); }
    bool HasRow(int row) const { return row >= 0 && row < RowCount(); }
    LRESULT HandleRows(UINT message, WPARAM wParam, LPARAM lParam, bool& isKnown);
    int Insert(const LVITEM& item);
    bool Delete(int row);
    bool Set(const LVITEM& item);
    bool Get(LVITEM& item) const;
    void SetText(int row, int column, const WCHAR* text);
    std::u16string TextOf(int row, int column) const;
    // Starting after -1 takes in the first row; a negative result means that no row has the
    // states.
    int NextRow(int after, UINT states) const;

    // ---- Selection
    void SetState(int row, UINT state, UINT mask);
    void SelectOnly(int row);
    void Choose(int row, bool isShift, bool isControl);
    int FocusedRow() const { return NextRow(-1, 1); }
    LRESULT HandleRequest(UINT message, WPARAM wParam, LPARAM lParam);
    bool HandleKey(int key, LPARAM flags);
    void HandlePress(UINT message, POINT point);

    // ---- Places
    int HeaderHeight() const;
    int VisibleRows() const;
    RECT RowPlace(int row) const;
    RECT CellPlace(int row, int column) const;
    int HitTest(LVHITTESTINFO& hit) const;
    void Arrange();
    void UpdateScrollBars();
    void ScrollTo(int left, int top);
    void HandleScroll(bool isVertical, int code);
    void ShowRow(int row);

    void PaintRow(HDC dc, int row);
    void PaintFocus(HDC dc, const RECT& client) const;
    void PaintByOwner(HDC dc, int row, const RECT& place);
    LRESULT TellCustomDraw(DWORD stage, HDC dc, const RECT& place, int row) const;

    std::vector<ListColumn> columns_;
    std::vector<Row> rows_;
    HWND header_ = nullptr;
    // Divides heights in VisibleRows and HitTest, so it has to stay above zero.
    int rowHeight_ = 17;
    // Counts rows, unlike left_. UpdateScrollBars and ScrollTo keep it between 0 and RowCount() -
    // VisibleRows().
    int top_ = 0;  // the first row shown
    int left_ = 0; // pixels
    int anchor_ = 0;
    DWORD extendedStyle_ = 0;
};

} // namespace platform
