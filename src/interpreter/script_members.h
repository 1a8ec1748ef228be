#pragma once

#include "interpreter/tree_node_executable.h"

// A plug-in as its own methods see it: a tree whose children are methods ("(a, b){ ... }"), dialogs
// and data, by their labels. Its name stands in errors.
class ScriptMembers : public VellomarExecutable {
public:
    ScriptMembers(const String& name, std::unique_ptr<TreeNode> members);
    ~ScriptMembers() override;

    static bool IsMethod(const TreeNode& member);
    static bool IsDialog(const TreeNode& member);

    const String& GetName() const { return name_; }
    TreeNode& GetTree() const { return tree_->GetRoot(); }
    // Scripts that hold data of the old one keep it.
    void SetTree(std::unique_ptr<TreeNode> members);

    bool SetAttribute(const String& name, const String& qualifier, const skRValue& value) override;
    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override;
    bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result) override;

private:
    const String name_;
    std::shared_ptr<TreeNodeExecutable::Tree> tree_;
};
