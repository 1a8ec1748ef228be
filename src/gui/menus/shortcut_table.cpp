#include "gui/menus/shortcut_table.h"

#include "core/resources/resource.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_file.h"

namespace {

constexpr int kVersion = 1;

} // namespace

int ShortcutTable::FindCommand(KeyCode key) const {
    const auto found = keys_.find(key.GetValue());
    return found == keys_.end() ? -1 : found->second;
}

bool ShortcutTable::FindKey(int command, KeyCode& key) const {
    for (const auto& [value, bound] : keys_) {
        if (bound != command) continue;
        key = KeyCode(value);
        return true;
    }
    return false;
}

bool ShortcutTable::FindDisplayKey(int commandNumber, KeyCode& key) const {
    if (!commands_) return false;
    const int command = commands_->FindCommand(commandNumber);
    for (const auto& [value, bound] : keys_) {
        if (bound != command || !commands_->MayShowKey(KeyCode(value), command)) continue;
        key = KeyCode(value);
        return true;
    }
    return false;
}

void ShortcutTable::Add(KeyCode key, int command) {
    keys_.try_emplace(key.GetValue(), command);
}

int ShortcutTable::Remove(KeyCode key) {
    return static_cast<int>(keys_.erase(key.GetValue()));
}

bool ShortcutTable::Save() const {
    TreeNodeFile document(file_);
    TreeNode& root = document.Root();
    root.SetLabel(u"Keyboard Shortcuts"_s);
    root.DeleteChildren();
    root.AddChild(u"Version"_s, kVersion);
    TreeNode* const list = root.AddChild(u"List"_s);
    for (const auto& [value, command] : keys_) {
        TreeNode* const entry = list->AddChild(String(value), command);
        // Only for people who read the file.
        const String name = commands_ ? commands_->GetCommandName(command) : String();
        if (name.IsNotEmpty()) entry->AddChild(u"Command"_s, name);
        const String keyName = KeyCode(value).ToString();
        if (keyName.IsNotEmpty()) entry->AddChild(u"Key"_s, keyName);
    }
    return document.Save();
}

void ShortcutTable::Load(const FileName& file, const RemapTable& remap, const ResId& defaults) {
    Clear();
    file_ = file;
    Read(TreeNodeFile(file, defaults).Root(), remap);
}

void ShortcutTable::LoadResource(const RemapTable& remap, const String& name) {
    Clear();
    if (const auto root = LoadTreeNodeResource(name)) Read(*root, remap);
}

// Sets from before the version was written hold their entries in the root, with old numbers.
void ShortcutTable::Read(const TreeNode& root, const RemapTable& remap) {
    const bool isOld = root.GetInt(u"Version") != kVersion;
    TreeNodeIterator entries(isOld ? &root : root.FindChild(u"List"));
    while (const TreeNode* const entry = entries.Next()) {
        const int command = entry->ValueAsInt();
        Add(KeyCode(static_cast<uint32_t>(entry->Label().ToInt64())),
            isOld ? remap.Get(command, command) : command);
    }
}
