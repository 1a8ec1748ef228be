#pragma once

#include "graphics/gui_color.h"
#include "gui/controls/cell_editor.h"
#include "gui/controls/edit_mask.h"
#include "gui/controls/list_view_control.h"
#include "gui/controls/up_down_control.h"

#include <memory>
#include <vector>

class GuiComboBox;
class MaskedEditControl;
class VellomarListViewControlCallback;

// What a click on a cell does.
enum class ListCellKind {
    Plain,  // nothing
    Number, // opens a field with arrows
    Choice, // opens a list
    Action, // a second click runs an action of the owner's
    Text,   // a second click opens a field
    Button, // presses it, or lets it up again; its text stands on it
    YesNo,  // changes the word
};

struct ListViewColumnSpec {
    int titleId = 0; // a resource text
    int width = 0;   // pixels
    ListCellKind kind = ListCellKind::Plain;
    bool isCustomDrawn = false; // by DrawCustomCell
    int emptyTextId = 0;        // what stands on buttons without a text
};

struct ListViewSelection {
    int row = -1;
    int column = -1;

    bool operator==(const ListViewSelection&) const = default;
};

// A grid whose cells are selected and edited one by one. With Ctrl and Shift several cells of a
// column are selected, and an edit changes them all. The dialog's template has a table with the
// option "drawn".
class VellomarListViewControl : public ListViewControl,
                                public UpDownControlCallback,
                                public CellEditorOwner {
public:
    using ColumnSpecs = std::vector<ListViewColumnSpec>;

    VellomarListViewControl(EventWindow* dialog, int id, ListViewControlCallback* listener,
                            const ColumnSpecs& columns, bool allowsSeveral);
    ~VellomarListViewControl() override;

    void SetCallback(VellomarListViewControlCallback* callback) { callback_ = callback; }
    void SetMask(const String& characters) { mask_ = characters; } // of text cells; empty: all

    void InsertItem(int index, intptr_t value) override;
    void ClearItems() override;

    const std::vector<ListViewSelection>& GetSelection() const { return selection_; }
    std::vector<int> GetSelectedRows() const; // ascending
    bool IsCellSelected(int row, int column) const;
    void SelectCell(int row, int column); // a negative row: none
    void SelectCellAndNotify(int row, int column);
    void ExtendSelection(int row, int column);
    void ClearSelection() { selection_.clear(); } // draws nothing

    bool GetCellChecked(int row, int column) const;
    void SetCellChecked(bool isChecked, int row, int column);

    virtual void BeginCellEdit(int row, int column);
    // A dialog that stores its values commits the open edit before.
    bool IsEditing() const { return isEditing_; }
    void CommitEdit() override { ApplyEdit(true); }
    void CancelEdit() override;

    void ItemClicked(POINT client, KeyCode modifiers) override;
    LRESULT OnNotify(int id, NMHDR* notification) override;
    void OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT state,
                    UINT_PTR data) override;
    void UpDownDelta(int delta, int controlId) override;

protected:
    // As its column says, unless the cells of one differ.
    virtual ListCellKind GetCellKind(int row, int column) const;
    virtual void AddCellToSelection(int row, int column);
    virtual void DrawCustomCell(GraphicSurface&, const String& /*text*/, int /*row*/,
                                int /*column*/, bool /*isSelected*/, int /*x*/, int /*top*/,
                                int /*bottom*/) {}
    virtual void FillCellCombo(GuiComboBox* combo, int row, int column);
    virtual void SelectCellTextInCombo(GuiComboBox* combo, int row, int column);
    virtual void GetCellSpinRange(int column, int row, int& minimum, int& maximum, int& step);
    virtual void CellActivated(int row, int column);
    virtual void CellEdited(const String& text, int row, int column, intptr_t value);
    virtual bool CanSelectCell(int /*row*/, int /*column*/) { return true; }
    virtual bool CanExtendSelection(int /*column*/) { return true; }
    virtual void CheckToggled(int row, int column); // a button was pressed, or a word changed
    virtual String FormatSpinValue(int value);
    virtual int ParseSpinValue(const String& text);
    // What becomes of a number that was typed; grids that refuse some with a message let all pass.
    virtual String WithinRange(const String& text);

private:
    struct Edit {
        String text;
        intptr_t value = 0;
    };

    const ListViewColumnSpec& Spec(int column) const;
    RECT CellPlace(int row, int column) const;
    void RedrawCell(int row, int column, bool now = false);

    void BeginTextEdit(int row, int column, bool hasArrows);
    void BeginComboEdit(int row, int column);
    Edit EndEdit();
    void ApplyEdit(bool redraw);

    void DrawText(GraphicSurface& surface, const String& text, const RECT& cell, bool isCentred,
                  GuiColor colour) const;
    void DrawButton(GraphicSurface& surface, const String& text, const RECT& cell,
                    bool isPressed) const;

    const ColumnSpecs columns_;
    const bool allowsSeveral_;
    VellomarListViewControlCallback* callback_ = nullptr;
    String mask_;
    std::vector<ListViewSelection> selection_; // of one column, in the order of selecting
    std::vector<std::vector<bool>> pressed_;   // the buttons, by row and column

    std::unique_ptr<UpDownControl> arrows_;
    std::unique_ptr<MaskedEditControl> field_;
    std::unique_ptr<GuiComboBox> combo_;
    bool isEditing_ = false;
    ListCellKind editKind_ = ListCellKind::Action;
    int minimum_ = 0; // of the open number
    int maximum_ = 0;
    int step_ = 1;
};
