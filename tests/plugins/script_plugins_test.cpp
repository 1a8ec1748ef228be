/*
 * Follows script plug-ins through their life: loading with its Initialize method, running from the
 * menu, failing, saving and unloading. The fixture's log tells what the list asked of the
 * application and in which order, so tests empty it with TakeLog before the step they care about.
 * Others look at the interpreter, where a plug-in is reachable as a global by its name, or at the
 * component store.
 */
#include "plugins/plugin_fixture.h"

#include "commands/command.h"
#include "commands/command_table.h"

namespace {

// As Initialize, this puts an entry "Blue" into the menu that calls the method Run.
constexpr auto kMenu = u"(){ AddToPluginsMenu(\"Blue\", \"Run\"); }";

TEST_F(PluginTest, RunsWhatStandsInItsMenu) {
    ScriptPlugin* const plugin =
        Load({u"Tools"}, u"Paint", {{u"Initialize", kMenu}, {u"Run", u"(){ Trace(\"ran\"); }"}});
    ASSERT_TRUE(plugin);
    // Loading runs Initialize under the plug-in's name. The menu command further down is noted
    // under the text of its entry, "Blue".
    EXPECT_EQ(TakeLog(), "start Paint\nmenu Tools/Blue\nend Paint\n");
    const CommandTable& commands = CommandTable::Get();
    const int id = plugin->GetCommandId();
    // The first plug-in to add a menu entry gets the first id of the range. The next id belongs to
    // nobody, so running it must be refused.
    EXPECT_EQ(commands.GetId(Command::FirstPlugin), id);
    EXPECT_FALSE(plugins.RunCommand(id + 1, false));
    EXPECT_TRUE(plugins.RunCommand(id, false));
    EXPECT_EQ(TakeLog(), "start Blue\nend Blue\n");
    EXPECT_EQ(Narrow(traced), "ran\n");

    plugins.Unload(u"Tools/Paint"_s);
    EXPECT_EQ(TakeLog(), "menu gone\n");
    EXPECT_EQ(commands.FindCommandById(id), -2);
    // Unloading took the plug-in out of the list and the menu but left its component in the store,
    // from which it can be loaded again.
    EXPECT_TRUE(plugins.AddByName(u"Tools/Paint"_s));
    EXPECT_EQ(TakeLog(), "start Paint\nmenu Tools/Blue\nend Paint\n");
}

TEST_F(PluginTest, ShowsAnErrorOnceWhereItHappened) {
    const ScriptPlugin* const plugin = Load({u"Tools"}, u"P",
                                            {{u"Initialize", kMenu},
                                             {u"Run", u"(){ Inner(); }"},
                                             {u"Inner", u"(){\n;\n;\nx = 1 / 0;\n}"}});
    TakeLog();
    EXPECT_FALSE(plugins.RunCommand(plugin->GetCommandId(), false));
    EXPECT_EQ(TakeLog(), "start Blue\nend Blue\nmessage Tools/P::Inner:3-Divide by zero error\n"
                         "edit Tools/P at Tools/P::Inner 3\n");

    // It stays, to be mended.
    EXPECT_TRUE(Load({}, u"Broken", {{u"Initialize", u"(){ if }"}}));
    EXPECT_EQ(TakeLog(), "start Broken\nend Broken\n"
                         "message Broken::Initialize:0:Parse error near \"\"\n"
                         "\"(\" is missing before \"}\".\n\n");
}

TEST_F(PluginTest, NamesThatScriptsKnowStayWhatTheyAre) {
    // This global exists before the plug-in of the same name. Loading must not replace it, and
    // unloading must not remove it.
    interpreter.SetGlobal(u"Vellomar"_s, skRValue(7));
    skRValue value;
    Load({}, u"Vellomar", {});
    plugins.Unload(u"Vellomar"_s);
    ASSERT_TRUE(interpreter.GetGlobal(u"Vellomar"_s, value));
    EXPECT_EQ(value.ToInteger(), 7);

    // Other plug-ins use it by its name, the last of that name, and hold no dead object when it
    // goes.
    Load({u"A"}, u"Twice", {{u"x", u"5"}});
    Load({u"B"}, u"Twice", {{u"x", u"6"}});
    EXPECT_EQ(Run("return Twice.x;"), "6");
    // The name already belongs to B/Twice, so taking A/Twice away must leave it in place.
    plugins.Unload(u"A/Twice"_s);
    EXPECT_EQ(Run("return Twice.x;"), "6");
    plugins.Unload(u"B/Twice"_s);
    EXPECT_EQ(Run("return Twice.x;"), "P::Run:0-Field Twice  not found\n");
}

TEST_F(PluginTest, NewOnesBeginWithAWorkingMenu) {
    // Holds an apostrophe, double quotes and a backslash, which have to survive being written into
    // the generated Initialize and read back.
    const String text = u"It's \"A\" \\"_s;
    // Without a separator both paths would read "ABC", so these two show that categories and name
    // are kept apart.
    ComponentName name{{u"A"}, u"BC"}, other{{u"AB"}, u"C"};
    using IfExists = VellomarComponentManager::IfExists;
    components.CreateComponent(name, *ScriptPlugin::MakeNewMembers(name.name, &text),
                               IfExists::Replace, TreeNodeForm::Text8);
    components.CreateComponent(other, *ScriptPlugin::MakeNewMembers(other.name, nullptr),
                               IfExists::Replace, TreeNodeForm::Text8);
    plugins.LoadScriptPlugins();
    // The second one was made without a menu text and so adds no entry. The log is compared by its
    // beginning because plug-ins that ship with the program load after these.
    EXPECT_TRUE(TakeLog().starts_with("start BC\nmenu A/It's \"A\" \\\nend BC\nstart C\nend C\n"));
    EXPECT_TRUE(plugins.FindByPath(u"Examples/Count Notes"_s)); // it ships

    auto* const plugin = static_cast<ScriptPlugin*>(plugins.FindByPath(u"A/BC"_s));
    EXPECT_EQ(plugin->GetTree().GetString(u"Run"), u"(){ Vellomar.MessageBox('BC');}");
    // A copy is changed and handed to Save. Read back from the store, it must have the two members
    // the plug-in began with and the two added here.
    TreeNode members(plugin->GetTree());
    members.AddChild(u"Ask"_s, u"Dialog"_s);
    members.AddChild(u"Count"_s, u"(x)"_s);
    ASSERT_TRUE(plugin->Save(members));
    EXPECT_EQ(components.LoadComponentTree(name)->ChildCount(), 4);
}

TEST_F(PluginTest, TheRestStaysWhenOneRefusesToGo) {
    // Refuses each request to end, as a plug-in from a library may while it is busy.
    struct Stubborn : Plugin {
        using Plugin::Plugin;
        bool IsDllPlugin() const override { return true; }
        bool Terminate(bool) override { return false; }
    };
    Load({}, u"First", {});
    plugins.Add(std::make_unique<Stubborn>(*this, String(u"Second"), FileName()));
    Load({}, u"Third", {});
    // Plug-ins end in the order in which they were added. First is already gone when Second
    // refuses, and that stops the round before it reaches Third. Forcing, as below, goes past the
    // refusal.
    EXPECT_FALSE(plugins.TerminateAll(false));
    EXPECT_FALSE(plugins.FindByName(u"First"_s));
    EXPECT_TRUE(plugins.FindByName(u"Second"_s));
    EXPECT_TRUE(plugins.FindByName(u"Third"_s));
    EXPECT_TRUE(plugins.TerminateAll(true));
}

} // namespace
