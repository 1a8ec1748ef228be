/*
 * Works on a tree whose nodes are told apart by their labels: files, categories and other data,
 * such as counts. Walks go depth first through the categories and copy the list of children
 * beforehand, so that a visitor may delete the file it gets. CountFiles adds up from the leaves to
 * the root and leaves its totals in the tree as nodes, which RemoveCounts takes out again.
 */
#include "app/worksheets/worksheet_index.h"

#include "app/worksheets/worksheet_criteria.h"
#include "core/tree/tree_node.h"

#include <vector>

namespace {

constexpr String kFile = u"File"_s;
constexpr String kUserFile = u"UserFile"_s;
constexpr String kCategory = u"Category"_s;
constexpr String kUserCategory = u"UserCategory"_s;
constexpr String kCount = u"nfiles"_s;
constexpr String kMatchingCount = u"nsel"_s;

void SetCount(TreeNode& node, const String& label, int count) {
    node.SetChild(std::make_unique<TreeNode>(label, count));
}

// The pointers last only as long as their nodes: a visitor may delete its own file, but not a
// sibling that is still to come.
std::vector<TreeNode*> ChildrenOf(const TreeNode& node) {
    std::vector<TreeNode*> children;
    TreeNodeIterator walk(node);
    while (TreeNode* const child = walk.Next())
        children.push_back(child);
    return children;
}

} // namespace

namespace WorksheetIndex {

bool IsFile(const TreeNode& node) {
    // "UserFile" contains "File", so one test finds both kinds. IsCategory works likewise.
    return node.Label().Contains(kFile);
}

bool IsCategory(const TreeNode& node) {
    return !IsFile(node) && node.Label().Contains(kCategory);
}

bool IsOfUser(const TreeNode& node) {
    return node.Label().Contains(u"User");
}

bool HoldsFiles(const TreeNode& category) {
    return category.FindChild(kFile) || category.FindChild(kUserFile);
}

bool HoldsEntries(const TreeNode& category) {
    return HoldsFiles(category) || category.FindChild(kUserCategory) ||
           category.FindChild(kCategory);
}

void ForEachFile(TreeNode& root, const std::function<void(TreeNode& file)>& visit) {
    for (TreeNode* const child : ChildrenOf(root)) {
        if (IsFile(*child))
            visit(*child);
        else if (IsCategory(*child))
            ForEachFile(*child, visit);
    }
}

TreeNode* FindFile(TreeNode& root, const String& name) {
    TreeNode* found = nullptr;
    ForEachFile(root, [&](TreeNode& file) {
        // The walk can't be stopped, so it goes on after a hit; testing found keeps the first of
        // several equal names.
        if (!found && file.Value() == name) found = &file;
    });
    return found;
}

String GetCategoryPath(const TreeNode& file) {
    String path;
    // Climbs from the file and puts each category in front: "Scales", then "Keys > Scales". It
    // ends at the first parent that is no category, whose value stays out.
    for (const TreeNode* node = file.Parent(); node && IsCategory(*node); node = node->Parent())
        path = path.IsEmpty() ? node->Value() : node->Value() + u" > " + path;
    return path;
}

void CountFiles(TreeNode& root, const WorksheetCriteria& criteria) {
    int files = 0;
    int matching = 0;
    for (TreeNode* const child : ChildrenOf(root)) {
        if (IsFile(*child)) {
            ++files;
            matching += criteria.Matches(WorksheetUses::Read(*child));
        } else if (IsCategory(*child)) {
            // Must come before the totals are read, for it writes them. Two files, one of them
            // matching, beside a category with 3 and 2 give "nfiles" 5 and "nsel" 3.
            CountFiles(*child, criteria);
            files += child->GetInt(kCount);
            matching += child->GetInt(kMatchingCount);
        }
    }
    SetCount(root, kCount, files);
    SetCount(root, kMatchingCount, matching);
}

void RemoveCounts(TreeNode& root) {
    for (TreeNode* const child : ChildrenOf(root)) {
        if (child->Label() == kCount || child->Label() == kMatchingCount)
            root.DeleteChild(child);
        else
            RemoveCounts(*child);
    }
}

void AddUserFile(TreeNode& category, const String& file, const String& name) {
    // The file is the value of the node, which FindFile compares; the name goes into a child.
    category.AddChild(kUserFile, file)->AddChild(u"Name", name);
}

void MarkAsUsers(TreeNode& root) {
    // Labels of the user's match neither test, so a second run changes nothing.
    if (root.Label() == kCategory) root.SetLabel(kUserCategory);
    if (root.Label() == kFile) root.SetLabel(kUserFile);
    for (TreeNode* const child : ChildrenOf(root))
        MarkAsUsers(*child);
}

} // namespace WorksheetIndex
