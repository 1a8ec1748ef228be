#pragma once

#include <memory>
#include <vector>

#include "core/files/file_stamp.h"
#include "core/settings/registry_value.h"

class TreeNode;

enum class RegistryRoot { CurrentUser, LocalMachine, Classes };

// The settings of all programs of the system, by keys such as "Software\Vellomar Software". Names
// ignore case, but keep their spelling and order. Each root is one tree-node file in the user's
// settings folder, written with every change, so that a crash loses none; several programs may
// change it at the same time. Changes that cannot be written are logged and answer false.
class Registry {
public:
    static Registry& Of(RegistryRoot root);

    bool HasKey(const String& key);
    bool CreateKey(const String& key);
    bool DeleteKey(const String& key); // with everything below it; false when missing

    // The value without a name is the key's own.
    bool ReadValue(const String& key, const String& name, RegistryValue& value);
    bool WriteValue(const String& key, const String& name, const RegistryValue& value);
    bool DeleteValue(const String& key, const String& name);

    std::vector<String> KeyNames(const String& key);
    std::vector<String> ValueNames(const String& key);

    // A whole settings tree, which keeps children of equal labels apart. The root stands for the
    // key: its label is the key's name.
    std::unique_ptr<TreeNode> ReadTree(const String& key); // null when missing
    bool WriteTree(const String& key, const TreeNode& tree);

private:
    explicit Registry(const String& fileName);
    ~Registry();

    void ReadFile();
    TreeNode* Key(const String& key);
    template <class Change>
    bool Apply(Change change);

    const String path_;
    std::unique_ptr<TreeNode> tree_; // null before the file is read
    FileStamp stamp_;                // tells whether another program has written the file since
};

// The text of a value in the user's or the machine's root; false when there is none.
bool ReadRegistryString(RegistryRoot root, const String& key, const String& name, String& value);
