/*
 * Passes requests for raw resources to the one registered finder, and parses those of type
 * "TreeNode" into trees.
 */
#include "core/resources/resource.h"

#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "texts/core.h"

namespace {

ResourceDataFinder g_finder = nullptr;

} // namespace

void SetResourceDataFinder(ResourceDataFinder finder) {
    g_finder = finder;
}

ResourceData LoadRawResource(const ResId& id, TextRef type) {
    return g_finder ? g_finder(id, type) : ResourceData();
}

std::unique_ptr<TreeNode> LoadTreeNodeResource(const ResId& id) {
    const ResourceData data = LoadRawResource(id, u"TreeNode");
    // Without a finder the data has null bytes too, so a request made too early ends in a null
    // tree.
    return data.bytes ? ReadTreeNodeFromBytes(data.bytes, data.size) : nullptr;
}

std::unique_ptr<TreeNode> LoadTreeNodeResource(const String& name) {
    return LoadTreeNodeResource(ResId(name));
}

String LoadResString() {
    return String(ResId(Texts::OfUser));
}
