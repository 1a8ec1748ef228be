#pragma once

// The forms of a tree-node file: text, and the compact typed form, whose first version holds texts
// in code page 1252. Text8 has a byte for each letter as long as all are ASCII; other programs may
// take the rest for any code page, so with such letters it is Text16: UTF-16 with a byte-order
// mark.
enum class TreeNodeForm { Text8, Text16, Typed1, Typed2 };

constexpr bool IsTyped(TreeNodeForm form) {
    return form >= TreeNodeForm::Typed1;
}

// Trees from outside may not be deeper: reading them calls itself for every level.
constexpr int kMaxTreeDepth = 512;
