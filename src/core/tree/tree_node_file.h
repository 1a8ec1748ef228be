#pragma once

#include <memory>

#include "core/resources/res_id.h"
#include "core/settings/registry.h"
#include "core/tree/tree_node_form.h"

class FileName;
class TreeNode;

// A document that is one tree: a file, or a branch of the registry named after maker and title. It
// is read when it is opened; a missing one begins as the default resource, or empty.
class TreeNodeFile {
public:
    TreeNodeFile(RegistryRoot root, const String& maker, const String& title,
                 const ResId& defaults = ResId());
    explicit TreeNodeFile(const FileName& file, const ResId& defaults = ResId());
    ~TreeNodeFile();
    TreeNodeFile(const TreeNodeFile&) = delete;
    TreeNodeFile& operator=(const TreeNodeFile&) = delete;

    TreeNode& Root() { return *tree_; }
    const TreeNode& Root() const { return *tree_; }
    // Writes the tree when it has changed; false when that failed.
    bool Save();

private:
    void Start(std::unique_ptr<TreeNode> stored, const ResId& defaults);

    const RegistryRoot root_ = RegistryRoot::CurrentUser;
    const String place_; // a path, or a key of the registry
    const bool isFile_;
    TreeNodeForm form_ = TreeNodeForm::Text16;
    std::unique_ptr<TreeNode> tree_;
    std::unique_ptr<TreeNode> stored_; // what the disk holds; null when nothing
};
