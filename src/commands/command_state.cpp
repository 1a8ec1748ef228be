/*
 * Keeps what can be set for one command, its keys, its style and whether it is enabled, and turns
 * it into a tree node and back. What is fixed for a command, such as its name and category, is
 * asked from CommandTable each time. Read finds the command first, since its category decides how
 * style and keys are taken from the node, and the version decides which of them still hold.
 */
#include "commands/command_state.h"

#include "commands/command.h"
#include "commands/command_table.h"
#include "core/tree/tree_node.h"
#include "score/housestyle/legacy_style_numbers.h"

#include <algorithm>

namespace {

constexpr int kOldClefCount = 25;

} // namespace

CommandState::CommandState(int command) : command_(command) {}

int CommandState::GetCategory() const {
    return CommandTable::Get().GetCategory(command_);
}

// A command without a category answers kNone, even if the table has an id for it.
int CommandState::GetCommandId() const {
    const CommandTable& table = CommandTable::Get();
    return table.HasCategory(command_) ? table.GetId(command_) : CommandMap::kNone;
}

String CommandState::GetName() const {
    return CommandTable::Get().GetCommandName(command_);
}

bool CommandState::HasHotKey(KeyCode key) const {
    return std::find(hotKeys_.begin(), hotKeys_.end(), key) != hotKeys_.end();
}

void CommandState::AddHotKey(KeyCode key) {
    if (!HasHotKey(key)) hotKeys_.push_back(key);
}

void CommandState::RemoveHotKey(KeyCode key) {
    // Removes every equal key, also duplicates that ReadHotKeys took over unchecked.
    std::erase(hotKeys_, key);
}

bool CommandState::CanBeDisabled() const {
    return command_ != Command::Quit && command_ != Command::Preferences;
}

void CommandState::SetEnabled(bool on) {
    // For Quit and Preferences the call does nothing.
    if (CanBeDisabled()) isEnabled_ = on;
}

bool CommandState::HasStyle() const {
    const int category = GetCategory();
    return category == CommandCategory::TextStyles || category == CommandCategory::LineStyles ||
           category == CommandCategory::ClefStyles || category == CommandCategory::StaveTypes;
}

void CommandState::BindStyle(const StyleId& id, bool isCompulsory) {
    styleId_ = id;
    isCompulsoryStyle_ = isCompulsory;
}

// A command with a compulsory style, with keys or switched off is already spoken for.
bool CommandState::IsFreeForStyles() const {
    return !isCompulsoryStyle_ && hotKeys_.empty() && IsEnabled();
}

bool CommandState::IsWorthSaving() const {
    // A style that is bound but not compulsory is no reason to save.
    return isCompulsoryStyle_ || !hotKeys_.empty() || !isEnabled_;
}

std::unique_ptr<TreeNode> CommandState::ToTreeNode() const {
    auto node = std::make_unique<TreeNode>();
    node->AddChild(u"CommandID", command_);
    const String& plugin = CommandTable::Get().At(command_).plugin;
    // Read goes by this path and ignores the number when it is there.
    if (plugin.IsNotEmpty()) node->AddChild(u"Plugin", plugin);
    if (HasStyle()) {
        node->AddChild(u"CompulsoryStyle", isCompulsoryStyle_);
        node->AddChild(u"StyleId", styleId_.Text());
        node->AddChild(u"StyleName", styleName_);
    }
    for (const KeyCode key : hotKeys_)
        node->AddChild(u"HotKey", static_cast<int>(key.GetValue()));
    // Written even when true, because Read takes a missing value as false.
    node->AddChild(u"Enabled", isEnabled_);
    return node;
}

static String GetPlugin(const TreeNode& node) {
    return TreeNode::GetString(&node, u"Plugin", String());
}

bool CommandState::IsOfPlugin(const TreeNode& node) {
    return GetPlugin(node).IsNotEmpty();
}

// Null when the node leads to no command of the table. A node without a plug-in and without a
// number is read as command 0 and has to pass the same test.
std::unique_ptr<CommandState> CommandState::Read(const TreeNode& node, int version) {
    // Plug-ins get other numbers when new ones come before them.
    const String plugin = GetPlugin(node);
    const int command = plugin.IsEmpty() ? TreeNode::GetInt(&node, u"CommandID", 0)
                                         : CommandTable::Get().FindPluginCommand(plugin);
    if (!CommandTable::IsCommand(command)) return nullptr;
    auto state = std::make_unique<CommandState>(command);
    state->isEnabled_ = TreeNode::GetBool(&node, u"Enabled", false);

    const bool isStaveType = state->GetCategory() == CommandCategory::StaveTypes;
    bool keepsKeys = true;
    // From version 1 on the node names its style. Version 1 stave types keep their style id and
    // name but lose their keys and the compulsory mark; later versions keep everything. In version
    // 0 a command with a style keeps its keys only if its number leads to a built-in style, and
    // commands without styles always keep theirs.
    if (version >= 1) {
        state->isCompulsoryStyle_ = TreeNode::GetBool(&node, u"CompulsoryStyle", false);
        state->styleId_ = StyleId(TreeNode::GetString(&node, u"StyleId", String()));
        state->styleName_ = TreeNode::GetString(&node, u"StyleName", String());
        keepsKeys = version > 1 || !isStaveType;
        if (!keepsKeys) state->isCompulsoryStyle_ = false;
    } else if (state->HasStyle()) { // the number told the style
        keepsKeys = state->BindBuiltInStyle();
    }
    if (keepsKeys) state->ReadHotKeys(node);
    return state;
}

void CommandState::ReadHotKeys(const TreeNode& node) {
    for (int i = 0; i < node.ChildCount(); ++i) {
        const TreeNode& child = *node.GetChild(i);
        // A value of 0 stands for no key and is passed over.
        if (child.Label() == u"HotKey" && child.ValueAsInt() != 0)
            hotKeys_.push_back(KeyCode(static_cast<uint32_t>(child.ValueAsInt())));
    }
}

// The place in the family is the old number of the style: text style command 483 is number 483 -
// 481 = 2. Stave types have no case here, so those of version 0 come back without a style and Read
// leaves out their keys.
bool CommandState::BindBuiltInStyle() {
    switch (GetCategory()) {
    case CommandCategory::TextStyles: {
        const int number = command_ - Command::FirstTextStyle;
        if (IsTextLegacyIndex(number)) BindStyle(TextLegacyId(number), true);
        break;
    }
    case CommandCategory::LineStyles: {
        const int number = command_ - Command::FirstLineStyle;
        if (IsLineLegacyIndex(number)) BindStyle(LineLegacyId(number), true);
        break;
    }
    case CommandCategory::ClefStyles: {
        const int number = command_ - Command::FirstClefStyle;
        // Commands 881 to 905 have built-in clefs; later ones stay unbound.
        if (number < kOldClefCount) BindStyle(ClefLegacyId(static_cast<uint8_t>(number)), true);
        break;
    }
    default:
        break;
    }
    // Only a BindStyle above sets this for a state that Read has just made, so it tells whether a
    // style was found.
    return isCompulsoryStyle_;
}
