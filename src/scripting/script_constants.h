#pragma once

class TreeNode;
class skInterpreter;

// Makes the constants of scripts (Quarter, EndOfPage, Staccato ...) known as global variables.
// Without a node nothing happens.
void LoadScriptConstants(const TreeNode* constants, skInterpreter& interpreter);
