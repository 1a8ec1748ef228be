/*
 * Declares the function that appends a tree to a buffer in compact form.
 */
#pragma once

class TextBuffer;
class TreeNode;

void WriteTypedTree(const TreeNode& root, int version, TextBuffer& out);
