#include "core/tree/tree_node_reader.h"

#include "core/text/text_bytes.h"
#include "core/tree/tree_reading.h"

namespace {

std::unique_ptr<TreeNode> ReadTree(const void* bytes, size_t count, TreeGoal& goal,
                                   TreeNodeForm* form) {
    auto root = std::make_unique<TreeNode>();
    const auto* data = static_cast<const unsigned char*>(bytes);
    if (HasTypedTreeMark(data, count)) {
        const int version = IntactTypedTreeVersion(data, count);
        if (!version || !ReadTypedTree(data, count, version, goal, *root)) return nullptr;
        if (form) *form = version == 1 ? TreeNodeForm::Typed1 : TreeNodeForm::Typed2;
        return root;
    }
    if (!ReadTreeText(DecodeFileText(bytes, count), goal, *root)) return nullptr;
    if (form)
        *form = StartsWithUtf16Mark(bytes, count) ? TreeNodeForm::Text16 : TreeNodeForm::Text8;
    return root;
}

} // namespace

std::unique_ptr<TreeNode> ReadTreeNodeFromString(const String& text) {
    auto node = std::make_unique<TreeNode>();
    return ReadTreeTextNode(text, *node) ? std::move(node) : nullptr;
}

std::unique_ptr<TreeNode> ReadTreeNodeFromBytes(const void* bytes, size_t count,
                                                TreeNodeForm* form) {
    TreeGoal everything;
    return ReadTree(bytes, count, everything, form);
}

std::unique_ptr<TreeNode> ReadTreeNodeHeader(const void* bytes, size_t count,
                                             const std::vector<String>& labels) {
    TreeGoal goal(labels);
    return ReadTree(bytes, count, goal, nullptr);
}
