/*
 * Runs a grid in which clicks select, toggle and edit single cells. ItemClicked closes the open
 * edit, finds the cell, toggles it if it is a button or a yes/no word, updates selection_ and may
 * call BeginCellEdit, which opens field_ or combo_ over the cell or runs the owner's action.
 * ApplyEdit fetches the result through EndEdit and writes it to each cell in selection_, so an
 * edit has to be closed before the selection changes. isEditing_ tells whether an editor is open,
 * editKind_ which one to read.
 */
#include "gui/controls/vellomar_list_view_control.h"

#include "core/resources/res_id.h"
#include "graphics/graphic_surface.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/masked_edit_control.h"
#include "gui/controls/vellomar_list_view_control_callback.h"
#include "platform/common_controls.h"
#include "texts/gui.h"
#include "texts/sounds.h"

#include <algorithm>

namespace {

constexpr int kArrowsWidth = 20; // pixels, as all here
constexpr int kBesideField = 2;
constexpr int kFieldTop = 1; // the field's text then stands where the cell's was
constexpr int kDropDownRows = 20;

ListViewColumnList ToColumns(const VellomarListViewControl::ColumnSpecs& specs) {
    ListViewColumnList columns;
    for (const ListViewColumnSpec& spec : specs) {
        const bool isCentred =
            spec.kind == ListCellKind::Action || spec.kind == ListCellKind::Button;
        columns.push_back({spec.width, ResId(spec.titleId).GetString(),
                           isCentred ? ListViewColumn::kCentre : ListViewColumn::kLeft});
    }
    return columns;
}

} // namespace

VellomarListViewControl::VellomarListViewControl(EventWindow* dialog, int id,
                                                 ListViewControlCallback* listener,
                                                 const ColumnSpecs& columns, bool allowsSeveral)
    : ListViewControl(dialog, listener, id), columns_(columns), allowsSeveral_(allowsSeveral) {
    SetColumns(ToColumns(columns_));
    // The editors are made once and moved from cell to cell. The arrows have no size until
    // BeginTextEdit places them for a number.
    arrows_ = std::make_unique<UpDownControl>(this, -1, 0, 0, 0, 0);
    arrows_->SetListener(this);
    arrows_->Hide();
    field_ = std::make_unique<CellEditor<MaskedEditControl>>(
        *this, *this, -1, String(), EditControl::Look::Left, EditMask(mask_));
    combo_ = std::make_unique<CellEditor<GuiComboBox>>(*this, *this, -1, false,
                                                       GuiComboBox::kDropDownList);
}

VellomarListViewControl::~VellomarListViewControl() {
    // With the flag down, a commit that arrives while the editors are being destroyed ends at once
    // in ApplyEdit and writes nothing.
    isEditing_ = false;
}

const ListViewColumnSpec& VellomarListViewControl::Spec(int column) const {
    static const ListViewColumnSpec none;
    // A negative column becomes a huge index here, so it gets the empty Plain spec just as one
    // past the end does.
    const auto index = static_cast<size_t>(column);
    return index < columns_.size() ? columns_[index] : none;
}

// ---- Rows and cells

void VellomarListViewControl::InsertItem(int index, intptr_t value) {
    // Keeps pressed_ in step with the rows: a row inserted at 1 moves the button states from 1 on
    // down by one. A negative index counts as 0, one past the end appends.
    const size_t row = std::min(static_cast<size_t>(std::max(index, 0)), pressed_.size());
    pressed_.insert(pressed_.begin() + static_cast<ptrdiff_t>(row),
                    std::vector<bool>(columns_.size()));
    ListViewControl::InsertItem(index, value);
}

void VellomarListViewControl::ClearItems() {
    // The edit is dropped before the rows go, since applying it later would write to cells that no
    // longer exist.
    CancelEdit();
    selection_.clear();
    pressed_.clear();
    ListViewControl::ClearItems();
}

RECT VellomarListViewControl::CellPlace(int row, int column) const {
    const POINT at = GetCellPosition(row, column);
    return {at.x, at.y, at.x + GetColumnWidth(column), at.y + GetItemHeight()};
}

void VellomarListViewControl::RedrawCell(int row, int column, bool now) {
    Redraw(CellPlace(row, column), now);
}

