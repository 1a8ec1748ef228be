/*
 * Checks how ids, keys and styles lead to commands. CommandTable is one object shared by the whole
 * program, which also numbers the plugins it is given. A VellomarCommandSet reads its keys and
 * switches from a tree, changes them while it is used and writes them back with ToTreeNode. The
 * tests with the fixture load the set before they ask it anything, and several load a stored tree
 * into a second set to see what survives.
 */
#include "commands/command_table.h"
#include "commands/vellomar_command_set.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "platform/keys.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"

#include <gtest/gtest.h>

namespace {

TEST(CommandTable, TranslatesIdsOfMenus) {
    const CommandTable& table = CommandTable::Get();
    EXPECT_EQ(table.FindCommandById(1108), Command::Open);
    // An id that no command has gives kNone and is not an error.
    EXPECT_EQ(table.FindCommandById(99), CommandMap::kNone);
    EXPECT_EQ(table.FindCommandById(20003), Command::ArrangeIcons);
    EXPECT_EQ(table.FindCommandById(21233), Command::Triplet);
    EXPECT_FALSE(table.RunsDuringPlayback(Command::Delete));
    EXPECT_TRUE(table.RunsDuringPlayback(Command::NewScore));
    EXPECT_EQ(table.At(Command::LastRecentFile).numberInFamily, 10);
    EXPECT_FALSE(table.HasCategory(Command::ArrangeIcons));
}

class CommandSetTest : public testing::Test {
protected:
    // Load hands this style to the set, so it has to be filled before the first test body runs.
    CommandSetTest() { FillDefaultHouseStyle(style); }
    void Load(const WChar* text, const HouseStyle* current = nullptr) {
        const auto root = ReadTreeNodeFromString(text);
        // Stops here when the text cannot be read, as the next line dereferences the root.
        ASSERT_TRUE(root);
        set.Load(*root, style, current);
    }

