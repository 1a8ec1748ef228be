#include "core/tree/tree_node_file.h"

#include "core/files/disk_file.h"
#include "core/files/file_name.h"
#include "core/resources/resource.h"
#include "core/settings/configuration_file.h"
#include "core/tree/tree_node.h"

TreeNodeFile::TreeNodeFile(RegistryRoot root, const String& maker, const String& title,
                           const ResId& defaults)
    : root_(root), place_(u"Software\\" + maker + u"\\" + title), isFile_(false) {
    Start(Registry::Of(root_).ReadTree(place_), defaults);
}

TreeNodeFile::TreeNodeFile(const FileName& file, const ResId& defaults)
    : place_(file.ToString()), isFile_(true) {
    Start(DiskFile(place_).Exists() ? ReadConfigurationFile(place_, &form_) : nullptr, defaults);
}

TreeNodeFile::~TreeNodeFile() = default;

void TreeNodeFile::Start(std::unique_ptr<TreeNode> stored, const ResId& defaults) {
    stored_ = std::move(stored);
    if (stored_)
        tree_ = std::make_unique<TreeNode>(*stored_);
    else if (defaults.IsSet())
        tree_ = LoadTreeNodeResource(defaults);
    if (!tree_) tree_ = std::make_unique<TreeNode>();
}

bool TreeNodeFile::Save() {
    if (stored_ && *stored_ == *tree_) return true;
    const bool written = isFile_ ? WriteConfigurationFile(*tree_, place_, form_)
                                 : Registry::Of(root_).WriteTree(place_, *tree_);
    if (written) stored_ = std::make_unique<TreeNode>(*tree_);
    return written;
}