bool VellomarListViewControl::GetCellChecked(int row, int column) const {
    // Only buttons have a state in pressed_. For other kinds the text is the state, and whatever
    // differs from the word for yes, an empty cell included, counts as unchecked.
    if (Spec(column).kind != ListCellKind::Button)
        return GetItemText(row, column) == ResId(Texts::Yes).GetString();
    const auto index = static_cast<size_t>(row);
    return index < pressed_.size() && pressed_[index][static_cast<size_t>(column)];
}

void VellomarListViewControl::SetCellChecked(bool isChecked, int row, int column) {
    const auto index = static_cast<size_t>(row);
    // Holds for words as well as buttons: a row that did not come through InsertItem is left
    // alone.
    if (index >= pressed_.size()) return;
    if (Spec(column).kind == ListCellKind::Button)
        pressed_[index][static_cast<size_t>(column)] = isChecked;
    else
        SetItemText(row, column, ResId(isChecked ? Texts::Yes : Texts::No).GetString());
    RedrawCell(row, column, true);
}

// ---- Selection

bool VellomarListViewControl::IsCellSelected(int row, int column) const {
    return std::ranges::find(selection_, ListViewSelection{row, column}) != selection_.end();
}

std::vector<int> VellomarListViewControl::GetSelectedRows() const {
    std::vector<int> rows;
    for (const ListViewSelection& cell : selection_)
        rows.push_back(cell.row);
    std::ranges::sort(rows);
    // std::unique drops only neighbours that are equal, so the rows have to be sorted first: 5, 2,
    // 5 gives 2, 5.
    rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
    return rows;
}

void VellomarListViewControl::SelectCell(int row, int column) {
    // A cell that may not be selected leaves the old selection as it is; a negative row skips this
    // test and clears it.
    if (row >= 0 && !CanSelectCell(row, column)) return;
    // The old cells are marked for redrawing while selection_ still lists them.
    for (const ListViewSelection& cell : selection_)
        RedrawCell(cell.row, cell.column);
    selection_.clear();
    if (row < 0) return;
    selection_.push_back({row, column});
    RedrawCell(row, column);
}

void VellomarListViewControl::SelectCellAndNotify(int row, int column) {
    SelectCell(row, column);
    NotifyChanged();
}

void VellomarListViewControl::AddCellToSelection(int row, int column) {
    if (!CanSelectCell(row, column) || IsCellSelected(row, column)) return;
    // Keeps the selection within one column: a cell of another column replaces it instead of
    // joining it. A cell that is already selected stays so.
    if (!selection_.empty() && selection_.front().column != column) return SelectCell(row, column);
    selection_.push_back({row, column});
    RedrawCell(row, column);
}

void VellomarListViewControl::ExtendSelection(int row, int column) {
    // Only a single selected cell of the same column can serve as the start. After a range has
    // been selected, the next call therefore begins anew with one cell.
    if (selection_.size() != 1 || selection_.front().column != column)
        return SelectCell(row, column);
    if (!CanExtendSelection(column)) return;
    const int from = selection_.front().row;
    // Works in both directions. From row 5 to row 2 it appends 2, 3 and 4 behind the 5 that is
    // there already, which the loop skips so that it isn't listed twice.
    for (int each = std::min(from, row); each <= std::max(from, row); ++each) {
        if (each == from) continue;
        selection_.push_back({each, column});
        RedrawCell(each, column);
    }
}

