/*
 * Tests dialogs described in a plug-in's members, both running for a script and open in the
 * designer. Two disabled tests are the programs: each builds the plug-in from kMembers, shows its
 * window modally and then tells the resulting state in a message that begins with "Told ". The
 * other tests start them through the function Told, which sends the keys and cuts out that
 * message.
 */
#include "core/logging/errors.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "gui/application/gui_framework.h"
#include "interpreter/script_members.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_runtime_exception.h"
#include "plugins/editor/scripted_dialog_editor.h"
#include "support/driven_controls.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

namespace {

// All kinds of controls, and one that nobody knows.
const WChar* const kMembers =
    u"P {\n"
    "Ticked \"true\"\nLeft \"true\"\nRight \"false\"\nName \"Ada\"\n"
    "Chosen \"two\"\nTyped \"x\"\nCalls \"0\"\nWords {\n \"one\"\n \"two\"\n}\n"
    "Count \"(){ Calls = Calls + 1; }\"\nFail \"(){ x = 1 / 0; }\"\n"
    "Ask \"Dialog\" {\nTitle \"Ask\"\nWidth \"200\"\nHeight \"150\"\nControls {\n"
    "Lamp { X \"1\"\n }\n"
    "CheckBox { Title \"Tick\"\nX \"5\"\nY \"5\"\nWidth \"60\"\nHeight \"12\"\nValue "
    "\"Ticked\"\nMethod \"Count\"\n }\n"
    "RadioButton { Title \"Left\"\nX \"5\"\nY \"20\"\nWidth \"60\"\nHeight \"12\"\nValue "
    "\"Left\"\nStartGroup \"1\"\n }\n"
    "Text { Title \"or\"\nX \"60\"\nY \"20\"\nWidth \"10\"\nHeight \"12\"\n }\n"
    "RadioButton { Title \"Right\"\nX \"70\"\nY \"20\"\nWidth \"60\"\nHeight \"12\"\nValue "
    "\"Right\"\n }\n"
    "Edit { X \"5\"\nY \"35\"\nWidth \"60\"\nHeight \"12\"\nValue \"Name\"\n }\n"
    "ListBox { X \"5\"\nY \"50\"\nWidth \"60\"\nHeight \"40\"\nValue \"Chosen\"\nListVar "
    "\"Words\"\n }\n"
    "ComboBox { X \"70\"\nY \"35\"\nWidth \"60\"\nHeight \"12\"\nValue \"Typed\"\nItems {\n "
    "\"y\"\n }\n }\n"
    "Button { Title \"Fail\"\nX \"5\"\nY \"120\"\nWidth \"50\"\nHeight \"14\"\nMethod \"Fail\"\n "
    "}\n"
    "Button { Title \"No\"\nX \"60\"\nY \"120\"\nWidth \"50\"\nHeight \"14\"\nMethod "
    "\"Missing\"\nEndDialog \"0\"\n }\n"
    "Button { Title \"Yes\"\nX \"120\"\nY \"120\"\nWidth \"50\"\nHeight \"14\"\nEndDialog "
    "\"TRUE\"\nDefaultButton \"1\"\n }\n"
    "}\n}\n}\n";

void Start() {
    StartGuiFramework();
    UseProgramResources();
}

std::string Told(const char* test, const std::string& commands) {
    DrivenProgram program(test);
    const std::string windows = program.Send("idle\n" + commands + "\nidle\nwindows\n");
    const size_t at = windows.find("Told ");
    // Skips the five letters of "Told " and takes the rest of that line. If the message did not
    // appear, the whole list of windows is returned, so that a failed comparison shows what was on
    // the screen instead.
    return at == std::string::npos ? windows
                                   : windows.substr(at + 5, windows.find('\n', at) - at - 5);
}

} // namespace

