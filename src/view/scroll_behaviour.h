#pragma once

class TreeNode;

// How views follow the selection and the caret: a preference, for all of them.
struct ScoreScrollBehaviour {
    bool lockView = false; // they do not
    bool keepCentred = false;
    bool avoidToolWindows = true;
    bool followCaret = true;
    bool snapToSystem = true; // shows the whole of a system that the caret comes to
    bool snapToPage = true;

    // As the child "ScoreScrollBehaviour" of the node.
    void Store(TreeNode& node) const;
    void Load(const TreeNode& node);
};
