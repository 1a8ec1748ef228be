/*
 * Tests two windows around plug-ins: the one that runs typed script lines and the one that lists
 * results. The first is operated in this process by sending messages to its controls. Saving the
 * results needs a file dialog, so a disabled test shows the list in a second process, and the last
 * test drives that and reads the saved file.
 */
#include "gui/application/gui_framework.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "plugins/editor/results_dialog.h"
#include "plugins/editor/script_dialog.h"
#include "plugins/plugin_fixture.h"
#include "support/driven_controls.h"
#include "support/program_resources.h"
#include "support/read_file.h"

#include <filesystem>
#include <fstream>

namespace {

void Start() {
    StartGuiFramework();
    UseProgramResources();
}

} // namespace

TEST_F(PluginTest, LinesRunOneAfterTheOther) {
    Start();
    interpreter.SetGlobal(u"Vellomar", skRValue::Borrow(&object));
    ScriptDialog dialog(*this, nullptr);
    dialog.ShowInFront();
    // The click is handled before SendMessage returns, so the line has run and its log can be
    // taken right afterwards.
    const auto run = [&](const WChar* line) {
        dialog.SetControlText(100, line);
        SendMessage(dialog.GetControl(IDOK), BM_CLICK, 0, 0);
    };
    // An empty line must not start a run, which would leave start and end in the log.
    run(u"");
    EXPECT_EQ(TakeLog(), "");
    run(u"Trace(1 + 1);");
    run(u"Trace(\"ü\");");
    EXPECT_EQ(Narrow(traced), "2\nü\n");
    // A typed line has no plug-in, so its own text serves as the name of the run.
    EXPECT_EQ(TakeLog(), "start Trace(1 + 1);\nend Trace(1 + 1);\n"
                         "start Trace(\"ü\");\nend Trace(\"ü\");\n");
    // Running lines leaves the dialog open for the next one; Cancel hides it.
    EXPECT_TRUE(dialog.IsVisible());
    SendMessage(dialog.GetControl(IDCANCEL), BM_CLICK, 0, 0);
    EXPECT_FALSE(dialog.IsVisible());
}

TEST_F(PluginTest, DISABLED_ListsResults) {
    struct Owner : ResultsDialogOwner {
        void ResultsDialogClosed() override { isClosed = true; }
        bool isClosed = false;
    } owner;
    Start();
    ResultsDialog dialog(owner, nullptr);
    // A bar or beat of -1 leaves its column empty, while 0 is written out. The kind 2 of the
    // second message also leaves its column empty. The foreign letters show whether the file keeps
    // them.
    dialog.AddMessage(u"Chorale", u"Bass", ResultsDialog::kWarning, 3, -1, u"Grüße 漢");
    dialog.AddMessage(u"", u"", 2, -1, 0, u"x");
    MSG message;
    // The dialog is not modal, so messages are fetched here until it tells its owner that it was
    // closed. Those that FilterMessage has dealt with must not be dispatched again.
    while (!owner.isClosed && GetMessage(&message, nullptr, 0, 0))
        if (dialog.FilterMessage(message)) DispatchMessage(&message);
}

TEST(ResultsDialog, SavesItsListWithAllLetters) {
    const std::string path = std::filesystem::temp_directory_path() / "vellomar-results.txt";
    // The old content has to be gone after saving. The unnamed stream closes at the end of the
    // statement, before the other program starts.
    std::ofstream(path) << "what was there before";
    DrivenProgram program("PluginTest.DISABLED_ListsResults");
    DrivenControls controls(program);
    // Names the file before the click, so that the answer is ready when the save dialog asks for
    // one.
    program.Send("idle\nfile " + path + "\n");
    controls.Click("&Save...");
    program.Send("idle\n");
    EXPECT_EQ(ReadFile(path), "Score\tStave\tKind\tBar\tBeat\tMessage\n\n"
                              "Chorale\tBass\tWarning\t3\t\tGrüße 漢\n\t\t\t\t0\tx\n");
}
