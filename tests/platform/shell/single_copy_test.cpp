/*
 * Checks how a program learns that another copy of it is running, by a named event, and how the
 * second copy passes its command line to the first by WM_COPYDATA. The other copies are this same
 * test executable, started again with a filter for one disabled test, and SecondCopy reports
 * through its exit code. The tests share the name kMark, so an event left open by one of them
 * would upset the others.
 */
#include "platform/shell.h"
#include "platform/time.h"
#include "platform/window/test_window.h"
#include "support/start_program.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr WCHAR kMark[] = u"SingleCopyTestEvent";

struct Receiver : TestWindow {
    bool Handle(UINT message, WPARAM, LPARAM lParam, LRESULT& result) override {
        if (message != WM_COPYDATA) return false;
        auto& data = *reinterpret_cast<COPYDATASTRUCT*>(lParam);
        // cbData counts bytes and the sender adds no terminator, so the length comes from it: 40
        // bytes make 20 characters.
        received.assign(static_cast<const WCHAR*>(data.lpData), data.cbData / sizeof(WCHAR));
        PostQuitMessage(0);
        // Travels back through SendMessageTimeout and becomes the exit code of the second copy,
        // distinct from 10, 11 and 12, which name the step that failed.
        result = 5;
        return true;
    }
    std::u16string received;
};

void RunMessageLoop() {
    MSG message;
    while (GetMessage(&message, nullptr, 0, 0))
        DispatchMessage(&message);
}

// What a second copy does at its start. Runs in a fresh process; its result is the exit code.
TEST(SecondCopy, DISABLED_Runs) {
    HANDLE mark = OpenEvent(0, FALSE, kMark);
    if (!mark) _exit(10);
    HWND first = FindWindowA("TestWindow0", nullptr);
    char title[20];
    if (GetWindowTextA(first, title, sizeof(title)); title != std::string("Test")) _exit(11);
    std::u16string text = u"vellomar \"Größe.vlm\"";
    COPYDATASTRUCT data{0, static_cast<DWORD>(text.size() * sizeof(WCHAR)), text.data()};
    DWORD_PTR result = 0;
    LRESULT sent = SendMessageTimeout(first, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data),
                                      SMTO_BLOCK, 3000, &result);
    _exit(sent ? static_cast<int>(result) : 12);
}

// Another one that is there first, until it is killed.
TEST(FirstCopy, DISABLED_Runs) {
    // The handle is never closed, so the event lasts exactly as long as this process.
    CreateEvent(nullptr, TRUE, TRUE, kMark);
    for (;;)
        pause();
}

// Without the last option, the chosen test would be skipped for its DISABLED_ prefix.
pid_t StartCopy(const std::string& test) {
    return StartProgram(
        {"/proc/self/exe", "--gtest_filter=" + test, "--gtest_also_run_disabled_tests"});
}

TEST(SingleCopy, TheFirstGetsTheCommandLineOfTheSecond) {
    Receiver window;
    EXPECT_FALSE(OpenEvent(0, FALSE, kMark));
    HANDLE mark = CreateEvent(nullptr, TRUE, TRUE, kMark);
    ASSERT_TRUE(mark);
    const pid_t second = StartCopy("SecondCopy*");
    RunMessageLoop();
    int status = 0;
    // waitpid gives 0 while the child still runs; pumping meanwhile keeps this process answering
    // messages.
    while (!waitpid(second, &status, WNOHANG))
        PumpMessages();
    EXPECT_EQ(WEXITSTATUS(status), 5);
    EXPECT_EQ(window.received, u"vellomar \"Größe.vlm\"");
    CloseHandle(mark);
    EXPECT_FALSE(OpenEvent(0, FALSE, kMark));
}

// Some systems have none, and one of another user would let them keep the program from starting.
TEST(SingleCopy, NeedsNoRuntimeFolder) {
    const char* const usual = std::getenv("XDG_RUNTIME_DIR");
    // Copied, since setenv may invalidate what getenv returned; afterwards the old pointer only
    // tells set from unset.
    const std::string before = usual ? usual : "";
    for (const char* const folder : {"", "/no such folder", "/proc/1"}) {
        setenv("XDG_RUNTIME_DIR", folder, 1);
        HANDLE mark = CreateEvent(nullptr, TRUE, TRUE, kMark);
        HANDLE seen = OpenEvent(0, FALSE, kMark);
        EXPECT_TRUE(mark);
        EXPECT_TRUE(seen);
        CloseHandle(seen);
        CloseHandle(mark);
    }
    usual ? setenv("XDG_RUNTIME_DIR", before.c_str(), 1) : unsetenv("XDG_RUNTIME_DIR");
}

TEST(SingleCopy, TheMarkGoesWithAKilledProgram) {
    const pid_t first = StartCopy("FirstCopy*");
    HANDLE seen = nullptr;
    for (int i = 0; i < 1000 && !seen; ++i) {
        Sleep(10);
        seen = OpenEvent(0, FALSE, kMark);
    }
    EXPECT_TRUE(seen);
    CloseHandle(seen);
    kill(first, SIGKILL);
    // Returns once the process has really ended, so the check below can't come too early.
    waitpid(first, nullptr, 0);
    EXPECT_FALSE(OpenEvent(0, FALSE, kMark));
}

} // namespace
