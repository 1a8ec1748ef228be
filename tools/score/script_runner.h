#pragma once

#include <memory>

class Score;
class String;
class TreeNode;

// Runs a method of a plug-in on a score, which it gets as its argument and as Vellomar.ActiveScore.
// What it traces is printed. Throws what ends it.
void RunScript(const String& plugin, std::unique_ptr<TreeNode> members, const String& method,
               Score& score);