TEST(ScriptedDialog, DISABLED_Runs) {
    Start();
    skInterpreter interpreter;
    skInterpreter::SetCurrent(&interpreter);
    ScriptMembers plugin(u"P", ReadTreeNodeFromString(kMembers));
    String told = u"Told "_s;
    // An error in a method called by a control comes out of DoModal as an exception. Its
    // description then takes the place of yes or no, and the variables are still told.
    try {
        ScriptedDialog dialog(nullptr, *plugin.GetTree().FindChild(u"Ask"), &plugin);
        told += dialog.DoModal() ? u"yes" : u"no";
    } catch (const skRuntimeException& error) {
        told += error.Describe();
    }
    for (const WChar* name : {u"Ticked", u"Left", u"Right", u"Name", u"Chosen", u"Typed", u"Calls"})
        told += u' ' + plugin.GetTree().GetString(name);
    ShowMessage(told);
    // The interpreter is a local object, so the global pointer to it has to be cleared before it
    // goes.
    skInterpreter::SetCurrent(nullptr);
}

TEST(ScriptedDialog, KeepsVariablesLikeItsControls) {
    const char* const kProgram = "ScriptedDialog.DISABLED_Runs";
    // Enter presses the default button, Yes, whose EndDialog is TRUE; Escape ends with no. Neither
    // changes a variable.
    EXPECT_EQ(Told(kProgram, "key enter"), "yes true true false Ada two x 0");
    EXPECT_EQ(Told(kProgram, "key escape"), "no true true false Ada two x 0");
    // Tab goes from the tick to the radio buttons, then to the field, the list and the other field.
    EXPECT_EQ(
        Told(kProgram, "key space\nkey tab right tab\ntext Bo\nkey tab up tab\ntext zz\nkey enter"),
        "yes false false true Bo one zz 1");
    // Five tabs lead to Fail, because the two radio buttons form one group and count as a single
    // stop.
    EXPECT_EQ(Told(kProgram, "key tab tab tab tab tab space"),
              "P::Fail:0-Divide by zero error true true false Ada two x 0");
    // One tab further is No. Its EndDialog of 0 still closes the dialog and gives the result, and
    // its method, which does not exist, raises no error.
    EXPECT_EQ(Told(kProgram, "key tab tab tab tab tab tab space"),
              "no true true false Ada two x 0");
}

TEST(ScriptedDialogEditor, DISABLED_Runs) {
    Start();
    const auto members = ReadTreeNodeFromString(kMembers);
    // A reference into the tree held by members, which therefore has to outlive the editor. The
    // editor changes this node in place.
    TreeNode& dialog = *members->FindChild(u"Ask");
    ScriptedDialogEditor(nullptr, dialog).DoModal();
    String told = u"Told " + dialog.Label();
    TreeNodeIterator controls(dialog.FindChild(u"Controls"));
    while (const TreeNode* const control = controls.Next())
        told += u' ' + control->Label() + u'=' + control->GetString(u"Title");
    for (const WChar* size : {u"Width", u"Height"})
        told += u' ' + dialog.GetString(size);
    ShowMessage(told);
}

TEST(ScriptedDialogEditor, SavesWhatIsDesigned) {
    const char* const kProgram = "ScriptedDialogEditor.DISABLED_Runs";
    // Lamp is absent because nobody knows that kind of control: the designer cannot show it, and
    // saving writes what it shows.
    const std::string kControls =
        "CheckBox=Tick RadioButton=Left Text=or RadioButton=Right Edit= ListBox= ComboBox= "
        "Button=Fail Button=No Button=Yes 200 150";
    // Escape asks whether to save. Declining leaves the node untouched, with Lamp still in it,
    // while agreeing writes the controls anew without it.
    EXPECT_EQ(Told(kProgram, "key escape\nidle\nkey alt+n"), "Ask Lamp= " + kControls);
    EXPECT_EQ(Told(kProgram, "key escape\nidle\nkey alt+y"), "Ask " + kControls);
    // The right click opens a menu whose first entry leads to the dialog's name. The text typed
    // there becomes the label of the node, while controls and size stay.
    EXPECT_EQ(Told(kProgram, "click 600 300 right\nidle\nkey down return\nidle\ntext Other\n"
                             "key return\nidle\nkey escape\nidle\nkey alt+y"),
              "Other " + kControls);
}