    HouseStyle style;
    VellomarCommandSet set;
};

TEST_F(CommandSetTest, KeysRunCommandsAndTheFirstIsShown) {
    // Key 601 stands in two entries, and the earlier one, 106, keeps it, so it runs Redo. 858 is a
    // second key of the same entry. No command has the id 99999, so key 5 stays free and gives -1.
    Load(u"Version \"2\"\r\n{\r\n"
         u"{\r\nCommandID \"106\"\r\nHotKey \"601\"\r\nHotKey \"858\"\r\nEnabled \"True\"\r\n}\r\n"
         u"{\r\nCommandID \"105\"\r\nHotKey \"601\"\r\nEnabled \"True\"\r\n}\r\n"
         u"{\r\nCommandID \"99999\"\r\nHotKey \"5\"\r\n}\r\n"
         u"{\r\nCommandID \"38\"\r\n}\r\n{\r\nCommandID \"112\"\r\n}\r\n}\r\n");
    EXPECT_EQ(set.GetShortcutMap().FindCommand(KeyCode(601)), Command::Redo);
    EXPECT_EQ(set.GetShortcutMap().FindCommand(KeyCode(858)), Command::Redo);
    EXPECT_EQ(set.GetShortcutMap().FindCommand(KeyCode(5)), -1);
    EXPECT_TRUE(set.MayShowKey(KeyCode(601), Command::Redo));
    EXPECT_FALSE(set.MayShowKey(KeyCode(858), Command::Redo));
    EXPECT_FALSE(set.IsEnabled(Command::Delete)); // an entry that does not say so is switched off
    EXPECT_TRUE(set.IsEnabled(Command::Preferences)); // but this one never is
    EXPECT_TRUE(set.IsEnabled(Command::NewScore));

    // The second key and the switched-off command must both be written, or a restart would lose
    // them.
    VellomarCommandSet again;
    again.Load(*set.ToTreeNode(), style, nullptr);
    EXPECT_EQ(again.GetShortcutMap().FindCommand(KeyCode(858)), Command::Redo);
    EXPECT_FALSE(again.IsEnabled(Command::Delete));
}

TEST_F(CommandSetTest, AKeyRunsOneCommand) {
    // The key and its modifiers share one number, so Ctrl+Space is a different key from Space
    // alone.
    const KeyCode key(VK_SPACE | KeyCode::kCtrl);
    Load(u"Version \"2\"\r\n");
    set.BindKey(key, Command::Redo);
    // The key is recorded twice, in the map and in the state of its command. Binding it anew has
    // to change both, or Redo would still claim a key that runs Transpose.
    set.BindKey(key, Command::Transpose);
    EXPECT_EQ(set.GetShortcutMap().FindCommand(key), Command::Transpose);
    EXPECT_FALSE(set.GetCommandState(Command::Redo)->HasHotKey(key));
    set.UnbindKey(key, Command::Redo); // it is another's
    EXPECT_EQ(set.GetShortcutMap().FindCommand(key), Command::Transpose);
    set.UnbindKey(key, Command::Transpose);
    EXPECT_EQ(set.GetShortcutMap().FindCommand(key), -1);
}

// Plugin commands are numbered by their place in the list, which differs from start to start. The
// tree therefore has to remember which plugin a key belongs to. Tools/Drums is second at first, so
// its command is FirstPlugin + 1; behind Accents and Blues it becomes FirstPlugin + 2, and alone
// FirstPlugin.
TEST_F(CommandSetTest, KeysStayWithTheirPlugins) {
    CommandTable& table = CommandTable::Get();
    const KeyCode key(VK_SPACE | KeyCode::kCtrl);
    table.SetPluginCommands({{5001, u"Blues"_s}, {5002, u"Tools/Drums"_s}});
    Load(u"Version \"2\"\r\n");
    set.BindKey(key, Command::FirstPlugin + 1);
    std::unique_ptr<TreeNode> stored = set.ToTreeNode();
    const struct {
        std::vector<CommandTable::PluginCommand> plugins;
        int command;
    } later[] = {{{{5003, u"Accents"_s}, {5001, u"Blues"_s}, {5002, u"Tools/Drums"_s}},
                  Command::FirstPlugin + 2},
                 {{{5001, u"Blues"_s}, {5003, u"Drums"_s}}, -1}, // it isn't loaded
                 {{{5002, u"Tools/Drums"_s}}, Command::FirstPlugin}};
    for (const auto& [plugins, command] : later) {
        table.SetPluginCommands(plugins);
        VellomarCommandSet again;
        again.Load(*stored, style, nullptr);
        EXPECT_EQ(again.GetShortcutMap().FindCommand(key), command);
        // Each round loads what the one before stored. In the second round the plugin is missing,
        // and its key must still be written, or the third could not find it again.
        stored = again.ToTreeNode();
    }
    // The table outlives this test, so the plugins are taken out for those that follow.
    table.SetPluginCommands({});
}

TEST_F(CommandSetTest, StylesOfTheScoreInUseHaveCommands) {
    Load(u"Version \"2\"\r\n");
    const int title = set.FindCommandByStyleId(StyleIds::TextSystemPageAlignedTitle);
    EXPECT_EQ(title, Command::Title); // as the menu calls it
    EXPECT_EQ(set.FindCommandByStyleId(StyleIds::TextStaffExpression), Command::Expression);

    HouseStyle other;
    FillDefaultHouseStyle(other);
    const StyleId own(u"text.staff.user.0000001"_s);
    other.TextStyles().Add(std::make_unique<TextStyle>(own, u"Shouting"_s));
    // The default style doesn't know this id, so only now does it get a command.
    set.OnScoreChanged(other);
    const int shouting = set.FindCommandByStyleId(own);
    // kCount means that no command was found. It is no index, so the test must end before
    // GetCommandState is asked with it.
    ASSERT_LT(shouting, CommandTable::kCount);
    EXPECT_EQ(set.GetCommandState(shouting)->GetStyleName(), u"Shouting");
    // Commands of styles that both scores have keep their numbers when the score changes.
    EXPECT_EQ(set.FindCommandByStyleId(StyleIds::TextSystemPageAlignedTitle), title);

    // Back in the first score nobody needs it, unless it has a key.
    set.OnScoreChanged(style);
    EXPECT_EQ(set.FindCommandByStyleId(own), CommandTable::kCount);
}

} // namespace
