/*
 * Makes each child of a node a global variable named by its label. A child with children becomes
 * an object around its own copy of that subtree, others an integer or a string.
 */
#include "scripting/script_constants.h"

#include "core/tree/tree_node.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/tree_node_executable.h"

namespace {

// "-12" is a number; "-", "1.5" and an empty text stay strings.
bool IsNumber(const String& text) {
    const String digits = text.At(0) == u'-' ? text.Mid(1) : text;
    return digits.IsNotEmpty() && digits.IsAllDigits();
}

skRValue ValueOf(const TreeNode& constant) {
    if (constant.ChildCount())
        return skRValue(
            std::make_unique<TreeNodeExecutable>(std::make_unique<TreeNode>(constant), true));
    if (IsNumber(constant.Value())) return constant.ValueAsInt();
    return constant.Value();
}

} // namespace

void LoadScriptConstants(const TreeNode* constants, skInterpreter& interpreter) {
    TreeNodeIterator children(constants);
    while (const TreeNode* constant = children.Next())
        interpreter.SetGlobal(constant->Label(), ValueOf(*constant));
}
