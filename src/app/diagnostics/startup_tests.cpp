/*
 * Runs the built-in CppUnit suites and one test for each score file in the diagnostics folder, if
 * the option is on. The runner reports to a collector, whose results are first turned into text
 * and then written to a log file under a time stamp. The caller gets no result back.
 */
#include "app/diagnostics/startup_tests.h"

#include "app/diagnostics/vellomar_score_test_case.h"
#include "app/diagnostics/vellomar_test_case.h"
#include "app/diagnostics/xf_test_cases.h"
#include "app/files/score_folders.h"
#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/logging/diagnostics_options.h"
#include "core/logging/log_time_stamp.h"
#include "core/logging/logger.h"
#include "core/logging/logging.h"
#include "core/resources/res_id.h"
#include "core/text/ansi_string.h"
#include "core/text/string_list.h"
#include "texts/document.h"

#include <cppunit/TestResult.h>
#include <cppunit/TestResultCollector.h>
#include <cppunit/TestRunner.h>
#include <cppunit/TextOutputter.h>

#include <sstream>

void RunStartupTests(VellomarMainWindow& window, const ScoreFolders& folders) {
    if (!GetDiagnosticsOption(DiagnosticsGroup::Miscellaneous, u"TestsAtStartup", false)) return;
    CppUnit::TestRunner runner;
    runner.addTest(VellomarTestCase::suite());
    runner.addTest(XFInfoTest::suite());
    runner.addTest(XFStringHandlerTest::suite());
    runner.addTest(XFChordTableTest::suite());
    const DiskFolder scores(folders.GetScores(), u"Diagnostics");
    // The runner owns the tests it is given and deletes them.
    for (const DiskFile& score : scores.ListFiles({ResId(Texts::ScoreExtension).GetString()}))
        runner.addTest(new VellomarScoreTestCase(window, score.GetPathString(), true));

    CppUnit::TestResult result;
    CppUnit::TestResultCollector results;
    // TestResult only passes events on; without the listener no result would be kept.
    result.addListener(&results);
    runner.run(result);

    std::ostringstream text;
    CppUnit::TextOutputter(&results, text).write();
    PlainFileLogger log(DiskFile(UserLogFolder(), u"Tests.log").GetPathString());
    log.WriteLineA(LogTimeStamp().Chars());
    log.WriteLineA(text.str().c_str());
}
