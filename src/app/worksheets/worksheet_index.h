#pragma once

#include "core/text/text.h"

#include <functional>

class TreeNode;
struct WorksheetCriteria;

// The list of worksheets: a tree of categories, whose leaves name the files. Those of the user have
// labels of their own.
namespace WorksheetIndex {

bool IsFile(const TreeNode& node);
bool IsCategory(const TreeNode& node);
bool IsOfUser(const TreeNode& node);
bool HoldsFiles(const TreeNode& category);
bool HoldsEntries(const TreeNode& category); // files or categories

// Walks all files, in order. They may be taken away meanwhile.
void ForEachFile(TreeNode& root, const std::function<void(TreeNode& file)>& visit);
TreeNode* FindFile(TreeNode& root, const String& name); // null: there is none
String GetCategoryPath(const TreeNode& file);           // "Keys > Scales"

// How many files are below each category, and how many of them match: "nfiles" and "nsel".
void CountFiles(TreeNode& root, const WorksheetCriteria& criteria);
void RemoveCounts(TreeNode& root); // they are not stored

void AddUserFile(TreeNode& category, const String& file, const String& name);
// Somebody else's list becomes the user's own.
void MarkAsUsers(TreeNode& root);

} // namespace WorksheetIndex
