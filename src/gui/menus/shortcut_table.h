#pragma once

#include "core/containers/hash_table.h"
#include "core/files/file_name.h"
#include "core/non_copyable.h"
#include "gui/key_code.h"

#include <map>

class ResId;
class TreeNode;

// What a shortcut table asks about commands.
class CommandLookupCallback {
public:
    virtual String GetCommandName(int command) const = 0; // empty when it has none
    // The command behind an outside number, such as a menu item's id; -2 when there is none.
    virtual int FindCommand(int commandNumber) const = 0;
    virtual bool MayShowKey(KeyCode key, int command) const = 0;

protected:
    ~CommandLookupCallback() = default;
};

// Which command each key runs: one for a key, any number of keys for a command.
class ShortcutTable : NonCopyable {
public:
    using RemapTable = TVHashTable<int, int>; // from old command numbers to the present ones

    explicit ShortcutTable(const CommandLookupCallback* commands) : commands_(commands) {}

    int FindCommand(KeyCode key) const; // -1: none
    bool FindKey(int command, KeyCode& key) const;
    // The key that a menu shows beside an item.
    bool FindDisplayKey(int commandNumber, KeyCode& key) const;

    void Add(KeyCode key, int command); // a key that has a command keeps it
    int Remove(KeyCode key);            // how many went: 0 or 1
    void Clear() { keys_.clear(); }

    bool Save() const;
    void Load(const FileName& file, const RemapTable& remap, const ResId& defaults);
    void LoadResource(const RemapTable& remap, const String& name);

private:
    void Read(const TreeNode& root, const RemapTable& remap);

    std::map<uint32_t, int> keys_;
    FileName file_;
    const CommandLookupCallback* commands_;
};
