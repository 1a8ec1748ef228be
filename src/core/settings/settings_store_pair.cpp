/*
 * Keeps the user's and the machine's settings in separate files and works on the sections directly
 * below each root.
 */
#include "core/settings/settings_store_pair.h"

#include "core/tree/tree_node.h"

SettingsStorePair::SettingsStorePair(const String& maker, const String& title,
                                     const ResId& userDefaults, const ResId& machineDefaults)
    : user_(RegistryRoot::CurrentUser, maker, title, userDefaults),
      machine_(RegistryRoot::LocalMachine, maker, title, machineDefaults) {}

// The section still belongs to the store, so changes made through the pointer are changes to the
// store.
TreeNode* SettingsStorePair::FindUser(TextRef label) {
    return user_.Root().FindChild(label);
}
TreeNode* SettingsStorePair::FindMachine(TextRef label) {
    return machine_.Root().FindChild(label);
}

void SettingsStorePair::PutUser(const TreeNode& section) {
    user_.Root().SetChild(std::make_unique<TreeNode>(section));
}

void SettingsStorePair::PutMachine(const TreeNode& section) {
    machine_.Root().SetChild(std::make_unique<TreeNode>(section));
}

bool SettingsStorePair::Save() {
    // Kept in a variable so that the machine's store is saved even when the user's fails.
    const bool isUserSaved = user_.Save();
    return machine_.Save() && isUserSaved;
}
