#pragma once

#include "platform/controls/control.h"
#include "platform/controls/item_list.h"
#include "platform/controls/typed_start.h"

namespace platform {

// LISTBOX: rows of one height to choose one or several from.
class ListBox : public Control {
public:
    // Also for the combo box that owns a list.
    LRESULT HandleItems(UINT message, WPARAM wParam, LPARAM lParam, bool& isKnown);
    const ItemList& Items() const { return items_; }
    int Current() const { return current_; }
    void SetCurrent(int index); // and brings it into view
    void SetRowHeight(int height) { rowHeight_ = height; }
    void Move(int key); // as arrow keys and their like do in a single selection

protected:
    void Created(const CREATESTRUCT& creation) override;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;
    void FontChanged() override;

    virtual bool IsSorted() const;
    virtual bool IsOwnerDrawn() const;
    virtual bool HasTexts() const; // else an entry is nothing but its data
    virtual void DrawByOwner(DRAWITEMSTRUCT& item);
    virtual void MeasureByOwner();
    virtual bool LooksActive() const { return HasFocus(); }

    int ItemAt(POINT client) const; // -1 outside the items
    RECT ItemPlace(int index) const;
    int VisibleRows() const;
    void ScrollTo(int top);
    int TargetOf(int key) const;

private:
    bool IsMultiple() const;
    int Insert(int index, LPARAM text);
    void Delete(int index);
    void Reset();
    void SelectRange(int first, int last, bool isSelected);
    void SelectOnly(int index);
    int SelectedCount() const;

    void Press(POINT point);
    void Drag(POINT point);
    void EndDrag();
    LRESULT HandleSelection(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT HandleRequest(UINT message, WPARAM wParam, LPARAM lParam);
    bool HandleKey(int key);
    void HandleCharacter(WCHAR character);
    void HandleScroll(int code);
    void Choose(int index, bool isShift, bool isControl);
    void ReportChange();
    void UpdateScrollBar();
    void ShowItem(int index);
    void PaintItem(HDC dc, int index, const RECT& place, HBRUSH paper);

    ItemList items_;
    int current_ = -1; // single selection: the chosen one; else where the keyboard is
    int anchor_ = 0;   // where an extended selection started
    int top_ = 0;
    int rowHeight_ = 14;
    bool isDragging_ = false;
    TypedStart typed_;
};

} // namespace platform
