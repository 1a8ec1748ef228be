#pragma once

#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/tree/tree_node.h"

// What the readers of the text form and of the typed form share.

// Equal labels of a tree share one text: trees stay small, and finding a child compares lengths
// and few bytes.
class TreeLabelTable {
public:
    const String& Get(const WChar* units, size_t length) {
        const auto found = labels_.find({units, length});
        if (found != labels_.end()) return found->second;
        const String label(units, static_cast<int>(length));
        return labels_.emplace(std::u16string_view(label.Chars(), length), label).first->second;
    }

private:
    std::unordered_map<std::u16string_view, String> labels_; // each key lies in its own value
};

// The children of the root for whose sake a file is read; without any, the whole of it.
class TreeGoal {
public:
    TreeGoal() = default;
    explicit TreeGoal(const std::vector<String>& labels) : missing_(labels) {}

    // Told of every finished child of the root: true when the rest of the file is of no interest.
    bool IsReachedBy(const TreeNode& child) {
        return std::erase(missing_, child.Label()) && missing_.empty();
    }

private:
    std::vector<String> missing_;
};

// These answer false when the input is damaged; what the node then holds is worthless.
bool ReadTreeTextNode(TextRef text, TreeNode& node);
// The root, then further nodes up to the end as its children.
bool ReadTreeText(TextRef text, TreeGoal& goal, TreeNode& root);

bool HasTypedTreeMark(const unsigned char* bytes, size_t count);
// 1 or 2; 0 when the version is unknown or the checksum wrong.
int IntactTypedTreeVersion(const unsigned char* bytes, size_t count);
// Does not rely on the checksum.
bool ReadTypedTree(const unsigned char* bytes, size_t count, int version, TreeGoal& goal,
                   TreeNode& root);
