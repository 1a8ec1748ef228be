#pragma once

#include "platform/window.h"

class GuiWindow;
class TreeNode;

// A top-level window's size, place and state, as settings keep them.
struct WindowPlacement : WINDOWPLACEMENT {
    WindowPlacement();

    void TakeFrom(const GuiWindow& window);
    void ApplyTo(const GuiWindow& window) const;

    void Store(TreeNode& node) const;
    // A place that lies more than a screen away moves back.
    void Load(const TreeNode* node);
};