void VellomarListViewControl::ItemClicked(POINT client, KeyCode modifiers) {
    // Has to come first: the edit goes to the cells selected so far, and the rest of this method
    // changes them.
    ApplyEdit(true);
    int row = -1, column = -1;
    if (!HitTest(client, row, column) || row < 0 || column < 0) {
        SelectCell(-1, -1);
        return NotifyChanged();
    }
    const ListCellKind kind = GetCellKind(row, column);
    const bool isCheck = kind == ListCellKind::Button || kind == ListCellKind::YesNo;
    if (isCheck) {
        // Toggled whether or not the cell was selected, and also with Ctrl or Shift held. The
        // owner hears of it before the selection changes.
        SetCellChecked(!GetCellChecked(row, column), row, column);
        CheckToggled(row, column);
    }
    if (allowsSeveral_ && modifiers.IsCtrl()) {
        AddCellToSelection(row, column);
    } else if (allowsSeveral_ && modifiers.IsShift()) {
        ExtendSelection(row, column);
    } else if (IsCellSelected(row, column)) {
        // A plain click into a selection of several cells keeps it, so the edit opened here
        // applies to them all.
        if (!isCheck) BeginCellEdit(row, column);
    } else {
        SelectCell(row, column);
        // Numbers and choices open on the first click. Text and actions wait for a click on a cell
        // that is already selected, which the branch above handles.
        if (kind == ListCellKind::Number || kind == ListCellKind::Choice)
            BeginCellEdit(row, column);
    }
    NotifyChanged();
}

// ---- Editing

void VellomarListViewControl::BeginCellEdit(int row, int column) {
    // Remembered for EndEdit, which chooses the editor to read by it. Plain cells, buttons and
    // yes/no words match none of the cases below, so nothing opens for them.
    editKind_ = GetCellKind(row, column);
    if (editKind_ == ListCellKind::Number) BeginTextEdit(row, column, true);
    if (editKind_ == ListCellKind::Text) BeginTextEdit(row, column, false);
    if (editKind_ == ListCellKind::Choice) BeginComboEdit(row, column);
    if (editKind_ != ListCellKind::Action) return;
    const std::vector<ListViewSelection> cells = selection_; // an action may change it
    for (const ListViewSelection& cell : cells)
        CellActivated(cell.row, cell.column);
}

void VellomarListViewControl::BeginTextEdit(int row, int column, bool hasArrows) {
    const RECT cell = CellPlace(row, column);
    // Only the part inside the client area is used: a cell from 150 to 260 in a client area 200
    // wide gets an editor of 50. If nothing of it is visible, no edit begins.
    const int width = std::min<int>(GetClientRectangle().right, cell.right) - cell.left;
    if (width <= 0) return;
    const int height = cell.bottom - cell.top;
    EditMask mask(mask_);
    if (hasArrows) {
        // An owner that sets no range leaves 0 to 0, and then any number typed ends up as 0.
        minimum_ = maximum_ = 0;
        step_ = 1;
        GetCellSpinRange(column, row, minimum_, maximum_, step_);
        mask = EditMask(ResId(minimum_ < 0 ? Texts::SignedDigits : Texts::Digits).GetString());
        mask.SetRange(minimum_, maximum_);
        // The arrows take the right end of the cell and the field the rest: with 80 pixels from
        // 100 on, the field covers 100 to 160 and the arrows 160 to 180.
        arrows_->SetBounds(cell.left + width - kArrowsWidth, cell.top - 1, kArrowsWidth,
                           height + 1);
        arrows_->Show();
    }
    // Asked last, so the owner can still change the mask, for numbers as well as for text.
    if (callback_) callback_->ListCellEditMask(row, column, mask);
    field_->SetMask(mask);
    field_->SetText(GetItemText(row, column));
    field_->SetBounds(cell.left, cell.top + kFieldTop,
                      width - (hasArrows ? kArrowsWidth : kBesideField), height - 1);
    isEditing_ = true;
    field_->Show();
    field_->SetFocus();
    field_->SelectAll();
}

void VellomarListViewControl::BeginComboEdit(int row, int column) {
    const RECT cell = CellPlace(row, column);
    const int width = std::min<int>(GetClientRectangle().right, cell.right) - cell.left;
    if (width <= 0) return;
    // The height of a drop-down combo box includes its open list: rows of 16 pixels give 320.
    combo_->SetBounds(cell.left, cell.top, width, (cell.bottom - cell.top) * kDropDownRows);
    // The box is shared by all cells, so the entries of the last one have to go before the owner
    // adds its own; the cell's text can be selected only after that.
    combo_->Clear();
    FillCellCombo(combo_.get(), row, column);
    SelectCellTextInCombo(combo_.get(), row, column);
    isEditing_ = true;
    combo_->Show();
    combo_->SetFocus();
    combo_->ShowDropDown(true);
}

