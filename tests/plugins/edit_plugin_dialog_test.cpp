/*
 * Drives the plug-in editor from outside, with keys and clicks sent to a second process. That
 * process runs the disabled test, which loads a plug-in, shows the dialog modally and finally puts
 * the outcome into a message box. The other tests name it to DrivenProgram, operate its windows
 * and search the listed window texts for the outcome or for an error.
 */
#include "core/logging/errors.h"
#include "gui/application/gui_framework.h"
#include "plugins/editor/edit_plugin_dialog.h"
#include "plugins/plugin_fixture.h"
#include "support/driven_controls.h"
#include "support/program_resources.h"

namespace {

// Mixes double quotes, an apostrophe inside a text and a comment at the end. Saving has to change
// the quotes, escape the apostrophe and put the closing bracket on a line of its own.
constexpr const char* kTyped = "x = \"56\"; Trace(x + 1); Trace(\"don't\"); // it's";

} // namespace

// The DISABLED_ prefix keeps it out of ordinary runs, where the modal dialog would wait for a
// user.
TEST_F(PluginTest, DISABLED_EditsOne) {
    StartGuiFramework();
    UseProgramResources();
    const ScriptPlugin* const plugin =
        Load({u"Tools"}, u"P",
             {{u"Run", u"(){ ; }"},
              {u"Inner", u"(){\n\ta = 1;\n\tb = 2;\n\tx = 1 / 0;\n}"},
              {u"Words", u"3"}});
    const bool isSaved = EditPluginDialog(nullptr, u"Tools/P", plugins).DoModal();
    const auto members = components.LoadComponentTree({{u"Tools"}, u"P"});
    // Comes from a tree loaded afresh, so it shows what was stored and not what the plug-in holds
    // in memory. Bars replace the line breaks to keep the message on one line.
    const String stored = members->GetString(u"Run").Replace(u"\n", u"|");
    ::ShowMessage(u"Told " + String(isSaved ? u"yes " : u"no ") + traced + u" " + stored + u" " +
                  String(plugin->GetTree().ChildCount()));
}

TEST(EditPluginDialog, RunsAndStoresWhatIsStillBeingWritten) {
    DrivenProgram program("PluginTest.DISABLED_EditsOne");
    DrivenControls controls(program);
    controls.Click("100");
    program.Send("key alt+e\nidle\nkey ctrl+a\ntext " + std::string(kTyped) + "\nidle\n");
    controls.Click("&Methods"); // the method's editor is still open
    // Runs the plug-in before the editor's text has been confirmed. The traced 57, from "56" + 1,
    // proves that the typed text ran and not the stored one.
    program.Send("key alt+r\nidle\n");
    controls.Click("OK"); // of that one
    controls.Click("OK");
    const std::string windows = program.Send("idle\nwindows\n");
    EXPECT_NE(windows.find(
                  "Told yes 57 don't  () {|x = '56'; Trace(x + 1); Trace('don\\'t'); // it's|} 3"),
              std::string::npos)
        << windows;
}

TEST(EditPluginDialog, AnErrorOpensItsMethodAtItsLine) {
    DrivenProgram program("PluginTest.DISABLED_EditsOne");
    DrivenControls controls(program);
    controls.Click("100", 10, 22); // "Inner"
    controls.Click("&Run");
    EXPECT_NE(program.Send("idle\nwindows\n").find("Tools/P::Inner:3-Divide by zero error"),
              std::string::npos);
    // What is typed then replaces the third line.
    program.Send("key enter\nidle\ntext y = 5;\nidle\n");
    controls.Click("OK");
    // The failing line has been overwritten with "y = 5;", so a second run must not report the
    // division again.
    controls.Click("&Run");
    const std::string windows = program.Send("idle\nwindows\n");
    EXPECT_EQ(windows.find("Divide"), std::string::npos) << windows;
}

TEST(EditPluginDialog, DataThatWouldBeLostStaysInItsWindow) {
    DrivenProgram program("PluginTest.DISABLED_EditsOne");
    DrivenControls controls(program);
    controls.Click("102", 10, 6); // "Words"
    program.Send("key alt+e\nidle\nkey ctrl+a\ntext Words \"3\" More \"4\"\nidle\n");
    // Two items were typed where one is expected. OK must then keep the window open with its
    // message instead of dropping "More".
    controls.Click("OK"); // of the data
    const std::string windows = program.Send("idle\nwindows\n");
    EXPECT_NE(windows.find("Write one item here"), std::string::npos) << windows;
}
