#pragma once

#include <memory>
#include <vector>

#include "core/text/utf16_string.h"
#include "core/tree/tree_node_form.h"

class TreeNode;

// Tree-node files on disk. Failures are logged.

// Null when the file cannot be opened or is damaged. `form` receives the form that it has.
std::unique_ptr<TreeNode> ReadConfigurationFile(const String& path, TreeNodeForm* form = nullptr);
// Only the root's children of these labels and what stands before them, for a quick look at a large
// file; without one of them it is the whole tree.
std::unique_ptr<TreeNode> ReadConfigurationHeader(const String& path,
                                                  const std::vector<String>& labels);

// Replaces the file whole: when writing fails, it keeps what it held.
bool WriteConfigurationFile(const TreeNode& tree, const String& path, TreeNodeForm form);
