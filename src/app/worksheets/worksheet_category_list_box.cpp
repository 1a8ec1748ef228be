/*
 * Walks through a tree of worksheet categories and edits it, with one level at a time in a list
 * box. levels_ is the way from the root to the level on show, with the chosen row of each; the
 * rows themselves are read from the tree whenever they are needed. Edits change the tree first and
 * then call Refresh, which fills the box, builds the path and tells the owner which buttons apply.
 * The tree belongs to the caller, who must call SetRoot again when replacing it.
 */
#include "app/worksheets/worksheet_category_list_box.h"

#include "app/worksheets/worksheet_index.h"
#include "core/resources/res_id.h"
#include "core/tree/tree_node.h"
#include "texts/worksheets.h"

#include <algorithm>

namespace {

// The copy takes the child's place; the child itself goes.
void MoveNode(TreeNode& parent, TreeNode& child, int index) {
    // The copy must be made before the child is deleted, and pointers to the child are invalid
    // afterwards. The index counts without the child: in A B C, moving A to 1 leaves B C and gives
    // B A C.
    auto copy = std::make_unique<TreeNode>(child);
    parent.DeleteChild(&child);
    parent.InsertChild(index, std::move(copy));
}

// The child must stand directly in the parent, as the loop ends at nothing but a match. The index
// counts children that are no categories too, unlike a row.
int IndexOf(const TreeNode& parent, const TreeNode* child) {
    int index = 0;
    while (parent.GetChild(index) != child)
        ++index;
    return index;
}

} // namespace

WorksheetCategoryListBox::WorksheetCategoryListBox(EventWindow* dialog, ListBoxCallback* listener,
                                                   WorksheetCategoryListBoxCallback* callback,
                                                   int id, bool showsCounts)
    : list_(dialog, listener, id), callback_(callback), showsCounts_(showsCounts) {}

void WorksheetCategoryListBox::SetRoot(TreeNode* root) {
    // Drops the pointers into the former tree before anything reads them.
    levels_.clear();
    if (root) levels_.push_back({root, 0});
    Refresh();
}

WorksheetCategoryListBox::Place WorksheetCategoryListBox::GetPlace() const {
    Place place;
    for (const Level& level : levels_)
        place.push_back(level.row);
    return place;
}

// Opens a category for each row but the last, which is just selected: {2, 0, 1} opens row 2, then
// row 0 in it, and selects row 1 there. It stops early at a row that is not there or that holds
// files, and Fill brings a row out of range back into it.
void WorksheetCategoryListBox::SetPlace(const Place& place) {
    if (levels_.empty()) return;
    levels_.resize(1);
    for (const int row : place) {
        levels_.back().row = row;
        const std::vector<TreeNode*> rows = GetRows();
        const bool goesOn = levels_.size() < place.size() && row >= 0 &&
                            row < static_cast<int>(rows.size()) &&
                            !WorksheetIndex::HoldsFiles(*rows[static_cast<size_t>(row)]);
        if (!goesOn) break;
        levels_.push_back({rows[static_cast<size_t>(row)], 0});
    }
    Refresh();
}

// A row is the position among the categories, not among all children of the node.
std::vector<TreeNode*> WorksheetCategoryListBox::GetRows() const {
    std::vector<TreeNode*> rows;
    TreeNodeIterator walk(GetCurrentNode());
    while (TreeNode* const child = walk.Next())
        if (WorksheetIndex::IsCategory(*child)) rows.push_back(child);
    return rows;
}

TreeNode* WorksheetCategoryListBox::GetSelectedNode() const {
    const std::vector<TreeNode*> rows = GetRows();
    const int row = list_.GetSelection();
    return row < 0 || row >= static_cast<int>(rows.size()) ? nullptr
                                                           : rows[static_cast<size_t>(row)];
}

bool WorksheetCategoryListBox::SelectedHoldsFiles() const {
    const TreeNode* const node = GetSelectedNode();
    return node && WorksheetIndex::HoldsFiles(*node);
}

bool WorksheetCategoryListBox::SelectedHasSelection() const {
    return TreeNode::GetInt(GetSelectedNode(), u"nsel", 0) > 0;
}

bool WorksheetCategoryListBox::CanChooseSelected() const {
    const TreeNode* const node = GetSelectedNode();
    // Files can join other files or go into a category without entries; one that has entries but
    // no files is refused.
    return node && (WorksheetIndex::HoldsFiles(*node) || !WorksheetIndex::HoldsEntries(*node));
}

// With counts, a category Scales with nsel 3 and nfiles 12 reads "Scales (3", the CountOf text,
// then "12)".
String WorksheetCategoryListBox::GetRowText(const TreeNode& category) const {
    if (!showsCounts_) return category.Value();
    return category.Value() + u" (" + String(category.GetInt(u"nsel")) + u' ' +
           ResId(Texts::CountOf).GetString() + u' ' + String(category.GetInt(u"nfiles")) + u')';
}

