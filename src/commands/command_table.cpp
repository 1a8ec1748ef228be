/*
 * Builds the table that turns command numbers into names, ids and properties, and ids back into
 * numbers. The rows of command_records.inc are entered first, then ranges of numbers fill places
 * that have no text yet, and the index by id is made last. SetPluginCommands later rewrites the
 * slots of plug-ins and makes the index anew. Names are put together on request, so a change of
 * mapper shows at once.
 */
#include "commands/command_table.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"

#include <algorithm>
#include <array>
#include <utility>

namespace {

// The command's number is added to this: command 150 without an id gets 20150, and no two such
// commands share one.
constexpr int kFirstFreeId = 20000; // ids of commands without one of their own

enum CommandFlag : int {
    Stopped = 1,
    Hidden = 2,
    NeedsScore = 4,
    KeepsText = 8,
    WaitsForSamples = 16
};

struct CommandRecord {
    int command;
    int id;
    int textId;
    int category;
    int flags;
};

constexpr CommandRecord kNamedCommands[] = {
#define COMMAND(name, command, id, text, category, flags)                                          \
    {command, id, text, CommandCategory::category, flags},
#include "commands/command_records.inc"
};

// Commands that differ in a number alone.
struct CommandFamily {
    int first;
    int last;
    int textId;
    int category;
    bool runsDuringPlayback;
};

// A range may include commands that have a text from the rows above; AddFamilies leaves those as
// they are.
constexpr CommandFamily kFamilies[] = {
    {Command::FirstRecentFile, Command::LastRecentFile, 9327_text, CommandCategory::RecentFiles,
     true},
    {Command::FirstMIDISystem, Command::LastMIDISystem, 9328_text, CommandCategory::MIDISystems,
     false},
    {Command::FirstTextStyle, Command::LastTextStyle, 9329_text, CommandCategory::TextStyles,
     false},
    {Command::FirstLineStyle, Command::LastLineStyle, 9330_text, CommandCategory::LineStyles,
     false},
    {Command::FirstClefStyle, Command::LastClefStyle, 9331_text, CommandCategory::ClefStyles,
     false},
    {Command::FirstPlugin, Command::LastPlugin, 9335_text, CommandCategory::Plugins, false},
    {Command::FirstStaveType, Command::LastStaveType, 9332_text, CommandCategory::StaveTypes,
     false},
    {Command::FirstMusicTerm, Command::LastMusicTerm, 9334_text, CommandCategory::MusicTerms,
     false},
};

// One more than the highest number in either table, so that numbers nobody uses have places too.
// If the rows end at 40 and a family at 90, the count is 91.
constexpr int CountCommands() {
    int count = 0;
    for (const CommandRecord& record : kNamedCommands)
        count = std::max(count, record.command + 1);
    for (const CommandFamily& family : kFamilies)
        count = std::max(count, family.last + 1);
    return count;
}

// The exchange returns the mark from before, which is true at the second row with the same number.
// Families are left out of the check, since their ranges may overlap with rows.
constexpr bool IsEachNumberGivenOnce() {
    std::array<bool, CountCommands()> isGiven{};
    for (const CommandRecord& record : kNamedCommands)
        if (std::exchange(isGiven[static_cast<size_t>(record.command)], true)) return false;
    return true;
}
static_assert(IsEachNumberGivenOnce(), "Two rows of command_records.inc have one number");

// A fixed text wins over the name in the entry, and that over the family's text with its number.
// Empty when there is none of them.
String GetOwnName(const CommandMap& command) {
    if (command.textId != CommandMap::kNone)
        return ResId(command.textId).GetString().ReplaceAppName();
    if (command.name.IsNotEmpty()) return command.name;
    if (command.familyTextId == CommandMap::kNone || command.numberInFamily == 0) return String();
    return String(ResId(command.familyTextId), String(int{command.numberInFamily}));
}

} // namespace

constinit const int CommandTable::kCount = CountCommands();

CommandTable& CommandTable::Get() {
    static CommandTable table;
    return table;
}

// The order matters: AddFamilies takes away the ids that the loop has just given to plug-ins, and
// IndexIds must see the final ones.
CommandTable::CommandTable() : commands_(kCount) {
    AddNamedCommands();
    for (int i = 0; i < kCount; ++i)
        if (commands_[i].id == CommandMap::kNone) commands_[i].id = kFirstFreeId + i;
    AddFamilies();
    IndexIds();
}

void CommandTable::AddNamedCommands() {
    for (const CommandRecord& record : kNamedCommands) {
        CommandMap& command = commands_[record.command];
        if (record.id >= 0) command.id = record.id;
        command.textId = record.textId;
        command.category = record.category;
        command.runsDuringPlayback = !(record.flags & Stopped);
        command.isHidden = record.flags & Hidden;
        command.needsScore = record.flags & NeedsScore;
        command.keepsText = record.flags & KeepsText;
        command.waitsForSamples = record.flags & WaitsForSamples;
    }
}

void CommandTable::AddFamilies() {
    for (const CommandFamily& family : kFamilies) {
        for (int i = family.first; i <= family.last; ++i) {
            CommandMap& command = commands_[i];
            if (command.textId != CommandMap::kNone) continue;
            command.familyTextId = family.textId;
            // Counts from 1, as GetOwnName takes 0 for no family. It follows the position: if the
            // second of a range is skipped, the third is still 3.
            command.numberInFamily = static_cast<int16_t>(i - family.first + 1);
            command.category = family.category;
            command.runsDuringPlayback = family.runsDuringPlayback;
        }
    }
    // The list of plug-ins gives these theirs.
    for (int i = Command::FirstPlugin; i <= Command::LastPlugin; ++i)
        commands_[i].id = CommandMap::kNone;
}

// A later emplace doesn't replace an earlier one, so the lowest command keeps a shared id.
// Negative ids stay out, which keeps plug-in slots without an id from being found.
void CommandTable::IndexIds() {
    commandsById_.clear();
    for (int i = 0; i < kCount; ++i)
        if (commands_[i].id >= 0) commandsById_.emplace(commands_[i].id, i);
}

String CommandTable::GetCommandName(int command) const {
    if (!IsCommand(command)) return String();
    String name = GetOwnName(commands_[command]);
    if (mapper_) mapper_->MapCommandName(command, name);
    return name;
}

int CommandTable::FindCommandById(int id) const {
    const auto found = commandsById_.find(id);
    return found == commandsById_.end() ? CommandMap::kNone : found->second;
}

void CommandTable::SetPluginCommands(std::vector<PluginCommand> plugins) {
    // Cuts off plug-ins that have no slot, or adds empty entries, which wipe what an earlier,
    // longer list left in the last slots.
    plugins.resize(Command::LastPlugin - Command::FirstPlugin + 1);
    for (size_t i = 0; i < plugins.size(); ++i) {
        CommandMap& command = commands_[Command::FirstPlugin + i];
        command.id = plugins[i].id;
        command.plugin = std::move(plugins[i].path);
    }
    IndexIds();
}

int CommandTable::FindPluginCommand(const String& path) const {
    for (int command = Command::FirstPlugin; command <= Command::LastPlugin; ++command)
        if (commands_[command].plugin == path) return command;
    return CommandMap::kNone;
}

int CommandTable::NextPluginCommandId() {
    static int next = 4947;
    return next++;
}
