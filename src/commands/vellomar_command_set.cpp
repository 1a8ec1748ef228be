/*
 * Holds the state of every command and keeps it in step with a table that leads from keys to
 * commands. The states belong to entries_, byCommand_ points to them by number, and keys_ repeats
 * their keys the other way round, so a change of keys has to reach both sides. Load reads the
 * saved states, adds the missing ones, ties style commands to the styles of the score and lastly
 * moves keys of old commands. After that BindKey, UnbindKey and OnScoreChanged keep the set up to
 * date.
 */
#include "commands/vellomar_command_set.h"

#include "commands/command.h"
#include "commands/command_table.h"
#include "core/resources/res_id.h"
#include "core/tree/tree_node.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "texts/commands.h"

namespace {

constexpr int kVersion = 2;

} // namespace

// The places in byCommand_ are null until Load fills them; keys_ gets this object as its lookup
// callback.
VellomarCommandSet::VellomarCommandSet() : byCommand_(CommandTable::kCount), keys_(this) {}

VellomarCommandSet::~VellomarCommandSet() = default;

String VellomarCommandSet::DefaultSetName() {
    return ResId(Texts::StandardShortcuts).GetString();
}

void VellomarCommandSet::Load(const TreeNode& root, const HouseStyle& base,
                              const HouseStyle* current) {
    keys_.Clear();
    // A root with another label comes from a set older than the version numbers and counts as
    // version 0.
    const int version = root.Label() == u"Version" ? root.ValueAsInt() : 0;
    for (int i = 0; i < root.ChildCount(); ++i) {
        const TreeNode& node = *root.GetChild(i);
        std::unique_ptr<CommandState> entry = CommandState::Read(node, version);
        if (!entry && CommandState::IsOfPlugin(node)) absentPlugins_.push_back(node);
        if (!entry) continue;
        for (const KeyCode key : entry->GetHotKeys())
            keys_.Add(key, entry->GetCommand());
        // Sets of version 0 can have several nodes for one command. The first keeps its entry and
        // the others add their keys to it.
        if (version == 0 && byCommand_[entry->GetCommand()])
            MergeOldEntry(*entry);
        else
            AddEntry(std::move(entry));
    }
    FillMissingCommands();
    RebindStyles(base, current);
    // Has to come last: it finds the new commands by their styles, and old sets may have no styles
    // until RebindStyles has bound them.
    if (version < 1) MigrateOldLineCommands();
}

void VellomarCommandSet::AddEntry(std::unique_ptr<CommandState> entry) {
    byCommand_[entry->GetCommand()] = entry.get();
    entries_.push_back(std::move(entry));
}

void VellomarCommandSet::MergeOldEntry(const CommandState& entry) {
    for (const KeyCode key : entry.GetHotKeys())
        byCommand_[entry.GetCommand()]->AddHotKey(key);
}

void VellomarCommandSet::FillMissingCommands() {
    for (int command = 0; command < CommandTable::kCount; ++command) {
        if (byCommand_[command]) continue;
        auto entry = std::make_unique<CommandState>(command);
        // A style read from the file may already belong to another command. The new entry then
        // gives it up, so that one style doesn't get two commands. The search can't find the new
        // entry itself, as it isn't added yet.
        const bool isTaken = entry->BindBuiltInStyle() &&
                             FindCommandByStyleId(entry->GetStyleId()) != CommandTable::kCount;
        if (isTaken) entry->BindStyle(StyleId(), false);
        AddEntry(std::move(entry));
    }
}

std::unique_ptr<TreeNode> VellomarCommandSet::ToTreeNode() const {
    auto root = std::make_unique<TreeNode>(u"Version", kVersion);
    // Goes through byCommand_ because entries_ is in the order of reading, not of numbers.
    for (const CommandState* entry : byCommand_)
        if (entry && entry->IsWorthSaving()) root->AddChild(entry->ToTreeNode());
    for (const TreeNode& plugin : absentPlugins_)
        root->AddChild(std::make_unique<TreeNode>(plugin));
    return root;
}

CommandState* VellomarCommandSet::GetCommandState(int command) const {
    // The result kCount of FindCommandByStyleId is no command either, so it gives null here.
    return CommandTable::IsCommand(command) ? byCommand_[command] : nullptr;
}

bool VellomarCommandSet::IsEnabled(int command) const {
    const CommandState* const entry = GetCommandState(command);
    return !entry || entry->IsEnabled();
}

void VellomarCommandSet::SetCategoryEnabled(int category, bool on) {
    if (IsDefaultSet()) return;
    for (const auto& entry : entries_)
        if (entry->GetCategory() == category) entry->SetEnabled(on);
}

// The holder loses the key first, so that keys_ and the states agree on one owner. The command
// must be one that GetCommandState knows.
void VellomarCommandSet::BindKey(KeyCode key, int command) {
    const int holder = keys_.FindCommand(key);
    if (holder >= 0) UnbindKey(key, holder);
    GetCommandState(command)->AddHotKey(key);
    keys_.Add(key, command);
}