void WorksheetCategoryListBox::Fill() {
    list_.Clear();
    for (const TreeNode* const row : GetRows())
        list_.AddString(GetRowText(*row));
    if (levels_.empty()) return;
    // With 3 rows, 5 becomes 2 and -1 becomes 0; an empty list gives -1, no selection. The result
    // is kept in the level so that GetPlace agrees with the box.
    levels_.back().row = std::min(std::max(levels_.back().row, 0), list_.GetCount() - 1);
    list_.SetSelection(levels_.back().row);
}

// Fill comes first, because the path and the buttons depend on the selection in the box.
void WorksheetCategoryListBox::Refresh() {
    Fill();
    UpdatePath();
    UpdateButtons();
}

void WorksheetCategoryListBox::UpdatePath() {
    path_ = String();
    const auto add = [&](const TreeNode& node) {
        path_ = path_.IsEmpty() ? node.Value() : path_ + u" > " + node.Value();
    };
    // Starts at 1 to leave out the root: inside Intervals with Thirds selected, the path is
    // "Intervals > Thirds".
    for (size_t i = 1; i < levels_.size(); ++i)
        add(*levels_[i].node);
    if (const TreeNode* const selected = GetSelectedNode()) add(*selected);
    if (callback_) callback_->PathChanged(path_);
}

void WorksheetCategoryListBox::OnSelectionChanged() {
    if (levels_.empty()) return;
    levels_.back().row = list_.GetSelection();
    UpdatePath();
    UpdateButtons();
}

void WorksheetCategoryListBox::Open() {
    TreeNode* const selected = GetSelectedNode();
    if (!selected || WorksheetIndex::HoldsFiles(*selected)) return;
    // The level below keeps its row, so Up selects the category again that was left.
    levels_.push_back({selected, 0});
    Refresh();
}

void WorksheetCategoryListBox::Up() {
    if (IsAtTop()) return;
    levels_.pop_back();
    Refresh();
}

// --- Edits ---

void WorksheetCategoryListBox::AddUserCategory(const String& name) {
    TreeNode* const parent = GetCurrentNode();
    if (!parent) return;
    parent->AddChild(u"UserCategory", name);
    // Selects the new category, counting on it to be the last row.
    levels_.back().row = static_cast<int>(GetRows().size()) - 1;
    Refresh();
}

void WorksheetCategoryListBox::DeleteSelected() {
    TreeNode* const selected = GetSelectedNode();
    if (!selected) return;
    // The selected category lies below the current level, so no pointer in levels_ is lost. Row 0
    // becomes -1 in Fill if nothing is left.
    GetCurrentNode()->DeleteChild(selected);
    levels_.back().row = 0;
    Refresh();
}

void WorksheetCategoryListBox::RenameSelected(const String& name) {
    TreeNode* const selected = GetSelectedNode();
    if (!selected) return;
    selected->SetValue(name);
    Refresh();
}

// Rows are turned into child indexes, since other children may stand between two categories. In A,
// x, B with x no category, A moves down to the index of B, 2, which gives x, B, A.
void WorksheetCategoryListBox::MoveSelected(bool down) {
    const std::vector<TreeNode*> rows = GetRows();
    const int row = list_.GetSelection();
    const int target = down ? row + 1 : row - 1;
    if (row < 0 || target < 0 || target >= static_cast<int>(rows.size())) return;
    TreeNode& parent = *GetCurrentNode();
    MoveNode(parent, *rows[static_cast<size_t>(row)],
             IndexOf(parent, rows[static_cast<size_t>(target)]));
    levels_.back().row = target;
    Refresh();
}

// Here the index counts the children of the selected category directly. The box shows none of
// them, so there is no Refresh, but pointers to the moved child become invalid.
bool WorksheetCategoryListBox::MoveChild(int index, bool down) {
    TreeNode* const selected = GetSelectedNode();
    const int target = down ? index + 1 : index - 1;
    if (!selected || index < 0 || target < 0 || target >= selected->ChildCount()) return false;
    MoveNode(*selected, *selected->GetChild(index), target);
    return true;
}

void WorksheetCategoryListBox::UpdateButtons() {
    if (!callback_) return;
    const TreeNode* const selected = GetSelectedNode();
    const bool isOfUser = selected && WorksheetIndex::IsOfUser(*selected);
    callback_->EnableUp(!IsAtTop());
    callback_->EnableOpen(selected && !SelectedHoldsFiles());
    callback_->EnableDelete(isOfUser);
    callback_->EnableRename(isOfUser);
    // Moving stays enabled at both ends of the list; MoveSelected ignores a step beyond them.
    callback_->EnableMoveUp(HasRows());
    callback_->EnableMoveDown(HasRows());
    callback_->EnableImport(true);
    callback_->EnableExport(HasRows());
    callback_->EnableAdd(true);
}
