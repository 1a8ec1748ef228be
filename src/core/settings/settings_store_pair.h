#pragma once

#include "core/tree/tree_node_file.h"

// The program's settings in two stores of one title: the current user's and the machine's. Each
// holds named sections.
class SettingsStorePair {
public:
    SettingsStorePair(const String& maker, const String& title, const ResId& userDefaults = ResId(),
                      const ResId& machineDefaults = ResId());

    // Null when the store has no section of that name.
    TreeNode* FindUser(TextRef label);
    TreeNode* FindMachine(TextRef label);
    // Copies the section into the store, in place of the one of its label.
    void PutUser(const TreeNode& section);
    void PutMachine(const TreeNode& section);

    bool Save(); // the user's store, then the machine's

private:
    TreeNodeFile user_;
    TreeNodeFile machine_;
};
