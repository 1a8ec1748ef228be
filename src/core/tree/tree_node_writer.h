#pragma once

#include "core/tree/tree_node_form.h"

class TextBuffer;
class TreeNode;

// Appends the node as the contents of a tree-node file of that form.
void WriteTreeNode(const TreeNode& node, TreeNodeForm form, TextBuffer& out);
