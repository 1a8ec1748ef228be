#pragma once

#include <memory>
#include <vector>

#include "core/tree_node_form.h"
#include "core/utf16_string.h"

class TreeNode;

// Tree-node files on disk. Failures are logged.

// Null when the file cannot be opened or is damaged. `form` receives the form that it has.
std::unique_ptr<TreeNode> ReadConfigurationFile(const String& path, TreeNodeForm* form = nullptr);

// Replaces the file whole: when writing fails, it keeps what it held.
bool WriteConfigurationFile(const TreeNode& tree, const String& path, TreeNodeForm form);
