#pragma once

#include "commands/command_state.h"
#include "core/non_copyable.h"
#include "gui/menus/shortcut_table.h"

#include <memory>
#include <vector>

class HouseStyle;
class TreeNode;

// A set of keyboard shortcuts: which keys run which commands, and which commands there are at all.
// The editor has one in use; menus, the toolbar and the score view ask it.
class VellomarCommandSet : public CommandLookupCallback, NonCopyable {
public:
    VellomarCommandSet();
    ~VellomarCommandSet();

    // Commands that the tree does not name are there, without keys. The base style holds the styles
    // that every score has; the current one is that of the score in use, or null.
    void Load(const TreeNode& root, const HouseStyle& base, const HouseStyle* current);
    // In ascending order of commands; only entries that say something.
    std::unique_ptr<TreeNode> ToTreeNode() const;

    const String& GetName() const { return name_; }
    void SetName(const String& name) { name_ = name; }
    static String DefaultSetName(); // the one that comes with the editor and cannot be changed
    bool IsDefaultSet() const { return name_ == DefaultSetName(); }

    const ShortcutTable& GetShortcutMap() const { return keys_; }
    CommandState* GetCommandState(int command) const; // null: no such command
    const std::vector<std::unique_ptr<CommandState>>& GetEntries() const { return entries_; }
    bool IsEnabled(int command) const;
    void SetCategoryEnabled(int category, bool on); // not in the default set
    void BindKey(KeyCode key, int command);         // another command that has it loses it
    void UnbindKey(KeyCode key, int command);

    // 3241, one past the last command, when no command creates the style.
    int FindCommandByStyleId(const StyleId& id) const;
    // Another score came to the front, or its styles changed: its own styles get commands too.
    void OnScoreChanged(const HouseStyle& current);
    void RebindStyles(const HouseStyle& base, const HouseStyle* current);

    String GetCommandName(int command) const override;
    int FindCommand(int id) const override;
    bool MayShowKey(KeyCode key, int command) const override; // the first key alone

private:
    void AddEntry(std::unique_ptr<CommandState> entry);
    void MergeOldEntry(const CommandState& entry);
    void FillMissingCommands();
    void ReleaseFreeStyleSlots();
    void MigrateOldLineCommands();
    enum class Styles { BuiltIn, OfUser };
    void BindStyles(const HouseStyle& style, Styles kind);
    template <typename Table>
    void BindTable(const Table& table, int firstCommand, int count, Styles kind);

    String name_;
    std::vector<std::unique_ptr<CommandState>> entries_; // as they were read
    std::vector<CommandState*> byCommand_;
    std::vector<TreeNode> absentPlugins_; // keep their keys until they are there again
    ShortcutTable keys_;
};
