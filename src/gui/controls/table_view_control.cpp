#include "gui/controls/table_view_control.h"

#include "gui/controls/masked_edit_control.h"
#include "platform/common_controls.h"
#include "platform/fonts.h"
#include "platform/gdi.h"
#include "platform/time.h"

#include <algorithm>

namespace {

constexpr int kFieldId = 0xFF00;
constexpr int kArrowsId = 0xFF01;
constexpr UINT_PTR kClickTimer = 62391;

constexpr int kNewColumnWidth = 30; // pixels, as all here
constexpr int kArrowsWidth = 20;
constexpr int kBesideArrows = 23;
constexpr int kBesideField = 2;

constexpr int kFormats[] = {LVCFMT_LEFT, LVCFMT_RIGHT, LVCFMT_CENTER}; // by Alignment

bool IsPress(UINT message) {
    constexpr UINT kPresses[] = {WM_LBUTTONDOWN,   WM_RBUTTONDOWN,   WM_MBUTTONDOWN,
                                 WM_NCLBUTTONDOWN, WM_NCRBUTTONDOWN, WM_MOUSEWHEEL};
    return std::ranges::find(kPresses, message) != std::end(kPresses);
}

} // namespace

TableViewControl::TableViewControl(EventWindow* parent, TableViewControlCallback* callback, int id,
                                   int x, int y, int width, int height)
    : ReportListControl(parent, id, NoWindowYet()), callback_(callback) {
    CreateControl(u"SysListView32", String(),
                  WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT | LVS_SHOWSELALWAYS, x, y, width,
                  height);
    Subclass();
    Ask(LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_FULLROWSELECT, LVS_EX_FULLROWSELECT);
    SetToolTip(true);
    arrows_ = std::make_unique<UpDownControl>(this, kArrowsId, 0, 0, 0, 0);
    arrows_->SetListener(this);
    arrows_->Hide();
    field_ = std::make_unique<CellEditor<MaskedEditControl>>(*this, *this, kFieldId, String(),
                                                             EditControl::Look::Left, EditMask());
}

TableViewControl::~TableViewControl() {
    StopWaiting();
    state_ = State::Idle;
}

// ---- Columns and rows

void TableViewControl::InsertColumn(int index, int editKind, const String& title, int value,
                                    Alignment alignment) {
    const int at = std::clamp(index, 0, static_cast<int>(columns_.size()));
    LVCOLUMN record{};
    record.mask = LVCF_FMT | LVCF_WIDTH | LVCF_TEXT | LVCF_SUBITEM;
    record.fmt = kFormats[alignment];
    record.cx = kNewColumnWidth;
    record.pszText = const_cast<WChar*>(title.Chars());
    record.iSubItem = at;
    AskWith(LVM_INSERTCOLUMN, at, record);
    columns_.insert(columns_.begin() + at, {value, editKind, alignment});
}

int TableViewControl::GetColumnValue(int column) const {
    const auto index = static_cast<size_t>(column);
    return index < columns_.size() ? columns_[index].value : -1;
}

int TableViewControl::EditKindOf(int column) const {
    const auto index = static_cast<size_t>(column);
    return index < columns_.size() ? columns_[index].editKind : kNotEditable;
}

bool TableViewControl::AddRow(intptr_t value) {
    LVITEM item{};
    item.mask = LVIF_TEXT | LVIF_PARAM;
    item.iItem = GetItemCount();
    item.pszText = LPSTR_TEXTCALLBACK;
    item.lParam = value;
    if (AskWith(LVM_INSERTITEM, 0, item) != item.iItem) return false;
    for (int column = 1; column < static_cast<int>(columns_.size()); ++column) {
        LVITEM cell{};
        cell.iSubItem = column;
        cell.pszText = LPSTR_TEXTCALLBACK;
        AskWith(LVM_SETITEMTEXT, item.iItem, cell);
    }
    return true;
}

void TableViewControl::ClearRows() {
    EndEdit(false);
    Ask(LVM_DELETEALLITEMS);
}

intptr_t TableViewControl::GetRowValue(int row) const {
    LVITEM item{};
    item.mask = LVIF_PARAM;
    item.iItem = row;
    return AskWith(LVM_GETITEM, 0, item) ? item.lParam : -1;
}

std::vector<intptr_t> TableViewControl::GetAllRowValues() const {
    std::vector<intptr_t> values;
    for (int row = 0; row < GetItemCount(); ++row)
        values.push_back(GetRowValue(row));
    return values;
}

int TableViewControl::FindRow(intptr_t value) const {
    const std::vector<intptr_t> values = GetAllRowValues();
    const auto found = std::ranges::find(values, value);
    return found == values.end() ? -1 : static_cast<int>(found - values.begin());
}

std::vector<intptr_t> TableViewControl::GetSelectedRowValues() const {
    std::vector<intptr_t> values;
    for (int row = -1; (row = static_cast<int>(Ask(LVM_GETNEXTITEM, row, LVNI_SELECTED))) >= 0;)
        values.push_back(GetRowValue(row));
    return values;
}

void TableViewControl::SelectOnly(int row) {
    LVITEM item{};
    item.stateMask = LVIS_SELECTED;
    AskWith(LVM_SETITEMSTATE, -1, item); // all
    if (row < 0) return;
    item.stateMask = item.state = LVIS_SELECTED | LVIS_FOCUSED;
    AskWith(LVM_SETITEMSTATE, row, item);
}

