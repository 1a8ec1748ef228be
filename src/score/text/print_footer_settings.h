#pragma once

#include "core/text/text.h"

class TreeNode;

// What is printed below the music on every sheet: a preference.
struct PrintFooterSettings {
    int dateSetting = 1;
    int dateFormat = 2;
    int fileNameSetting = 1;
    bool hasUserName = false;

    // As a text with wildcards; empty when nothing is wanted.
    String GetText() const;

    void Load(const TreeNode& preferences); // without stored settings they stay
    void Store(TreeNode& preferences) const;
};

PrintFooterSettings& GetPrintFooterSettings();
