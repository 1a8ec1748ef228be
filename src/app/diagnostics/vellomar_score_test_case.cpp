/*
 * Opens a score in the main window and runs the code that the score carries in a system text. The
 * header search gives the code, Run hands it to the interpreter with the window's script object,
 * and errors of the interpreter become CppUnit failures. A score without such a text passes once
 * it can be opened.
 */
#include "app/diagnostics/vellomar_score_test_case.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "app/plugins/plugin_host.h"
#include "app/scripting/application_object.h"
#include "core/files/disk_file.h"
#include "core/text/ansi_string.h"
#include "core/text/os_text.h"
#include "core/text/regular_expression.h"
#include "document/score.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_parse_exception.h"
#include "interpreter/sk_runtime_exception.h"
#include "interpreter/sk_rvalue_array.h"
#include "plugins/plugin_run.h"
#include "score/bars/bar.h"
#include "score/music.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "view/score_view.h"

#include <cppunit/TestAssert.h>

namespace {

constexpr const WChar* kPlace = u"VellomarScoreTestCase::runTest";

skRValue Run(VellomarMainWindow& window, const String& place, const String& code) {
    skRValue result;
    // Named, so that it lasts until RunMethod has returned; a temporary would end before the call.
    const PluginRun run(window.GetPluginHost(), place);
    skInterpreter::GetCurrent()->RunMethod(place, &window.GetScriptObject(), code, skRValueArray(),
                                           result);
    return result;
}

} // namespace

String FindTestHeader(const Music& music) {
    // In "~@TEST Check();" the group, and with it the code, starts at "Check();".
    const RegularExpression header(u"^[~]*@TEST\\s*(.*)", RegularExpression::Case::Exact);
    for (const auto& bar : music.GetSystemStave().Bars()) {
        for (const Item* const item : bar->Items()) {
            const auto* words = As<SystemTextItem>(item);
            if (!words) continue;
            const String text = words->GetStyledString().GetPlainText(PartSelection());
            int start = 0, end = 0;
            // The first match in bar order wins, and the code runs on to the end of the text.
            if (header.RegexSearch(text, start, end, 1)) return text.Mid(start);
        }
    }
    return {};
}

VellomarScoreTestCase::VellomarScoreTestCase(VellomarMainWindow& window, const String& path,
                                             bool closesAfterwards)
    : TestCase(OsText(path).Chars()), window_(window), path_(path),
      closesAfterwards_(closesAfterwards) {}

void VellomarScoreTestCase::runTest() {
    CPPUNIT_ASSERT_MESSAGE("The score can't be opened", window_.OpenFile(DiskFile(path_)));
    const ScoreView* const view = window_.GetCurrentView();
    const String code = view ? FindTestHeader(view->GetMusic()) : String();
    try {
        const bool isDone =
            code.IsEmpty() || Run(window_, String(kPlace) + u": " + path_, code).ToBool();
        // Code that answers false leaves the score open.
        if (isDone && closesAfterwards_) Run(window_, kPlace, u"Vellomar.Close(false);");
    } catch (const skParseException& errors) {
        window_.ShowMessage(u"Parse error: " + errors.Describe());
        // CPPUNIT_FAIL throws, which ends the test here; the handler below does not catch what
        // this one throws.
        CPPUNIT_FAIL("Syntax error in Lyracode function ");
    } catch (const skRuntimeException& error) {
        CPPUNIT_FAIL(OsText(error.Describe()).Chars());
    }
}