void VellomarCommandSet::UnbindKey(KeyCode key, int command) {
    GetCommandState(command)->RemoveHotKey(key);
    // The key may lead to another command by now, whose entry in keys_ must stay.
    if (keys_.FindCommand(key) == command) keys_.Remove(key);
}

int VellomarCommandSet::FindCommandByStyleId(const StyleId& id) const {
    for (const auto& entry : entries_)
        if (entry->GetStyleId() == id) return entry->GetCommand();
    return CommandTable::kCount;
}

void VellomarCommandSet::OnScoreChanged(const HouseStyle& current) {
    ReleaseFreeStyleSlots();
    BindStyles(current, Styles::OfUser);
}

// Built-in styles come first, so those of the user get what is left. The release in between frees
// slots that a former score's styles hold without any use by the user.
void VellomarCommandSet::RebindStyles(const HouseStyle& base, const HouseStyle* current) {
    BindStyles(current ? *current : base, Styles::BuiltIn);
    ReleaseFreeStyleSlots();
    if (current) BindStyles(*current, Styles::OfUser);
}

void VellomarCommandSet::ReleaseFreeStyleSlots() {
    for (const auto& entry : entries_)
        if (entry->HasStyle() && entry->IsFreeForStyles()) entry->BindStyle(StyleId(), false);
}

void VellomarCommandSet::BindStyles(const HouseStyle& style, Styles kind) {
    BindTable(style.TextStyles(), Command::FirstTextStyle, Command::LastTextStyle, kind);
    BindTable(style.LineStyles(), Command::FirstLineStyle, Command::LastLineStyle, kind);
    BindTable(style.ClefStyles(), Command::FirstClefStyle, Command::LastClefStyle, kind);
    BindTable(style.StaveTypes(), Command::FirstStaveType, Command::LastStaveType, kind);
}

// Gives styles without a command the next one that is free; when none is left they stay without.
template <typename Table>
void VellomarCommandSet::BindTable(const Table& table, int firstCommand, int lastCommand,
                                   Styles kind) {
    int next = firstCommand;
    const auto isFree = [kind](const CommandState* entry) {
        if (!entry) return false;
        // A built-in style may take a slot that has keys but no style, which gives keys of old
        // sets their meaning. A user's style needs a slot without such a meaning.
        return kind == Styles::BuiltIn ? !entry->GetStyleId().IsSet() : entry->IsFreeForStyles();
    };
    for (const auto& style : table) {
        const bool isOfUser = style->GetId().IsOfUser();
        if (isOfUser != (kind == Styles::OfUser)) continue;
        int command = FindCommandByStyleId(style->GetId());
        if (command == CommandTable::kCount) {
            while (next <= lastCommand && !isFree(byCommand_[next]))
                ++next;
            // Not a break: later styles may have a command already and still need their names set
            // below.
            if (next > lastCommand) continue;
            // Moving on is necessary, as a slot just bound to a user's style may still count as
            // free. With 101 and 102 free, two styles get one each and a third gets none.
            command = next++;
            byCommand_[command]->BindStyle(style->GetId(), kind == Styles::BuiltIn);
        }
        byCommand_[command]->SetStyleName(style->GetName());
    }
}

// Five commands of old sets became commands of line styles, which take over their keys.
void VellomarCommandSet::MigrateOldLineCommands() {
    const struct {
        int command;
        StyleId style;
    } moves[] = {
        {Command::OldSlurAbove, StyleIds::LineStaffSlurUp},
        {Command::OldSlurBelow, StyleIds::LineStaffSlurDown},
        {Command::OldCrescendo, StyleIds::LineStaffHairpinCrescendo},
        {Command::OldDiminuendo, StyleIds::LineStaffHairpinDiminuendo},
        {Command::OldBend, StyleIds::LineStaffBend},
    };
    for (const auto& move : moves) {
        CommandState* const old = GetCommandState(move.command);
        CommandState* const present = GetCommandState(FindCommandByStyleId(move.style));
        if (!old || !present) continue;
        // Works on a copy, because RemoveHotKey changes the list that would be gone through.
        for (const KeyCode key : std::vector<KeyCode>(old->GetHotKeys())) {
            keys_.Remove(key);
            keys_.Add(key, present->GetCommand());
            present->AddHotKey(key);
            old->RemoveHotKey(key);
        }
    }
}

String VellomarCommandSet::GetCommandName(int command) const {
    return CommandTable::Get().GetCommandName(command);
}

// An unknown id gives -2 here, unlike the kCount of FindCommandByStyleId.
int VellomarCommandSet::FindCommand(int id) const {
    return CommandTable::Get().FindCommandById(id);
}

bool VellomarCommandSet::MayShowKey(KeyCode key, int command) const {
    const CommandState* const entry = GetCommandState(command);
    return entry && !entry->GetHotKeys().empty() && entry->GetHotKeys().front() == key;
}