String TableViewControl::GetToolTipText(POINT client) {
    constexpr int margin = 5; // beside the text of a cell
    int row, column;
    String text;
    if (IsEditing() || !HitTest(client, row, column)) return text;
    callback_->GetTableCellText(GetRowValue(row), column, text);
    const HDC measure = GetDC(handle_);
    const HGDIOBJ former = SelectObject(measure, GetFont());
    SIZE size{};
    GetTextExtentPoint32(measure, text.Chars(), text.Length(), &size);
    SelectObject(measure, former);
    ReleaseDC(handle_, measure);
    return size.cx > GetColumnWidth(column) - 2 * margin ? text : String();
}

// ---- Editing

void TableViewControl::Click() {
    int row, column;
    if (!HitTest(GetCursorPosition(), row, column)) return;
    const bool isPlain = GetKeyState(VK_SHIFT) >= 0 && GetKeyState(VK_CONTROL) >= 0;
    if (isPlain && row == rowBeforePress_ && EditKindOf(column) != kNotEditable) {
        state_ = State::Waiting;
        row_ = row;
        column_ = column;
        SetTimer(handle_, kClickTimer, GetDoubleClickTime(), nullptr);
    }
    callback_->TableCellClicked(this, column, row);
}

void TableViewControl::StopWaiting() {
    if (state_ != State::Waiting) return;
    KillTimer(handle_, kClickTimer);
    state_ = State::Idle;
}

void TableViewControl::BeginEdit(int row, int column) {
    EndEdit(true);
    const int kind = EditKindOf(column);
    if (kind != kText && kind != kNumber) return;
    edit_ = TableCellEdit();
    callback_->GetTableCellText(GetRowValue(row), column, edit_.text);
    if (!callback_->MayEditTableCell(this, column, row, edit_)) return;
    const POINT at = GetCellPosition(row, column);
    const int width = std::min<int>(GetColumnWidth(column), GetClientRectangle().right - at.x);
    if (width <= 0) return;

    const int height = GetItemHeight();
    EditMask mask;
    if (kind == kNumber) {
        const bool isNeverNegative = edit_.hasRange && edit_.minimum >= 0;
        mask = EditMask(isNeverNegative ? u"1234567890"_s : u"1234567890-"_s);
        arrows_->SetBounds(at.x + width - kArrowsWidth, at.y - 1, kArrowsWidth, height + 1);
        arrows_->Show();
    }
    field_->SetMask(mask);
    field_->SetText(edit_.text);
    field_->SetBounds(at.x, at.y, width - (kind == kNumber ? kBesideArrows : kBesideField), height);
    switch (columns_[static_cast<size_t>(column)].alignment) {
    case kLeft:
        field_->AlignLeft();
        break;
    case kRight:
        field_->AlignRight();
        break;
    case kCentre:
        field_->AlignCentre();
        break;
    }
    row_ = row;
    column_ = column;
    state_ = State::Editing;
    field_->Show();
    field_->SetFocus();
    field_->SelectAll();
}

void TableViewControl::ApplyEdit() {
    if (state_ == State::Editing)
        callback_->TableCellEdited(this, row_, column_, field_->GetText());
}

void TableViewControl::EndEdit(bool commit) {
    StopWaiting();
    if (state_ != State::Editing) return;
    state_ = State::Idle; // the field that hides loses the focus
    const String text = field_->GetText();
    arrows_->Hide();
    field_->Hide();
    if (!commit) return;
    callback_->TableCellEdited(this, row_, column_, text);
    Invalidate();
}

void TableViewControl::UpDownDelta(int delta, int) {
    int value = field_->GetText().ToInt() - edit_.step * delta;
    if (edit_.hasRange) value = std::max(std::min(value, edit_.maximum), edit_.minimum);
    field_->SetText(String(value));
}

// ---- Messages

LRESULT TableViewControl::OnNotify(int, NMHDR* notification) {
    switch (static_cast<int>(notification->code)) {
    case NM_CLICK:
        Click();
        break;
    case NM_DBLCLK: {
        EndEdit(true);
        int row, column;
        if (HitTest(GetCursorPosition(), row, column))
            callback_->TableCellDoubleClicked(this, row, column);
        break;
    }
    case LVN_ITEMCHANGED:
        callback_->TableSelectionChanged(this);
        break;
    case LVN_BEGINSCROLL:
    case LVN_ENDSCROLL:
    case LVN_COLUMNCLICK:
        EndEdit(true);
        break;
    case LVN_GETDISPINFO: {
        LVITEM& item = reinterpret_cast<NMLVDISPINFO*>(notification)->item;
        if (!(item.mask & LVIF_TEXT)) break;
        shown_ = String();
        callback_->GetTableCellText(item.lParam, item.iSubItem, shown_);
        item.pszText = const_cast<WChar*>(shown_.Chars());
        break;
    }
    }
    return 0;
}

LRESULT TableViewControl::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_TIMER && wParam == kClickTimer) {
        const bool isDue = state_ == State::Waiting;
        StopWaiting();
        if (isDue) BeginEdit(row_, column_);
        return 0;
    }
    // Whoever types at once means the cell.
    if (message == WM_CHAR && state_ == State::Waiting) {
        StopWaiting();
        BeginEdit(row_, column_);
        if (state_ == State::Editing) SendMessage(field_->GetHandle(), message, wParam, lParam);
        return 0;
    }
    if (IsPress(message)) {
        EndEdit(true);
        rowBeforePress_ = static_cast<int>(Ask(LVM_GETNEXTITEM, -1, LVNI_SELECTED));
    }
    if (message == WM_NOTIFY) {
        const int code = static_cast<int>(reinterpret_cast<const NMHDR*>(lParam)->code);
        if (code == HDN_BEGINTRACK || code == HDN_BEGINDRAG) EndEdit(true);
    }
    return ReportListControl::HandleControlMessage(message, wParam, lParam);
}
