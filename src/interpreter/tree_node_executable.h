#pragma once

#include "interpreter/vellomar_executable.h"

#include <vector>

class TreeNode;

// A data array or hash of scripts, or an element of one: a node of a tree. Elements keep the whole
// tree alive; one whose node is replaced keeps what it showed.
class TreeNodeExecutable : public VellomarExecutable {
public:
    static constexpr int kObjectKind = 1;

    class Tree;

    TreeNodeExecutable(std::unique_ptr<TreeNode> node, bool isHash);
    // An element: a node of the tree.
    TreeNodeExecutable(std::shared_ptr<Tree> tree, TreeNode& node, bool isHash);
    TreeNodeExecutable(const TreeNodeExecutable& other);
    TreeNodeExecutable& operator=(const TreeNodeExecutable&) = delete;
    ~TreeNodeExecutable() override;

    // Null when the object is no data.
    static TreeNodeExecutable* From(skExecutable* object);

    TreeNode& GetNode() const { return *node_; }
    const std::shared_ptr<Tree>& GetTree() const { return tree_; }

    int GetObjectKind() const override { return kObjectKind; }
    int32_t ToInteger() const override;
    bool ToBool() const override;
    WChar ToChar() const override;
    String ToString() const override;
    float ToFloat() const override;

    bool SetAttribute(const String& name, const String& qualifier, const skRValue& value) override;
    bool SetArrayMember(const skRValue& index, const String& qualifier,
                        const skRValue& value) override;
    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override;
    bool GetArrayMember(const skRValue& index, const String& qualifier, skRValue& value) override;
    bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result) override;
    bool Equals(const skExecutable& other) const override;
    std::unique_ptr<skExecutableIterator> CreateIterator() override;

private:
    friend class TreeNodeExecutableIterator;

    skRValue Element(TreeNode& child) const;
    // Null when the tree would become too deep, or the array too long.
    TreeNode* MakeChild(const String& label) const;
    TreeNode* MakeMember(const skRValue& index) const;
    bool Store(TreeNode* child, const skRValue& value) const;
    void KeepOwnCopy();

    std::shared_ptr<Tree> tree_;
    TreeNode* node_;
    bool isHash_;
};

// A tree that scripts see, and the objects that show its nodes.
class TreeNodeExecutable::Tree {
public:
    explicit Tree(std::unique_ptr<TreeNode> root);
    ~Tree();

    TreeNode& GetRoot() const { return *root_; }

    // Call it before the node's children are replaced or deleted.
    void ReleaseBelow(const TreeNode& node);

private:
    friend class TreeNodeExecutable;

    std::unique_ptr<TreeNode> root_;
    std::vector<TreeNodeExecutable*> shown_;
};
