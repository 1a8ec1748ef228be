#pragma once

// The forms of a tree-node file: text in UTF-8 or UTF-16, and the compact typed form, whose first
// version holds texts in code page 1252.
enum class TreeNodeForm { Text8, Text16, Typed1, Typed2 };

constexpr bool IsTyped(TreeNodeForm form) {
    return form >= TreeNodeForm::Typed1;
}

// Trees from outside may not be deeper: reading them calls itself for every level.
constexpr int kMaxTreeDepth = 512;
