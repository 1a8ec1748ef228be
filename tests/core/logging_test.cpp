/*
 * Runs the category loggers, the program's logger and the time stamps, and reads the resulting
 * files back. A category writes nothing until SwitchOn has stored its name in the user's registry.
 * Most checks count lines, so LogFile and the fixture delete what an earlier run left before
 * anything is logged. The fixture also installs the program's logger over a single file and takes
 * it away again, because that logger is global.
 */
#include "core/logging/logging.h"

#include <gtest/gtest.h>
#include <thread>

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/files/text_files.h"
#include "core/logging/errors.h"
#include "core/logging/file_logger.h"
#include "core/logging/log_time_stamp.h"
#include "core/settings/registry.h"
#include "core/test_home.h"
#include "core/text/ansi_string.h"

namespace {

// Nothing switches a category off again, so a test that needs one to be off must use a name that
// is not passed here.
void SwitchOn(const String& category) {
    Registry::Of(RegistryRoot::CurrentUser)
        .WriteValue(u"Software\\Vellomar Software\\VellomarDiagnostics\\OtherLogging", category,
                    RegistryValue::OfText(u"True"));
}

// Counts line ends up to the first zero byte; a last line without its end is left out.
int CountLines(const DiskFile& file) {
    const AnsiString text = file.ReadAnsiText();
    int lines = 0;
    for (const char* at = text.Chars(); *at; ++at)
        lines += *at == '\n';
    return lines;
}

DiskFile LogFile(const String& name) {
    const DiskFile file(UserLogFolder(), name);
    file.Delete();
    return file;
}

TEST(Logging, TimeStampsHaveMillisecondsWhenThereAreAny) {
    tm noon = {};
    // tm counts years from 1900 and months from 0, so 106 and 1 mean February 2006; the stamp puts
    // the day first.
    noon.tm_year = 106;
    noon.tm_mon = 1;
    noon.tm_mday = 3;
    noon.tm_hour = 12;
    noon.tm_sec = 5;
    noon.tm_isdst = -1;
    // mktime gives seconds, while the stamp takes milliseconds.
    const int64_t time = mktime(&noon) * int64_t{1000};
    EXPECT_EQ(LogTimeStamp(time), "03/02/06 12:00:05");
    EXPECT_EQ(LogTimeStamp(time + 42), "03/02/06 12:00:05.042");
}

TEST(Logging, CategoriesThatAreOffTouchNoFile) {
    const DiskFile file = LogFile(u"unasked.log");
    FileLogger(u"unasked").WriteLine(u"text");
    LogLine(u"unasked") << u"text";
    EXPECT_FALSE(file.Exists());
}

TEST(Logging, FirstLoggerOfARunKeepsThePreviousFile) {
    SwitchOn(u"command");
    const DiskFile file = LogFile(u"command.log");
    const DiskFile old = LogFile(u"command.old.log");
    FileLogger(u"command").WriteLine(u"first run").WriteLineA("line two");
    // With true, the two lines written so far move to the old file and this one starts a new file.
    FileLogger(u"command", true).WriteLine(u"second run");
    EXPECT_EQ(CountLines(old), 2);
    EXPECT_EQ(CountLines(file), 1);
    FileLogger(u"command", true).WriteLine(u"appended, for there is an old file already");
    LogLine(u"command") << u"\u00E9 " << 12;
    EXPECT_EQ(CountLines(old), 2);
    EXPECT_EQ(CountLines(file), 3);
    EXPECT_TRUE(ReadTextFileToString(file).EndsWith(u" \u00E9 12\n"));
}

// The program's logger as the application sets it up.
struct ProgramLog : testing::Test {
    ProgramLog() {
        SetLogFolder(DiskFolder::GetTemporaryFolder().GetPath());
        file = DiskFile(ErrorLogPath());
        file.Delete();
        auto logger = std::make_unique<CompositeLogger>();
        logger->Add(std::make_unique<PlainFileLogger>(ErrorLogPath()));
        SetProgramLogger(std::move(logger));
    }
    ~ProgramLog() override {
        // The logger goes first, so that no later error can create the file again.
        SetProgramLogger(nullptr);
        file.Delete();
    }
    DiskFile file;
};

TEST_F(ProgramLog, TakesErrorsWithTheirPlace) {
    LogErrorf(u"Could not write %s", u"x");
    const String text = ReadTextFileToString(file);
    EXPECT_TRUE(text.Contains(u"logging_test.cpp("));
    EXPECT_TRUE(text.EndsWith(u" : error: Could not write x\n"));
}

TEST_F(ProgramLog, SuppressesRepeatedAssertions) {
    SetAssertionHook(nullptr); // this program would end
    for (int i = 0; i < 100; ++i)
        LogAssertion(u"index < count");
    LogAssertion(u"elsewhere");
    // Of 101 assertions three lines remain; the last one differs from the hundred before it in
    // both text and place.
    EXPECT_EQ(CountLines(file), 3);
}

TEST_F(ProgramLog, DebugRecordsNeedTheirSwitch) {
    SwitchOn(u"renotate");
    WriteDebugRecord(DebugCategory::Renotate, u"on");
    WriteDebugRecord(DebugCategory::Draw, u"off");
    EXPECT_TRUE(ReadTextFileToString(file).EndsWith(u" : renotate: on\n"));
    // Draw was not switched on, so its record leaves no line.
    EXPECT_EQ(CountLines(file), 1);
}

TEST_F(ProgramLog, TakesErrorsFromEveryThread) {
    const auto report = [] {
        for (int i = 0; i < 200; ++i)
            LogError(u"from a thread"_s);
    };
    std::thread other(report);
    report();
    other.join();
    // Two threads with 200 errors each; a line lost between them would lower the count.
    EXPECT_EQ(CountLines(file), 400);
}

} // namespace
