#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "core/text/utf16_string.h"
#include "core/tree/tree_node_form.h"

class TreeNode;

// Readers of the tree-node forms. What is no tree gives null: nothing in the input is trusted.

// The first node of the text with everything below it.
std::unique_ptr<TreeNode> ReadTreeNodeFromString(const String& text);

// The contents of a tree-node file in any form, which `form` receives. Nodes that follow the root
// become further children of it.
std::unique_ptr<TreeNode> ReadTreeNodeFromBytes(const void* bytes, size_t count,
                                                TreeNodeForm* form = nullptr);

// Reads no further than is needed for the root's children of these labels; the answer holds them
// and what stands before them. Without one of them it is the whole tree.
std::unique_ptr<TreeNode> ReadTreeNodeHeader(const void* bytes, size_t count,
                                             const std::vector<String>& labels);