void VellomarListViewControl::UpDownDelta(int delta, int) {
    // Subtracting makes the upper arrow, with its negative delta, count up: 5 with a step of 2 and
    // a delta of -1 gives 7, or 6 if that is the maximum.
    const int value = ParseSpinValue(field_->GetText()) - delta * step_;
    field_->SetText(FormatSpinValue(std::max(std::min(value, maximum_), minimum_)));
}

// What was typed may lie outside: "1" on the way to 12.
String VellomarListViewControl::WithinRange(const String& text) {
    const int value = ParseSpinValue(text);
    const int kept = std::max(std::min(value, maximum_), minimum_);
    // A number within the range keeps its spelling. An empty text is always replaced by a
    // formatted number, and with a range of 5 to 20 a "1" becomes "5".
    return kept == value && text.IsNotEmpty() ? text : FormatSpinValue(kept);
}

VellomarListViewControl::Edit VellomarListViewControl::EndEdit() {
    if (!isEditing_) return {};
    isEditing_ = false; // the editor that hides loses the focus
    if (editKind_ == ListCellKind::Choice) {
        const int chosen = combo_->GetSelection();
        // Read before the box is hidden. Without a chosen entry the value is 0.
        const Edit edit{combo_->GetText(), chosen < 0 ? 0 : combo_->GetItemData(chosen)};
        combo_->Hide();
        return edit;
    }
    const String text = field_->GetText();
    arrows_->Hide();
    field_->Hide();
    return {editKind_ == ListCellKind::Number ? WithinRange(text) : text, 0};
}

void VellomarListViewControl::ApplyEdit(bool redraw) {
    if (!isEditing_) return;
    // EndEdit lowers isEditing_, so a commit set off by the calls below finds no open edit and
    // can't apply this one twice.
    const Edit edit = EndEdit();
    const std::vector<ListViewSelection> cells = selection_; // the owner may change it
    for (const ListViewSelection& cell : cells) {
        // The text is stored before the owner is told, so CellEdited can already read it from the
        // cell.
        SetItemText(cell.row, cell.column, edit.text);
        CellEdited(edit.text, cell.row, cell.column, edit.value);
        if (redraw) RedrawCell(cell.row, cell.column);
    }
}

void VellomarListViewControl::CancelEdit() {
    EndEdit();
}

LRESULT VellomarListViewControl::OnNotify(int id, NMHDR* notification) {
    // The editors stand at fixed pixels, so an edit left open would lie over another cell once the
    // rows have moved.
    if (static_cast<int>(notification->code) == LVN_BEGINSCROLL) ApplyEdit(true);
    return ListViewControl::OnNotify(id, notification);
}

// ---- What the owner says, unless a grid of its own knows

ListCellKind VellomarListViewControl::GetCellKind(int, int column) const {
    return Spec(column).kind;
}

void VellomarListViewControl::FillCellCombo(GuiComboBox* combo, int row, int column) {
    if (callback_) callback_->ListCellFillCombo(this, combo, row, column);
}

void VellomarListViewControl::SelectCellTextInCombo(GuiComboBox* combo, int row, int column) {
    combo->SelectString(GetItemText(row, column));
}

void VellomarListViewControl::GetCellSpinRange(int column, int row, int& minimum, int& maximum,
                                               int& step) {
    if (callback_) callback_->ListCellSpinRange(this, column, row, minimum, maximum, step);
}

void VellomarListViewControl::CellActivated(int row, int column) {
    if (callback_) callback_->ListCellActivated(this, row, column);
}

void VellomarListViewControl::CellEdited(const String& text, int row, int column, intptr_t value) {
    if (callback_) callback_->ListCellEdited(text, row, column, value);
}

void VellomarListViewControl::CheckToggled(int row, int column) {
    // A button reports as an action and the owner asks GetCellChecked for its state; a word
    // reports as an edit with its new text.
    if (Spec(column).kind == ListCellKind::Button)
        CellActivated(row, column);
    else
        CellEdited(GetItemText(row, column), row, column, 0);
}

String VellomarListViewControl::FormatSpinValue(int value) {
    return String(value);
}

int VellomarListViewControl::ParseSpinValue(const String& text) {
    return text.ToInt();
}
