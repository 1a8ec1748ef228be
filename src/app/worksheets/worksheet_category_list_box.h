#pragma once

#include "gui/controls/gui_list_box.h"

#include <memory>
#include <vector>

class TreeNode;

// Hears which of its dialog's buttons make sense.
class WorksheetCategoryListBoxCallback {
public:
    virtual void EnableUp(bool) {}
    virtual void EnableOpen(bool) {}
    virtual void EnableAdd(bool) {}
    virtual void EnableDelete(bool) {}
    virtual void EnableRename(bool) {}
    virtual void EnableMoveUp(bool) {}
    virtual void EnableMoveDown(bool) {}
    virtual void EnableImport(bool) {}
    virtual void EnableExport(bool) {}
    virtual void PathChanged(const String& /*path*/) {}

protected:
    ~WorksheetCategoryListBoxCallback() = default;
};

// Shows one level of the categories of worksheets in a list box, and goes up and down in them. The
// list is the owner's, who hands on what the user does with the box.
class WorksheetCategoryListBox {
public:
    WorksheetCategoryListBox(EventWindow* dialog, ListBoxCallback* listener,
                             WorksheetCategoryListBoxCallback* callback, int id, bool showsCounts);

    void SetRoot(TreeNode* root); // null: the box stays empty

    // Where the user is: the chosen row of each level from the top on.
    using Place = std::vector<int>;
    Place GetPlace() const;
    void SetPlace(const Place& place); // as far as there are such categories

    TreeNode* GetSelectedNode() const; // null: none
    TreeNode* GetCurrentNode() const { return levels_.empty() ? nullptr : levels_.back().node; }
    bool HasRows() const { return list_.GetCount() > 0; }
    bool SelectedHoldsFiles() const;
    bool SelectedHasSelection() const; // files that match what is searched for
    bool CanChooseSelected() const;    // it can take worksheets
    bool IsAtTop() const { return levels_.size() <= 1; }
    const String& GetPath() const { return path_; }

    void OnSelectionChanged();
    void Open(); // goes into the selected category, unless it holds worksheets
    void Up();
    void Refresh(); // after the tree was changed

    void AddUserCategory(const String& name);
    void DeleteSelected();
    void RenameSelected(const String& name);
    void MoveSelected(bool down);
    // Of what stands in the selected category. False when there is no place to go to.
    bool MoveChild(int index, bool down);

    void UpdateButtons();

private:
    struct Level {
        TreeNode* node;
        int row;
    };

    void Fill();
    std::vector<TreeNode*> GetRows() const;
    String GetRowText(const TreeNode& category) const;
    void UpdatePath();

    GuiListBox list_;
    WorksheetCategoryListBoxCallback* const callback_;
    const bool showsCounts_;
    std::vector<Level> levels_;
    String path_;
};
