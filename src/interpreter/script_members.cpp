/*
 * Lets the methods of a plug-in reach its members by label. Reading gives an object that shows the
 * member in place, writing changes the tree, and calling runs the member's text in the current
 * interpreter. Names without a member go to the base class when they are read or called.
 */
#include "interpreter/script_members.h"

#include "core/tree/tree_node.h"
#include "interpreter/sk_interpreter.h"

ScriptMembers::ScriptMembers(const String& name, std::unique_ptr<TreeNode> members) : name_(name) {
    SetTree(std::move(members));
}

ScriptMembers::~ScriptMembers() = default;

bool ScriptMembers::IsMethod(const TreeNode& member) {
    // "(a){ ... }" counts as a method, while "(a)" has no body and is data.
    return member.Value().StartsWith(u"(") && member.Value().Contains(u"{");
}

bool ScriptMembers::IsDialog(const TreeNode& member) {
    return member.Value() == u"Dialog";
}

void ScriptMembers::SetTree(std::unique_ptr<TreeNode> members) {
    tree_ = std::make_shared<TreeNodeExecutable::Tree>(std::move(members));
}

bool ScriptMembers::SetAttribute(const String& name, const String& qualifier,
                                 const skRValue& value) {
    // Scripts can change members but not add any this way: an unknown name is not handled.
    if (!GetTree().FindChild(name)) return false;
    return TreeNodeExecutable(tree_, GetTree(), false).SetAttribute(name, qualifier, value);
}

bool ScriptMembers::GetAttribute(const String& name, const String& qualifier, skRValue& value) {
    TreeNode* const member = GetTree().FindChild(name);
    if (!member) return VellomarExecutable::GetAttribute(name, qualifier, value);
    // The value shares ownership of the tree, so it stays usable after SetTree has put another in
    // its place.
    value = skRValue(std::make_unique<TreeNodeExecutable>(tree_, *member, false));
    return true;
}

bool ScriptMembers::CallMethod(const String& name, const skRValueArray& arguments,
                               skRValue& result) {
    const TreeNode* const member = GetTree().FindChild(name);
    if (!member) return VellomarExecutable::CallMethod(name, arguments, result);
    const String source = member->Value(); // the method may change its own text
    skInterpreter::GetCurrent()->RunMethod(name_ + u"::" + name, this, source, arguments, result);
    return true;
}
