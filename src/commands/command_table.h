#pragma once

#include "commands/command.h"
#include "commands/command_map.h"
#include "core/non_copyable.h"
#include "gui/menus/shortcut_table.h"

#include <unordered_map>
#include <vector>

// Gives commands that come and go (those of plug-ins) their names.
class CommandTableNameMapper {
public:
    virtual bool MapCommandName(int command, String& name) const = 0;

protected:
    ~CommandTableNameMapper() = default;
};

// Every command of the editor has a number, its place in this table. Shortcut sets, menus of
// plug-ins and the handlers speak in numbers; menus and toolbars carry ids, which the table
// translates.
class CommandTable : public CommandLookupCallback, NonCopyable {
public:
    static const int kCount; // numbers run from 0 to the one before

    static CommandTable& Get(); // the one table

    const CommandMap& At(int command) const { return commands_[command]; }
    static bool IsCommand(int number) { return number >= 0 && number < kCount; }
    int GetId(int command) const { return commands_[command].id; }
    int GetCategory(int command) const { return commands_[command].category; }
    bool HasCategory(int command) const { return GetCategory(command) != CommandMap::kNoCategory; }
    bool RunsDuringPlayback(int command) const { return commands_[command].runsDuringPlayback; }
    bool KeepsTextOpen(int command) const {
        return IsCommand(command) && commands_[command].keepsText;
    }
    bool IsHidden(int command) const { return commands_[command].isHidden; }

    String GetCommandName(int command) const override;
    // The first command with that id; -2 when there is none.
    int FindCommandById(int id) const;
    int FindCommand(int id) const override { return FindCommandById(id); }
    bool MayShowKey(KeyCode, int) const override { return false; } // a shortcut set knows

    void SetNameMapper(const CommandTableNameMapper* mapper) { mapper_ = mapper; }
    struct PluginCommand {
        int id = CommandMap::kNone;
        String path;
    };
    // In the order of the plug-ins; there may be more of them than numbers.
    void SetPluginCommands(std::vector<PluginCommand> plugins);
    int FindPluginCommand(const String& path) const; // -2 when there is none
    // Ids for menu items of plug-ins; each is given once.
    static int NextPluginCommandId();

private:
    CommandTable();
    void AddNamedCommands();
    void AddFamilies();
    void IndexIds();

    std::vector<CommandMap> commands_;
    std::unordered_map<int, int> commandsById_; // the first of each id
    const CommandTableNameMapper* mapper_ = nullptr;
};
